#include "runtime/draw/LoadedPictures.h"
#include "tests/journeys/Views.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>

int main(int argc, char** argv) {
    testing::InitGoogleTest(&argc, argv);

    // Tests keep out of the player's own settings and keyring, and out of each other's.
    static std::string folder = (std::filesystem::temp_directory_path() / "tests-XXXXXX").string();
    if (!mkdtemp(folder.data())) return 1;
    std::atexit([] { std::filesystem::remove_all(folder); }); // after the settings have saved themselves
    setenv("XDG_DATA_HOME", folder.c_str(), 1);
    setenv("XDG_CACHE_HOME", (folder + "/cache").c_str(), 1); // one for all: only the first start downloads
    setenv("DBUS_SESSION_BUS_ADDRESS", "disabled:", 1);

    Runtime::LoadedPictures::decodesWhenDrawn = true;
    Tests::AddViews();
    return RUN_ALL_TESTS();
}
