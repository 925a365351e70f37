// One log for everything: to standard error and, in a game, a file. Any thread.
#pragma once

#include <fmt/format.h>

#include <string_view>

namespace Runtime::Log {

enum class Level { Debug, Info, Warning, Error };

void Write(Level level, std::string_view message);
template <class... A>
void Info(fmt::format_string<A...> format, A&&... arguments) {
    Write(Level::Info, fmt::format(format, std::forward<A>(arguments)...));
}
template <class... A>
void Warning(fmt::format_string<A...> format, A&&... arguments) {
    Write(Level::Warning, fmt::format(format, std::forward<A>(arguments)...));
}
template <class... A>
void Error(fmt::format_string<A...> format, A&&... arguments) {
    Write(Level::Error, fmt::format(format, std::forward<A>(arguments)...));
}

void SetLevel(Level least);
bool Writes(Level level); // for lines that are costly to make
// From now on standard error has errors only, and this file all. Throws when it cannot be written.
void ToFile(std::string_view path);
// Tests read what was logged while this lives.
class Capture {
public:
    Capture();
    ~Capture();
    Capture(const Capture&) = delete;
    bool Has(std::string_view part) const;
    int Count(Level level) const;
    std::string Text() const;

    struct Data;

private:
    Data* _data;
};

}
