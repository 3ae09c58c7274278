#pragma once

#include "engine/interface/Label.h"
#include "game/relics/Class.h"

class Animator;
class ClassInfo;
class OverallProgressManager;

// Stands for a class on the progress page: unfolded while that class's numbers are shown, folded while another's are.
class ClassTab : public Component {
    FIELDS(ClassTab, Component, characterSprite, tabAnimator, tabBackground, riredavurDisplay)
    OPERATIONS(&ClassTab::Clicked)

public:
    NESTED_ENUM(TabState, FOLDED = 0, IDLE = 1, UNFOLDED = 2)

    Ref<Image> characterSprite, tabBackground;
    Ref<Animator> tabAnimator;
    Ref<Label> riredavurDisplay; // the hardest level won
    Class character{};

    void Initialize(const ClassInfo& info, Ref<OverallProgressManager> manager);
    bool IsUnlocked() const { return _isUnlocked; }
    void Clicked();
    void Unfold() { ChangeTo(TabState::UNFOLDED); }
    void Fold() { ChangeTo(TabState::FOLDED); }
    void AnimateToIdle() { ChangeTo(TabState::IDLE); }

    void Frame() override { _animTriggeredThisFrame = false; }

private:
    void ChangeTo(TabState state);
    TabState _tabState = TabState::IDLE;
    bool _animTriggeredThisFrame = false, _isUnlocked = false;
    Ref<OverallProgressManager> _manager;
};

// The book's page of runs and wins: those of all classes, or of the one whose tab is chosen.
class OverallProgressManager : public Component {
    FIELDS(OverallProgressManager, Component, classInfoList, classTabPrefab, classTabParent, winsText, totalRunsText,
           runsHeaderText, leftTabButtonGraphic, rightTabButtonGraphic)

public:
    std::vector<Ref<ClassInfo>> classInfoList; // by the class's number
    Ref<ClassTab> classTabPrefab;
    Ref<Object> classTabParent;
    Ref<Label> winsText, totalRunsText, runsHeaderText;
    Ref<Object> leftTabButtonGraphic, rightTabButtonGraphic; // prompts for pads

    void Initialize();
    void PopulateFieldsDefault();
    void PopulateFields(Class forClass);
    void SelectTab(Ref<ClassTab> tab);
    void SelectNoTabs();
    void OnClassTabClicked(Ref<ClassTab> tab);
    void IsActive(bool active);
    bool IsActive() const { return _isActive; }
    const std::vector<Ref<ClassTab>>& classTabs() const { return _classTabs; }
    int selectedTabIndex() const { return _selectedTabIndex; } // -1 for none

    void Frame() override;

private:
    void Cycle(int by);
    void Show(const std::string& header, int wins, int runs);
    std::vector<Ref<ClassTab>> _classTabs;
    int _selectedTabIndex = -1;
    bool _isActive = false;
};
