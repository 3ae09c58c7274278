#pragma once

#include "game/battle/PlayerHealthController.h"
#include "game/save/SaveObjectData.h"

// The run's record.
class PlayerHealthController::PlayerStatsSaveData : public SaveObjectData {
    FIELDS(PlayerStatsSaveData, SaveObjectData, _playerHealth, _playerMaxHealth, _reductionToPlayerMaxHealth,
           _damageEvasionRandomState)

public:
    static constexpr const char* KEY = "PlayerHealthController";
    PlayerStatsSaveData() : PlayerStatsSaveData(0, 0, nullptr, 0) {}
    PlayerStatsSaveData(float health, float maxHealth, std::shared_ptr<SerializableRandomState> evasion,
                        float reductionToMaxHealth)
        : SaveObjectData(true, DataSerializer::SaveType::RUN), _playerHealth(health), _playerMaxHealth(maxHealth),
          _reductionToPlayerMaxHealth(reductionToMaxHealth), _damageEvasionRandomState(std::move(evasion)) {}
    std::string Name() const override { return KEY; }

    float PlayerHealth() const { return _playerHealth; }
    float PlayerMaxHealth() const { return _playerMaxHealth; }
    float ReductionToPlayerMaxHealth() const { return _reductionToPlayerMaxHealth; }
    std::shared_ptr<SerializableRandomState> DamageEvasionRandomState() const { return _damageEvasionRandomState; }

private:
    float _playerHealth, _playerMaxHealth, _reductionToPlayerMaxHealth;
    std::shared_ptr<SerializableRandomState> _damageEvasionRandomState;
};
