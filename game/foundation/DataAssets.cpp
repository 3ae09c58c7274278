#include "engine/physics/PhysicsMaterial.h"
#include "game/audio/UISfx.h"
#include "game/enemies/EnemyAttack.h"
#include "game/enemies/SpawnData.h"
#include "game/map/BackgroundData.h"
#include "game/map/MapDataBattle.h"
#include "game/pegboard/LongPegSnapData.h"
#include "game/pegboard/PegLayout.h"
#include "game/pegboard/PegSlimeData.h"
#include "game/run/LoadMapData.h"
#include "game/ui/menus/SeedDisplay.h"

// Assets that are nothing but data.
REGISTER(SpawnData, EnemyAttack, PegLayout, LongPegSnapData, PegSlimeData, BackgroundData, UISfx, LoadMapData,
         SeedSymbols, MapDataBattle, MapDataTreasure, MapDataShop);
