#pragma once

#include "engine/Engine.h"
#include "engine/platform/Display.h"

// Notices when the display changes its size or rate.
class DisplayManager : public Component {
    FIELDS(DisplayManager, Component)

public:
    using DisplayChanged = Event<>;
    static inline DisplayChanged OnDisplayChanged;
    static bool AreResolutionsDifferent(const Resolution& a, const Resolution& b) { return !(a == b); }

    void Enabled() override;
    void Frame() override;

private:
    void Note(const Resolution& current);
    Resolution _currentResolution;
};
