#include "game/relics/ChallengeSaveData.h"

#include "game/map/MapController.h"
#include "game/relics/ChallengeData.h"
#include "game/relics/ChallengeManager.h"

REGISTER(ChallengeSaveData);

static auto SaveBattles(const auto& battles) {
    std::vector<std::shared_ptr<SeededBattleNodeSaveData>> saved;
    for (auto& battle : battles)
        saved.push_back(std::dynamic_pointer_cast<SeededBattleNodeSaveData>(battle->GetSaveData()));
    return saved;
}

void ChallengeManager::SaveChallengeData() const {
    auto record = std::make_shared<ChallengeSaveData>();
    record->ForestChallenge = _challengesOfEachAct.Get(1);
    record->CastleChallenge = _challengesOfEachAct.Get(2);
    record->MinesChallenge = _challengesOfEachAct.Get(3);
    record->CoreChallenge = _challengesOfEachAct.Get(4);
    record->ForestChallengeComplete = _challengeCompletedForAct.Get(1);
    record->CastleChallengeComplete = _challengeCompletedForAct.Get(2);
    record->MinesChallengeComplete = _challengeCompletedForAct.Get(3);
    record->CoreChallengeComplete = _challengeCompletedForAct.Get(4);
    record->AvailableChallenges = ChallengesAvailableInRun;
    record->RandomChallengesQueue.assign(ChallengeRandomQueue.begin(), ChallengeRandomQueue.end());
    record->BeatenMinesBossAndCanGoToCore = beatenMinesBossAndCanGoToCore;
    record->MimicChallengeQueue = SaveBattles(_seededMimicBattleQueue);
    record->MinibossesForEachAct = SaveBattles(_seededMinibossBattlesForEachAct);
    record->MinibossForEachActRoll = _seededMinibossForEachActRoll;
    record->BossesForEachAct = SaveBattles(_seededBossBattlesForEachAct);
    record->BossForEachActRoll = _seededBossForEachActRoll;
    record->PainbowSlimeCurrentHealth = currentPainbowSlimeHealth;
    record->PainbowSlimeCoinsStolen = painbowCoinsStolen;
    record->Save();
}

// A battle that is missing in the record is drawn anew.
template <class Battles>
static void LoadBattles(const std::vector<std::shared_ptr<SeededBattleNodeSaveData>>& saved, int count,
                        const Ref<MapController>& mapController, const auto& draw, Battles& battles) {
    battles.clear();
    for (size_t i = 0; i < size_t(count); i++) {
        if (i >= saved.size() || !saved[i]) {
            battles.push_back(draw());
            continue;
        }
        battles.push_back(std::make_shared<SeededBattleNodeData>());
        battles.back()->LoadSaveData(*saved[i], mapController);
    }
}

void ChallengeManager::LoadChallengeData(const Ref<ChallengeSet>& globalChallenges,
                                         const Ref<MapController>& mapController) {
    ListAvailableChallenges(*globalChallenges);
    EmptyActs();
    ChallengesAvailableInRun.clear();
    ChallengeRandomQueue.clear();
    auto record = DataSerializer::Load<ChallengeSaveData>(ChallengeSaveData::KEY, DataSerializer::SaveType::RUN);
    if (!record) record = std::make_shared<ChallengeSaveData>();

    LoadAct(1, record->ForestChallenge, record->ForestChallengeComplete);
    LoadAct(2, record->CastleChallenge, record->CastleChallengeComplete);
    LoadAct(3, record->MinesChallenge, record->MinesChallengeComplete);
    LoadAct(4, record->CoreChallenge, record->CoreChallengeComplete);
    auto exists = [this](ChallengeEffect effect) { return _availableChallenges.Contains(effect); };
    std::ranges::copy_if(record->AvailableChallenges, std::back_inserter(ChallengesAvailableInRun), exists);
    std::ranges::copy_if(record->RandomChallengesQueue, std::back_inserter(ChallengeRandomQueue), exists);
    beatenMinesBossAndCanGoToCore = record->BeatenMinesBossAndCanGoToCore;

    LoadBattles(
        record->MimicChallengeQueue, MAX_MIMIC_BATTLES, mapController,
        [&] { return DrawMiniboss(mapController, true); }, _seededMimicBattleQueue);
    LoadBattles(
        record->MinibossesForEachAct, ACTS, mapController, [&] { return DrawMiniboss(mapController, false); },
        _seededMinibossBattlesForEachAct);
    LoadBattles(record->BossesForEachAct, ACTS, mapController, &DrawBoss, _seededBossBattlesForEachAct);
    _seededMinibossForEachActRoll = record->MinibossForEachActRoll;
    _seededBossForEachActRoll = record->BossForEachActRoll;
    for (auto* rolls : {&_seededMinibossForEachActRoll, &_seededBossForEachActRoll})
        while (rolls->size() < ACTS) rolls->push_back(Random.Value());

    currentPainbowSlimeHealth = record->PainbowSlimeCurrentHealth;
    painbowCoinsStolen = record->PainbowSlimeCoinsStolen;
}

void ChallengeManager::LoadAct(int act, ChallengeEffect effect, bool completed) {
    if (!_availableChallenges.Contains(effect)) return;
    _challengesOfEachAct[act] = effect;
    _challengeCompletedForAct[act] = completed;
}
