#pragma once

#include "engine/Engine.h"

// Copies of one template for what is shown often, kept inactive until they are needed.
class ObjectPool : public Component {
    FIELDS(ObjectPool, Component, Prefab, instanceOnStart, poolAmount)

public:
    std::vector<Ref<Object>> PooledObjects;
    Ref<Object> Prefab;
    bool instanceOnStart = true;
    int poolAmount = 10;
    bool instantiated = false;

    void CreatePool(int amount, Ref<Object> prefab);
    // Still inactive. None when all are in use, unless the pool may grow.
    Ref<Object> GetPooledObject(bool grow = false);
    template <class T>
    Ref<T> GetPooledObject(bool grow = false) {
        auto pooled = GetPooledObject(grow);
        return pooled ? pooled->Get<T>() : nullptr;
    }
    void DestroyAllPooledObjects();

    void Started() override;

private:
    Ref<Object> AddOne();
};

// One object for each template, made when it is first asked for.
class ObjectPoolerDict : public Component {
    FIELDS(ObjectPoolerDict, Component)

public:
    Ref<Object> InstantiateObject(Ref<Object> prefab);
    void Disabled() override { _pooledPrefabsDict.clear(); }

private:
    std::map<uint64_t, Ref<Object>> _pooledPrefabsDict;
};
