#include "game/orb/OrbMarkers.h"

#include "game/orb/PachinkoBall.h"

REGISTER(ActivateCritOnDraw, GuaranteedCrit, RefreshBoardOnFired, RefreshBoardOnDiscard, ShuffleSpecialPegsOnDiscard,
         CannotBeRemoved, NavigationOrb, EggPachinko, BreakVines, NoDamageOnCollideWithRivureraVine,
         DemonSquirrelBlackHoleAchievementChecker, BreakPegShieldOnHit, DestroyPegsOnHit, DetonateBomb,
         AddCoinsWhenDrawn, CreateSpecialPegsWhenDrawn, CopyOrbOnReload, DontPopSpecialPegsOnHit,
         AttackDamageModifiableRules, Multihit, MultihitOnPegType, PachinkoBuff, BuffFirstPegHit, Multiball);

void AttackDamageModifiableRules::OnValidate() {
    Publish("REG_TO_CRIT_BOOST_MOD", regularBoostAppliesToCritMod);
    Publish("CRIT_TO_REG_BOOST_MOD", critBoostAppliesToRegularMod);
}
