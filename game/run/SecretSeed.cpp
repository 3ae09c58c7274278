#include "game/run/SecretSeed.h"

#include "game/relics/Relic.h"
#include "game/relics/RelicManager.h"
#include "game/run/SeedUtils.h"

REGISTER(SecretSeedSaveData, SecretSeed);

void SecretSeed::SetUpSecretSeed() {
    for (auto& relic : unlockAndAddRelics) Relics()->AddRelic(relic);
}

void SecretSeed::OnValidate() {
    if (seed.size() != SeedUtils::NUMBER_OF_DIGITS_IN_SEED)
        Log::Error("Secret seed " + name + " not of correct length. " + std::to_string(seed.size()) + " instead of " +
                   std::to_string(SeedUtils::NUMBER_OF_DIGITS_IN_SEED));
    const std::string problem = " is not a valid seed symbol index in " + name + ".";
    for (char digit : seed)
        if (digit < '0' || digit >= '0' + SeedUtils::NUMBER_OF_SEED_SYMBOLS) Log::Error(digit + problem);
}

void SecretSeed::CheckChances(const std::string& what, std::initializer_list<float> chances) const {
    float sum = 0;
    for (float chance : chances) sum += chance;
    if (std::abs(sum - 1) > 0.001f)
        Log::Error("Secret seed " + name + " " + what + " chances do not add up to 1.0 . They add up to " +
                   std::to_string(sum));
}
