// A decoded sound, shared by all that play it.
#pragma once

#include "runtime/assets/Assets.h"

#include <cstdint>
#include <vector>

namespace Runtime {

class SoundClip {
public:
    // Samples of the channels (1 or 2) alternate.
    static Asset<SoundClip> Create(std::string name, int channels, int rate, std::vector<int16_t> samples);
    static Asset<SoundClip> Decode(std::string name, std::span<const std::byte> file); // throws
    ~SoundClip();
    SoundClip(const SoundClip&) = delete;

    std::string name;                        // of the file, without folder; may be changed
    float Length() const { return _length; } // seconds

private:
    friend class SoundSystem;
    SoundClip() = default;

    std::vector<int16_t> _samples; // until the first play hands them to the device
    int _channels = 1, _rate = 44100;
    float _length = 0;
    unsigned _buffer = 0;
    int _device = 0; // which the buffer belongs to
};

template <>
struct AssetType<SoundClip> {
    static constexpr std::string_view Name = "sound";
    static constexpr bool Threaded = true;
    static Asset<SoundClip> Read(std::string_view key, std::span<const std::byte> bytes);
};

}
