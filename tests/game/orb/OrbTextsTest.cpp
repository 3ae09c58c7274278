#include "engine/content/Content.h"
#include "engine/text/Localization.h"
#include "game/attacks/Attack.h"
#include "game/deck/DeckManager.h"
#include "game/relics/RelicManager.h"

#include <gtest/gtest.h>
#include <set>

// Every level of every orb, as cards and panels describe it.
TEST(OrbTexts, EveryOrbHasANameOfItsOwnAndSaysAllThatItDoes) {
    Content::Open();
    std::set<std::string> names;
    for (auto& first : Content::Only<DeckManager>()->OrbPool->AvailableOrbs) {
        std::string name = first->Get<Attack>()->Name();
        EXPECT_FALSE(name.empty()) << first->name;
        EXPECT_TRUE(names.insert(name).second) << first->name << " is another " << name;
        for (Ref<Object> orb = first; orb; orb = orb->Get<Attack>()->NextLevelPrefab) {
            SCOPED_TRACE(orb->name);
            auto attack = orb->Get<Attack>();
            for (auto& key : attack->locDescStrings) EXPECT_NE(Localization::Text("Orbs/" + key), "") << key;
            EXPECT_EQ(attack->Description().find("{["), std::string::npos) << attack->Description();
        }
    }
}
