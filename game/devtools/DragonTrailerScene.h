#pragma once

#include "engine/Engine.h"

// A shot for a trailer: the goblin walks in, then the camera finds what waits for it.
class DragonTrailerScene : public Component {
    FIELDS(DragonTrailerScene, Component, kobbin, kobbinAnimator, cam, kobbinEndPos, cameraEndPos, kobbinMoveTime,
           cameraMoveTime)

public:
    static constexpr const char* MovingAnimParam = "moving";
    Ref<Object> kobbin, cam;
    Ref<Animator> kobbinAnimator;
    Ref<Object> kobbinEndPos, cameraEndPos;
    float kobbinMoveTime = 2, cameraMoveTime = 4; // seconds
    void Enabled() override;
};
