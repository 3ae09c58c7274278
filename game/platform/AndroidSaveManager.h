#pragma once

#include "engine/platform/GamesService.h"
#include "game/platform/ICloudSaveManager.h"

#include <deque>

// Keeps the copies with the phone's games service. The service answers some frames later; until then its callbacks keep
// the manager alive.
class AndroidSaveManager : public ICloudSaveManager, public std::enable_shared_from_this<AndroidSaveManager> {
public:
    AndroidSaveManager();
    ~AndroidSaveManager() override;
    static AndroidSaveManager* Instance() { return _instance; } // the first one

    bool SignedIn = false;
    bool AuthProcessed = false; // the service has answered, whatever it said

    void LoadSave(std::function<void()> onLoadComplete) override;
    void UploadCloudSave(DataSerializer::SaveType type) override;
    void DeleteCloudSave(DataSerializer::SaveType type) override;

private:
    using SaveType = DataSerializer::SaveType;
    using Status = GamesService::Status;
    using Source = GamesService::Source;
    using Strategy = GamesService::Strategy;
    using FoundGame = GamesService::FoundGame;

    template <class Handler>
    auto Step(Handler handler);
    void ProcessAuthentication(Status status);
    void OpenNext(SaveType type, std::optional<Strategy> strategy);
    void OnMetadataReceived(SaveType type, const FoundGame& game);
    void OnSaveLoaded(SaveType type, const GamesService::SavedGame& remote, Status status, const Bytes& bytes);
    void OnFirstUploadDone(SaveType type);
    void FinishLoading();

    void Open(SaveType type, Source source, std::optional<Strategy> strategy,
              GamesService::Answer<Status, FoundGame> answer);
    void UploadCloudSaveInternal(SaveType type);
    void Write(SaveType type, const FoundGame& game, std::function<void()> onDone);
    void OnUploadDone();
    FoundGame* MetadataOf(SaveType type); // none for files without a copy
    void Remember(SaveType type, const FoundGame& game);

    std::function<void()> _onLoadComplete;
    bool _loadCompleteCalled = false;
    FoundGame _baseFileMetadata, _runFileMetadata, _statsFileMetadata;
    std::deque<SaveType> _uploadQueue;
    bool _isUploading = false;
    bool _cloudSavesDisabled = false; // until the program starts again
    static inline AndroidSaveManager* _instance = nullptr;
};
