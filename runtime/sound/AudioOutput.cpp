#include "runtime/sound/AudioOutput.h"

#include "runtime/core/Log.h"

#include <AL/al.h>
#include <AL/alc.h>
#include <AL/alext.h>

#include <cmath>

namespace Runtime {

namespace {

bool prefersRendered = false;

template <class F>
F Function(ALCdevice* device, const char* name) {
    return reinterpret_cast<F>(alcGetProcAddress(device, name));
}

}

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
    ALCdevice* device = alcOpenDevice(nullptr);
    if (!device) return false;
    ALCcontext* context = alcCreateContext(device, nullptr);
    if (!context || !alcMakeContextCurrent(context)) {
        if (context) alcDestroyContext(context);
        alcCloseDevice(device);
        return false;
    }
    _device = device;
    _context = context;
    return true;
}

bool AudioOutput::OpenRendered() {
    auto open = Function<LPALCLOOPBACKOPENDEVICESOFT>(nullptr, "alcLoopbackOpenDeviceSOFT");
    ALCdevice* device = open ? open(nullptr) : nullptr;
    if (!device) return false;
    const ALCint attributes[] = {
        ALC_FORMAT_CHANNELS_SOFT, ALC_STEREO_SOFT, ALC_FORMAT_TYPE_SOFT, ALC_SHORT_SOFT, ALC_FREQUENCY, Rate, 0};
    ALCcontext* context = alcCreateContext(device, attributes);
    if (!context || !alcMakeContextCurrent(context)) {
        if (context) alcDestroyContext(context);
        alcCloseDevice(device);
        return false;
    }
    _device = device;
    _context = context;
    _isRendered = true;
    return true;
}

AudioOutput::~AudioOutput() {
    if (!_context) return;
    alcMakeContextCurrent(nullptr);
    alcDestroyContext(static_cast<ALCcontext*>(_context));
    alcCloseDevice(static_cast<ALCdevice*>(_device));
}

const std::vector<int16_t>& AudioOutput::Render(double seconds) {
    static const auto render = Function<LPALCRENDERSAMPLESSOFT>(nullptr, "alcRenderSamplesSOFT");
    _due += seconds * Rate;
    auto frames = std::size_t(_due);
    _due -= double(frames);
    _samples.resize(frames * Channels);
    if (frames > 0) render(static_cast<ALCdevice*>(_device), _samples.data(), ALCsizei(frames));
    return _samples;
}

void AudioOutput::SetPaused(bool paused) {
    if (!_context || _isRendered) return;
    auto* device = static_cast<ALCdevice*>(_device);
    if (auto call = Function<LPALCDEVICEPAUSESOFT>(device, paused ? "alcDevicePauseSOFT" : "alcDeviceResumeSOFT"))
        call(device);
}

}
