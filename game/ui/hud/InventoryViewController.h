#pragma once

#include "engine/Engine.h"

// The view of the whole deck.
class InventoryViewController : public Component {
    FIELDS(InventoryViewController, Component)

public:
    using InventoryViewToggle = Event<bool>;
    static inline InventoryViewToggle onInventoryViewToggled;
    static inline bool isOpen = false, wasOpenThisFrame = false;
};
