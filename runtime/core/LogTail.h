// The last lines of the log while it lives, for a console inside the game.
#pragma once

#include "runtime/core/Log.h"

#include <atomic>
#include <deque>
#include <string>

namespace Runtime::Log {

class Tail {
public:
    struct Line {
        Level level;
        std::string text;
    };

    explicit Tail(std::size_t length);
    ~Tail();
    Tail(const Tail&) = delete;

    std::deque<Line> Lines() const;
    int64_t Count() const { return _count; } // of all that it has seen

private:
    friend void Write(Level level, std::string_view message);
    void Add(Level level, std::string_view message);

    std::size_t _length;
    std::deque<Line> _lines;
    std::atomic<int64_t> _count = 0;
};

}
