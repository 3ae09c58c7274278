#pragma once

#include "engine/core/Component.h"

class PlayerHealthController;

// What is for sale has its price in gold. Under one of the challenges the player pays with health instead, and must
// have some left.
struct Payment {
    static bool CanPay(int gold);
    static void Pay(int gold, const Ref<PlayerHealthController>& player);
};
