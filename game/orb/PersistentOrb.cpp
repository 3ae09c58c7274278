#include "game/orb/PersistentOrb.h"

#include "game/relics/RelicManager.h"

REGISTER(PersistentOrb);

int PersistentOrb::modifiedPersistLevel() const {
    return basePersistLevel + (RelicActive(RelicEffect::ALL_ORBS_PERSIST) ? 1 : 0);
}

void PersistentOrb::ResetPersistenceLevel() {
    remainingPersistence = modifiedPersistLevel();
    SetPersistParam(remainingPersistence);
}

void PersistentOrb::SetPersistParam(int level) { Publish("PERSIST_LEVEL", level + 1); }
