#pragma once

#include "engine/interface/Graphic.h"
#include "engine/interface/Rectangle.h"

class UpcomingOrbDisplay;

// The column of orbs that are still to be drawn, the next one on top. A drawn orb grows into the place above it.
// Heights are canvas units.
class DeckInfoManager : public Component {
    FIELDS(DeckInfoManager, Component, plungeTargetY, plungeDropTime, plungePullTime, moveAndScaleActiveOrbTime,
           firedOrbScaleOutTime, upcomingDisplayOrbFudgeFactor, _orbLevelDisplaySprites, _orbPreview, _column,
           _plungerGraphic, _currentOrbDisplayPos, _currentOrbLevelRing, orbInspectionButtonPrompt)

public:
    using OrbInfoEvent = Event<Ref<Object>>;
    using DeckInfoAnim = Event<>;
    using ShuffleAnim = Event<>;
    static inline OrbInfoEvent onActiveOrbScaleStarted;        // the drawn orb is on its way
    static inline OrbInfoEvent onActivePersistOrbDrawFinished; // the same orb comes again
    static inline DeckInfoAnim onActiveOrbScaleCompleted;      // and has arrived
    static inline ShuffleAnim onShuffleAnimComplete;

    static constexpr int MAX_UPCOMING_ORBS_ABLE_TO_BE_INSPECTED = 10,
                         MAX_UPCOMING_ORBS_INSPECTED_SPIRIT_OF_RAIDA_PHASE_2 = 7; // the one in play counts
    static constexpr float BALL_DRAW_ANIM_SHORTCUT = 0.1f, ACTIVE_ORB_DISPLAY_HEIGHT = 0.85f;

    // The battle waits for these.
    static inline bool available = false; // a column exists, or has existed
    static inline bool animating = false; // it is being filled anew
    static inline bool populatingDisplayOrb = false;

    Ref<Object> orbInspectionButtonPrompt; // the button that leads keys and pads here

    const std::vector<Ref<Object>>& displayOrbs() const { return _displayOrbs; } // the last one is next
    Ref<Object> currentOrb() const { return _currentOrb; }
    void UpdateUINavigation();

    void Created() override;
    void Enabled() override;
    void Disabled() override;

private:
    void Shuffled(int);
    void FillColumn();
    Ref<Object> MakePreview(const Ref<Object>& orb) const;
    void BallUsed(Ref<Object> orb);
    void MoveToSlot(Ref<Object> preview);
    void ArriveInSlot(Ref<Object> preview);
    void PersistBallUsed();
    void OrbFired();
    void OrbDiscarded();
    void OrbAttackEnded(int persistLevel);
    void MoveColumn(float height, float seconds, std::function<void()> then);
    void ShrinkCurrent(float seconds);
    static float HeightOf(const Ref<Object>& preview);

    float plungeTargetY = -400, plungeDropTime = 1, plungePullTime = 0.8f; // how far it sinks for a shuffle
    float moveAndScaleActiveOrbTime = 0.6f, firedOrbScaleOutTime = 0.4f;
    float upcomingDisplayOrbFudgeFactor = 0.1f; // between two orbs
    std::array<const Sprite*, 3> _orbLevelDisplaySprites{};
    Ref<Object> _orbPreview;     // template
    Ref<Rectangle> _column;      // all that moves, from its anchor, which is the top
    Ref<Object> _plungerGraphic; // pushes it from below
    Ref<Object> _currentOrbDisplayPos;
    Ref<Image> _currentOrbLevelRing;

    std::vector<Ref<Object>> _displayOrbs;
    Ref<Object> _currentOrb, _nextOrb;
    Tween _columnMove;
};
