#include "game/settings/DisplayManager.h"

REGISTER(DisplayManager);

void DisplayManager::Enabled() { Note(Display::CurrentResolution()); }

void DisplayManager::Frame() {
    Resolution current = Display::CurrentResolution();
    if (AreResolutionsDifferent(current, _currentResolution)) Note(current);
}

void DisplayManager::Note(const Resolution& current) {
    _currentResolution = current;
    OnDisplayChanged();
}
