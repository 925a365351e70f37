// Names in the log what a start still waits for, once it takes long.
#pragma once

#include "app/Runtime.h"
#include "runtime/core/Routine.h"

#include <functional>
#include <string>
#include <vector>

namespace App {

class StartupWatch : public Owner {
public:
    static constexpr double Patience = 5; // seconds, also between the lines

    void WaitFor(std::string what, std::function<bool()> isThere);

private:
    void Look();

    struct Gate {
        std::string what;
        std::function<bool()> isOpen;
    };
    std::vector<Gate> _gates;
    TimerHandle _timer;
};

}
