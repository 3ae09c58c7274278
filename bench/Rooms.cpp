#include "bench/Bench.h"
#include "engine/app/App.h"
#include "game/map/MapData.h"
#include "tests/game/battle/StartBattle.h"

bool MeasureRooms() {
    StartOptions options;
    options.headless = true;
    options.scene = "TestEmpty";
    App app(options);
    auto enter = [&](KobbinSceneLoader::Scene scene) {
        KobbinSceneLoader::Instance()->LoadScene(scene, LoadMode::Single, false, 0);
        do app.Frame();
        while (World::ActiveScene().name != KobbinSceneLoader::SceneToString(scene));
    };
    app.Frame();
    BeginRun({Content::Template("StoneOrb-Lvl1")});
    double slowest = 0;
    using enum KobbinSceneLoader::Scene;
    for (auto& [scene, content] : {std::pair(TREASURE, "forest_chest"),
                                   {SHOP_SCENARIO, "forest_shop"},
                                   {TEXT_SCENARIO, "event_dice"},
                                   {PEG_MINIGAME, "mini_orbs"}}) {
        auto data = Content::Get<MapData>(content);
        data->Setbackground(Content::Template("ForestBackground"));
        data->SetpegboardFrame(Content::Template("PegboardFrame"));
        slowest = std::max(slowest, Measure(7, [&] {
                               StaticGameData::dataToLoad = data;
                               enter(scene);
                           }));
    }
    return Report("Loading the slowest room without a battle", slowest, 300, "ms");
}
