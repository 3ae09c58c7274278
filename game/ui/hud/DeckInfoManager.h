#pragma once

#include "engine/view/SpriteRenderer.h"

class BattleController;
class UpcomingOrbDisplay;

// The column of orbs that are still to be drawn, the next one on top. A drawn orb grows into the place beside it.
class DeckInfoManager : public Component {
    FIELDS(DeckInfoManager, Component, plungeTargetY, plungeDropTime, plungePullTime, moveAndScaleActiveOrbTime,
           firedOrbScaleOutTime, upcomingDisplayOrbFudgeFactor, _orbLevelDisplaySprites, _orbPreview, _topTransform,
           _plungerTransform, _plungerGraphic, _currentOrbDisplayPos, _currentOrbLevelRingRenderer,
           orbInspectionButtonPrompt)

public:
    using OrbInfoEvent = Event<Ref<Object>>;
    using DeckInfoAnim = Event<>;
    using ShuffleAnim = Event<>;
    static inline OrbInfoEvent onActiveOrbScaleStarted;        // the drawn orb is on its way
    static inline OrbInfoEvent onActivePersistOrbDrawFinished; // the same orb comes again
    static inline DeckInfoAnim onActiveOrbScaleCompleted;      // and has arrived
    static inline ShuffleAnim onShuffleAnimComplete;

    static constexpr int MAX_UPCOMING_ORBS_ABLE_TO_BE_INSPECTED = 10;
    static constexpr int MAX_UPCOMING_ORBS_INSPECTED_SPIRIT_OF_RAIDA_PHASE_2 = 7;
    static constexpr float BALL_DRAW_ANIM_SHORTCUT = 0.1f, ACTIVE_ORB_DISPLAY_HEIGHT = 0.85f,
                           ORB_SPRITE_OFFSET = 0.875f;

    // The battle waits for these.
    static inline bool available = false; // a column exists, or has existed
    static inline bool animating = false; // it is being filled anew
    static inline bool populatingDisplayOrb = false;

    const std::vector<Ref<Object>>& displayOrbs() const { return _displayOrbs; } // the last one is next
    Ref<Object> currentOrb() const { return _currentOrb; }
    void UpdateUINavigation();

    void Created() override;
    void Enabled() override;

private:
    void Shuffled(int);
    void FillColumn();
    void BallUsed(Ref<Object>);
    void MoveToSlot(Ref<Object> preview);
    void ArrivedInSlot(Ref<Object> preview);
    void PersistBallUsed();
    void OrbFired();
    void OrbDiscarded();
    void OrbAttackEnded(int persistLevel);
    void ShrinkCurrent(float seconds);
    int RingOf(const Ref<Object>& preview) const;

    float plungeTargetY = -16, plungeDropTime = 1, plungePullTime = 0.8f;
    float moveAndScaleActiveOrbTime = 0.6f, firedOrbScaleOutTime = 0.4f;
    float upcomingDisplayOrbFudgeFactor = 0.005f;
    std::array<const Sprite*, 3> _orbLevelDisplaySprites{};
    Ref<Object> _orbPreview; // template
    Ref<Object> _topTransform, _plungerTransform, _plungerGraphic, _currentOrbDisplayPos;
    Ref<SpriteRenderer> _currentOrbLevelRingRenderer;
    Ref<Object> orbInspectionButtonPrompt;

    Ref<Object> _plungerParent; // the column: all that moves
    Vec3 _plungerGraphicStart;
    std::vector<Ref<Object>> _displayOrbs;
    Ref<Object> _currentOrb, _nextOrb;
};
