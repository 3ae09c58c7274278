#include "game/foundation/ObjectPool.h"

REGISTER(ObjectPool, ObjectPoolerDict);

void ObjectPool::Started() {
    if (!instantiated && instanceOnStart) CreatePool(poolAmount, Prefab);
}

void ObjectPool::CreatePool(int amount, Ref<Object> prefab) {
    instantiated = true;
    if (!PooledObjects.empty()) return;
    Prefab = prefab;
    poolAmount = amount;
    for (int i = 0; i < amount; i++) AddOne();
}

Ref<Object> ObjectPool::AddOne() {
    auto copy = Prefab->Copy(object);
    copy->SetActive(false);
    PooledObjects.push_back(copy);
    return copy;
}

Ref<Object> ObjectPool::GetPooledObject(bool grow) {
    for (auto& pooled : PooledObjects)
        if (pooled && !pooled->ActiveInHierarchy()) return pooled;
    return grow ? AddOne() : nullptr;
}

void ObjectPool::DestroyAllPooledObjects() {
    for (Object* child : std::vector(object->Children())) child->Destroy();
    PooledObjects.clear();
}

Ref<Object> ObjectPoolerDict::InstantiateObject(Ref<Object> prefab) {
    auto& known = _pooledPrefabsDict[prefab.Key()];
    if (!known) known = prefab->Copy();
    return known;
}
