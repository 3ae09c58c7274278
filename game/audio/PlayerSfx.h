#pragma once

#include "engine/Engine.h"
#include "engine/audio/Audio.h"

// The sounds of what happens to the player.
class PlayerSfx : public Asset {
    FIELDS(PlayerSfx, Asset, PlayerHitSfx, PlayerPoisonHitSfx, PlayerDodgeSfx, ArmourBlockSfx, ArmourBreakSfx,
           LootRewardSfx, MaxHPIncreaseSfx, PlayerHitMaxHPSFX)

public:
    const SoundClip *PlayerHitSfx = nullptr, *PlayerPoisonHitSfx = nullptr, *PlayerDodgeSfx = nullptr,
                    *ArmourBlockSfx = nullptr, *ArmourBreakSfx = nullptr, *LootRewardSfx = nullptr,
                    *MaxHPIncreaseSfx = nullptr, *PlayerHitMaxHPSFX = nullptr;
};
