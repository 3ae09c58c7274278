#include "game/ui/hud/InventoryViewController.h"

REGISTER(InventoryViewController);
