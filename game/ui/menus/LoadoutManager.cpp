#include "game/ui/menus/LoadoutManager.h"

#include "engine/interface/Canvas.h"
#include "engine/motion/Tween.h"
#include "game/deck/DeckManager.h"
#include "game/input/Selecting.h"
#include "game/platform/AchievementManager.h"
#include "game/profile/PersistentPlayerData.h"
#include "game/relics/RelicManager.h"
#include "game/run/StaticGameData.h"
#include "game/ui/common/ImageCarousel.h"
#include "game/ui/menus/CharacterSelectController.h"
#include "game/ui/menus/LoadoutEditorOrbs.h"
#include "game/ui/menus/LoadoutEditorRelics.h"
#include "game/ui/menus/LoadoutIcon.h"
#include "game/ui/menus/LoadoutOrbData.h"
#include "game/ui/menus/RiredavurLevelSelector.h"
#include "game/ui/menus/SeedInputPopup.h"
#include "game/ui/menus/SelectableCharacter.h"

REGISTER(LoadoutManager);

// The next run

void LoadoutManager::Created() {
    Relics()->ResetRelicPools();
    ClassChange(Class::Kobbin);
    Listen(characterSelectController->OnSelectedClassChanged,
           [this](Ref<SelectableCharacter> character) { ClassChange(character); });
    characterSelectController->isInLoadoutShowcase = false;
    Listen(orbLoadoutEditorPanel->OnAcceptButtonClicked, &LoadoutManager::SaveStartingOrbsAndSwitchToBaseLoadout);
    Listen(orbLoadoutEditorPanel->OnCancelButtonClicked, &LoadoutManager::ReturnToBaseLoadoutFromOrbEditor);
    Listen(relicLoadoutEditorPanel->OnAcceptButtonClicked, &LoadoutManager::SaveRelicsAndSwitchToBaseLoadout);
    Listen(relicLoadoutEditorPanel->OnCancelButtonClicked, &LoadoutManager::ReturnToBaseLoadoutFromRelicEditor);
}

void LoadoutManager::Enabled() {
    StaticGameData.currentSeed.clear();
    StaticGameData.seedSet = false;
}

void LoadoutManager::ClassChange(Ref<SelectableCharacter> character) { ClassChange(character->characterClass); }

void LoadoutManager::ClassChange(Class chosen) {
    Relics()->PopulateRelicPools(chosen);
    Deck()->pools.SetupClassOrbPools(chosen);
    if (!_hasCustomLoadout) TakeClassLoadout();
    StaticGameData.StartingRelics = StartingRelics;
}

void LoadoutManager::TakeClassLoadout() {
    auto loadout = Relics()->Loadout();
    StartingOrbs = loadout->StartingOrbs;
    StartingRelics = loadout->StartingRelics;
}

bool LoadoutManager::IsCustomRun() const { return _hasCustomLoadout || seedInputPopup->hasCustomSeed; }

void LoadoutManager::SetupDataForNewGame() {
    AchievementManager::AchievementsOn = !IsCustomRun();
    StaticGameData.StartingOrbs = StartingOrbs;
    StaticGameData.StartingRelics = StartingRelics;
    PersistentPlayerData::Instance().ClobberBestiaryDataWithMemoryValues();
    OnPlayClicked();
}

// The loadout's screen

void LoadoutManager::MoveToLoadoutSelection() {
    if (_change.Running()) return;
    RiredavurParticleSystem->DisableSystem();
    ShowLoadout();
    SwitchScreens(characterSelectCanvasGroup, loadoutBaseDisplayCanvasGroup);
    characterSelectController->isInLoadoutShowcase = bool(characterSelectController->currentlySelectedInstance);
}

void LoadoutManager::ReturnFromLoadoutSelection() {
    if (_change.Running()) return;
    SwitchScreens(loadoutBaseDisplayCanvasGroup, characterSelectCanvasGroup);
    _change.OnComplete([this] {
        if (PersistentPlayerData::Instance().RiredavurActive) RiredavurParticleSystem->EnableSystem();
    });
    characterSelectController->isInLoadoutShowcase = false;
    customLoadoutWarning->SetActive(IsCustomRun());
}

