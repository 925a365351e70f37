/*
 * Turns an address into a file name and a path in the pictures folder, and decodes and deletes
 * such files. GetAssetPath is the one place that builds a path, and Delete checks against it.
 */
#include "app/ui/images/PictureFiles.h"

#include "runtime/data/Settings.h"
#include "runtime/device/Files.h"

namespace App::PictureFiles {

// Without a slash, rfind gives npos, and npos + 1 wraps to 0, so the whole text is the name.
// "a/b/?x.png" gives "x.png".
std::string GetAssetName(std::string_view url) {
    std::string_view name = url.substr(url.rfind('/') + 1);
    return std::string(name.starts_with('?') ? name.substr(1) : name);
}

std::string GetAssetPath(std::string_view url) {
    const std::string name = GetAssetName(url);
    // Refusing a leading dot also rules out "." and "..", which would name folders.
    const bool isFileName = !name.empty() && !name.starts_with('.') && name.find('\0') == name.npos;
    return isFileName ? Settings::Folder() + "/pictures/" + name : "";
}

// Any decoding failure becomes kind Broken, which the downloader takes as a reason to try again.
Asset<Texture> Decode(const std::string& bytes) {
    try {
        return Texture::FromFile(std::as_bytes(std::span(bytes)));
    } catch (const std::exception& error) {
        throw AsyncError(AsyncError::Kind::Broken, error.what());
    }
}

bool Delete(const std::string& path) {
    // A path maps to itself only if it lies directly in the pictures folder; any other is refused.
    if (path != GetAssetPath(path) || !Files::Exists(path)) return false;
    Files::Delete(path);
    return true;
}

}
