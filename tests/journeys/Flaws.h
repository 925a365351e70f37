// What a careful eye would find wrong on the screen as it is now.
#pragma once

#include <string>
#include <vector>

namespace Tests {

// Text that runs out of its place or off the screen, lies on other text or has shrunk to its least size; buttons that
// are off the screen. What is faded out, scrolled away or covered does not count.
std::vector<std::string> FlawsOnScreen();

}
