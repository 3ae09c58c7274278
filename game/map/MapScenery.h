#pragma once

#include "engine/Engine.h"

class BackgroundData;
class MapData;

// What the rooms of an act look like. The background changes when enough of them were entered.
class MapScenery {
public:
    // Set by content
    std::vector<Ref<BackgroundData>> backgroundData; // in the order of the rooms
    std::vector<Ref<Object>> battlePegboardFrame, scenarioPegboardFrame, pegMinigamePegboardFrame; // by background

    int backgroundIndex = 0;
    int currentRoomCount = 0; // with the present background
    void Continue(int savedIndex, int savedRoomCount);

    Ref<BackgroundData> Current() const; // none on a map without any
    Ref<Object> GetBackground();         // counts the room
    Ref<Object> GetBackgroundNoTick() const;
    Ref<Object> FrameFor(const MapData& data) const;
};
