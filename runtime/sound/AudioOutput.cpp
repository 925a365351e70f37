/*
 * Opens OpenAL once for the process and keeps its device and context until the static instance is
 * destroyed. Open tries the machine's own device first, unless rendering is preferred, and then a
 * loopback device from which Render pulls samples. Both ways end in Use, which makes the context
 * current, so that OpenAL calls elsewhere reach it. Success and failure are both remembered, so
 * asking again costs nothing.
 */
#include "runtime/sound/AudioOutput.h"

#include "runtime/core/Log.h"

#include <AL/al.h>
#include <AL/alc.h>
#include <AL/alext.h>

#include <cstdlib>
#include <filesystem>

namespace Runtime {

namespace {

// Read only while Open still has to choose a device; setting it after a successful open changes
// nothing.
bool prefersRendered = false;

template <class F>
F Function(ALCdevice* device, const char* name) {
    return reinterpret_cast<F>(alcGetProcAddress(device, name));
}

// Asking OpenAL on a machine without any sound fills the terminal with the complaints of its libraries.
bool MachineHasSound() {
    if (std::getenv("PULSE_SERVER") || std::filesystem::exists("/dev/snd")) return true;
    const char* runtime = std::getenv("XDG_RUNTIME_DIR");
    return runtime && (std::filesystem::exists(std::filesystem::path(runtime) / "pulse") ||
                       std::filesystem::exists(std::filesystem::path(runtime) / "pipewire-0"));
}

}

// Built on the first call and destroyed at process exit, which is when the device closes.
AudioOutput& AudioOutput::Get() {
    static AudioOutput output;
    return output;
}

void AudioOutput::PreferRendered() {
    prefersRendered = true;
}

bool AudioOutput::Open() {
    if (_context) return true;
    if (_hasFailed) return false;
    if ((!prefersRendered && OpenMachine()) || OpenRendered()) return true;
    _hasFailed = true;
    Log::Warning("There is no sound: OpenAL cannot be opened");
    return false;
}

bool AudioOutput::OpenMachine() {
    return MachineHasSound() && Use(alcOpenDevice(nullptr));
}

bool AudioOutput::OpenRendered() {
    // Looked up without a device because none is open yet. The result is null where the library
    // lacks loopback, and then nothing is opened.
    auto open = Function<LPALCLOOPBACKOPENDEVICESOFT>(nullptr, "alcLoopbackOpenDeviceSOFT");
    const ALCint attributes[][2] = {{ALC_FORMAT_CHANNELS_SOFT, ALC_STEREO_SOFT},
                                    {ALC_FORMAT_TYPE_SOFT, ALC_SHORT_SOFT},
                                    {ALC_FREQUENCY, Rate},
                                    {ALC_OUTPUT_LIMITER_SOFT, ALC_FALSE}, // it costs as much as the mixing
                                    {}};
    // The rows lie one after another in memory, so the first row serves as a flat list of pairs,
    // which the zeros of the last row end.
    _isRendered = open && Use(open(nullptr), attributes[0]);
    return _isRendered;
}

// Takes over the opened device: it is either stored together with a current context or closed
// before false is returned.
bool AudioOutput::Use(void* opened, const int* attributes) {
    auto* device = static_cast<ALCdevice*>(opened);
    if (!device) return false;
    ALCcontext* context = alcCreateContext(device, attributes);
    if (!context || !alcMakeContextCurrent(context)) {
        if (context) alcDestroyContext(context);
        alcCloseDevice(device);
        return false;
    }
    _device = device;
    _context = context;
    // Muting before the device was open could only be remembered, so it is applied to the new
    // context here.
    SetMuted(_isMuted);
    return true;
}

AudioOutput::~AudioOutput() {
    if (!_context) return;
    // A context must not be current when it is destroyed, and the device can close only after its
    // contexts are gone.
    alcMakeContextCurrent(nullptr);
    alcDestroyContext(static_cast<ALCcontext*>(_context));
    alcCloseDevice(static_cast<ALCdevice*>(_device));
}

const std::vector<int16_t>& AudioOutput::Render(double seconds) {
    static const auto render = Function<LPALCRENDERSAMPLESSOFT>(nullptr, "alcRenderSamplesSOFT");
    // Carries the fraction of a frame over to the next call, so that rounding does not add up. At
    // 44100 Hz, 0.0125 seconds are 551.25 frames: 551 are rendered now, and the fourth such call
    // renders 552. The returned vector is overwritten by the next call.
    _due += seconds * Rate;
    auto frames = std::size_t(_due);
    _due -= double(frames);
    _samples.resize(frames * Channels);
    if (frames > 0) render(static_cast<ALCdevice*>(_device), _samples.data(), ALCsizei(frames));
    return _samples;
}

void AudioOutput::SetMuted(bool muted) {
    _isMuted = muted;
    if (_context) alListenerf(AL_GAIN, muted ? 0 : 1);
}

}
