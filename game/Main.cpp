#include "game/Options.h"
#include "game/Play.h"
#include "game/Serve.h"
#include "game/Show.h"
#include "runtime/core/Log.h"
#include "runtime/data/Settings.h"

#include <cstdlib>
#include <exception>
#include <filesystem>

namespace {

void UseSettingsOfANewPlayer() {
    setenv("XDG_DATA_HOME", std::filesystem::absolute("build/show").c_str(), 1);
    setenv("DBUS_SESSION_BUS_ADDRESS", "disabled:", 1);
    std::filesystem::remove_all("build/show");
}

void OpenLog() {
    try {
        const std::string file = Runtime::Settings::Folder() + "/lumaveil.log";
        Runtime::Log::ToFile(file);
        fmt::print(stderr, "The log is in {}\n", file);
    } catch (const std::exception& error) {
        Runtime::Log::Warning("there is no log file: {}", error.what());
    }
}

}

int main(int argc, char** argv) {
    try {
        const Options options = Options::Parse({argv + 1, std::size_t(argc - 1)});
        if (options.serve) return Serve(options);
        if (!options.show.empty()) UseSettingsOfANewPlayer();
        OpenLog();
        return options.show.empty() ? Play(options) : ShowInApp(options);
    } catch (const std::exception& error) {
        Runtime::Log::Error("{}", error.what());
        return 2;
    }
}
