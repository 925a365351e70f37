// Where the game may keep files on this machine.
#pragma once

#include <string>

namespace Runtime {

std::string CacheFolder(); // what can be made or downloaded again; the system may empty it

}
