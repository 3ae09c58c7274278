#include "game/map/SeededTextScenarioNodeData.h"

#include "game/map/MapController.h"
#include "game/map/MapDataScenario.h"
#include "game/map/SeededUnknownNodeData.h"

REGISTER(SeededTextScenarioNodeSaveData);

void SeededTextScenarioNodeData::GenerateData(const Ref<MapController>& mapController) {
    textScenario = mapController->rooms.GetSeededRandomScenario();
    randomState = SerializableRandomState::Fresh();
    // From a generator of its own: a draw of the global one would change all that follows on the map.
    RandomGenerator own;
    own.Seed(~randomState->initializationSeed);
    mimicChallengeChanceRoll = own.Value();
    if (!generateUnknownData) return;
    unknownNodeData = std::make_shared<SeededUnknownNodeData>(false);
    unknownNodeData->GenerateData(mapController);
}

std::shared_ptr<SeededMapNodeSaveData> SeededTextScenarioNodeData::GetSaveData() const {
    auto saved = std::make_shared<SeededTextScenarioNodeSaveData>();
    saved->randomState = Copy(randomState);
    saved->textScenarioNameSaveData = GetMapDataNameSave(textScenario);
    saved->mimicChallengeChanceRoll = mimicChallengeChanceRoll;
    saved->generateUnknownData = generateUnknownData;
    if (unknownNodeData) saved->unknownNodeSaveData = unknownNodeData->GetSaveData();
    return saved;
}

void SeededTextScenarioNodeData::LoadSaveData(const SeededMapNodeSaveData& data,
                                              const Ref<MapController>& mapController) {
    auto saved = dynamic_cast<const SeededTextScenarioNodeSaveData*>(&data);
    if (!saved) return;
    randomState = CopyOrFresh(saved->randomState);
    textScenario = As<MapDataScenario>(
        LoadMapDataName(saved->textScenarioNameSaveData, MapDataType::RANDOM_SCENARIO, mapController));
    mimicChallengeChanceRoll = saved->mimicChallengeChanceRoll;
    generateUnknownData = saved->generateUnknownData;
    unknownNodeData = Restored<SeededUnknownNodeData>(saved->unknownNodeSaveData, mapController);
}

void SeededTextScenarioNodeData::PrintSeededData() const {
    Log::Info("\n- SeededTextScenarioNodeData -");
    Print("textScenario", textScenario);
    Print("mimicChanceRoll", mimicChallengeChanceRoll);
    if (randomState)
        Log::Info("\t randomState: seed " + std::to_string(randomState->initializationSeed) + ", used " +
                  std::to_string(randomState->timesUsed));
}
