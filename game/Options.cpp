#include "game/Options.h"

#include <cstdio>
#include <stdexcept>

namespace {

std::pair<int, int> ParseSize(const std::string& text) {
    int width = 0, height = 0;
    if (std::sscanf(text.c_str(), "%5dx%5d", &width, &height) != 2 || width <= 0 || height <= 0)
        throw std::invalid_argument("a size reads like 1440x1080");
    return {width, height};
}

}

Options Options::Parse(std::span<char* const> arguments) {
    Options options;
    for (std::size_t i = 0; i < arguments.size(); ++i) {
        const std::string name = arguments[i];
        auto value = [&] {
            if (i + 1 == arguments.size()) throw std::invalid_argument(name + " needs a value");
            return std::string(arguments[++i]);
        };
        if (name == "--show")
            options.show = value();
        else if (name == "--alone")
            options.alone = true;
        else if (name == "--picture")
            options.picture = value();
        else if (name == "--after")
            options.after = std::stof(value());
        else if (name == "--size")
            std::tie(options.width, options.height) = ParseSize(value());
        else if (name == "--server")
            options.server = value();
        else if (name == "--serve")
            options.serve = true;
        else if (name == "--port")
            options.port = std::stoi(value());
        else
            throw std::invalid_argument("unknown option " + name + "; ./play --help lists them all");
    }
    return options;
}
