#pragma once

#include "engine/Engine.h"

class Achievement;

// All achievements, each once.
struct AchievementData {
    // Saved as numbers; the order of the numbers is the order of saved flags.
    NESTED_ENUM(AchievementId, DEFEAT_MOLE_BOSS = 0, DEFEAT_SLIME_BOSS, DEFEAT_WALL_BOSS, DEFEAT_BALLISTA_BOSS,
                DEFEAT_ANY_BOSS_FIRST_TURN, DIE_IN_TEXT_SCENARIO, DEAL_EXACTLY_ONE_DAMAGE, DEAL_X_DAMAGE_IN_ONE_SHOT,
                DEAL_EXACT_DAMAGE_TO_ENEMY, CLEAR_PEGBOARD, HIT_X_PEGS_IN_ONE_SHOT, LEAVE_ENEMY_WITH_ONE_HEALTH,
                BRAMBLE_ENEMY_FOR_X_TURNS, DEFEAT_MOLE_TREE, DEFEAT_BRICK_BOSS, DEFEAT_SAPPER_BOSS, REACH_RIREDAVUR_5,
                REACH_RIREDAVUR_10, REACH_RIREDAVUR_15, MULTIPLE_SLIME_BOUNCES, POISON_AMOUNT_ON_ENEMY,
                SHIELD_AMOUNT_AT_END_OF_BATTLE, DEFEAT_ROZUZ_BOSS, DEFEAT_PAINTER_BOSS, DEFEAT_DRAGON_BOSS,
                ASSEMBLE_VEZUDORIV, MULTIPLE_CRITS, SPAWN_ALL_MINIONS, CLEAN_SHOP, MULTIPLE_MULTIBALLS,
                THREE_RIVURERAS_STUCK_IN_VINES, FINISH_RUN_WITH_TWO_EGGS, REACH_RIREDAVUR_20, REFUSE_INGOT,
                DIE_WHILE_KILLING_MINES_BOSS, BRING_EGG_TO_KOBBIN_CHEF, KILL_RAINBOW_SLIME, WIN_RUN_WITH_ONLY_ONE_RELIC,
                WIN_RUN_WITH_ONLY_LEVEL_ONE_ORBS, FULLY_UNLOCK_MONSTER_IN_BESTIARY, CARD_DROP_OBTAINED,
                RIGGED_BOMB_WHILE_SWALLOWED, DEFEAT_PAINTER_WITHOUT_KILLING_PAINTINGS,
                CONVERT_OR_DESTROY_DULL_PEGS_VS_DEMON_WALL, KILL_ALL_RUINS_IN_ONE_ATTACK,
                DEAL_1000_DAMAGE_TO_SAPPER_WITH_SAPPERS, COLLECT_ALL_DRAGON_COINS, SEND_DEMON_SQUIRREL_TO_HOLE,
                DEFEAT_PAINBOW, DEFEAT_ORBSERVER, END_FIRST_ORBSERVER_PHASE_EARLY, APPLY_YOLK_TO_ORBSERVER,
                DEFEAT_MIVOMI_BOSS = 99)

    static constexpr int POISON_UNLOCK_AMOUNT = 40; // on one enemy
    static constexpr int SLIME_HITS_IN_A_ROW_FOR_ACHIEVEMENT = 7;

    static inline OrderedMap<AchievementId, std::shared_ptr<Achievement>> Achievements;
    static void InitializeAchievements(); // once
    static std::vector<AchievementId> SortedIds();
    static bool IsUnlocked(AchievementId id);
};

class Achievement {
public:
    explicit Achievement(AchievementData::AchievementId id) : Id(id) {}

    AchievementData::AchievementId Id;
    bool Unlocked = false;
    std::string Name() const;
    std::string Description() const;
};
