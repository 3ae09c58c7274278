#pragma once

#include "engine/view/SpriteRenderer.h"
#include "game/foundation/SaveObjectData.h"
#include "game/map/MapDataType.h"
#include "game/map/RoomState.h"
#include "game/map/RoomType.h"

class LineRenderer;
class MapController;
class MapData;
class SeededMapNodeData;
class SeededMapNodeSaveData;

// How the nodes of one act look.
struct MapNodeStyle {
    RECORD(plain, miniboss, boss, iconColor, minibossIconColor, bossIconColor, lineColor)
    const Sprite *plain = nullptr, *miniboss = nullptr, *boss = nullptr; // behind the icon
    Color iconColor{1, 1, 1, 1}, minibossIconColor{1, 1, 1, 1}, bossIconColor{1, 1, 1, 1};
    Color lineColor{1, 1, 1, 1};
};

// A place on an act's map: what waits there, how far the run is from it, and the ways that lead on.
class MapNode : public Component {
    FIELDS(MapNode, Component, RoomType, _roomStatus, _childNodes, _potentialMapData, _canBeMiniboss, lineOffset,
           _stateColours, _icons, _unavailableColor, _endColorAlpha, _iconBackgroundRenderer, _styles, _leftRenderer,
           _middleRenderer, _rightRenderer, _displayIconFrame, isFinalNode, isFixedNode, secretTunnelConnection)

public:
    // The chances of an open node. The rest is a peg minigame.
    static constexpr float UNKNOWN_NODE_CHANCE = 0.34f, SCENARIO_NODE_CHANCE = 0.095f, MINIBOSS_NODE_CHANCE = 0.115f,
                           BATTLE_NODE_CHANCE = 0.345f, TREASURE_NODE_CHANCE = 0.03f, STORE_NODE_CHANCE = 0.05f;

    ::RoomType RoomType = ::RoomType::NONE; // none: still to be rolled
    bool isFinalNode = false;               // the act's last
    bool isFixedNode = false;               // keeps its type when the map is made
    Ref<MapNode> secretTunnelConnection;
    std::shared_ptr<SeededMapNodeData> seededNodeData; // none unless the run has a seed

    bool canBeMiniboss() const { return _canBeMiniboss; } // and only then a store
    void SetcanBeMiniboss(bool value) { _canBeMiniboss = value; }
    RoomState roomStatus() const { return _roomStatus; }
    const std::vector<Ref<MapNode>>& ChildNodes() const { return _childNodes; } // left to right, three at most
    Ref<MapNode> RightChild() const { return _childNodes.empty() ? nullptr : _childNodes.back(); }
    Ref<MapData> mapData() const { return _mapData; } // none until the node is the next one
    void SetmapData(Ref<MapData> data) { _mapData = data; }
    MapDataType mapDataType() const { return _mapDataType; }
    void SetmapDataType(MapDataType type) { _mapDataType = type; }
    const std::vector<Ref<MapData>>& potentialMapData() const { return _potentialMapData; } // fixed choices
    void ForceSetPotentialMapData(std::vector<Ref<MapData>> data) { _potentialMapData = std::move(data); }
    int selectedBossIndex() const { return _selectedBossIndex; } // -1: not chosen yet
    const Sprite* activeIcon() const;

    void SetActiveState(RoomState activeData, bool recursive, bool setIcon);
    void GenerateRoomType();
    // The type that a roll stands for.
    static ::RoomType RoomTypeOfRoll(float roll, bool canBeMiniboss, bool noTreasure);
    bool IsRoomTypeRandomNumberValid(float randomNumber) const;
    void GenerateIcon(float bossSelectionSeededRoll); // -1: nothing was rolled in advance
    static Color GetColorForNodeType(::RoomType type);
    void DrawLinesToChildren();
    void AnimateNextLine(int index, float animTime);
    void GenerateMapData(); // chooses the content, once
    void ActivateNode();    // the goblin has arrived
    static bool IsMapDataBattleType(MapDataType type);
    void SaveNode();
    void LoadNode();
    void ToggleIsPreviewingMap(bool isOpen);
    void PrintSeededData() const;

private:
    const MapNodeStyle* Style() const; // of the act, none for an unknown one
    Color GetNodeColorByAct(::RoomType type) const;
    const Sprite* GetNodeBackgroundByAct(::RoomType type) const;
    Color GetUnavailableLineColorByAct() const;
    void InitializeSeededDataBySaveDataType(const std::shared_ptr<SeededMapNodeSaveData>& data);

    Ref<MapController> _mapController;
    Ref<SpriteRenderer> _rend; // the frame
    RoomState _roomStatus = RoomState::UPCOMING;
    std::vector<Ref<MapNode>> _childNodes;
    std::vector<Ref<MapData>> _potentialMapData;
    bool _canBeMiniboss = true;
    float lineOffset = 0.9f;
    std::vector<Color> _stateColours; // by state
    std::vector<Ref<Object>> _icons;  // by room type, from BATTLE on
    Color _unavailableColor{0.5f, 0.5f, 0.5f, 1};
    float _endColorAlpha = 1;
    Ref<SpriteRenderer> _iconBackgroundRenderer;
    std::vector<MapNodeStyle> _styles; // by act, from the forest on
    Ref<LineRenderer> _leftRenderer, _middleRenderer, _rightRenderer;
    const Sprite* _activeIcon = nullptr;
    bool _displayIconFrame = true;
    Ref<MapData> _mapData;
    MapDataType _mapDataType = MapDataType::UNKNOWN;
    bool _isPreviewingMap = false;
    int _selectedBossIndex = -1;
};
