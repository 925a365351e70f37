// One sound that sounds: an OpenAL source, fed piece by piece when its clip is a long one.
#pragma once

#include "runtime/sound/SoundClip.h"
#include "runtime/sound/SoundFile.h"

#include <deque>
#include <optional>

namespace Runtime {

class Voice {
public:
    Voice(Asset<SoundClip> clip, bool loop, float position);
    ~Voice();
    Voice(const Voice&) = delete;

    void SetGain(float gain);
    void SetPitch(float pitch);
    void SetLoop(bool loop);
    float Position() const; // seconds
    void Seek(float seconds);

    void Start();  // once its gain is set
    void Update(); // once a frame
    bool HasEnded() const { return _hasEnded; }

private:
    struct Piece {
        int64_t start; // in the file, in samples of each channel
        int64_t length;
    };
    void Refill();
    bool Queue(unsigned buffer); // false when nothing is left

    Asset<SoundClip> _clip;
    unsigned _source = 0;
    bool _loop, _hasStarted = false, _hasEnded = false;
    float _gain = -1, _pitch = 1, _start = 0;

    std::optional<SoundFile> _file;        // of a long one
    std::vector<unsigned> _buffers, _free; // all; those that are not queued
    std::deque<Piece> _pieces;             // queued ones
    int64_t _next = 0;                     // where the next piece starts
};

}
