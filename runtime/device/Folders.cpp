/*
 * Takes an absolute XDG_CACHE_HOME first, then .cache under a HOME that is set, then the temporary
 * folder; it only builds the path.
 */
#include "runtime/device/Folders.h"

#include <cstdlib>
#include <filesystem>

namespace Runtime {

std::string CacheFolder() {
    std::filesystem::path base;
    if (const char* cache = std::getenv("XDG_CACHE_HOME"); cache && *cache == '/')
        base = cache;
    else if (const char* home = std::getenv("HOME"); home && *home)
        base = std::filesystem::path(home) / ".cache";
    else
        base = std::filesystem::temp_directory_path();
    return (base / "lumaveil").string();
}

}
