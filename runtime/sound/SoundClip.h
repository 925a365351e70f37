// A sound that can be played, shared by all that play it. Short ones are decoded once, long ones while they play.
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
    friend class Voice;
    SoundClip() = default;
    unsigned Buffer();

    float _length = 0;
    int _channels = 1, _rate = 0;
    std::vector<int16_t> _samples; // until the first play hands them to the device
    unsigned _buffer = 0;
    std::vector<std::byte> _file; // of a long one
};

template <>
struct AssetType<SoundClip> {
    static constexpr std::string_view Name = "sound";
    static constexpr bool Threaded = true;
    static Asset<SoundClip> Read(std::string_view key, std::span<const std::byte> bytes);
};

}
