#pragma once

#include "engine/Engine.h"

// What content can do to whole objects.

class DestroyAfterSeconds : public Component {
    FIELDS(DestroyAfterSeconds, Component, seconds)

public:
    float seconds = 0;
    void Started() override { StartRoutine(Wait()); }

private:
    Routine Wait();
};

class ObjectDestroyer : public Component {
    FIELDS(ObjectDestroyer, Component)
    OPERATIONS(&ObjectDestroyer::DestroyThisObject)

public:
    void DestroyThisObject() { object->Destroy(); }
};

class DestroyObjectsWithTag : public Component { // when the scene starts
    FIELDS(DestroyObjectsWithTag, Component, tagToDestroy)

public:
    std::string tagToDestroy;
    void Started() override;
};

class ObjectEnabler : public Component {
    FIELDS(ObjectEnabler, Component, toEnable)
    OPERATIONS(&ObjectEnabler::Enable)

public:
    Ref<Object> toEnable;
    void Enable() { toEnable->SetActive(true); }
};
