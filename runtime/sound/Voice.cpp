/*
 * Plays one clip through one OpenAL source. A short clip hangs its shared buffer on the source and
 * leaves looping to OpenAL. A long one is decoded into a ring of small buffers: Refill takes back
 * those that were played, and Queue fills them again. The owner sets the gain, calls Start, and
 * then Update each frame, which keeps the queue filled and notices the end.
 */
#include "runtime/sound/Voice.h"

#include <AL/al.h>

#include <algorithm>

namespace Runtime {

namespace {

// Together long enough for a frame that takes a second. One frame decodes only a few of them.
constexpr int PiecesAhead = 6;
constexpr int PiecesAFrame = 2;
constexpr float PieceSeconds = 0.25f;

int State(unsigned source) {
    ALint state = AL_STOPPED;
    alGetSourcei(source, AL_SOURCE_STATE, &state);
    return state;
}

}

Voice::Voice(Asset<SoundClip> clip, bool loop, float position) : _clip(std::move(clip)), _loop(loop) {
    // Clears an older error, so that the check below sees only the result of alGenSources.
    alGetError();
    alGenSources(1, &_source);
    if (alGetError() != AL_NO_ERROR) { // hundreds sound already
        _source = 0;
        // Without a source the voice counts as ended from the start, so its owner drops it like a
        // finished one.
        _hasEnded = true;
        return;
    }
    alSourcei(_source, AL_SOURCE_RELATIVE, AL_TRUE);
    if (_clip->_file.empty()) {
        alSourcei(_source, AL_BUFFER, ALint(_clip->Buffer()));
        alSourcei(_source, AL_LOOPING, _loop);
    } else {
        // Reads from the clip's own bytes, which _clip keeps alive as long as this voice.
        _file.emplace(_clip->_file);
        _buffers.resize(PiecesAhead);
        alGenBuffers(PiecesAhead, _buffers.data());
    }
    // A long clip needs this even at 0, because Seek is what fills the free list and queues the
    // first pieces.
    if (position > 0 || _file) Seek(position);
}

Voice::~Voice() {
    if (!_source) return;
    alSourceStop(_source);
    // OpenAL does not delete buffers that a source still uses, so they are detached first. A short
    // clip's buffer belongs to the clip and stays.
    alSourcei(_source, AL_BUFFER, 0);
    alDeleteSources(1, &_source);
    if (!_buffers.empty()) alDeleteBuffers(ALsizei(_buffers.size()), _buffers.data());
}

void Voice::SetGain(float gain) {
    // The gain starts at -1, so that even a first gain of 0 differs and reaches the source.
    if (_gain == gain) return;
    _gain = gain;
    alSourcef(_source, AL_GAIN, gain);
}

void Voice::SetPitch(float pitch) {
    if (_pitch == pitch) return;
    _pitch = pitch;
    // OpenAL accepts only a pitch above 0.
    alSourcef(_source, AL_PITCH, std::max(pitch, 0.01f));
}

void Voice::SetLoop(bool loop) {
    if (_loop == loop) return;
    _loop = loop;
    if (_file)
        Seek(Position()); // what is queued may have gone past the end
    else
        alSourcei(_source, AL_LOOPING, loop);
}

float Voice::Position() const {
    if (_hasEnded) return 0;
    if (!_hasStarted) return _start;
    ALint offset = 0;
    // The offset counts from the first buffer still queued, so the pieces are walked to find the
    // one it falls in. A piece may run over the end of a loop: in a file of 100000 frames, offset
    // 8000 in a piece that starts at 95000 is frame 3000.
    alGetSourcei(_source, AL_SAMPLE_OFFSET, &offset);
    int64_t position = offset;
    for (const Piece& piece : _pieces) {
        if (offset < piece.length) {
            position = (piece.start + offset) % _file->Frames();
            break;
        }
        offset -= ALint(piece.length);
    }
    return float(double(position) / _clip->_rate);
}

void Voice::Seek(float seconds) {
    if (!_source) return;
    float lastSample = _clip->Length() - 1.0f / float(_clip->_rate);
    // Stops one sample before the end, so that there is always something left to play.
    _start = std::clamp(seconds, 0.0f, lastSample);
    if (!_file) return alSourcef(_source, AL_SEC_OFFSET, _start);
    alSourceStop(_source);
    alSourcei(_source, AL_BUFFER, 0); // lets go of all that are queued
    _pieces.clear();
    _free = _buffers;
    _next = int64_t(double(_start) * _clip->_rate);
    _file->Seek(_next);
    Refill();
    if (_hasStarted) alSourcePlay(_source);
}

void Voice::Start() {
    if (_hasStarted || _hasEnded) return;
    _hasStarted = true;
    if (_loop) SetGain(0); // a loop may begin in the middle of a wave: the next frame brings it in smoothly
    alSourcePlay(_source);
}

void Voice::Update() {
    if (!_hasStarted || _hasEnded) return;
    // Done before the state is checked, so that the pieces still listed are newly queued ones. A
    // stopped source with such pieces has only run dry; one without any is finished. Short clips
    // never have pieces.
    if (_file) Refill();
    if (State(_source) != AL_STOPPED) return;
    if (_pieces.empty())
        _hasEnded = true;
    else
        alSourcePlay(_source); // it had run dry in a long frame
}

void Voice::Refill() {
    ALint played = 0;
    alGetSourcei(_source, AL_BUFFERS_PROCESSED, &played);
    for (; played > 0; --played) {
        ALuint buffer = 0;
        alSourceUnqueueBuffers(_source, 1, &buffer);
        // Buffers come back in the order they were queued, so the oldest piece belongs to this
        // one.
        _pieces.pop_front();
        _free.push_back(buffer);
    }
    // A buffer leaves the free list only once it is queued; at the end of the file it stays there.
    for (int i = 0; i < PiecesAFrame && !_free.empty() && Queue(_free.back()); ++i)
        _free.pop_back();
}

bool Voice::Queue(unsigned buffer) {
    int channels = _file->Channels();
    // At 44100 Hz a piece has 11025 frames, which are 22050 samples in stereo.
    std::vector<int16_t> samples(std::size_t(PieceSeconds * float(_file->Rate())) * std::size_t(channels));
    std::size_t filled = 0;
    for (bool isAtStart = false; filled < samples.size();) {
        std::size_t read = _file->Read(std::span(samples).subspan(filled));
        filled += read;
        if (read > 0) {
            isAtStart = false;
            continue;
        }
        if (!_loop || isAtStart) break; // a damaged file may hold nothing
        // A loop goes on from the beginning within the same piece, which leaves no gap. If nothing
        // comes even after rewinding, the flag ends the loop.
        _file->Seek(0);
        isAtStart = true;
    }
    if (filled == 0) return false;
    alBufferData(buffer, channels == 2 ? AL_FORMAT_STEREO16 : AL_FORMAT_MONO16, samples.data(),
                 ALsizei(filled * sizeof(int16_t)), _file->Rate());
    alSourceQueueBuffers(_source, 1, &buffer);
    auto length = int64_t(filled / std::size_t(channels));
    _pieces.push_back({_next, length});
    _next = (_next + length) % _file->Frames();
    return true;
}

}
