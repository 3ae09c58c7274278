#include "game/map/MapScenery.h"

#include "game/foundation/ListExtensions.h"
#include "game/map/BackgroundData.h"
#include "game/map/MapData.h"

void MapScenery::Continue(int savedIndex, int savedRoomCount) {
    // Another version of the game may have fewer.
    backgroundIndex = std::clamp(savedIndex, 0, std::max(int(backgroundData.size()) - 1, 0));
    currentRoomCount = savedRoomCount;
}

Ref<BackgroundData> MapScenery::Current() const {
    return backgroundData.empty() ? nullptr : backgroundData[size_t(backgroundIndex)];
}

Ref<Object> MapScenery::GetBackground() {
    if (backgroundData.empty()) return nullptr;
    int rooms = Current()->lengthOfRooms;
    bool last = backgroundIndex + 1 == int(backgroundData.size());
    if (rooms <= 0 || last || currentRoomCount < rooms) {
        currentRoomCount++;
    } else {
        currentRoomCount = 0;
        backgroundIndex++;
    }
    return GetBackgroundNoTick();
}

Ref<Object> MapScenery::GetBackgroundNoTick() const { return backgroundData.empty() ? nullptr : Current()->Background; }

Ref<Object> MapScenery::FrameFor(const MapData& data) const {
    auto kind = data.GetSceneType();
    auto& frames = kind == SceneType::BATTLE         ? battlePegboardFrame
                   : kind == SceneType::PEG_MINIGAME ? pegMinigamePegboardFrame
                                                     : scenarioPegboardFrame;
    return frames.empty() ? nullptr : ArrayExtensions::GetFromLengthSafeIndex(frames, backgroundIndex);
}
