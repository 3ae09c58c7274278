#include "engine/core/ContentFolder.h"

#include <cstdlib>
#include <filesystem>

std::string ContentFolder() {
    if (const char* folder = std::getenv("KOBBIN_CONTENT")) return folder;
    std::error_code error;
    return (std::filesystem::read_symlink("/proc/self/exe", error).parent_path() / "content").string();
}
