// What a player sees and can touch, for those who play in a player's place: the tour and the journeys.
#pragma once

#include "runtime/core/SceneObject.h"
#include "runtime/draw/View.h"

#include <string>
#include <string_view>

namespace Sight {

// By its name, with as many of its parents as it takes: "SettingsPopup/Close". The first one that is shown, or none.
Runtime::SceneObject* Find(std::string_view path);
std::string Read(std::string_view path); // the first text on or in it, without its tags
bool CanTap(std::string_view path);      // nothing lies over its middle, and it is not disabled

Runtime::View ViewOf(const Runtime::SceneObject& object);   // of the camera that shows it
Runtime::Vec2 MiddleOf(const Runtime::SceneObject& object); // on the screen

}
