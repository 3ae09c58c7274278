#include "engine/content/Content.h"
#include "engine/core/ContentFolder.h"
#include "engine/core/Scene.h"
#include "engine/dialogue/Conversation.h"
#include "engine/text/Localization.h"
#include "game/attacks/Attack.h"
#include "game/deck/DeckManager.h"
#include "game/enemies/Enemy.h"
#include "game/enemies/EnemyData.h"
#include "game/enemies/SpawnData.h"
#include "game/foundation/ListExtensions.h"
#include "game/map/MapController.h"
#include "game/map/MapDataScenario.h"
#include "game/map/MapNode.h"
#include "game/profile/AssetLoading.h"

#include <iostream>

namespace {

// What is complete in itself, but not named where the game looks for it: nobody would ever miss it.
std::vector<std::string> Forgotten() {
    std::vector<std::string> errors;
    AssetLoading::Instance()->LoadBestiary();
    auto& book = AssetLoading::Instance()->EnemyDataTable;
    for (auto& spawn : Content::All<SpawnData>()) {
        auto key = Content::Get<Enemy>(spawn->enemyAssetReference)->locKey;
        if (!book.Contains(key.empty() ? spawn->enemyAssetReference + EnemyData::NAME_SUFFIX : key))
            errors.push_back("The book doesn't know the enemy " + spawn->enemyAssetReference + ": it has no EnemyData");
    }

    auto& pool = Content::Only<DeckManager>()->OrbPool->AvailableOrbs;
    for (auto& name : Content::NamesLabelled("Orbs")) {
        auto orb = Content::Template(name);
        if (orb->Get<Attack>()->Level == 1 && !Contains(pool, orb))
            errors.push_back("The game doesn't offer the orb " + name + ": AllOrbs lacks it");
    }

    std::vector<Ref<MapData>> events;
    for (auto* act : {"ForestAct", "CastleAct", "MinesAct", "CoreAct"}) {
        auto map = Content::Get<MapController>(act);
        events.insert(events.end(), map->potentialRandomScenarios().begin(), map->potentialRandomScenarios().end());
        for (auto& node : map->object->GetAllInChildren<MapNode>(true))
            events.insert(events.end(), node->potentialMapData().begin(), node->potentialMapData().end());
    }
    for (auto& event : Content::All<MapDataScenario>())
        if (!Contains(events, Ref<MapData>(event))) errors.push_back("No act has the event " + event->name);
    return errors;
}

// Makes everything there is, in the common game or an edition.
std::vector<std::string> ObjectErrors(const std::string& edition) {
    contentEdition = edition;
    Content::Open();
    auto errors = Content::Check();
    if (errors.empty() && edition.empty()) errors = Forgotten();
    World::Reset(); // with what scenes leave out of those they are made from
    return errors;
}

}

// The build stops when something in the content is wrong.
int main() {
    auto errors = ObjectErrors("");
    if (errors.empty())
        for (auto& edition : std::filesystem::directory_iterator(ContentFolder() / "editions"))
            for (auto& error : ObjectErrors(edition.path().filename())) errors.push_back(error);
    try {
        Localization::Load(ContentFolder() / "texts");
    } catch (const std::exception& error) {
        errors.push_back(error.what());
    }
    auto conversationErrors = Conversation::Open(ContentTexts("conversations"));
    errors.insert(errors.end(), conversationErrors.begin(), conversationErrors.end());
    for (const std::string& error : errors) std::cout << error << '\n';
    return errors.empty() ? 0 : 1;
}
