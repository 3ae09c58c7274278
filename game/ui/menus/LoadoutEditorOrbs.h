#pragma once

#include "engine/Engine.h"

class DeckManager;
class ImageCarousel;
class LoadoutEditorOrbItem;
class LoadoutOrbData;

// Chooses a run's first orbs from all that the class can have.
class LoadoutEditorOrbs : public Component {
    FIELDS(LoadoutEditorOrbs, Component, orbDeckContainer, orbCatalogContainer, startingOrbsCarousel,
           orbCatalogCarousel, contextButtons, orbLoadoutItem, orbIcon)
    OPERATIONS(&LoadoutEditorOrbs::SaveOrbLoadout, &LoadoutEditorOrbs::Cancel)

public:
    using ButtonClicked = Event<>;
    ButtonClicked OnAcceptButtonClicked, OnCancelButtonClicked;

    using Entries = std::vector<std::shared_ptr<LoadoutOrbData>>;
    Entries selectedStartingOrbs;
    Ref<Object> orbDeckContainer, orbCatalogContainer;
    Ref<ImageCarousel> startingOrbsCarousel, orbCatalogCarousel;
    Ref<Object> contextButtons;
    Ref<Object> orbLoadoutItem, orbIcon; // templates of an entry and of what the catalogue shows

    void Initialize(const Entries& entries, Ref<DeckManager> deckManager);
    void SaveOrbLoadout() { OnAcceptButtonClicked(); }
    void Cancel() { OnCancelButtonClicked(); }
    void AddToStartingOrbs(Ref<Object> orbTemplate);
    void CycleLevels(Ref<LoadoutEditorOrbItem> entry);
    void DeleteOrbItem(Ref<LoadoutEditorOrbItem> entry);

    void Enabled() override;
    void Disabled() override;

private:
    void BuildCatalog(const DeckManager& deck);
    Ref<Object> MakeEntry(const std::shared_ptr<LoadoutOrbData>& orb);
    void EntrySelected(bool selected);
};
