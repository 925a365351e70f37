// Tests and benchmarks keep out of the player's own settings and keyring, and out of each other's.
#pragma once

#include <signal.h>
#include <unistd.h>

#include <cerrno>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <string>

namespace Tests {

const std::string FolderName = "lumaveil-tests-"; // and the process that it belongs to

// A run that was stopped could not remove its own.
inline void RemoveFoldersOfTheGone() {
    std::error_code ignored; // others that start now remove them too
    for (auto& entry : std::filesystem::directory_iterator(std::filesystem::temp_directory_path(), ignored)) {
        const std::string name = entry.path().filename().string();
        if (!name.starts_with(FolderName)) continue;
        const int process = std::atoi(name.c_str() + FolderName.size());
        if (process > 0 && kill(process, 0) != 0 && errno == ESRCH) std::filesystem::remove_all(entry.path(), ignored);
    }
}

inline bool UseOwnFolder() {
    RemoveFoldersOfTheGone();
    static std::string folder =
        (std::filesystem::temp_directory_path() / (FolderName + std::to_string(getpid()) + "-XXXXXX")).string();
    if (!mkdtemp(folder.data())) {
        std::perror(folder.c_str());
        return false;
    }
    std::atexit([] { std::filesystem::remove_all(folder); }); // after the settings have saved themselves

    const std::string temporary = folder + "/temporary"; // what tests make there goes along
    std::filesystem::create_directory(temporary);
    setenv("TMPDIR", temporary.c_str(), 1);
    setenv("XDG_DATA_HOME", folder.c_str(), 1);
    setenv("XDG_CACHE_HOME", (folder + "/cache").c_str(), 1); // one for all: only the first start downloads
    setenv("DBUS_SESSION_BUS_ADDRESS", "disabled:", 1);
    return true;
}

}
