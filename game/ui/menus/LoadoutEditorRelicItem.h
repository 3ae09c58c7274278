#pragma once

#include "engine/interface/Label.h"

class LoadoutEditorShowTooltip;
class Relic;

// One relic in the editor's list.
class LoadoutEditorRelicItem : public Component {
    FIELDS(LoadoutEditorRelicItem, Component, iconImage, nameText, deleteContextButton, tooltipDetector)
    OPERATIONS(&LoadoutEditorRelicItem::DeleteRelic)

public:
    using DeleteButtonClicked = Event<Ref<LoadoutEditorRelicItem>, Ref<Relic>>;
    using RelicItemIsSelected = Event<bool>;
    DeleteButtonClicked OnDeleteButtonClicked;
    static inline RelicItemIsSelected OnRelicItemIsSelected; // or deselected

    Ref<Image> iconImage;
    Ref<Label> nameText;
    Ref<Object> deleteContextButton; // tells which button of a pad deletes
    Ref<LoadoutEditorShowTooltip> tooltipDetector;

    void Initialize(Ref<Relic> relic);
    void DeleteRelic(); // and itself

    void Enabled() override;
    void Frame() override;
    void Disabled() override { StopListening(); }
    void Selected() override;
    void Deselected() override;

private:
    Routine DeleteAtEndOfFrame();
    void StopListening();

    Ref<Relic> _relic;
    bool _listeningForControllerInput = false, _tooltipShown = false;
};
