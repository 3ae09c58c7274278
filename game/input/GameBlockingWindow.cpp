#include "game/input/GameBlockingWindow.h"

#include "game/map/MapPreviewOpenClose.h"
#include "game/ui/hud/InventoryViewController.h"
#include "game/ui/hud/Tutorial.h"

bool GameBlockingWindow::windowOpen() {
    return InventoryViewController::isOpen || MapPreviewOpenClose::isOpen || TutorialWindow::isOpen;
}

bool GameBlockingWindow::wasOpenThisFrame() {
    return InventoryViewController::wasOpenThisFrame || MapPreviewOpenClose::wasOpenThisFrame ||
           TutorialWindow::wasOpenThisFrame;
}

bool GameBlockingWindow::cursorChangeWindowOpen() { return windowOpen(); }
