#pragma once

#include "engine/Engine.h"

// The music, and how loud the player wants it and the effects.
class BGMController : public Component {
    FIELDS(BGMController, Component)

public:
    static inline Ref<BGMController> instance;

    void SetbgmVol(float volume); // 0 to 1
    void SetsfxVol(float volume);

    void Created() override;

private:
    float _bgmVol = 0.4f, _sfxVol = 0.4f;
};
