#pragma once

#include "engine/interface/Canvas.h"

class PachinkoFireButton;
class PlayfieldMouseDetector;

// Shows the fire button while it is of use.
class ConditionalFireButton : public Component {
    FIELDS(ConditionalFireButton, Component, _mouseDetector, pachinkoFireButton)

public:
    void Created() override;
    void Enabled() override;

private:
    void Refresh();
    void Show(bool shown);
    void SetEndable(bool endable);
    Routine RefreshNextFrame();

    Ref<PlayfieldMouseDetector> _mouseDetector;
    Ref<PachinkoFireButton> pachinkoFireButton;
    Ref<Canvas> _canvas;
    bool _isShotEndable = false;
};
