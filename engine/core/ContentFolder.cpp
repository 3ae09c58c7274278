#include "engine/core/ContentFolder.h"

#include <cstdlib>

namespace {

std::filesystem::path FindContentFolder() {
    if (const char* chosen = std::getenv("KOBBIN_CONTENT"); chosen && *chosen) return chosen;
    std::error_code error;
    auto program = std::filesystem::read_symlink("/proc/self/exe", error);
    return program.parent_path() / "content";
}

}

const std::filesystem::path& ContentFolder() {
    static const std::filesystem::path folder = FindContentFolder();
    return folder;
}
