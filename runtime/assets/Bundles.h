// Bundles as wholes: which there are, and what they say of themselves.
#pragma once

#include "runtime/assets/Assets.h"
#include "runtime/data/Json.h"

namespace Runtime::Bundles {

// Those of the game's own content that do not say "download". The others come with a server's catalogue.
void AddShipped();

// Good for as long as the world lives.
struct Description {
    std::string name;
    JsonView about; // its bundle.json, without what was for the packer
    std::vector<const Assets::Entry*> templates;
};
std::vector<Description> All();             // in the order they were added
std::string KeyOf(std::string_view bundle); // stands for all of it where a download takes a key

}
