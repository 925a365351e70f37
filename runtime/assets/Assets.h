// Pictures, sounds, templates and data by key, from the bundles' catalogues and the built-in bundle.
#pragma once

#include "runtime/core/Async.h"

#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace Runtime {

struct Sprite;
class Texture;
class SoundClip;
class Font;
class Json;
class Template;
struct SkeletonData;
struct AnimationClip;
struct AnimationController;

// A loaded asset lives as long as a pointer to it. Fields of components that templates fill are of this type too:
// `Asset<Sprite> m_Icon;`
template <class T>
using Asset = std::shared_ptr<T>;

// Each type that can be loaded names itself for the catalogue and reads itself from a file's bytes. Specialised beside
// the type; decoding runs on a worker where `Threaded` says so.
//
//     template <> struct AssetType<SoundClip> {
//         static constexpr std::string_view Name = "sound";
//         static constexpr bool Threaded = true;
//         static Asset<SoundClip> Read(std::string_view key, std::span<const std::byte> bytes); // throws
//     };
template <class T>
struct AssetType;

// Pictures are cut from their pages, which they share.
template <>
struct AssetType<Sprite> {
    static constexpr std::string_view Name = "sprite";
};
template <>
struct AssetType<Texture> {
    static constexpr std::string_view Name = "texture";
    static constexpr bool Threaded = true;
    static Asset<Texture> Read(std::string_view key, std::span<const std::byte> bytes);
};
// Data files, as a tree or as they stand.
template <>
struct AssetType<Json> {
    static constexpr std::string_view Name = "data";
    static constexpr bool Threaded = true;
    static Asset<Json> Read(std::string_view key, std::span<const std::byte> bytes);
};
template <>
struct AssetType<std::string> {
    static constexpr std::string_view Name = "data";
    static constexpr bool Threaded = true;
    static Asset<std::string> Read(std::string_view key, std::span<const std::byte> bytes);
};

// Keys resolve only through a catalogue, never as file paths. "Atlas[name]" names one sprite of an atlas. A missing or
// broken asset gives one log line with its key, and the caller's failure path: none, an empty list, or an AsyncError.
//
// A key may carry a file's extension ("Prefabs/Line.prefab"). Where labels are asked for, a key counts as one that only
// its own assets carry. The built-in bundle is there from the start.
namespace Assets {

// Loads of one key share one result. What is loaded already arrives inside the call, a failure never. What lies at an
// address is downloaded first.
template <class T>
Async<Asset<T>> Load(std::string_view key, std::string_view fallbackKey = {});
// All of a type that carry every label, in the catalogue's order; with none, those with the fallback labels. Broken
// ones are left out.
template <class T>
Async<std::vector<Asset<T>>> LoadAll(std::vector<std::string> labels, std::vector<std::string> fallbackLabels = {});
// Blocking; for the built-in bundle, and for what is downloaded already. None when missing or broken.
template <class T>
Asset<T> LoadNow(std::string_view key);

struct Entry {
    std::string key;
    std::string type;
    std::vector<std::string> labels;
    std::string bundle;
    std::string file; // inside the bundle
    int64_t size = 0;
    std::string hash;
};
bool Exists(std::string_view key, std::string_view type = {});
const Entry* Find(std::string_view key, std::string_view type = {});
std::vector<const Entry*> FindByLabels(std::span<const std::string> labels, std::string_view type = {});

// Bundles: a folder or an address (http, https) with a catalogue. Ones on this machine are there inside the call; the
// result is how many bundles came. Of two bundles with one name the first stays.
Async<int> AddBundles(const std::string& folderOrAddress);
std::string ContentFolder(); // the bundles that came with the game

struct DownloadProgress {
    int64_t bytes = 0, total = 0;
    float Fraction() const { return total > 0 ? float(double(bytes) / double(total)) : 1; }
};
int64_t DownloadSize(std::string_view keyOrLabel); // of the bundles that have it; 0 when all is here
// Ends with an error of kind Network or TimedOut when it fails or stalls, Broken when what came is not what was
// announced. Downloads of one bundle share its transfers, which go on after an owner has ended.
Async<DownloadProgress> Download(std::string_view keyOrLabel, Owner& owner,
                                 std::function<void(const DownloadProgress&)> onProgress = nullptr);
void ClearDownloaded(std::string_view keyOrLabel = {}); // loaded assets stay valid

}

// What Load needs to know of a type.
struct AssetReader {
    std::string_view type;
    bool isThreaded = false;
    std::shared_ptr<void> (*read)(std::string_view key, std::span<const std::byte> bytes) = nullptr; // none for sprites

    template <class T>
    static const AssetReader* Of() {
        static const AssetReader reader = Make<T>();
        return &reader;
    }

private:
    template <class T>
    static AssetReader Make() {
        AssetReader reader{AssetType<T>::Name};
        if constexpr (requires { AssetType<T>::Read; }) {
            reader.isThreaded = AssetType<T>::Threaded;
            reader.read = [](std::string_view key, std::span<const std::byte> bytes) -> std::shared_ptr<void> {
                return AssetType<T>::Read(key, bytes);
            };
        }
        return reader;
    }
};

namespace Assets::Untyped {
using Result = std::function<void(std::shared_ptr<void>, std::exception_ptr)>;
using Progress = std::function<void(float)>;
void Load(const AssetReader& reader, std::string_view key, std::string_view fallbackKey, Result done,
          Progress progress);
void LoadAll(const AssetReader& reader, const std::vector<std::string>& labels,
             const std::vector<std::string>& fallbackLabels,
             std::function<void(std::vector<std::shared_ptr<void>>)> done);
std::shared_ptr<void> LoadNow(const AssetReader& reader, std::string_view key);
void LogFailure(const AssetReader& reader, std::string_view key, const AsyncError& error);
}

template <class T>
Async<Asset<T>> Assets::Load(std::string_view key, std::string_view fallbackKey) {
    typename Async<Asset<T>>::Source source;
    auto done = [source](std::shared_ptr<void> asset, std::exception_ptr error) {
        if (error)
            source.Fail(error);
        else
            source.Succeed(std::static_pointer_cast<T>(std::move(asset)));
    };
    Untyped::Load(*AssetReader::Of<T>(), key, fallbackKey, std::move(done),
                  [source](float progress) { source.SetProgress(progress); });
    return source.Result();
}

template <class T>
Async<std::vector<Asset<T>>> Assets::LoadAll(std::vector<std::string> labels, std::vector<std::string> fallbackLabels) {
    typename Async<std::vector<Asset<T>>>::Source source;
    Untyped::LoadAll(*AssetReader::Of<T>(), labels, fallbackLabels,
                     [source](std::vector<std::shared_ptr<void>> assets) {
                         std::vector<Asset<T>> typed;
                         for (auto& asset : assets)
                             typed.push_back(std::static_pointer_cast<T>(std::move(asset)));
                         source.Succeed(std::move(typed));
                     });
    return source.Result();
}

template <class T>
Asset<T> Assets::LoadNow(std::string_view key) {
    return std::static_pointer_cast<T>(Untyped::LoadNow(*AssetReader::Of<T>(), key));
}

}
