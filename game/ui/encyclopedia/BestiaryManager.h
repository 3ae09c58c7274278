#pragma once

#include "game/enemies/BestiarySaveData.h"
#include "game/ui/encyclopedia/ShowAchievementNameOnSelect.h"

class BestiaryEnemyDetail;
class BestiaryManager;
class Button;
class ImageCarousel;
class Label;

// An enemy kind in the grid: a dark shape until the player has met it.
class BestiaryIcon : public ShowAchievementNameOnSelect {
    FIELDS(BestiaryIcon, ShowAchievementNameOnSelect, image, nameText, newIcon, frame, background, shade, unseenColor,
           cardObtainedFrame, forestBackground, castleBackground, minesBackground, coreBackground, questionMark)

public:
    Ref<Image> image, newIcon, frame, background;
    Ref<Label> nameText;
    Ref<Object> shade;
    Color unseenColor{0, 0, 0, 1};
    const Sprite *cardObtainedFrame = nullptr, *questionMark = nullptr;
    const Sprite *forestBackground = nullptr, *castleBackground = nullptr, *minesBackground = nullptr,
                 *coreBackground = nullptr; // once all is known about it

    void Initialize(Ref<EnemyData> enemy, Ref<BestiaryManager> manager, int index);
    void UpdateNewIcon(); // it was met, but not looked at yet

private:
    Ref<EnemyData> _enemy;
};

// The bestiary's grid. It remembers what the player saw of each kind when looking at it last, so that whatever is new
// can be shown as it comes in.
class BestiaryManager : public Component {
    FIELDS(BestiaryManager, Component, leftPageContainer, rightPageContainer, viewBestiaryEntryOverlay,
           bestiaryCarousel, closeButton, bestiaryIconPrefab)
    OPERATIONS(&BestiaryManager::ViewPreviousEnemy, &BestiaryManager::ViewNextEnemy, &BestiaryManager::CloseOverlay)

public:
    class BestiaryHistorySaveData;
    using History = std::vector<std::shared_ptr<EnemyData::EnemySaveData>>;

    Ref<Object> leftPageContainer, rightPageContainer;
    Ref<BestiaryEnemyDetail> viewBestiaryEntryOverlay;
    Ref<ImageCarousel> bestiaryCarousel;
    Ref<Object> closeButton; // of the book: the overlay has its own
    Ref<BestiaryIcon> bestiaryIconPrefab;

    void ViewEnemy(int index);
    void ViewPreviousEnemy() { Step(-1); }
    void ViewNextEnemy() { Step(1); }
    void CloseOverlay();

    // In the order of the kinds. One that is new to the history counts as looked at; without a history none does.
    static History Arranged(const std::vector<Ref<EnemyData>>& kinds, const History* stored);

    void Enabled() override;
    void Disabled() override;

private:
    void Initialize();
    void LoadBestiaryHistory();
    void SaveBestiaryHistory() const;
    int NextSeen(int from, int by) const; // -1 when there is none
    void Step(int by);
    void ChangeCurrentlyViewedEnemy(int index);
    void ShowGrid(bool shown) const;

    bool _initialized = false;
    std::shared_ptr<BestiaryHistorySaveData> _bestiaryHistory;
    int _currentEnemyIndex = 0;
};

class BestiaryManager::BestiaryHistorySaveData : public SaveObjectData {
    FIELDS(BestiaryHistorySaveData, SaveObjectData, bestiaryHistory)

public:
    static constexpr const char* KEY = "BestiaryHistory";
    BestiaryHistorySaveData() : SaveObjectData(false, DataSerializer::SaveType::BASE) {}
    std::string Name() const override { return KEY; }

    std::shared_ptr<EnemyData::BestiarySaveData> bestiaryHistory;
};
