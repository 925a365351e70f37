// Whether the game's window takes the whole screen. Without a window it does nothing.
#pragma once

namespace Runtime::Screen {

void SetFullscreen(bool on);

}
