#pragma once

#include "app/Runtime.h"
#include "runtime/assets/Assets.h"
#include "runtime/ui/Image.h"

namespace App {

// Tiers count from 1. One that has no icon shows none.
inline void ShowTierIcon(Image& image, const std::vector<Asset<Sprite>>& icons, int64_t tier) {
    const bool hasIcon = tier >= 1 && tier <= std::ssize(icons);
    image.SetEnabled(hasIcon);
    if (hasIcon) image.SetSprite(icons[std::size_t(tier - 1)]);
}

}
