#pragma once

#include "engine/Engine.h"

class DeckManager;
class PlayerHealthController;
class PlayerStatusEffectController;
class RelicManager;

// Adds to what its orb deals for each peg. Asked for a regular shot (critCount 0) and for a critical one (1). Whatever
// a kind needs may be missing outside battles; it adds nothing then.
class AttackBaseDamageModifier : public Component {
    FIELDS(AttackBaseDamageModifier, Component)

public:
    virtual int GetDamageMod(Ref<DeckManager>, Ref<RelicManager>, Ref<PlayerHealthController>,
                             Ref<PlayerStatusEffectController>, int /*critCount*/) {
        return 0;
    }
    // Settled once a shot, and subject to some relics.
    virtual int GetStaticDamageMod(Ref<DeckManager>, Ref<RelicManager>, Ref<PlayerHealthController>,
                                   Ref<PlayerStatusEffectController>, int /*critCount*/) {
        return 0;
    }
};

// Adds to the whole attack, however many pegs it hit. An orb's first one counts.
class AttackFlatDamageModifier : public Component {
    FIELDS(AttackFlatDamageModifier, Component, addOnlyForAttack)

public:
    bool addOnlyForAttack = true; // not to what is shown before
    virtual int GetFlatDamageMod(Ref<DeckManager>, Ref<RelicManager>, int /*critCount*/) { return 0; }
};
