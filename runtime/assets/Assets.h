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

// Keys resolve only through a catalogue, never as file paths. "Atlas[name]" names one sprite of an atlas. A missing or
// broken asset gives one log line with its key, and the caller's failure path: none, an empty list, or an AsyncError.
namespace Assets {

// Loads of one key share one result. What is loaded already arrives inside the call, a failure never.
template <class T>
Async<Asset<T>> Load(std::string_view key, std::string_view fallbackKey = {});
// All of a type that carry every label, in the catalogue's order; with none, those with the fallback labels.
template <class T>
Async<std::vector<Asset<T>>> LoadAll(std::vector<std::string> labels, std::vector<std::string> fallbackLabels = {});
// Blocking; for the built-in bundle, and for what is downloaded already.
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

// Bundles: a folder or an address (http, https) with a catalogue. Ones on this machine are there at once.
struct DownloadProgress {
    int64_t bytes = 0, total = 0;
    float Fraction() const { return total > 0 ? float(double(bytes) / double(total)) : 1; }
};
void AddBundles(const std::string& folderOrAddress);
int64_t DownloadSize(std::string_view keyOrLabel); // 0 when all is here
// Ends with an error of kind Network or TimedOut when it fails or stalls.
Async<DownloadProgress> Download(std::string_view keyOrLabel, Owner& owner,
                                 std::function<void(const DownloadProgress&)> onProgress = nullptr);
void ClearDownloaded(std::string_view keyOrLabel = {});
}

}
