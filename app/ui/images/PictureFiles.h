// Where downloaded pictures lie on the device: in a folder of their own, which no address leads out of.
#pragma once

#include "app/Runtime.h"
#include "runtime/assets/Assets.h"

#include <string>
#include <string_view>

namespace App::PictureFiles {

std::string GetAssetName(std::string_view url); // its last part, without a "?" in front
std::string GetAssetPath(std::string_view url); // empty where that is no name for a file
bool Delete(const std::string& path);           // only inside the folder; false when nothing was there

Asset<Texture> Decode(const std::string& bytes); // any thread; throws an AsyncError of kind Broken

}
