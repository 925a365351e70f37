// Waiting for a good moment. Who waits long says in the log for what: "LevelUpPopup waits for: the round to end".
//
//     _wait = WhenFree(*this, "LevelUpPopup", [this] { return Obstacle(); }, [this] { Show(); });
//     co_await UntilFree("LevelUpPopup", Bound(*this, &LevelUpController::Obstacle));
#pragma once

#include "app/Runtime.h"
#include "runtime/core/Routine.h"

#include <functional>
#include <string>
#include <string_view>

namespace App {

// What is in the way now, as "the round to end"; "" when nothing is. It is asked in every frame, so it builds no text.
using Obstacle = std::function<std::string_view()>;

Routine UntilFree(std::string who, Obstacle obstacle);
// At once when nothing is in the way. The wait ends with its owner or its handle.
RoutineHandle WhenFree(Owner& owner, std::string who, Obstacle obstacle, std::function<void()> action);

}
