#include "game/map/SeededShopNodeData.h"
#include "game/rooms/ShopItem.h"
#include "game/rooms/ShopManager.h"
#include "game/run/CurrencyManager.h"
#include "tests/game/rooms/Rooms.h"

namespace {

class ShopRoom : public Rooms {
protected:
    void EnterShop(int gold, int place = 13) {
        Enter(KobbinSceneLoader::Scene::SHOP_SCENARIO, Content::Get<MapDataShop>("forest_shop"), place);
        CurrencyManager::Instance()->AddGold(gold);
        Pass(1);
    }
    static Ref<ShopManager> Shop() { return World::Find<ShopManager>(); }
};

TEST_F(ShopRoom, Looks) {
    EnterShop(60);
    app.SavePicture("/tmp/s1.png");
    Press("Right");
    Press("Return");
    Pass(0.5f);
    app.SavePicture("/tmp/s2.png");
    Press("Return");
    Pass(0.5f);
    app.SavePicture("/tmp/s3.png");
    Shop()->CloseStore();
    Pass(4);
    app.SavePicture("/tmp/s4.png");
}

}
