#include "engine/physics/PhysicsMaterial.h"
#include "game/foundation/BackgroundData.h"
#include "game/foundation/EnemyAttack.h"
#include "game/foundation/LoadMapData.h"
#include "game/foundation/LongPegSnapData.h"
#include "game/foundation/MapDataBattle.h"
#include "game/foundation/PegLayout.h"
#include "game/foundation/PegSlimeData.h"
#include "game/foundation/SeedDisplay.h"
#include "game/foundation/SpawnData.h"
#include "game/foundation/UISfx.h"

// Assets that are nothing but data.
REGISTER(SpawnData, EnemyAttack, PegLayout, LongPegSnapData, PegSlimeData, BackgroundData, UISfx, LoadMapData,
         SeedSymbols, MapDataBattle, MapDataTreasure, MapDataShop);
