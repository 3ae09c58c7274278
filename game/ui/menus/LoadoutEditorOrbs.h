#pragma once

#include "game/ui/menus/LoadoutEditor.h"

class ImageCarousel;
class LoadoutEditorOrbItem;
class LoadoutOrbData;

// Chooses a run's first orbs from all that the class can have.
class LoadoutEditorOrbs : public LoadoutEditor {
    FIELDS(LoadoutEditorOrbs, LoadoutEditor, orbDeckContainer, orbCatalogContainer, startingOrbsCarousel,
           orbCatalogCarousel, orbLoadoutItem, orbIcon)
    OPERATIONS(&LoadoutEditorOrbs::SaveOrbLoadout)

public:
    using Entries = std::vector<std::shared_ptr<LoadoutOrbData>>;
    Entries selectedStartingOrbs;
    Ref<Object> orbDeckContainer, orbCatalogContainer;
    Ref<ImageCarousel> startingOrbsCarousel, orbCatalogCarousel;
    Ref<Object> orbLoadoutItem, orbIcon; // templates of an entry and of what the catalogue shows

    void Initialize(const Entries& entries);
    void SaveOrbLoadout() { OnAcceptButtonClicked(); }
    void AddToStartingOrbs(Ref<Object> orbTemplate);
    void CycleLevels(Ref<LoadoutEditorOrbItem> entry);
    void DeleteOrbItem(Ref<LoadoutEditorOrbItem> entry);

    void Enabled() override;

private:
    void BuildCatalog();
    Ref<Object> MakeEntry(const std::shared_ptr<LoadoutOrbData>& orb);
};
