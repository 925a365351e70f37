// A bundle's pictures: rendered, placed on atlas pages, and described for the catalogue.
#pragma once

#include "tools/pack/Files.h"

#include <array>
#include <string>
#include <vector>

namespace Pack {

// How a picture is used, from the "pictures" of bundle.json.
struct PictureSettings {
    double scale = 1;               // pixels in a reference pixel
    std::array<double, 4> border{}; // left, right, top, bottom; reference pixels
    std::array<double, 2> pivot{0.5, 0.5};
    bool own = false; // has a page of its own, so that it can be used as a texture
};

struct Picture {
    std::string key;
    fs::path file;
    std::string users; // the bundles that name it; pictures with the same ones lie on the same pages
    PictureSettings settings;

    // Filled by PackPictures.
    std::string page; // file name
    bool isTexture = false;
    std::array<int, 4> frame{}; // x, y from the top left, width, height
};

// Writes the pages into `pages` (named by their content) and keeps rendered drawings in `cache`.
void PackPictures(std::vector<Picture>& pictures, const fs::path& pages, const fs::path& cache);

}
