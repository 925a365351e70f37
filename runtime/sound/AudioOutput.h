// The one OpenAL device of the process: the machine's, or one that is rendered by hand, a frame at a time. Opened with
// the first sound, for as long as the process runs, since the clips' buffers belong to it.
#pragma once

#include <cstdint>
#include <vector>

namespace Runtime {

class AudioOutput {
public:
    static AudioOutput& Get();
    // Before it is opened: render by hand, whatever the machine has.
    static void PreferRendered();

    bool Open(); // false when there is no OpenAL at all; then everything is silent
    bool IsRendered() const { return _isRendered; }
    // The next piece of sound. Only of a rendered one.
    const std::vector<int16_t>& Render(double seconds);
    void SetMuted(bool muted); // all goes on unheard

    static constexpr int Rate = 44100;
    static constexpr int Channels = 2;

private:
    AudioOutput() = default;
    ~AudioOutput();
    bool OpenRendered();
    bool OpenMachine();
    bool Use(void* opened, const int* attributes = nullptr); // closed again when it does not work

    void *_device = nullptr, *_context = nullptr;
    bool _isRendered = false, _hasFailed = false, _isMuted = false;
    double _due = 0; // seconds not rendered yet, less than a sample
    std::vector<int16_t> _samples;
};

}
