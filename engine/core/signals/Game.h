// Names of the kinds of games. Never dispatched.
#pragma once

#include "engine/core/signals/Types.h"

namespace KVR::SlotEngine::Client::Project::Game {

class Main : public Signal<> {};
class FreeSpin : public Signal<> {};
class Wheel : public Signal<> {};
class Pickem : public Signal<> {};

}
