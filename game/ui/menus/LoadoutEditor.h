#pragma once

#include "engine/Engine.h"

// What the editors of a run's first orbs and relics share: the ways out, and the hints for a pad.
class LoadoutEditor : public Component {
    FIELDS(LoadoutEditor, Component, contextButtons)
    OPERATIONS(&LoadoutEditor::Cancel)

public:
    using ButtonClicked = Event<>;
    ButtonClicked OnAcceptButtonClicked, OnCancelButtonClicked;

    Ref<Object> contextButtons; // seen while a pad has selected an entry

    void Cancel() { OnCancelButtonClicked(); }

    void Enabled() override;
    void Disabled() override;

protected:
    void EntrySelected(bool selected);
};
