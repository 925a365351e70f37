/*
 * Turns layer names into positions in one ordered list. The list is read from an asset on first
 * use, and SetSortingLayers can replace it whole. Each replacement raises the version, by which
 * holders of older positions can tell that these are out of date.
 */
#include "runtime/assets/Assets.h"
#include "runtime/core/Log.h"
#include "runtime/data/JsonFields.h"
#include "runtime/draw/Drawable.h"

#include <algorithm>

namespace Runtime {

namespace {

constexpr std::string_view DefaultLayer = "Default";

struct Layers {
    std::vector<std::string> names;
    int unnamed = 0;
    unsigned version = 0;

    void Set(std::vector<std::string> inOrder) {
        names = std::move(inOrder);
        auto found = std::find(names.begin(), names.end(), DefaultLayer);
        // With Back, Default, Front an empty name means 1; without Default in the list it means 0.
        unnamed = found == names.end() ? 0 : int(found - names.begin());
        ++version;
    }
};
Layers& TheLayers() {
    static Layers layers = [] {
        Layers read;
        std::vector<std::string> names;
        if (Assets::Exists("sorting-layers"))
            if (auto list = Assets::LoadNow<Json>("sorting-layers")) names = FromJson<std::vector<std::string>>(*list);
        read.Set(std::move(names));
        return read;
    }();
    return layers;
}

}

int SortingLayer(std::string_view name) {
    auto& layers = TheLayers();
    if (name.empty()) return layers.unnamed;
    auto found = std::find(layers.names.begin(), layers.names.end(), name);
    if (found != layers.names.end()) return int(found - layers.names.begin());
    // Default may be missing from the list without a warning. Any other unknown name is logged and
    // also lands on the first layer.
    if (name != DefaultLayer) Log::Warning("unknown sorting layer \"{}\"", name);
    return 0;
}

void SetSortingLayers(std::vector<std::string> names) {
    TheLayers().Set(std::move(names));
}

unsigned SortingLayersVersion() {
    return TheLayers().version;
}

}
