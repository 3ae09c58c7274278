#pragma once

#include "engine/motion/Ease.h"
#include "game/foundation/KobbinSceneLoader.h"
#include "game/map/MapDataType.h"
#include "game/map/RoomType.h"
#include "game/relics/Class.h"

class AnimatorController;
class BackgroundData;
class CameraFollowPoint;
class ChallengeSet;
class MapData;
class MapDataBattle;
class MapDataPegMinigame;
class MapDataScenario;
class MapDataShop;
class MapDataTreasure;
class MapControllerSaveData;
class MapNode;
class PegLayoutLoader;
class RunStats;
class SeededBattleNodeData;
class SeededMapNodeData;
class SeededUnknownNodeData;

// The map of the act that is being played. Its object, with the tree of nodes below it, lives on in the rooms and goes
// with the act. Where it is written:
//   MapController.cpp   its life, and how an act's map is made
//   MapTravel.cpp       from node to node and into the rooms
//   MapRooms.cpp        which battle or event a node gets
//   MapSave.cpp         the run's record and the way back from it
//   MapEnd.cpp          what follows a won battle, a lost run and the act's end
class MapController : public Component {
    FIELDS(MapController, Component, thisScene, nextScene, Act, mapNameLocKey, _treasureMapData, _shopMapData,
           _globalChallenges, debugClass, animationControllers, walkCurve, prePanWaitTime, initialCameraPanTime,
           preWalkWaitTime, postWalkWaitTime, nextLineColorTime, walkTime, fadeInTime, fadeOutTime, _cameraYOffset,
           backgroundData, battlePegboardFrame, scenarioPegboardFrame, pegMinigamePegboardFrame, minTreasureNodes,
           minEliteNodes, minShopNodes, rootNode, _potentialEasyBattles, _potentialRandomBattles,
           _potentialEliteBattles, MimicBattleData, _potentialRandomScenarios, _potentialPegMinigameScenarios,
           allowRepeatScenarios, extraChallengeFight)

public:
    using Scene = KobbinSceneLoader::Scene;
    static inline Ref<MapController> instance;                       // none in the menus and the run's summary
    static inline Event<std::string, int, int> OnNodeSelectionEvent; // the map's name, the floor, the difficulty
    static inline Event<int> OnMapReturnEvent;                       // back from a room; the background's index

    static constexpr const char* MIMIC_MAP_DATA_NAME = "MimicMinibossMapData";
    static constexpr int MAX_ORBS_PER_BATTLE = 5;
    static constexpr int EASY_BATTLES_PER_AREA = 2;
    static constexpr Scene FINAL_WIN_SCENE = Scene::MINES_WIN, CORE_WIN_SCENE = Scene::CORE_WIN;

    Scene thisScene = Scene::FOREST_MAP;
    Scene nextScene = Scene::FOREST_WIN; // when the act's boss is beaten
    int Act = 1;                         // 1 is the forest, 4 the core
    Class debugClass{};                  // when a developer starts in the middle of the game
    Ref<MapDataBattle> MimicBattleData;  // not among the elite battles
    int floorCount = 0;                  // nodes entered in this act
    int backgroundIndex = 0;
    Ref<MapNode> rootNode;

    Ref<MapNode> bossNode() const;
    const std::vector<Ref<MapNode>>& nodes() const { return _nodes; } // breadth first: draws are dealt in this order
    Ref<MapNode> nextNode() const { return _nextNode; }
    std::vector<Ref<MapNode>> GetSortedMapNodesArray() const;
    Ref<MapNode> GetNodeByName(const std::string& name) const;
    static void CheckAndFixRandomState(); // a generator that only gives zeros is seeded anew

    // Making the map
    void CreateMapDataLists(); // shuffles with the global generator
    void PostProcessMap();
    void GenerateMinNodeTypes(RoomType type, int generatedNodes, int minNodes,
                              const std::vector<RoomType>& ignoreTypes);
    void SeedMapContents();

