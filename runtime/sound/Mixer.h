// Groups of sounds with a level each, in one tree. Levels are decibels (0 full, -80 silent) and add up down the tree.
// The tree stands in the built-in data "mixer": { "Master": { "MusicVolume": { "Fade1": {} }, "EffectsVolume": {} } }.
#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace Runtime::Mixer {

inline constexpr float Silent = -80;

bool Has(std::string_view group);
void AddGroup(std::string_view group,
              std::string_view parent = {});                  // under an existing one; one that is there stays as it is
std::vector<std::string> GroupsUnder(std::string_view group); // at any depth, without itself

float Level(std::string_view group); // its own; 0 for an unknown one
void SetLevel(std::string_view group, float decibels);

}
