/*
 * Loads assets through slots, one for each reader and file, or sprite within a file, so that one
 * load serves everybody who asks meanwhile. Load answers at once when the asset is alive;
 * otherwise it adds a waiter, and the first waiter starts Run. Run makes sure that the bundle is
 * here, then cuts a sprite from its page, decodes on a worker, or reads on the main thread after
 * loading what the file names. Finish stores the result and tells the waiters. LoadNow does the
 * same without waiting and can overtake a Run, in which case Keep lets the first asset win.
 */
#include "runtime/assets/AssetLoader.h"

#include "runtime/assets/Downloads.h"
#include "runtime/core/Log.h"
#include "runtime/draw/LoadedPictures.h"
#include "runtime/draw/Sprite.h"
#include "runtime/sound/SoundClip.h"

#include <set>

namespace Runtime {

namespace {

constexpr std::string_view BuiltIn = "kit";
constexpr float DownloadShare = 0.8f;    // of a load's progress, when there is something to download
constexpr int64_t BytesInAFrame = 8'000; // of the files that only the main thread can read

std::shared_ptr<void> Read(const AssetReader& reader, const CatalogueEntry& entry) {
    // Stands outside the try, so that Downloads::Damaged arrives in Run as what it is and leads to
    // a second download. Errors of the decoding below become Broken.
    std::string content = Downloads::Read(entry);
    try {
        return reader.read(entry.key, std::as_bytes(std::span(content)));
    } catch (const AsyncError&) {
        throw;
    } catch (const std::exception& error) {
        throw AsyncError(AsyncError::Kind::Broken, error.what());
    }
}

Asset<Sprite> CutSprite(const CatalogueEntry& entry, Asset<Texture> page) {
    auto sprite = std::make_shared<Sprite>();
    auto [x, y, width, height] = entry.frame;
    Vec2 pageSize{float(page->Width()), float(page->Height())};
    // The frame must lie wholly on the page and must not be empty, or else the sprite counts as
    // broken.
    if (width <= 0 || height <= 0 || x < 0 || y < 0 || x + width > page->Width() || y + height > page->Height())
        throw AsyncError(AsyncError::Kind::Broken, "it lies outside its page");
    // The part after the last slash: "symbol/fox" becomes "fox". Without a slash rfind gives npos,
    // and npos + 1 is 0, so the whole key stays.
    sprite->name = entry.key.substr(entry.key.rfind('/') + 1);
    // On a page of 200 x 100, a frame at 50, 0 of 100 x 50 goes from (0.25, 0) to (0.75, 0.5).
    // With an entry scale of 2 the sprite's size is 50 x 25.
    sprite->uvMin = {float(x) / pageSize.x, float(y) / pageSize.y};
    sprite->uvMax = {float(x + width) / pageSize.x, float(y + height) / pageSize.y};
    sprite->size = Vec2{float(width), float(height)} / entry.scale;
    sprite->pivot = {entry.pivot[0], entry.pivot[1]};
    std::tie(sprite->left, sprite->right, sprite->top, sprite->bottom) = std::tuple_cat(entry.border);
    sprite->texture = std::move(page);
    return sprite;
}

// What can be decoded ahead, on workers.
const AssetReader* ReaderOf(std::string_view type) {
    // Types that are not in this list give null; LoadNamedAssets then leaves them out of what it
    // loads ahead through Load.
    for (auto* reader : {AssetReader::Of<Sprite>(), AssetReader::Of<Texture>(), AssetReader::Of<SoundClip>()})
        if (reader->type == type) return reader;
    return nullptr;
}

// Where the next text begins; what a comment quotes is none.
std::size_t NextText(std::string_view json, std::size_t from) {
    // Outside a text, a slash can only begin a comment, so whichever of quote and slash comes
    // first decides.
    for (from = json.find_first_of("\"/", from); from != json.npos && json[from] == '/';) {
        const bool isBlock = json.substr(from).starts_with("/*");
        const std::size_t end = json.find(isBlock ? "*/" : "\n", from + 2);
        from = end == json.npos ? end : json.find_first_of("\"/", end + (isBlock ? 2 : 1));
    }
    return from;
}

// Calls `action` with every text of a JSON file that has no escapes; keys have none.
template <class F>
void ForEachText(std::string_view json, F action) {
    for (std::size_t start = NextText(json, 0); start != json.npos;) {
        bool isPlain = true;
        std::size_t end = start + 1;
        // Steps over the character behind a backslash, so that an escaped quote does not end the
        // text.
        for (; end < json.size() && json[end] != '"'; ++end)
            if (json[end] == '\\') isPlain = false, ++end;
        if (end >= json.size()) return;
        if (isPlain) action(json.substr(start + 1, end - start - 1));
        start = NextText(json, end + 1);
    }
}

// The assets that a file names, also through others that it names. Any text in it that is a key counts: loading one too
// many costs little, one too few makes a frame wait.
struct NamedAssets {
    // Keeps the entries and bundles alive that the pointers below lead to, also when bundles are
    // added while a worker collects.
    std::shared_ptr<const Catalogue> catalogue;
    std::set<const CatalogueEntry*> found;
    std::vector<const CatalogueEntry*> files; // of those, each after the ones that it names
    std::set<const Bundle*> missing;          // not downloaded yet

