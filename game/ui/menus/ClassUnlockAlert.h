#pragma once

#include "engine/Engine.h"

// Announces a class that the run has unlocked, by its outline.
class ClassUnlockAlert : public Component {
    FIELDS(ClassUnlockAlert, Component, silhouettes)

public:
    std::vector<Ref<Object>> silhouettes; // by class
    void SetClass();
};
