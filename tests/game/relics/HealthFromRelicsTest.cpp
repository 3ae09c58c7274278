#include "engine/core/ContentFolder.h"
#include "engine/text/Localization.h"
#include "game/relics/Relic.h"
#include "game/run/FloatVariable.h"
#include "tests/game/pegboard/PegGame.h"

namespace {

class HealthFromRelics : public PegGame {};

// On every 15th peg, or a hundred times in a run
TEST_F(HealthFromRelics, SoIsWhenTheyTakeEffect) {
    Localization::Load(ContentFolder() / "texts");
    for (auto* counts : {&RelicManager::relicCountdownValues, &RelicManager::relicUsesPerRunCounts})
        for (auto& [effect, count] : *counts) {
            auto relic = relics->GetRelicForEffectFromAllData(effect);
            bool inWords = count < 3;
            if (inWords || !relic || effect == RelicEffect::ARMOUR_ON_PEGS_HIT) continue; // which does nothing
            std::string text = Localization::EnglishText(relic->descKey());
            EXPECT_NE(text.find(std::to_string(count)), text.npos) << relic->name << " " << count << ": " << text;
        }
}

TEST_F(HealthFromRelics, IsWhatTheirTextsSay) {
    Localization::Load(ContentFolder() / "texts");
    for (bool more : {false, true})
        for (auto name : {"max_health_small", "max_health_medium", "max_health_large"}) {
            relics->Reset();
            FloatVariable::MaxHealth()->Reset();
            FloatVariable::Health()->Set(50);
            float before = FloatVariable::MaxHealth()->Value();
            if (more) Gain({"increase_max_hp_gain"});
            Gain({name});
            auto relic = Content::Get<Relic>(name);
            auto gain = float(std::stoi(Localization::EnglishText(relic->descKey()))); // +15 maximum health.
            EXPECT_EQ(FloatVariable::MaxHealth()->Value(), before + gain + float(more)) << name;
            EXPECT_EQ(FloatVariable::Health()->Value(), 50 + gain + float(more)) << name;
            relics->RemoveRelic(relic->effect);
            EXPECT_EQ(FloatVariable::MaxHealth()->Value(), before + float(more)) << name;
        }
}

}
