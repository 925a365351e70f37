/*
 * Gives numbers to the names of layers, cameras and sorting layers, from a table that is read at
 * the first question and then kept. Layers are numbered as the cameras first mention them, and a
 * camera's line holds one bit for each layer it draws. Without the table there is only the default
 * layer, and no camera line.
 */
#include "runtime/draw/Layers.h"

#include "runtime/assets/Assets.h"
#include "runtime/core/Log.h"
#include "runtime/data/JsonFields.h"
#include "runtime/data/OrderedMap.h"
#include "runtime/draw/Drawable.h"

#include <algorithm>

namespace Runtime {

namespace {

constexpr std::string_view TableKey = "layers";
constexpr std::string_view DefaultLayer = "Default";

using Names = std::vector<std::string>;

std::optional<int> IndexOf(const Names& names, std::string_view name) {
    auto found = std::find(names.begin(), names.end(), name);
    return found == names.end() ? std::nullopt : std::optional(int(found - names.begin()));
}

// The default layer is there from the start, so it is always number 0.
struct Table {
    Names layers{std::string(DefaultLayer)};
    OrderedMap<std::string, CameraLine> cameras;
    Names sorting;
    int unnamedSorting = 0;

    void AddCamera(std::string_view name, const Names& drawn) {
        // The depth is the number of cameras before it, so it is read before this one is added.
        CameraLine line{.depth = int(cameras.size())};
        for (auto& layer : drawn) {
            if (!IndexOf(layers, layer)) layers.push_back(layer);
            // If the first camera draws "Default" and "Popups", they are bits 0 and 1, and its
            // layers are 1 | 2 = 3. An int has no room for more than 32 layers.
            line.layers |= 1 << *IndexOf(layers, layer);
        }
        cameras[std::string(name)] = line;
    }
};

Table ReadTable() {
    Table table;
    const Asset<Json> file = Assets::Exists(TableKey) ? Assets::LoadNow<Json>(TableKey) : nullptr;
    if (!file) return table;
    const JsonView json = *file, cameras = json["cameras"];
    for (std::size_t i = 0; i < cameras.Count(); ++i)
        table.AddCamera(cameras.KeyAt(i), FromJson<Names>(cameras[i]));
    table.sorting = FromJson<Names>(json["sorting"]);
    table.unnamedSorting = IndexOf(table.sorting, DefaultLayer).value_or(0);
    return table;
}

const Table& TheTable() {
    static const Table table = ReadTable();
    return table;
}

}

int LayerNamed(std::string_view name) {
    if (auto index = IndexOf(TheTable().layers, name)) return *index;
    throw std::out_of_range(fmt::format("there is no layer \"{}\"", name));
}

std::optional<CameraLine> FindCameraLine(std::string_view camera) {
    for (auto& [name, line] : TheTable().cameras)
        if (name == camera) return line;
    return std::nullopt;
}

// An empty name means the default layer's place. An unknown one gives 0 with a warning, except for
// the default layer, which the table need not list.
int SortingLayer(std::string_view name) {
    auto& table = TheTable();
    if (name.empty()) return table.unnamedSorting;
    if (auto index = IndexOf(table.sorting, name)) return *index;
    if (name != DefaultLayer) Log::Warning("unknown sorting layer \"{}\"", name);
    return 0;
}

}
