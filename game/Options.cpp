/*
 * Turns the command line into Options, starting from the defaults and overwriting what is named.
 * Parse walks through the arguments once, and an option that takes a value moves the walk past it.
 * Whatever cannot be read throws, so a caller gets complete options or none; of an option given
 * twice, the last one counts.
 */
#include "game/Options.h"

#include <fmt/format.h>

#include <cstdio>
#include <cstdlib>
#include <stdexcept>
#include <string_view>

namespace {

constexpr float LongestWait = 3600, HighestPort = 65535;

std::pair<int, int> ParseSize(const std::string& text) {
    int width = 0, height = 0;
    // At most five characters are read for each number, which keeps both well within an int.
    if (std::sscanf(text.c_str(), "%5dx%5d", &width, &height) != 2 || width <= 0 || height <= 0)
        throw std::invalid_argument("a size reads like 1440x1080");
    return {width, height};
}

float ParseNumber(const std::string& text, float most) {
    char* end = nullptr;
    const float number = std::strtof(text.c_str(), &end);
    // The range is tested as a negation so that "nan", which fails every comparison, is refused
    // too. *end refuses leftovers, as in "3s".
    if (text.empty() || *end || !(number >= 0 && number <= most))
        throw std::invalid_argument(fmt::format("{} is no number from 0 to {}", text, most));
    return number;
}

}

Options Options::Parse(std::span<char* const> arguments) {
    Options options;
    for (std::size_t i = 0; i < arguments.size(); ++i) {
        const std::string name = arguments[i];
        // Takes the next argument and moves i onto it, so the loop does not read it as an option.
        // One that starts with "--" is no value: "--show --alone" throws.
        auto value = [&] {
            if (i + 1 == arguments.size() || std::string_view(arguments[i + 1]).starts_with("--"))
                throw std::invalid_argument(name + " needs a value");
            return std::string(arguments[++i]);
        };
        if (name == "--show")
            options.show = value();
        else if (name == "--alone")
            options.alone = true;
        else if (name == "--picture")
            options.picture = value();
        else if (name == "--after")
            options.after = ParseNumber(value(), LongestWait);
        else if (name == "--size")
            std::tie(options.width, options.height) = ParseSize(value());
        else if (name == "--server")
            options.server = value();
        else if (name == "--serve")
            options.serve = true;
        else if (name == "--port")
            options.port = int(ParseNumber(value(), HighestPort));
        else
            throw std::invalid_argument("unknown option " + name + "; ./play --help lists them all");
    }
    return options;
}
