/*
 * Lists the pictures and sounds that the asset loader was asked for, and decodes them with
 * SDL_image and libsndfile alone. With one list from before some loading and one from after it,
 * Without leaves what the loading added, and Decode works through that.
 */
#include "benchmarks/AssetFiles.h"

#include "runtime/assets/AssetLoader.h"
#include "runtime/draw/Sprite.h"
#include "runtime/sound/SoundClip.h"

#include <SDL2/SDL_image.h>
#include <sndfile.h>

using namespace Runtime;

namespace {

constexpr int LongestDecoded = 12; // seconds; longer sounds are decoded while they play

void DecodeSound(const std::string& path) {
    SF_INFO info{};
    SNDFILE* sound = sf_open(path.c_str(), SFM_READ, &info);
    // Counted in frames at the sound's own rate: at 44100 Hz up to 529200 frames are decoded here,
    // and a longer sound is only opened and closed.
    if (info.frames <= LongestDecoded * info.samplerate) {
        std::vector<int16_t> samples(std::size_t(info.frames * info.channels));
        benchmark::DoNotOptimize(sf_readf_short(sound, samples.data(), info.frames));
    }
    sf_close(sound);
}

}

AssetFiles AssetFiles::AskedSoFar() {
    return {AssetLoader::Get().FilesAskedOf(*AssetReader::Of<Texture>()),
            AssetLoader::Get().FilesAskedOf(*AssetReader::Of<SoundClip>())};
}

AssetFiles AssetFiles::Without(const AssetFiles& others) const {
    AssetFiles rest = *this;
    // Erases each equal entry, so a name in both lists is gone however often it was there.
    for (const std::string& picture : others.pictures)
        std::erase(rest.pictures, picture);
    for (const std::string& sound : others.sounds)
        std::erase(rest.sounds, sound);
    return rest;
}

void AssetFiles::Decode() const {
    const std::string content = Assets::ContentFolder() + "/";
    for (const std::string& picture : pictures)
        SDL_FreeSurface(IMG_Load((content + picture).c_str()));
    for (const std::string& sound : sounds)
        DecodeSound(content + sound);
}

void AssetFiles::Tell(benchmark::State& state) const {
    state.counters["pictures"] = double(pictures.size());
    state.counters["sounds"] = double(sounds.size());
}
