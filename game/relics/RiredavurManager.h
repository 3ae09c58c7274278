#pragma once

#include "engine/Engine.h"
#include "game/enemies/EnemyKinds.h"
#include "game/relics/Class.h"
#include "game/relics/RelicRarity.h"

// How hard the run is. Each level adds one rule to those of the levels below; the code where a rule acts asks here.
class RiredavurManager : public Asset {
    FIELDS(RiredavurManager, Asset, stoneOrb, cursedOrb, unremovableCursedOrb)

public:
    NESTED_ENUM(RiredavurLevels, NONE = 0, ADDITIONAL_STONES = 1, ELITES_IN_SCENARIO = 2, FEWER_CRIT_PEGS = 3,
                INCREASED_MISNAVIGATION_DAMAGE = 4, FEWER_REFRESH_PEGS = 5, REGULAR_ENEMIES_INCREASED_HEALTH = 6,
                REDUCED_POST_BATTLE_HEAL = 7, LESS_GOLD_AVAILABLE = 8, INCREASED_RIGGED_DMG = 9,
                BOSSES_INCREASED_HEALTH = 10, DISCARDABLE_DUD_ORB = 11, REDUCED_BOMB_DAMAGE = 12,
                LESS_HEALING_FROM_BOSSES = 13, LOWER_MAX_HEALTH = 14, DOUBLE_ENEMY_RELOAD_TURNS = 15,
                UNREMOVABLE_DUD_ORB = 16, MINIBOSS_INC_DAMAGE = 17, SHOP_PRICE_INC = 18,
                REGULAR_BATTLES_ADD_ENEMIES = 19, BOSSES_SPECIAL_MECHANICS = 20)

    static constexpr int NUM_RIREDAVUR_LEVELS = 20, AVAILABLE_RIREDAVUR_LEVELS = 20;
    static constexpr int NUM_STONES_TO_ADD = 1;
    static constexpr int WEAK_STONE_DMG_REDUCTION = 0, WEAK_STONE_CRIT_REDUCTION = -1;
    static constexpr float ELITE_BATTLE_CHANCE = 0.09f;
    static constexpr int INCREASED_NAV_DAMAGE = 4;
    static constexpr float RIREDAVUR_POST_BATTLE_HEAL = 0.15f;
    static constexpr int DEFAULT_BATTLE_GOLD = 50, RIREDAVUR_BATTLE_GOLD = 40;
    static constexpr int DEFAULT_MINIBOSS_GOLD = 65, RIREDAVUR_MINIBOSS_GOLD = 50;
    static constexpr int DEFAULT_BOSS_GOLD = 100, RIREDAVUR_BOSS_GOLD = 80;
    static constexpr float FOREST_MINIBOSS_DAMAGE_MOD = 1.1f, CASTLE_MINIBOSS_DAMAGE_MOD = 1.2f,
                           MINES_MINIBOSS_DAMAGE_MOD = 1.3f, CORE_MINIBOSS_DAMAGE_MOD = 1.4f;

    static inline Event<> RiredavurLevelChanged;

    Class currentClass{};
    Ref<Object> stoneOrb, cursedOrb, unremovableCursedOrb; // templates of what some levels add to the deck

    int currentRiredavurLevel() const { return _currentRiredavurLevel; } // -1 until one was chosen
    void SetCurrentRiredavurLevel(int level);
    void SetRunRiredavurLevelAndClass(int level, Class chosen);
    bool AtMaxRiredavurLevel() const { return _currentRiredavurLevel == NUM_RIREDAVUR_LEVELS; }

    // The run is won: its level becomes the best of its class, if it is. The caller saves the profile.
    void VictoryAchieved();
    bool RiredavurVictoryThisRun() const { return _riredavurVictoryThisRun; } // this run raised the best level
    bool VictoryThisRun() const { return _victoryThisRun; }
    static bool IsClassUnlocked(Class asked);

    // The rules, in the order of their levels
    int AdditionalStarterStones() const { return Reached(RiredavurLevels::ADDITIONAL_STONES) ? NUM_STONES_TO_ADD : 0; }
    bool WeakStones() const { return Reached(RiredavurLevels::ADDITIONAL_STONES); }
    float GetUnknownMapEliteChance() const {
        return Reached(RiredavurLevels::ELITES_IN_SCENARIO) ? ELITE_BATTLE_CHANCE : 0;
    }
    bool FewerCritPegs() const { return Reached(RiredavurLevels::FEWER_CRIT_PEGS); }
    int GetModifiedMisnavigationDamage() const {
        return Reached(RiredavurLevels::INCREASED_MISNAVIGATION_DAMAGE) ? INCREASED_NAV_DAMAGE : 2;
    }
    bool FewerRefreshPegs() const { return Reached(RiredavurLevels::FEWER_REFRESH_PEGS); }
    bool EnemyShouldUseImprovedHealth(bool boss = false, bool miniboss = false) const;
    float GetModifiedPostBattleHeal(float usualHeal) const {
        return Reached(RiredavurLevels::REDUCED_POST_BATTLE_HEAL) ? RIREDAVUR_POST_BATTLE_HEAL : usualHeal;
    }
    int GetStartingGold() const { return IsLessGoldAvailable() ? 0 : 15; }
    int GetAvailableBattleGold(RelicRarity battleRelicRarity) const;
    int GetModifiedExternalGoldAdd(int gold) const { return IsLessGoldAvailable() ? RoundToInt(gold * 0.8f) : gold; }
    bool IsLessGoldAvailable() const { return Reached(RiredavurLevels::LESS_GOLD_AVAILABLE); }
    bool IncreasedRiggedDamage() const { return Reached(RiredavurLevels::INCREASED_RIGGED_DMG); }
    bool ShouldAddCursedOrb() const { return Reached(RiredavurLevels::DISCARDABLE_DUD_ORB); }
    bool DecreasedBombDamage() const { return Reached(RiredavurLevels::REDUCED_BOMB_DAMAGE); }
    bool LessHealingFromBosses() const { return Reached(RiredavurLevels::LESS_HEALING_FROM_BOSSES); }
    bool ShouldReduceMaxHP() const { return Reached(RiredavurLevels::LOWER_MAX_HEALTH); }
    bool EnemiesGetExtraReloadTurn() const { return Reached(RiredavurLevels::DOUBLE_ENEMY_RELOAD_TURNS); }
    bool ShouldAddUnremovableCursedOrb() const { return Reached(RiredavurLevels::UNREMOVABLE_DUD_ORB); }
    float GetMinibossDamageModifier() const; // in the map's act
    static float GetMinibossDamageModifierForLocation(EnemyKinds::LocationTypes location);
    bool ShouldIncreaseShopPrices() const { return Reached(RiredavurLevels::SHOP_PRICE_INC); }
    bool CanSpawnBonusEnemies() const { return Reached(RiredavurLevels::REGULAR_BATTLES_ADD_ENEMIES); }
    bool ShouldUpgradeBosses() const { return Reached(RiredavurLevels::BOSSES_SPECIAL_MECHANICS); }

    void SaveRiredavurData() const;
    void LoadRiredavurData();

private:
    bool Reached(RiredavurLevels level) const { return _currentRiredavurLevel >= Number(level); }

    int _currentRiredavurLevel = -1;
    bool _riredavurVictoryThisRun = false, _victoryThisRun = false;
};

inline Ref<RiredavurManager> Difficulty() { return Content::Only<RiredavurManager>(); }
