#include "game/attacks/DamageModifiers.h"

#include "game/attacks/Attack.h"
#include "game/battle/BattleController.h"
#include "game/battle/PlayerHealthController.h"
#include "game/battle/PlayerStatusEffectController.h"
#include "game/deck/DeckManager.h"
#include "game/orb/OrbBehaviour.h"
#include "game/pegboard/PegManager.h"
#include "game/relics/RelicManager.h"
#include "game/run/CurrencyManager.h"

REGISTER(AddDamageForDetonatedBombs, AddDamageForHeldCoins, AddDamageForStonesInDeck, AddDamageFromCumulativeDamage,
         AddDamageFromDamageReceived, AddDamageRelativeToMissingHealth, AddDamageWhenSelfDamaged,
         AddStatusEffectStrengthToDamage, AttackFlatDamageModifier, AddFlatDamageForShieldCount,
         AddFlatDamageForSpecialPegCount, AddFlatDamageBonusPerStatusEffectStackOnPlayer, AddFlatDamageForHeldCoins,
         BuffOtherOrbsInDeck, IgnoreNegativeDamageMods, StatusEffectDamageBooster);

using Deck = Ref<DeckManager>;
using RelicsOfRun = Ref<RelicManager>;
using Health = Ref<PlayerHealthController>;
using Statuses = Ref<PlayerStatusEffectController>;

static BattleController* FindOnce(Ref<BattleController>& battle) {
    if (!battle) battle = World::Find<BattleController>();
    return battle.Get();
}

static void Publish(const Component& modifier, std::initializer_list<std::pair<const char*, double>> parameters) {
    for (auto& [name, value] : parameters) OrbBehaviour::PublishOn(*modifier.object, name, NumberText(float(value)));
}

// For each peg

int AddDamageForDetonatedBombs::GetDamageMod(Deck, RelicsOfRun, Health, Statuses, int) {
    auto battle = FindOnce(_battleController);
    if (!battle) return 0;
    return battle->bombsThrownThisBattleRegular() * damagePerRegularBomb +
           battle->bombsThrownThisBattleRigged() * damagePerRiggedBomb;
}
void AddDamageForDetonatedBombs::OnValidate() {
    Publish(*this, {{"BOMB_DMG", damagePerRegularBomb},
                    {"BOMB_CRIT", damagePerRegularBomb},
                    {"RIGGED_DMG", damagePerRiggedBomb},
                    {"RIGGED_CRIT", damagePerRiggedBomb}});
}

int AddDamageForHeldCoins::GetDamageMod(Deck, RelicsOfRun, Health, Statuses, int critCount) {
    auto purse = CurrencyManager::Instance();
    int bonus = purse && coinModifier != 0 ? purse->GoldAmount() / coinModifier : 0;
    return critCount > 0 ? 2 * bonus : bonus;
}
void AddDamageForHeldCoins::OnValidate() { Publish(*this, {{"DMG_PER_COINS", coinModifier}}); }

int AddDamageForStonesInDeck::GetStaticDamageMod(Deck deck, RelicsOfRun, Health, Statuses, int critCount) {
    if (!deck) return 0;
    auto gone = [](const Ref<Object>& orb) { return !orb; };
    bool inBattle = !deck->battleDeck.empty() && std::none_of(deck->battleDeck.begin(), deck->battleDeck.end(), gone);
    int stones = 0;
    for (auto& orb : inBattle ? deck->battleDeck : DeckManager::completeDeck) {
        auto attack = orb ? orb->Get<Attack>() : nullptr;
        if (attack &&
            (attack->IsStone() || (includeBoulder && attack->IsBoulder()) || (includeOrbelisk && attack->IsOrbelisk())))
            stones++;
    }
    return stones * (critCount > 0 ? critPerStone : damagePerStone);
}
void AddDamageForStonesInDeck::OnValidate() {
    Publish(*this, {{"STONE_BONUS_DMG", damagePerStone}, {"STONE_BONUS_CRIT", critPerStone}});
}

int AddDamageFromCumulativeDamage::GetDamageMod(Deck, RelicsOfRun, Health health, Statuses, int critCount) {
    return health ? For(health->totalDamageTakenThisBattle(), critCount) : 0;
}
int AddDamageFromCumulativeDamage::For(float damageTaken, int critCount) const {
    return CeilToInt((critCount > 0 ? critAt100DamageTaken : damageAt100DamageTaken) * damageTaken / 100);
}

int AddDamageFromDamageReceived::GetDamageMod(Deck, RelicsOfRun, Health health, Statuses, int critCount) {
    if (!health) return 0;
    float received = health->LastSourceOfDamage() + (critCount > 0 ? health->NextToLastSourceOfDamage() : 0);
    return RoundToInt(multiplier * received);
}
void AddDamageFromDamageReceived::OnValidate() {
    OrbBehaviour::PublishOn(*object, "MULTIPLIER", multiplier == 1 ? "" : NumberText(multiplier) + "*");
}