// One fades out, then the other in. What is leaving can't be used any more.
void LoadoutManager::SwitchScreens(Ref<CanvasGroup> from, Ref<CanvasGroup> to) {
    from->interactable = false;
    Sequence change(this);
    change.Append(Tween::Fade(from, 0, canvasFadeTime));
    change.Call([from, to] {
        from->object->SetActive(false);
        to->interactable = true;
        to->alpha = 0;
        to->object->SetActive(true);
    });
    change.Append(Tween::Fade(to, 1, canvasFadeTime));
    _change = change;
}

void LoadoutManager::ShowLoadout() {
    PopulateOrbUI(StartingOrbs);
    PopulateRelicUI(StartingRelics);
}

void LoadoutManager::PopulateOrbUI(const std::vector<Ref<Object>>& orbs) {
    _startingOrbData.clear();
    for (auto& orb : orbs) {
        auto known = std::ranges::find(_startingOrbData, orb->name, [](auto& data) { return data->orbTemplate->name; });
        if (known == _startingOrbData.end())
            _startingOrbData.push_back(std::make_shared<LoadoutOrbData>(orb, 1));
        else
            (*known)->SetAmount((*known)->Amount() + 1);
    }
    auto icons = std::make_shared<ImageCarousel::List>();
    for (auto& data : _startingOrbData) {
        auto icon = loadoutIcon->Copy(orbImagesContainer)->Get<LoadoutIcon>();
        icon->InitializeOrb(data->orbTemplate, data->Amount());
        icon->SetupTooltipEventsOrb();
        icons->push_back(icon->object);
    }
    orbImagesCarousel->Initialize(icons, false); // which takes the old ones away
}

void LoadoutManager::PopulateRelicUI(const std::vector<Ref<Relic>>& relics) {
    auto icons = std::make_shared<ImageCarousel::List>();
    for (auto& relic : relics) {
        auto icon = loadoutIcon->Copy(relicImagesContainer)->Get<LoadoutIcon>();
        icon->InitializeRelic(relic);
        icon->SetupTooltipEventsRelic();
        icons->push_back(icon->object);
    }
    relicImagesCarousel->Initialize(icons, false);
}

void LoadoutManager::ForgetSeed() {
    StaticGameData.currentSeed.clear();
    seedInputPopup->hasCustomSeed = false;
    seedDisplay->object->SetActive(false);
}

void LoadoutManager::DefaultLoadout() {
    TakeClassLoadout();
    ShowLoadout();
    ForgetSeed();
    _hasCustomLoadout = false;
}

void LoadoutManager::Cancel() {
    TakeClassLoadout();
    ForgetSeed();
    _hasCustomLoadout = false;
    ReturnFromLoadoutSelection();
}

// Its editors

void LoadoutManager::MoveToOrbEditor() {
    loadoutBasePanel->SetActive(false);
    orbLoadoutEditorPanel->Initialize(_startingOrbData);
    orbLoadoutEditorPanel->object->SetActive(true);
}

void LoadoutManager::MoveToRelicEditor() {
    loadoutBasePanel->SetActive(false);
    relicLoadoutEditorPanel->Initialize(StartingRelics, Relics()->Loadout());
    relicLoadoutEditorPanel->object->SetActive(true);
}

void LoadoutManager::MoveToSeedEditor() {
    loadoutBasePanel->SetActive(false);
    seedInputPopup->object->SetActive(true);
}

void LoadoutManager::SaveStartingOrbsAndSwitchToBaseLoadout() {
    _hasCustomLoadout = true;
    StartingOrbs.clear();
    for (auto& data : orbLoadoutEditorPanel->selectedStartingOrbs)
        StartingOrbs.insert(StartingOrbs.end(), size_t(data->Amount()),
                            LoadoutOrbData::AtLevel(data->orbTemplate, data->Level()));
    ReturnToBaseLoadoutFromOrbEditor();
}

void LoadoutManager::SaveRelicsAndSwitchToBaseLoadout() {
    _hasCustomLoadout = true;
    StartingRelics = relicLoadoutEditorPanel->selectedStartingRelics;
    ReturnToBaseLoadoutFromRelicEditor();
}

void LoadoutManager::ReturnToBaseLoadoutFromOrbEditor() { CloseEditor(*orbLoadoutEditorPanel->object); }
void LoadoutManager::ReturnToBaseLoadoutFromRelicEditor() { CloseEditor(*relicLoadoutEditorPanel->object); }

void LoadoutManager::CloseEditor(Object& editor) {
    editor.SetActive(false);
    ShowLoadout();
    loadoutBasePanel->SetActive(true);
    Select(editOrbsButton);
}
