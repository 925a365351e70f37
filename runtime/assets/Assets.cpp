/*
 * Looks up keys and labels in the loader's current catalogue and passes the entries on to
 * AssetLoader, or their bundles to Downloads. Loading problems are logged, and callers get a null
 * asset or a failed result. AddBundles extends the catalogue, at once for a folder and after a
 * fetch for an address; until then lookups do not find the new entries.
 */
#include "runtime/assets/Assets.h"

#include "runtime/assets/AssetLoader.h"
#include "runtime/assets/Bundles.h"
#include "runtime/assets/Downloads.h"
#include "runtime/core/Log.h"
#include "runtime/data/Json.h"
#include "runtime/draw/Sprite.h"

#include <SDL2/SDL.h>

#include <filesystem>

namespace Runtime {

namespace {

const Catalogue& All() {
    return AssetLoader::Get().GetCatalogue();
}

std::string_view TextOf(std::span<const std::byte> bytes) {
    return {reinterpret_cast<const char*>(bytes.data()), bytes.size()};
}

}

Asset<Texture> AssetType<Texture>::Read(std::string_view, std::span<const std::byte> bytes) {
    return Texture::FromFile(bytes);
}

Asset<Json> AssetType<Json>::Read(std::string_view, std::span<const std::byte> bytes) {
    return std::make_shared<Json>(Json::Parse(TextOf(bytes), true));
}

Asset<std::string> AssetType<std::string>::Read(std::string_view, std::span<const std::byte> bytes) {
    // Makes a copy, as the bytes belong to a buffer that the loader drops after reading.
    return std::make_shared<std::string>(TextOf(bytes));
}

namespace Assets {

void Untyped::LogFailure(const AssetReader& reader, std::string_view key, const AsyncError& error) {
    Log::Error("Cannot load {} \"{}\": {}", reader.type, key, error.what());
}

void Untyped::Load(const AssetReader& reader, std::string_view key, std::string_view fallbackKey, Result done,
                   Progress progress) {
    const CatalogueEntry* entry = All().Find(key, reader.type);
    // The fallback stands in for a key that no bundle knows. When the entry exists but its loading
    // fails, it is not tried.
    if (!entry && !fallbackKey.empty()) entry = All().Find(fallbackKey, reader.type);
    if (entry) return AssetLoader::Get().Load(reader, *entry, std::move(done), std::move(progress));

    AsyncError missing(AsyncError::Kind::Missing, "no bundle has it");
    LogFailure(reader, key, missing);
    // Tells the caller in a later step, not from inside this call. An asset that is already loaded
    // is handed over before Load returns, so callers have to cope with both.
    NextStep([done = std::move(done), missing] { done(nullptr, std::make_exception_ptr(missing)); });
}

void Untyped::LoadAll(const AssetReader& reader, const std::vector<std::string>& labels,
                      const std::vector<std::string>& fallbackLabels,
                      std::function<void(std::vector<std::shared_ptr<void>>)> done) {
    auto entries = All().FindByLabels(labels, reader.type);
    // The fallback labels count when the first ones find nothing at all; the two results are never
    // mixed.
    if (entries.empty()) entries = All().FindByLabels(fallbackLabels, reader.type);
    if (entries.empty()) return done({});

    struct Collected {
        std::vector<std::shared_ptr<void>> assets;
        std::size_t waiting;
        std::function<void(std::vector<std::shared_ptr<void>>)> done;
    };
    // The list has its full size and the count its full value before the first Load, because
    // loaded assets call back at once. Counting up along the way would report the end after the
    // first of them.
    auto all = std::make_shared<Collected>(
        Collected{std::vector<std::shared_ptr<void>>(entries.size()), entries.size(), std::move(done)});
    for (std::size_t index = 0; index < entries.size(); ++index)
        AssetLoader::Get().Load(
            reader, *entries[index],
            [all, index](std::shared_ptr<void> asset, std::exception_ptr) {
                // Each asset goes to the place of its entry, so the result keeps the order of the
                // entries whichever arrives first. Failed ones are taken out at the end: a, null,
                // c becomes a, c.
                all->assets[index] = std::move(asset);
                if (--all->waiting > 0) return;
                std::erase(all->assets, nullptr);
                all->done(std::move(all->assets));
            },
            nullptr, AssetLoader::Use::Ready);
}

std::shared_ptr<void> Untyped::LoadNow(const AssetReader& reader, std::string_view key) {
    // An empty key means that no asset is wanted, so nothing is logged.
    if (key.empty()) return nullptr;
    try {
        const CatalogueEntry* entry = All().Find(key, reader.type);
        if (!entry) throw AsyncError(AsyncError::Kind::Missing, "no bundle has it");
        return AssetLoader::Get().LoadNow(reader, *entry);
    } catch (...) {
        LogFailure(reader, key, AsAsyncError(std::current_exception()));
        return nullptr;
    }
}

bool Exists(std::string_view key, std::string_view type) {
    return Find(key, type) != nullptr;
}

const Entry* Find(std::string_view key, std::string_view type) {
    return All().Find(key, type);
}

std::vector<const Entry*> FindByLabels(std::span<const std::string> labels, std::string_view type) {
    auto found = All().FindByLabels(labels, type);
    return {found.begin(), found.end()};
}

Async<int> AddBundles(const std::string& folderOrAddress) {
    Async<int>::Source source;
    // Takes the reading as a function, so that errors while reading the catalogue and while adding
    // it end in the same catch.
    auto add = [source, folderOrAddress](auto read) {
        try {
            auto bundles = read();
            AssetLoader::Get().Add(bundles);
            source.Succeed(int(bundles.size()));
        } catch (const std::exception& error) {
            Log::Error("Cannot use the bundles of {}: {}", folderOrAddress, error.what());
            AsyncError broken(AsyncError::Kind::Broken, error.what());
            // For a folder this runs before the result is returned. Failing a step later gives the
            // caller time to listen.
            NextStep([source, broken] { source.Fail(std::make_exception_ptr(broken)); });
        }
    };
    if (!Downloads::IsAddress(folderOrAddress)) {
        add([&] { return Catalogue::ReadFolder(folderOrAddress); });
        return source.Result();
    }
    // Cuts off all slashes at the end: "a/b//" becomes "a/b".
    std::string address = folderOrAddress.substr(0, folderOrAddress.find_last_not_of('/') + 1);
    Downloads::Get().FetchCatalogue(address, [=](const std::string& text, std::exception_ptr error) {
        if (error) return source.Fail(error);
        for (auto& bundle : All().Bundles()) // the app starts anew
            bundle->isChecked = false;
        add([&] { return Catalogue::Read(JsonDocument(text), address, true, All()); });
        // The snapshot is taken after adding, so that the new bundles are part of what ClearOld
        // goes by.
        Downloads::ClearOld(AssetLoader::Get().Snapshot());
    });
    return source.Result();
}

namespace {

// The bundles on servers that have something of this key or label.
std::vector<const Bundle*> BundlesWith(std::string_view keyOrLabel) {
    // A bundle's own key goes first and stands for that bundle alone, even if an asset or label
    // has the same name.
    for (auto& bundle : All().Bundles())
        if (keyOrLabel == Bundles::KeyOf(bundle->name)) return {bundle.get()};
    std::vector<const Bundle*> bundles;
    std::string label(keyOrLabel);
    auto entries = All().FindByLabels(std::span(&label, 1), {});
    if (auto* entry = All().Find(keyOrLabel, {})) entries.push_back(entry); // with an extension
    // Several entries often share a bundle. Each bundle goes in once, or DownloadSize would count
    // it several times.
    for (auto* entry : entries)
        if (std::find(bundles.begin(), bundles.end(), entry->home) == bundles.end()) bundles.push_back(entry->home);
    return bundles;
}

}

int64_t DownloadSize(std::string_view keyOrLabel) {
    int64_t size = 0;
    for (const Bundle* bundle : BundlesWith(keyOrLabel))
        size += Downloads::SizeLeft(*bundle);
    return size;
}

Async<DownloadProgress> Download(std::string_view keyOrLabel, Owner& owner,
                                 std::function<void(const DownloadProgress&)> onProgress) {
    Async<DownloadProgress>::Source source;
    auto result = source.Result();
    if (auto bundles = BundlesWith(keyOrLabel); !bundles.empty())
        result = Downloads::Get().Fetch(std::move(bundles), owner, std::move(onProgress));
    else
        NextStep([source] { source.Fail(AsyncError::Kind::Missing, "no bundle has it"); });
    // Tied to the work of Downloads instead of `owner`, so the logging does not hang on the life
    // of whoever asked.
    result.Then(
        Downloads::Get().Work(), [](auto&) {},
        [key = std::string(keyOrLabel)](const AsyncError& error) {
            Log::Error("Cannot download \"{}\": {}", key, error.what());
        });
    return result;
}

void ClearDownloaded(std::string_view keyOrLabel) {
    // An empty text stands for everything, not for a key that finds nothing.
    if (keyOrLabel.empty()) return Downloads::ClearAll(All());
    for (const Bundle* bundle : BundlesWith(keyOrLabel))
        Downloads::Clear(*bundle);
}

std::string ContentFolder() {
    // Beside the program, or beside its folder in the build.
    std::unique_ptr<char, decltype(&SDL_free)> base(SDL_GetBasePath(), SDL_free);
    std::filesystem::path program = base ? base.get() : ".";
    // The first place that holds a catalogue.json wins; a folder without one is passed over. When
    // neither has it, the result is an empty text.
    for (const char* place : {"content", "../content"})
        if (std::filesystem::exists(program / place / "catalogue.json"))
            return std::filesystem::weakly_canonical(program / place).string();
    return {};
}

}

}
