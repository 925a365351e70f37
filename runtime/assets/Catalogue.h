// What the bundles hold, found by key, type and label. It never changes, so workers may read it: adding bundles makes a
// new one, which shares them.
#pragma once

#include "runtime/assets/Assets.h"
#include "runtime/data/Json.h"

#include <array>
#include <atomic>
#include <map>
#include <unordered_map>

namespace Runtime {

struct Bundle;

struct CatalogueEntry : Assets::Entry {
    const Bundle* home = nullptr;

    // Pictures: where they lie on their page, in pixels, and how they are drawn.
    std::array<int, 4> frame{};
    float scale = 1;
    std::array<float, 4> border{}; // left, right, top, bottom
    std::array<float, 2> pivot{0.5f, 0.5f};
};

struct Bundle {
    struct File {
        int64_t size = 0;
        std::string hash;
    };
    std::string name;
    std::string place; // folder or address
    bool isRemote = false;
    Json about; // what it says of itself
    std::map<std::string, File, std::less<>> files;
    std::vector<CatalogueEntry> entries;
    mutable std::atomic<bool> isKnownHere = false; // saves looking for its files
    mutable std::atomic<bool> isChecked = false;   // what an earlier run has left of it
};

class Catalogue {
public:
    // The bundles that a catalogue lists. Those with names that could leave their folder are left out. Throws.
    static std::vector<std::shared_ptr<const Bundle>> ReadFolder(const std::string& folder);
    // Those that `known` has already are not read.
    static std::vector<std::shared_ptr<const Bundle>> Read(JsonView file, const std::string& place, bool isRemote,
                                                           const Catalogue& known);
    static const std::vector<std::shared_ptr<const Bundle>>& OwnBundles(); // of the game's content folder, read once

    // Bundles whose name is taken already are left out.
    std::shared_ptr<const Catalogue> With(const std::vector<std::shared_ptr<const Bundle>>& bundles) const;

    const std::vector<std::shared_ptr<const Bundle>>& Bundles() const { return _bundles; }
    const Bundle* FindBundle(std::string_view name) const;
    const CatalogueEntry* Find(std::string_view key, std::string_view type) const; // any type: ""
    // In the catalogue's order.
    std::vector<const CatalogueEntry*> FindByLabels(std::span<const std::string> labels, std::string_view type) const;

private:
    using Entries = std::vector<const CatalogueEntry*>;
    struct Hash {
        using is_transparent = void;
        std::size_t operator()(std::string_view text) const { return std::hash<std::string_view>()(text); }
    };
    const CatalogueEntry* FindExact(std::string_view key, std::string_view type) const;

    std::vector<std::shared_ptr<const Bundle>> _bundles;
    std::unordered_map<std::string, Entries, Hash, std::equal_to<>> _byKey, _byLabel; // a key counts as a label
};

}
