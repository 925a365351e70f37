#include "runtime/core/Log.h"
#include "runtime/draw/Drawable.h"

#include <algorithm>

namespace Runtime {

namespace {

constexpr std::string_view DefaultLayer = "Default";

struct Layers {
    std::vector<std::string> names;
    int unnamed = 0;
    unsigned version = 1;
};
Layers& TheLayers() {
    static Layers layers;
    return layers;
}

}

int SortingLayer(std::string_view name) {
    auto& layers = TheLayers();
    if (name.empty()) return layers.unnamed;
    auto found = std::find(layers.names.begin(), layers.names.end(), name);
    if (found != layers.names.end()) return int(found - layers.names.begin());
    if (name != DefaultLayer) Log::Warning("unknown sorting layer \"{}\"", name);
    return 0;
}

void SetSortingLayers(std::vector<std::string> names) {
    auto& layers = TheLayers();
    layers.names = std::move(names);
    auto found = std::find(layers.names.begin(), layers.names.end(), DefaultLayer);
    layers.unnamed = found == layers.names.end() ? 0 : int(found - layers.names.begin());
    ++layers.version;
}

unsigned SortingLayersVersion() {
    return TheLayers().version;
}

}
