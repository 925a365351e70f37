// Whether the game's window takes the whole screen, or none of it. Without a window it does nothing.
#pragma once

namespace Runtime::Screen {

void SetFullscreen(bool on);
bool IsHidden();     // minimised, or not shown at all: nothing need be drawn
bool HasLostFrame(); // or may have: the system has resized or uncovered the window since it got one
bool IsFullscreen(); // the window manager may have ended it

}
