#include "game/devtools/BuildScenes.h"

#include "engine/core/ContentFolder.h"
#include "engine/interface/Label.h"

#include <filesystem>
#include <sstream>

REGISTER(BuildScenesAsset, ListSceneNamesInUiText);

BuildSceneRecord::BuildSceneRecord(std::string scenePath, int index) : buildIndex(index), path(std::move(scenePath)) {
    size_t start = path.rfind('/') + 1; // 0 without a folder
    name = path.substr(start, path.rfind('.') - start);
}

bool BuildSceneRecord::IsLoaded() const { return World::ActiveScene().name == name; }

std::string BuildSceneRecord::ToString() const {
    return "[" + std::to_string(buildIndex) + "] \"" + name + "\" (" + path + ")";
}

void BuildScenesAsset::Created() {
    for (auto& [file, text] : ObjectTexts()) {
        std::istringstream lines(text);
        for (std::string line; std::getline(lines, line);) {
            std::istringstream words(line);
            std::string kind, scene;
            if (!line.starts_with("scene ") || !(words >> kind >> scene)) continue;
            auto path = std::filesystem::path(file).parent_path() / (scene + ".scene");
            BuildSceneRecords.emplace_back(path, int(BuildSceneRecords.size()));
        }
    }
}

Ref<BuildScenesAsset> BuildScenes::Instance() {
    if (Content::Exists("BuildScenes")) return Content::Get<BuildScenesAsset>("BuildScenes");
    Log::Warning("Asset named 'BuildScenes' not found, trying brute force...");
    auto all = Content::All<BuildScenesAsset>();
    return all.empty() ? nullptr : all.front();
}

void ListSceneNamesInUiText::Created() {
    std::string list;
    for (auto& scene : BuildScenes::Records()) list += scene.ToString() + "\n";
    Get<Label>()->text = list;
}
