#include "game/run/SeedUtils.h"

#include "engine/platform/DateTime.h"
#include "game/run/SecretSeedManager.h"

std::string SeedUtils::CreateNewRandomSeed(Ref<SecretSeedManager> secretSeeds) {
    RandomGenerator generator; // the game's own goes on undisturbed
    generator.Seed(int(DateTime::Now().microseconds));
    std::string seed;
    do {
        seed.clear();
        for (int i = 0; i < NUMBER_OF_DIGITS_IN_SEED; i++)
            seed += char('0' + generator.Range(0, NUMBER_OF_SEED_SYMBOLS));
    } while (secretSeeds && secretSeeds->IsSecretSeed(seed));
    return seed;
}

void SeedUtils::SetMaxSeedValue() {
    maxSeedValue = int((std::pow(double(NUMBER_OF_SEED_SYMBOLS), NUMBER_OF_DIGITS_IN_SEED) - 1) / 2);
}

int SeedUtils::ConvertSeedFromSymbolsToInt(const std::string& seed) {
    if (maxSeedValue == 0) SetMaxSeedValue();
    double sum = 0, place = 1; // the leftmost digit counts least
    for (char digit : seed) {
        sum += (digit - '0') * place;
        place *= NUMBER_OF_SEED_SYMBOLS;
    }
    return Saturate<int>(sum - maxSeedValue);
}

bool SeedUtils::IsStringAValidSeed(const std::string& copied) {
    return copied.size() == NUMBER_OF_DIGITS_IN_SEED && copied.find_first_not_of("123456789") == std::string::npos;
}

std::string SeedUtils::ToCopied(const std::string& seed) {
    std::string copied = seed;
    for (char& digit : copied) digit++;
    return copied;
}

std::string SeedUtils::FromCopied(const std::string& copied) {
    std::string seed = copied;
    for (char& digit : seed) digit--;
    return seed;
}
