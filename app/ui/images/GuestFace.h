#pragma once

#include "app/Runtime.h"
#include "runtime/ui/Image.h"

namespace App {

// One of the game's own faces for players without a picture. False, and nothing changes, for a number that this client
// does not know.
bool ShowGuestFace(Image& image, std::string_view number, Owner& owner);

}
