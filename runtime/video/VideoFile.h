// The pictures and sound of an MP4 or Matroska file. The decoder's libraries are loaded with the first one, so that
// they cost the game's start nothing. For any thread, one at a time.
#pragma once

#include "runtime/draw/Picture.h"

#include <memory>
#include <optional>

namespace Runtime {

class VideoFile {
public:
    static constexpr int SoundRate = 48000, SoundChannels = 2;

    struct Frame {
        double time = 0; // seconds
        Picture picture;
    };

    explicit VideoFile(const std::string& file); // throws an AsyncError of kind Broken
    ~VideoFile();

    double Length() const;
    std::vector<std::vector<int16_t>> ReadSoundTracks() const; // each one whole
    std::optional<Frame> NextFrame(double notBefore = 0);      // none at the end

private:
    class Stream;
    std::string _file;
    std::unique_ptr<Stream> _pictures;
};

}