int AddDamageRelativeToMissingHealth::GetDamageMod(Deck, RelicsOfRun, Health health, Statuses, int critCount) {
    return health ? For(health->CurrentHealth(), health->MaxHealth(), critCount) : 0;
}
int AddDamageRelativeToMissingHealth::For(float health, float maxHealth, int critCount) const {
    float missing = std::max(maxHealth, 100.0f) - health;
    return FloorToInt(missing * (critCount > 0 ? critHitMultiplier : regularHitMultiplier));
}
void AddDamageRelativeToMissingHealth::OnValidate() {
    Publish(*this, {{"TOMAHAWK_PERCENT", RoundToInt(regularHitMultiplier * 100)}});
}

int AddDamageWhenSelfDamaged::GetDamageMod(Deck deck, RelicsOfRun, Health, Statuses, int critCount) {
    auto battle = deck ? FindOnce(_battleController) : nullptr;
    return battle ? battle->selfDamageCount * (critCount > 0 ? critDamageBonus : normalDamageBonus) : 0;
}
void AddDamageWhenSelfDamaged::OnValidate() {
    Publish(*this, {{"SELF_DMG_BOOST_DMG", normalDamageBonus}, {"SELF_DMG_BOOST_CRIT", critDamageBonus}});
}

int AddStatusEffectStrengthToDamage::GetDamageMod(Deck, RelicsOfRun, Health, Statuses statuses, int critCount) {
    return statuses ? For(statuses->EffectStrength(effectToConsume), critCount) : 0;
}
int AddStatusEffectStrengthToDamage::For(int stacks, int critCount) const {
    int counted = stackDivisor != 0 ? stacks / stackDivisor : 0;
    return CeilToInt((critCount > 0 ? critPerStack : damagePerStack) * float(counted));
}
void AddStatusEffectStrengthToDamage::OnValidate() {
    Publish(*this, {{"STATUS_EFFECT_BONUS_DMG", damagePerStack},
                    {"STATUS_EFFECT_BONUS_CRIT", critPerStack},
                    {"STATUS_EFFECT_COUNT", stackDivisor}});
}

// For the whole attack

static std::shared_ptr<PegManager> FindPegs() {
    auto battle = World::Find<BattleController>();
    return battle ? battle->pegManager() : nullptr;
}

int AddFlatDamageForShieldCount::GetFlatDamageMod(Deck, RelicsOfRun, int) {
    auto pegs = FindPegs();
    if (!pegs) return 0;
    auto shields = pegs->CountShieldPegsOnBoard();
    return For(shields.count, shields.positive, shields.negative);
}
int AddFlatDamageForShieldCount::For(int shields, int buffs, int debuffs) const {
    return RoundToInt(shieldDamageMultiplier * float(shields) + shieldPegBuffsDamageMultiplier * float(buffs) +
                      shieldPegDebuffsDamageMultiplier * float(std::abs(debuffs)));
}
void AddFlatDamageForShieldCount::OnValidate() {
    Publish(*this, {{"SHIELD_DAMAGE_MULTIPLIER", shieldDamageMultiplier}});
}

int AddFlatDamageForSpecialPegCount::GetFlatDamageMod(Deck, RelicsOfRun, int) {
    auto pegs = FindPegs();
    return pegs ? RoundToInt(damageMultiplier * float(pegs->CountSpecialPegsOnBoard(pegType, riggedBomb))) : 0;
}
void AddFlatDamageForSpecialPegCount::OnValidate() {
    Publish(*this, {{"SPECIAL_PEG_DAMAGE_MULTIPLIER", damageMultiplier}});
}

int AddFlatDamageBonusPerStatusEffectStackOnPlayer::GetFlatDamageMod(Deck, RelicsOfRun, int) {
    auto statuses = World::Find<PlayerStatusEffectController>();
    return statuses ? statuses->EffectStrength(effect) * damagePerStatusEffectStack : 0;
}
void AddFlatDamageBonusPerStatusEffectStackOnPlayer::OnValidate() {
    Publish(*this, {{"DAMAGE_PER_STACK", damagePerStatusEffectStack}});
}

int AddFlatDamageForHeldCoins::GetFlatDamageMod(Deck, RelicsOfRun, int) {
    auto purse = CurrencyManager::Instance();
    return purse ? RoundToInt(multiplyCoinAmount * float(purse->GoldAmount())) : 0;
}
void AddFlatDamageForHeldCoins::OnValidate() { Publish(*this, {{"DMG_PER_COINS_MUlTIPLIER", multiplyCoinAmount}}); }

void BuffOtherOrbsInDeck::OnValidate() {
    Publish(*this, {{"REG_DMG_TO_GIVE", regularDamage}, {"CRIT_DMG_TO_GIVE", critDamage}});
}
