#pragma once

#include "engine/Engine.h"

class Relic;

// What a variant keeps of itself in a saved run.
class SecretSeedSaveData : public Described {
    FIELDS(SecretSeedSaveData, Described)
};

// A variant of the run, for players who enter its seed.
class SecretSeed : public Asset {
    FIELDS(SecretSeed, Asset, seed, unlockAndAddRelics)

public:
    std::string seed; // ten digits from 0 to 8
    std::vector<Ref<Relic>> unlockAndAddRelics;

    virtual void SetUpSecretSeed(); // at the run's start
    virtual std::shared_ptr<SecretSeedSaveData> GetSecretSeedSaveData() const { return nullptr; }
    virtual void LoadSecretSeedData(const SecretSeedSaveData&) {}

    void OnValidate() override;

protected:
    void CheckChances(const std::string& what, std::initializer_list<float> chances) const; // whether they add up to 1
};
