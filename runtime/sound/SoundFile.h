// Decodes a sound file that lies in memory.
#pragma once

#include <cstddef>
#include <cstdint>
#include <span>

struct sf_private_tag;

namespace Runtime {

class SoundFile {
public:
    explicit SoundFile(std::span<const std::byte> file); // which must outlive it; throws
    ~SoundFile();
    SoundFile(const SoundFile&) = delete;

    int Channels() const { return _channels; }
    int Rate() const { return _rate; }
    int64_t Frames() const { return _frames; } // samples of each channel

    void Seek(int64_t frame);
    std::size_t Read(std::span<int16_t> samples); // how many came: fewer at the end

private:
    struct Access; // the library's calls
    std::span<const std::byte> _file;
    int64_t _position = 0;
    sf_private_tag* _handle = nullptr;
    int _channels = 0, _rate = 0;
    int64_t _frames = 0;
};

}