    // For what is drawn in advance
    static std::vector<float> GetMultipleSeededRolls(int numberOfRolls);
    Ref<MapDataBattle> GetSeededRandomBattleOfType(MapDataType type, bool allowMimic) const;
    Ref<MapDataScenario> GetSeededRandomScenario();
    Ref<MapDataPegMinigame> GetSeededPegMinigame() const;
    Ref<MapData> LoadMapDataByNameFromAllData(const std::string& name, MapDataType type) const;

    // What waits at a node
    struct Choice {
        Ref<MapData> data;
        MapDataType type{};
        std::shared_ptr<SeededMapNodeData> seeded;
    };
    void GenerateRandomMapData(Ref<MapNode> node);
    Choice ChooseRandomBattle(const SeededBattleNodeData* seeded);
    Choice ChooseRandomMiniboss(Ref<MapDataBattle> seeded);
    Choice GetRandomScenario(Ref<MapNode> node, const std::shared_ptr<SeededUnknownNodeData>& seeded);
    Choice AttemptGetTextScenario(Ref<MapNode> node);
    Choice GetPegMinigameScenario(Ref<MapNode> node);
    Ref<MapDataBattle> CheckAndUpdateSeededBattle(Ref<MapDataBattle> battle, MapDataType type);
    Ref<MapDataScenario> CheckAndUpdateSeededScenario(Ref<MapDataScenario> scenario, Ref<MapNode> node);
    void CheckDebugScenerioPreReqs(Ref<MapNode> node, Ref<MapDataScenario> scenario) const;
    Ref<MapData> GetMapDataByName(const std::string& name, MapDataType type); // of a saved node
    Ref<Object> GetBackground();                                              // counts the room
    Ref<Object> GetBackgroundNoTick() const;

    // The way on
    void ResolveNode(Ref<MapNode> node); // the goblin has arrived
    void LoadSceneFromMapData(Ref<MapData> data);
    void AssignTreasureDataToStatic();
    void LoadBattleFromScenario(bool elite);
    void LoadBossBattleFromScenario();
    void LoadSpecificBattleFromScenario(Ref<MapDataBattle> battle);
    bool HasEnemyDroppedCardThisBattle(const std::string& locKey) const;
    void ProceedAfterBattle();

private:
    const std::vector<Ref<MapDataBattle>>& BattlesOf(MapDataType type) const;

    std::string mapNameLocKey;
    Ref<MapDataTreasure> _treasureMapData;
    Ref<MapDataShop> _shopMapData;
    Ref<ChallengeSet> _globalChallenges;
    std::vector<Ref<AnimatorController>> animationControllers; // by class
    Curve walkCurve;
    float prePanWaitTime = 1, initialCameraPanTime = 8, preWalkWaitTime = 1.25f, postWalkWaitTime = 1,
          nextLineColorTime = 1, walkTime = 1, fadeInTime = 0.4f, fadeOutTime = 0.8f;
    float _cameraYOffset = 0.5f;
    std::vector<Ref<BackgroundData>> backgroundData; // in the order of the rooms
    std::vector<Ref<Object>> battlePegboardFrame, scenarioPegboardFrame, pegMinigamePegboardFrame; // by background
    int minTreasureNodes = 2, minEliteNodes = 2, minShopNodes = 2;
    std::vector<Ref<MapDataBattle>> _potentialEasyBattles, _potentialRandomBattles, _potentialEliteBattles;
    std::vector<Ref<MapDataScenario>> _potentialRandomScenarios;
    std::vector<Ref<MapDataPegMinigame>> _potentialPegMinigameScenarios;
    bool allowRepeatScenarios = false;
    Ref<MapNode> extraChallengeFight; // outside the tree, shown by two challenges only

    std::vector<Ref<MapNode>> _nodes;
    Ref<MapNode> _nextNode, _previousNode;                              // previous: last entered
    std::vector<Ref<MapDataBattle>> _allEasyBattles, _allRandomBattles; // in the act's order
};
