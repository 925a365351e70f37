/*
 * Turns a catalogue.json into bundles and answers lookups by key, type and label. Read builds each
 * bundle through ReadBundle and ReadEntry, and an error thrown there costs that one bundle, not
 * the rest. With copies the current catalogue and indexes the entries of the new bundles by
 * pointer. These pointers lead into each bundle's entry vector, so that vector must not change
 * after reading; the shared pointers in the catalogue keep it alive.
 */
#include "runtime/assets/Catalogue.h"

#include "runtime/core/Log.h"
#include "runtime/data/Json.h"
#include "runtime/device/Files.h"

#include <algorithm>

namespace Runtime {

namespace {

// Files of a bundle are named by whoever made it, also on a server: nothing may lead out of its folder.
bool IsInnerPath(std::string_view path) {
    if (path.empty() || path.front() == '/' || path.find_first_of("\\:") != path.npos) return false;
    while (!path.empty()) {
        // Looks at one part between slashes at a time: "a/../b" fails at its second part, "a//b"
        // at the empty one. The last part has no slash behind it, hence the min.
        auto part = path.substr(0, path.find('/'));
        if (part.empty() || part == "." || part == "..") return false;
        path.remove_prefix(std::min(path.size(), part.size() + 1));
    }
    return true;
}

// Exactly 64 lower-case hex digits. Downloads uses the hash as a file name, so this check also
// keeps slashes and dots out of that path.
bool IsHash(std::string_view text) {
    return text.size() == 64 && text.find_first_not_of("0123456789abcdef") == text.npos;
}

template <class T, std::size_t N>
void ReadNumbers(std::array<T, N>& numbers, JsonView list) {
    // The number already in the array is handed over as the fallback, so a pivot that is not given
    // stays at 0.5, 0.5.
    for (std::size_t i = 0; i < N; ++i)
        numbers[i] = T(list[i].Number(double(numbers[i])));
}

CatalogueEntry ReadEntry(const Bundle& bundle, JsonView asset) {
    CatalogueEntry entry;
    // The entry keeps this address, so the bundle must already be where it will stay; ReadBundle
    // puts it on the heap first.
    entry.home = &bundle;
    entry.bundle = bundle.name;
    entry.key = asset["key"].Text();
    entry.type = asset["type"].Text();
    entry.file = asset["file"].Text();
    for (std::size_t i = 0; i < asset["labels"].Count(); ++i)
        entry.labels.emplace_back(asset["labels"][i].Text());
    auto file = bundle.files.find(entry.file);
    if (file == bundle.files.end())
        throw std::runtime_error(fmt::format("{} \"{}\" has no file", entry.type, entry.key));
    entry.size = file->second.size;
    entry.hash = file->second.hash;
    ReadNumbers(entry.frame, asset["frame"]);
    ReadNumbers(entry.border, asset["border"]);
    ReadNumbers(entry.pivot, asset["pivot"]);
    entry.scale = float(asset["scale"].Number(1));
    // Written as a negation so that NaN is refused along with zero and negative scales.
    if (!(entry.scale > 0)) throw std::runtime_error(fmt::format("{} \"{}\" has no scale", entry.type, entry.key));
    return entry;
}

std::shared_ptr<const Bundle> ReadBundle(std::string_view name, JsonView part, const std::string& place,
                                         bool isRemote) {
    auto bundle = std::make_shared<Bundle>();
    bundle->name = name;
    bundle->place = place;
    bundle->isRemote = isRemote;
    bundle->about = part["about"].IsObject() ? Json(part["about"]) : Json::Object();
    if (!IsInnerPath(name)) throw std::runtime_error("not a name for a bundle");
    // Files are read before assets, because ReadEntry looks up size and hash in bundle->files and
    // throws for a file that is not listed.
    JsonView files = part["files"], assets = part["assets"];
    for (std::size_t i = 0; i < files.Count(); ++i) {
        std::string path(files.KeyAt(i));
        JsonView file = files[path];
        std::string hash(file["hash"].Text());
        if (!IsInnerPath(path) || !IsHash(hash)) throw std::runtime_error(fmt::format("not a file: \"{}\"", path));
        bundle->files[path] = {std::max<int64_t>(0, file["size"].Integer()), hash};
    }
    bundle->entries.reserve(assets.Count());
    for (std::size_t i = 0; i < assets.Count(); ++i)
        bundle->entries.push_back(ReadEntry(*bundle, assets[i]));
    return bundle;
}

}

std::vector<std::shared_ptr<const Bundle>> Catalogue::ReadFolder(const std::string& folder) {
    // The game's own folder leads to the cached list, so its bundles are the same objects wherever
    // they are asked for.
    if (folder == Assets::ContentFolder()) return OwnBundles();
    return Read(JsonDocument(Files::Read(folder + "/catalogue.json")), folder, false, {});
}

const std::vector<std::shared_ptr<const Bundle>>& Catalogue::OwnBundles() {
    // If reading throws, the static stays uninitialised and the next call tries again. A missing
    // folder, however, is remembered as an empty list, with one warning.
    static const auto bundles = [folder = Assets::ContentFolder()]() -> std::vector<std::shared_ptr<const Bundle>> {
        if (!folder.empty()) return Read(JsonDocument(Files::Read(folder + "/catalogue.json")), folder, false, {});
        Log::Warning("The game's own content is missing");
        return {};
    }();
    return bundles;
}

std::vector<std::shared_ptr<const Bundle>> Catalogue::Read(JsonView file, const std::string& place, bool isRemote,
                                                           const Catalogue& known) {
    std::vector<std::shared_ptr<const Bundle>> bundles;
    JsonView parts = file["bundles"];
    if (!parts.IsObject()) throw std::runtime_error("it lists no bundles");
    for (std::size_t i = 0; i < parts.Count(); ++i) {
        std::string_view name = parts.KeyAt(i);
        if (known.FindBundle(name)) continue;
        try {
            bundles.push_back(ReadBundle(name, parts[name], place, isRemote));
        } catch (const std::exception& error) {
            Log::Error("Bundle \"{}\" of {} is left out: {}", name, place, error.what());
        }
    }
    return bundles;
}

std::shared_ptr<const Catalogue> Catalogue::With(const std::vector<std::shared_ptr<const Bundle>>& bundles) const {
    auto catalogue = std::make_shared<Catalogue>(*this);
    for (auto& bundle : bundles) {
        // Asked of the copy being built, so of two bundles with one name inside the given list the
        // first wins too.
        if (catalogue->FindBundle(bundle->name)) continue;
        catalogue->_bundles.push_back(bundle);
        for (const CatalogueEntry& entry : bundle->entries) {
            catalogue->_byKey[entry.key].push_back(&entry);
            catalogue->_byLabel[entry.key].push_back(&entry);
            // An entry labelled with its own key is already in that list from the line above; a
            // second push would make FindByLabels return it twice.
            for (auto& label : entry.labels)
                if (label != entry.key) catalogue->_byLabel[label].push_back(&entry);
        }
    }
    return catalogue;
}

const Bundle* Catalogue::FindBundle(std::string_view name) const {
    auto found = std::find_if(_bundles.begin(), _bundles.end(), [&](auto& bundle) { return bundle->name == name; });
    return found == _bundles.end() ? nullptr : found->get();
}

const CatalogueEntry* Catalogue::Find(std::string_view key, std::string_view type) const {
    // The key as it stands comes first, so an asset whose key really contains a dot or brackets is
    // found before either is interpreted.
    if (auto* found = FindExact(key, type)) return found;
    // "Symbols[cherry]" is the picture "cherry" in the folder "Symbols".
    if (auto bracket = key.find('['); bracket != key.npos && key.ends_with(']'))
        return FindExact(
            fmt::format("{}/{}", key.substr(0, bracket), key.substr(bracket + 1, key.size() - bracket - 2)), type);
    // "Prefabs/Line.prefab" is tried again as "Prefabs/Line". In "v1.2/Line" a slash follows the
    // last dot, so that is no extension and nothing is found.
    auto dot = key.rfind('.');
    if (dot == key.npos || key.find('/', dot) != key.npos) return nullptr;
    return FindExact(key.substr(0, dot), type);
}

const CatalogueEntry* Catalogue::FindExact(std::string_view key, std::string_view type) const {
    auto found = _byKey.find(key);
    if (found == _byKey.end()) return nullptr;
    // One key may stand for several types. With an empty type the entry added first wins.
    for (auto* entry : found->second)
        if (type.empty() || entry->type == type) return entry;
    return nullptr;
}

std::vector<const CatalogueEntry*> Catalogue::FindByLabels(std::span<const std::string> labels,
                                                           std::string_view type) const {
    std::vector<const CatalogueEntry*> found;
    // No labels means no entries, not all of them.
    if (labels.empty()) return found;
    auto first = _byLabel.find(labels[0]);
    if (first == _byLabel.end()) return found;
    // Walks the list of the first label and tests the others on each entry, which keeps the
    // catalogue's order. A key passes as a label here just as it does in _byLabel.
    for (auto* entry : first->second) {
        bool carriesAll = std::all_of(labels.begin() + 1, labels.end(), [&](const std::string& label) {
            return label == entry->key ||
                   std::find(entry->labels.begin(), entry->labels.end(), label) != entry->labels.end();
        });
        if (carriesAll && (type.empty() || entry->type == type)) found.push_back(entry);
    }
    return found;
}

}
