#include "game/Options.h"
#include "game/Play.h"
#include "game/Serve.h"
#include "game/Show.h"
#include "runtime/core/Log.h"

#include <exception>

int main(int argc, char** argv) {
    try {
        const Options options = Options::Parse({argv + 1, std::size_t(argc - 1)});
        if (options.serve) return Serve(options);
        return options.show.empty() ? Play(options) : ShowTemplate(options);
    } catch (const std::exception& error) {
        Runtime::Log::Error("{}", error.what());
        return 2;
    }
}