    void Collect(const CatalogueEntry& entry) {
        // Inserting first ends circles: a file that names itself, directly or through others, is
        // not opened again. Files other than .json are noted as found but not searched.
        if (!found.insert(&entry).second || !entry.file.ends_with(".json")) return;
        Downloads::Check(*entry.home);
        // What this file names is unknown until its bundle is here. LoadNamedAssets fetches the
        // bundle and then collects anew.
        if (!Downloads::IsHere(*entry.home)) return void(missing.insert(entry.home));
        std::string json;
        try {
            json = Downloads::Read(entry);
        } catch (const Downloads::Damaged&) {
            return void(missing.insert(entry.home));
        }
        // One text can be the key of assets of several types, and each of them is followed.
        ForEachText(json, [this](std::string_view text) {
            for (std::string_view type :
                 {"template", "data", "controller", "animation", "skeleton", "sprite", "texture", "sound"})
                if (auto* named = catalogue->Find(text, type)) Collect(*named);
        });
        // Added after the recursion, so what it names comes before it. Only .json files that could
        // be read get here.
        files.push_back(&entry);
    }
};

}

AssetLoader::AssetLoader() {
    auto bundles = Catalogue::OwnBundles();
    std::erase_if(bundles, [](auto& bundle) { return bundle->name != BuiltIn; });
    Add(bundles);
}

// A reader without a `read` function makes parts of a file, as sprites are of a page, and needs
// the asset's key as well. The sprite "symbol/fox" on "kit/page.png" gets
// "kit/page.png#symbol/fox", the page itself "kit/page.png". The reader in the key keeps apart
// what different types make of the same file.
AssetLoader::SlotKey AssetLoader::KeyOf(const AssetReader& reader, const CatalogueEntry& entry) {
    bool isPartOfFile = !reader.read;
    return {&reader,
            fmt::format("{}/{}{}{}", entry.bundle, entry.file, isPartOfFile ? "#" : "", isPartOfFile ? entry.key : "")};
}

std::shared_ptr<void> AssetLoader::Keep(const AssetReader& reader, const CatalogueEntry& entry,
                                        std::shared_ptr<void> asset) {
    Slot& slot = _slots[KeyOf(reader, entry)];
    if (auto other = slot.asset.lock()) return other; // somebody could not wait, and loaded it meanwhile
    // The slot holds it weakly: once nobody else uses the asset it goes, and the next request
    // loads it again.
    slot.asset = asset;
    bool isLargePicture = _catalogue->Find(entry.key, AssetType<Texture>::Name);
    // Built-in assets are held for good, except those whose key also belongs to a texture of its
    // own.
    if (entry.bundle == BuiltIn && !isLargePicture) slot.kept = asset;
    return asset;
}

void AssetLoader::Load(const AssetReader& reader, const CatalogueEntry& entry, Assets::Untyped::Result done,
                       Assets::Untyped::Progress progress, Use use) {
    Slot& slot = _slots[KeyOf(reader, entry)];
    // Here `done` runs before Load returns, so callers must have everything ready that it touches.
    if (auto asset = slot.asset.lock()) return done(std::move(asset), nullptr);
    // A wish for Soon raises the use of a load under way; a later Ready does not lower it.
    if (use == Use::Soon) slot.use = use;
    slot.waiters.emplace_back(std::move(done), std::move(progress));
    // Waiters stay in the slot until Finish takes them out, so a count of one means that no Run is
    // under way. The waiter has to be added before this test.
    if (slot.waiters.size() == 1) StartRoutine(_work, Run(&reader, &entry));
}

Routine AssetLoader::Run(const AssetReader* reader, const CatalogueEntry* entry, bool isSecondTry) {
    std::shared_ptr<void> asset;
    bool comesAgain = false;
    std::exception_ptr error;
    float fetched = 0; // the part of the progress that stands for the download
    // Looks the waiters up each time, as more can join during the load. A half-finished download
    // reports 0.5 * 0.8 = 0.4; with the download done, half of the rest reports 0.8 + 0.2 * 0.5 =
    // 0.9.
    auto report = [&](float progress) {
        for (auto& [done, tell] : _slots[KeyOf(*reader, *entry)].waiters)
            if (tell) tell(fetched + (1 - fetched) * progress);
    };
    try {
        if (Downloads::NeedsCheck(*entry->home))
            co_await OnWorker("check " + entry->bundle, [entry, catalogue = _catalogue] {
                Downloads::Check(*entry->home);
                return true;
            });
        if (!Downloads::IsHere(*entry->home)) {
            co_await Downloads::Get().Fetch({entry->home}, _work,
                                            [report](auto& progress) { report(progress.Fraction() * DownloadShare); });
            fetched = DownloadShare;
        }
        // Holds the named assets until the file has been read. Slots hold them weakly, so without
        // this they could be gone again before they are used.
        std::vector<std::shared_ptr<void>> ahead;
        if (!reader->read) {
            Async<std::shared_ptr<void>>::Source page;
            // The page goes through a slot of its own, so that all sprites on it share one
            // texture. It inherits the use, since a sprite that is needed soon needs its page
            // soon.
            Load(
                *AssetReader::Of<Texture>(), *entry,
                [page](std::shared_ptr<void> texture, std::exception_ptr failure) {
                    if (failure)
                        page.Fail(failure);
                    else
                        page.Succeed(std::move(texture));
                },
                nullptr, _slots[KeyOf(*reader, *entry)].use);
            asset = CutSprite(*entry, std::static_pointer_cast<Texture>(co_await page.Result()));
        } else if (reader->isThreaded) {
            asset = co_await OnWorker(fmt::format("load {} \"{}\"", entry->type, entry->key),
                                      [reader, entry, catalogue = _catalogue] { return Read(*reader, *entry); });
        } else {
            co_await LoadNamedAssets(reader, entry, &ahead, report);
            asset = Read(*reader, *entry);
        }
    } catch (const Downloads::Damaged&) {
        error = std::current_exception();
        // A damaged file gets one more try. The flag carries this out of the handler, because C++
        // allows no co_await inside a catch. The waiters stay in the slot meanwhile and are told
        // once, by the second Run.
        comesAgain = !isSecondTry;
    } catch (...) {
        error = std::current_exception();
    }
    if (comesAgain) co_return co_await Run(reader, entry, true);
    Finish(*reader, *entry, std::move(asset), error);
}

// So that reading the file itself finds them loaded, and the frame need not wait for a picture.
Routine AssetLoader::LoadNamedAssets(const AssetReader* ownReader, const CatalogueEntry* entry,
                                     std::vector<std::shared_ptr<void>>* loaded, Assets::Untyped::Progress progress) {
    NamedAssets named;
    // Files in a newly fetched bundle can name assets in yet another one, so collecting starts
    // over until nothing is missing.
    for (;;) {
        named =
            co_await OnWorker(fmt::format("read {} \"{}\"", entry->type, entry->key), [entry, catalogue = _catalogue] {
                NamedAssets assets{catalogue, {}, {}, {}};
                assets.Collect(*entry);
                return assets;
            });
        if (named.missing.empty()) break;
        for (const Bundle* bundle : named.missing)
            co_await Downloads::Get().Fetch(*bundle);
    }
    const Use use = _slots[KeyOf(*ownReader, *entry)].use;
    std::size_t count = 0;
    auto arrived = std::make_shared<std::size_t>(0);
    for (const CatalogueEntry* asset : named.found) {
        const AssetReader* reader = ReaderOf(asset->type);
        if (!reader) continue;
        ++count;
        // Failed assets count as arrived too, with a null part; otherwise the wait below would
        // never end.
        auto keep = [arrived, loaded](std::shared_ptr<void> part, std::exception_ptr) {
            ++*arrived;
            loaded->push_back(std::move(part));
        };
        Load(*reader, *asset, keep, nullptr, use);
    }
    // With nothing to wait for, the loop does not run, and there is no division by zero.
    for (; *arrived < count; co_await NextFrame())
        progress(float(*arrived) / float(count));

    int64_t bytes = 0;
    for (const CatalogueEntry* file : named.files) {
        if (file == entry || file->type != ownReader->type) continue;
        // Spreads the reading over frames. Files of 5000, 2000 and 3000 bytes would make 10000, so
        // the third waits for the next frame and the count goes on from 3000. A file above the
        // limit is still read, in a frame that starts with it.
        if (bytes += file->size; bytes > BytesInAFrame) {
            co_await NextFrame();
            bytes = file->size;
        }
        try {
            loaded->push_back(LoadNow(*ownReader, *file));
        } catch (const std::exception&) { // told when the file itself is read
        }
    }
}

std::shared_ptr<void> AssetLoader::LoadNow(const AssetReader& reader, const CatalogueEntry& entry) {
    // Uses find, not [], so that a request that fails adds no slot, and with it no name to
    // FilesAskedOf.
    if (auto slot = _slots.find(KeyOf(reader, entry)); slot != _slots.end())
        if (auto asset = slot->second.asset.lock()) return asset;
    if (!Downloads::IsHere(*entry.home)) throw AsyncError(AsyncError::Kind::Missing, "its bundle is not downloaded");
    if (reader.read) return Keep(reader, entry, Read(reader, entry));
    // The same entry, read as a texture, gives the page. That reader has a `read` function, so the
    // recursion ends after one step.
    auto page = std::static_pointer_cast<Texture>(LoadNow(*AssetReader::Of<Texture>(), entry));
    return Keep(reader, entry, CutSprite(entry, std::move(page)));
}

std::vector<std::string> AssetLoader::FilesAskedOf(const AssetReader& reader) const {
    std::vector<std::string> files;
    // Slots are never removed, so files whose asset is long gone are listed too.
    for (auto& [key, slot] : _slots)
        if (key.first == &reader) files.push_back(key.second);
    return files;
}

void AssetLoader::Finish(const AssetReader& reader, const CatalogueEntry& entry, std::shared_ptr<void> asset,
                         std::exception_ptr error) {
    if (error) {
        AsyncError reason = AsAsyncError(error);
        bool isPageOfSprite = reader.type != entry.type; // which logs it itself
        if (!isPageOfSprite) Assets::Untyped::LogFailure(reader, entry.key, reason);
    } else {
        // Can come back as another object, when LoadNow was faster; the waiters then get that
        // shared one.
        asset = Keep(reader, entry, std::move(asset));
    }
    Slot& slot = _slots[KeyOf(reader, entry)];
    // The exchange puts the use back to Ready for the next load. Textures that somebody wants soon
    // are announced before the waiters hear of them.
    if (std::exchange(slot.use, Use::Ready) == Use::Soon && asset && &reader == AssetReader::Of<Texture>())
        LoadedPictures::Expect(std::static_pointer_cast<Texture>(asset));
    // The list is emptied before the calls, because a waiter may ask for the same asset again.
    // After a failure that request is then the first waiter and starts a new Run.
    for (auto& [done, progress] : std::exchange(slot.waiters, {}))
        Guarded(nullptr, entry.key, [&] { done(asset, error); });
}

}
