/*
 * Builds the lists of screens, popups, views, scenes and assets from what the bundles say of
 * themselves, and finds entries in them by name. AddNewBundles first adds the entries of all new
 * bundles and then hangs the themes on them. GetData also finds templates that are in no list, and
 * keeps the entries it makes for them in _unlisted.
 */
#include "app/ui/assets/AddressablesConfig.h"

#include <algorithm>

namespace App {

JSON_FIELDS(AssetData, JSON_KEYS(AssetData, Reference, UseReferenceForTheme, LoadSynchronously, ReleaseHandleAfterLoad))
JSON_FIELDS(AddressableData, Optional("download", &AddressableData::DownloadType),
            JSON_KEYS(AddressableData, DownloadType, DefaultLabel, Priority, DownloadIfActiveLabelSet, ShowDownloading,
                      KeepInCacheWhenExpired, DownloadingInfo))

namespace {

// In the order of Lists(), since AddBundle pairs the two by index.
constexpr std::array<std::string_view, 5> ListNames{"Screens", "Popups", "Views", "Scenes", "Assets"};
constexpr std::string_view ScenesFolder = "scenes/";

AddressableData* Named(AddressablesConfig::List& list, std::string_view name) {
    auto entry = std::find_if(list.begin(), list.end(), [&](auto& one) { return one.Name == name; });
    return entry == list.end() ? nullptr : &*entry;
}

// False as well when either name belongs to no known class.
bool NamesClassOf(std::string_view key, std::string_view base) {
    const ClassInfo *named = ClassInfo::Find(key), *wanted = ClassInfo::Find(base);
    return named && wanted && named->IsA(*wanted);
}

// "scenes/Lobby" becomes "Lobby"; other keys stay whole.
std::string_view NameOf(std::string_view key) {
    return key.starts_with(ScenesFolder) ? key.substr(ScenesFolder.size()) : key;
}

// What its bundle says holds unless its own line says otherwise.
AddressableData MakeEntry(std::string_view name, std::string_view key, JsonView bundle, JsonView line = {}) {
    AddressableData entry;
    entry.Name = name;
    entry.KeepInCacheWhenExpired = !bundle["download"].Exists(); // what ships is in no cache
    entry.Themes.emplace_back().Reference = key;
    for (JsonView said : {bundle, line}) {
        if (!said.IsObject()) continue;
        ReadJson(entry, said);
        // The first theme's fields stand in the same JSON object as the entry's own, so each
        // object is read into both.
        ReadJson(entry.Themes.front(), said);
    }
    return entry;
}

}

void AddressablesConfig::AddNewBundles(ScreensConfig& screens) {
    auto bundles = Bundles::All();
    // A name that is known already cannot be added again, so a later call handles only what is
    // new. Bundles are noted before they are read, so one whose description fails is not tried a
    // second time.
    std::erase_if(bundles, [this](auto& bundle) { return !_bundles.emplace(bundle.name, bundle.about).second; });
    for (auto& bundle : bundles)
        Guarded(nullptr, "the description of the bundle " + bundle.name, [&] { AddBundle(bundle, screens); });
    // Needs a pass of its own, as a theme may belong to an entry of a bundle that comes later in
    // the first pass.
    for (auto& bundle : bundles)
        Guarded(nullptr, "the theme of the bundle " + bundle.name, [&] { AddThemes(bundle); });
}

void AddressablesConfig::AddBundle(const Bundles::Description& bundle, ScreensConfig& screens) {
    auto add = [&](List& list, std::string_view name, std::string_view key, JsonView line) {
        list.push_back(MakeEntry(name, key, bundle.about, line));
        // Compares addresses: only the list of screens itself has a counterpart in ScreensConfig.
        if (&list != &Screens) return;
        screens.ScreenData.push_back({.ScreenType = std::string(name)});
        if (line.IsObject()) ReadJson(screens.ScreenData.back(), line);
    };
    for (std::size_t i = 0; i < ListNames.size(); ++i)
        for (auto& [name, line] : bundle.about[ListNames[i]].Entries())
            add(*Lists()[i], name, name, line);
    // Comes after the lines, which take precedence. Listed searches all lists, so a popup class
    // that has a line under "Views" is not added to Popups as well.
    for (const Runtime::Assets::Entry* view : bundle.templates)
        if (List* list = ListFor(view->key); list && !Listed(NameOf(view->key)))
            add(*list, NameOf(view->key), view->key, {});
    // A bundle with a "download" also gets an entry under its own key, besides those of its
    // contents.
    if (bundle.about["download"].Exists()) add(Assets, Bundles::KeyOf(bundle.name), Bundles::KeyOf(bundle.name), {});
    // The present value is the default, so a bundle that does not mention it changes nothing.
    ShowBytesInProgressBar = bundle.about["ShowBytesInProgressBar"].Bool(ShowBytesInProgressBar);
}

void AddressablesConfig::AddThemes(const Bundles::Description& bundle) {
    const std::string label(bundle.about["theme"].Text());
    if (label.empty()) return;
    for (const Runtime::Assets::Entry* view : bundle.templates) {
        if (!view->key.starts_with(label + "/")) continue;
        // With the label "winter", "winter/ShopPopup" leads to the entry "ShopPopup"; the 1 skips
        // the slash.
        AddressableData* entry = GetData(NameOf(std::string_view(view->key).substr(label.size() + 1)));
        if (!entry) continue; // a part of the theme's own
        // Copies the first theme, so that the new one takes over its loading flags. Only the label
        // and the reference differ.
        AssetData theme = entry->Themes.front();
        theme.Label = label;
        theme.Reference = view->key;
        entry->Themes.push_back(std::move(theme));
    }
}

// Views and plain assets are not recognised by their key and come to their lists in AddBundle by
// other ways.
AddressablesConfig::List* AddressablesConfig::ListFor(std::string_view key) {
    if (key.starts_with(ScenesFolder)) return &Scenes;
    if (NamesClassOf(key, "ScreenBase")) return &Screens;
    return NamesClassOf(key, "Popup") ? &Popups : nullptr;
}

AddressableData* AddressablesConfig::Listed(std::string_view name) {
    for (List* list : Lists())
        if (auto* entry = Named(*list, name)) return entry;
    return nullptr;
}

AddressableData* AddressablesConfig::GetData(std::string_view name) {
    if (auto* entry = Listed(name)) return entry;
    // Entries made earlier are found here, so asking again gives the same entry with the themes it
    // has gained, not a fresh one.
    if (auto* entry = Named(_unlisted, name)) return entry;
    const auto* view = Runtime::Assets::Find(name, AssetType<Template>::Name);
    if (!view) return nullptr;
    auto bundle = _bundles.find(view->bundle);
    return &_unlisted.emplace_back(MakeEntry(name, view->key, bundle == _bundles.end() ? JsonView() : bundle->second));
}

AddressableData* AddressablesConfig::GetData(std::string_view name, List& list) {
    if (auto* entry = Named(list, name)) return entry;
    // A name that stands in another list is refused: asking Popups for a listed screen gives none.
    // Only a name in no list goes on to GetData.
    return Listed(name) ? nullptr : GetData(name);
}

std::vector<AddressableData*> AddressablesConfig::WithDownloadType(DownloadType type) {
    std::vector<AddressableData*> entries;
    // Leaves out _unlisted. The entries come in the order of the lists, not by Priority.
    for (List* list : Lists())
        for (AddressableData& entry : *list)
            if (entry.DownloadType == type) entries.push_back(&entry);
    return entries;
}

}
