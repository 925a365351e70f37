#include "game/Options.h"
#include "game/Play.h"
#include "game/Serve.h"
#include "game/Show.h"
#include "runtime/core/Log.h"

#include <cstdlib>
#include <exception>
#include <filesystem>

int main(int argc, char** argv) {
    try {
        const Options options = Options::Parse({argv + 1, std::size_t(argc - 1)});
        if (options.serve) return Serve(options);
        if (options.show.empty()) return Play(options);
        setenv("XDG_DATA_HOME", std::filesystem::absolute("build/show").c_str(), 1); // not the player's own settings
        setenv("DBUS_SESSION_BUS_ADDRESS", "disabled:", 1);
        std::filesystem::remove_all("build/show");
        return ShowInApp(options);
    } catch (const std::exception& error) {
        Runtime::Log::Error("{}", error.what());
        return 2;
    }
}
