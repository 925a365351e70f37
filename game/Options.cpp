#include "game/Options.h"

#include <stdexcept>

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
        else if (name == "--picture")
            options.picture = value();
        else if (name == "--after")
            options.after = std::stof(value());
        else if (name == "--server")
            options.server = value();
        else if (name == "--serve")
            options.serve = true;
        else if (name == "--port")
            options.port = std::stoi(value());
        else
            throw std::invalid_argument("unknown option " + name);
    }
    return options;
}
