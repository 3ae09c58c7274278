#include "game/run/SecretSeedManager.h"

#include "game/run/StaticGameData.h"

using SecretSeedManagerSaveData = SecretSeedManager::SecretSeedManagerSaveData;
REGISTER(SecretSeedManager, SecretSeedManagerSaveData);

Ref<SecretSeed> SecretSeedManager::Find(const std::string& seed) const {
    for (auto& secret : _secretSeeds)
        if (secret->seed == seed) return secret;
    return nullptr;
}

void SecretSeedManager::CheckAndSetUpSecretSeed() {
    _currentSecretSeed = Find(StaticGameData.currentSeed);
    if (_currentSecretSeed) _currentSecretSeed->SetUpSecretSeed();
}

void SecretSeedManager::SaveSecretSeedData() const {
    auto record = std::make_shared<SecretSeedManagerSaveData>();
    if (_currentSecretSeed) {
        record->_currentSecretSeedName = _currentSecretSeed->name;
        record->_currentSecretSeedData = _currentSecretSeed->GetSecretSeedSaveData();
    }
    record->Save();
}

void SecretSeedManager::LoadSecretSeedData() {
    _currentSecretSeed = nullptr; // another player's, who was logged in before
    auto record =
        DataSerializer::Load<SecretSeedManagerSaveData>(SecretSeedManagerSaveData::KEY, DataSerializer::SaveType::RUN);
    if (!record) return;
    for (auto& secret : _secretSeeds)
        if (secret->name == record->_currentSecretSeedName) {
            _currentSecretSeed = secret;
            if (record->_currentSecretSeedData) secret->LoadSecretSeedData(*record->_currentSecretSeedData);
        }
}
