#include "game/Options.h"
#include "game/Play.h"
#include "game/Serve.h"
#include "game/Show.h"
#include "runtime/core/Log.h"
#include "runtime/data/Settings.h"
#include "runtime/draw/Window.h"

#include <signal.h>
#include <unistd.h>

#include <cstdlib>
#include <exception>
#include <filesystem>
#include <optional>

namespace {

// Several views may be shown at once. The last ones leave their logs.
void UseSettingsOfANewPlayer() {
    const auto all = std::filesystem::absolute("build/show"), own = all / std::to_string(getpid());
    std::filesystem::remove_all(own); // of an earlier process with the same number
    std::filesystem::create_directories(own);
    std::error_code ignored; // others that start now remove them too
    for (auto& folder : std::filesystem::directory_iterator(all, ignored))
        if (kill(std::atoi(folder.path().filename().c_str()), 0) != 0) std::filesystem::remove_all(folder, ignored);
    setenv("XDG_DATA_HOME", own.c_str(), 1);
    setenv("XDG_CACHE_HOME", own.c_str(), 1);
    setenv("DBUS_SESSION_BUS_ADDRESS", "disabled:", 1);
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

// For the player: a full disk speaks through many errors.
std::string Reason(const std::exception& error) {
    constexpr std::uintmax_t Room = 1 << 20; // more than a start writes
    std::error_code unknown;
    if (std::filesystem::space(Runtime::Settings::Folder(), unknown).available < Room)
        return "The disk is full.\n\nPlease make some room on it, then start Lumaveil again.";
    return fmt::format("Lumaveil had to end:\n\n{}", error.what());
}

}

int main(int argc, char** argv) {
    std::optional<Options> options; // none: who has mistyped them reads the terminal
    try {
        options = Options::Parse({argv + 1, std::size_t(argc - 1)});
        if (options->serve) return Serve(*options);
        if (!options->show.empty()) UseSettingsOfANewPlayer();
        OpenLog();
        return options->show.empty() ? Play(*options) : ShowInApp(*options);
    } catch (const std::exception& error) {
        Runtime::Log::Error("{}", error.what());
        if (options && !options->serve && Runtime::Window::HasDisplay())
            Runtime::Window::ShowError("Lumaveil", Reason(error));
        return 2;
    }
}
