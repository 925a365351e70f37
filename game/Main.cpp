#include "game/Options.h"
#include "game/Show.h"
#include "runtime/core/Log.h"

#include <exception>

int main(int argc, char** argv) {
    try {
        return ShowTemplate(Options::Parse({argv + 1, std::size_t(argc - 1)}));
    } catch (const std::exception& error) {
        Runtime::Log::Error("{}", error.what());
        return 2;
    }
}
