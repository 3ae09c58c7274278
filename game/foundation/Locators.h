#pragma once

#include "engine/Engine.h"

// Marks where pieces of the interface find their place.
class BossHealthBarIconLocator : public Component {
    FIELDS(BossHealthBarIconLocator, Component)
};
class HealAnimLocator : public Component {
    FIELDS(HealAnimLocator, Component)
};
class UpcomingEnemyViewLocator : public Component {
    FIELDS(UpcomingEnemyViewLocator, Component)
};
