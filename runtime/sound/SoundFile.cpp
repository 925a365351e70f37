/*
 * Lets libsndfile read from memory by giving it callbacks that work on a byte span and a position.
 * The constructor opens the file and checks its format; afterwards Seek counts in frames, while
 * Read counts single samples over all channels.
 */
#include "runtime/sound/SoundFile.h"

#include <sndfile.h>

#include <algorithm>
#include <cstdio>
#include <cstring>
#include <stdexcept>

namespace Runtime {

struct SoundFile::Access {
    static SoundFile& File(void* file) { return *static_cast<SoundFile*>(file); }

    static sf_count_t Length(void* file) noexcept { return sf_count_t(File(file)._file.size()); }
    static sf_count_t Tell(void* file) noexcept { return File(file)._position; }
    static sf_count_t Seek(sf_count_t offset, int from, void* file) noexcept {
        int64_t start = from == SEEK_SET ? 0 : from == SEEK_CUR ? Tell(file) : Length(file);
        // Stays within the file, so that Read never computes a negative remainder.
        return File(file)._position = std::clamp<int64_t>(start + offset, 0, Length(file));
    }
    static sf_count_t Read(void* to, sf_count_t count, void* file) noexcept {
        // Near the end only the rest is copied: at byte 90 of 100, a request for 20 gives 10.
        count = std::clamp<int64_t>(count, 0, Length(file) - Tell(file));
        if (count > 0) std::memcpy(to, File(file)._file.data() + Tell(file), std::size_t(count));
        File(file)._position += count;
        return count;
    }
};

SoundFile::SoundFile(std::span<const std::byte> file) : _file(file) {
    SF_VIRTUAL_IO access{Access::Length, Access::Seek, Access::Read, nullptr, Access::Tell};
    SF_INFO info{};
    // The library keeps this pointer for its callbacks, so the object must stay at its address
    // while the handle is open.
    _handle = sf_open_virtual(&access, SFM_READ, &info, this);
    if (!_handle) throw std::runtime_error(sf_strerror(nullptr));
    _channels = info.channels;
    _rate = info.samplerate;
    _frames = info.frames;
    if (_channels >= 1 && _channels <= 2 && _rate > 0 && _frames > 0) return;
    // The destructor does not run when a constructor throws, so the handle is closed here.
    sf_close(_handle);
    throw std::runtime_error("it is empty or has more than two channels");
}

SoundFile::~SoundFile() {
    sf_close(_handle);
}

void SoundFile::Seek(int64_t frame) {
    sf_seek(_handle, std::clamp<int64_t>(frame, 0, _frames), SEEK_SET);
}

std::size_t SoundFile::Read(std::span<int16_t> samples) {
    return std::size_t(std::max<sf_count_t>(0, sf_read_short(_handle, samples.data(), sf_count_t(samples.size()))));
}

}
