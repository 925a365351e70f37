/*
 * Builds clips from samples or from the bytes of a sound file. A file of up to LongestDecoded
 * seconds is decoded whole, and its samples move into an OpenAL buffer at the first play. A longer
 * one keeps its encoded bytes, from which each Voice decodes for itself.
 */
#include "runtime/sound/SoundClip.h"

#include "runtime/sound/SoundFile.h"

#include <AL/al.h>

namespace Runtime {

namespace {

constexpr float LongestDecoded = 12; // seconds; a minute of music would take 10 MB

}

Asset<SoundClip> SoundClip::Create(std::string name, int channels, int rate, std::vector<int16_t> samples) {
    if (channels < 1 || channels > 2 || rate <= 0 || samples.empty())
        throw std::invalid_argument("a sound needs one or two channels, a rate and samples");
    Asset<SoundClip> clip(new SoundClip);
    clip->name = std::move(name);
    clip->_channels = channels;
    clip->_rate = rate;
    // Samples of both channels are counted together: 88200 stereo samples at 44100 Hz are 44100
    // frames, or one second.
    clip->_length = float(samples.size() / std::size_t(channels)) / float(rate);
    clip->_samples = std::move(samples);
    return clip;
}

Asset<SoundClip> SoundClip::Decode(std::string name, std::span<const std::byte> bytes) {
    SoundFile file(bytes);
    float length = float(file.Frames()) / float(file.Rate());
    if (length <= LongestDecoded) {
        std::vector<int16_t> samples(std::size_t(file.Frames() * file.Channels()));
        // Cuts off what the file announced but did not deliver; if nothing came at all, Create
        // throws.
        samples.resize(file.Read(samples));
        return Create(std::move(name), file.Channels(), file.Rate(), std::move(samples));
    }
    Asset<SoundClip> clip(new SoundClip);
    clip->name = std::move(name);
    clip->_channels = file.Channels();
    clip->_rate = file.Rate();
    clip->_length = length;
    clip->_file.assign(bytes.begin(), bytes.end());
    return clip;
}

SoundClip::~SoundClip() {
    if (_buffer) alDeleteBuffers(1, &_buffer);
}

// Needs a current OpenAL context, so it is left to the first play rather than done while loading.
// A long clip has no samples and gives 0.
unsigned SoundClip::Buffer() {
    if (_buffer || _samples.empty()) return _buffer;
    alGenBuffers(1, &_buffer);
    alBufferData(_buffer, _channels == 2 ? AL_FORMAT_STEREO16 : AL_FORMAT_MONO16, _samples.data(),
                 ALsizei(_samples.size() * sizeof(int16_t)), _rate);
    _samples = {};
    return _buffer;
}

Asset<SoundClip> AssetType<SoundClip>::Read(std::string_view key, std::span<const std::byte> bytes) {
    // Keeps what follows the last slash: "a/b/door" becomes "door". Without a slash, npos + 1
    // wraps to 0 and the whole key stays.
    return SoundClip::Decode(std::string(key.substr(key.rfind('/') + 1)), bytes);
}

}
