#pragma once

#include "game/save/DataSerializer.h"

// Keeps a copy of each of the player's files outside this device.
class ICloudSaveManager {
public:
    virtual ~ICloudSaveManager() = default;
    // Signs in and brings files and copies together. Whatever goes wrong on the way, the callback is called once.
    virtual void LoadSave(std::function<void()> onLoadComplete) = 0;
    virtual void UploadCloudSave(DataSerializer::SaveType type) = 0;
    virtual void DeleteCloudSave(DataSerializer::SaveType type) = 0;
};
