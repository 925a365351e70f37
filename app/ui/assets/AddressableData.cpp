/*
 * Picks one of an entry's themes by label and falls back step by step, in the end to the first
 * one. The results point into Themes, so they do not outlast a change to that list.
 */
#include "app/ui/assets/AddressableData.h"

#include <algorithm>

namespace App {

namespace {

const AssetData* Labelled(const std::vector<AssetData>& themes, std::string_view label) {
    auto theme = std::find_if(themes.begin(), themes.end(), [&](auto& one) { return one.Label == label; });
    return label.empty() || theme == themes.end() ? nullptr : &*theme;
}

}

const AssetData* AddressableData::ActiveTheme() const {
    // An active label that no theme bears leads to the first theme, not to DefaultLabel.
    if (auto* theme = Labelled(Themes, IsActiveLabelSet() ? ActiveLabel : DefaultLabel)) return theme;
    return Themes.empty() ? nullptr : &Themes.front();
}

const AssetData* AddressableData::GetTheme(std::string_view label) const {
    auto* theme = Labelled(Themes, label);
    return theme ? theme : ActiveTheme();
}

const AssetData* AddressableData::NextTheme() const {
    auto* active = ActiveTheme();
    // Goes by the order in Themes: with the second of three active, this is the third.
    return active && active != &Themes.back() ? active + 1 : nullptr;
}

}
