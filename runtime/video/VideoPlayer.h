// Plays a video file once on an image, with its sound; the last picture stays. It is decoded on a worker.
#pragma once

#include "runtime/sound/SoundSource.h"
#include "runtime/streams/Command.h"
#include "runtime/ui/Image.h"

namespace Runtime {

class VideoPlayer : public Component {
public:
    void Play(std::string file);
    void Stop(); // and empties the image
    void SetMuted(bool muted);
    double Length() const { return _length; } // seconds, once it has started

    Command<> OnStarted; // its first picture is there
    Command<> OnFailed;

private:
    Routine Run(std::string file);
    void StartSound(std::vector<std::vector<int16_t>> tracks);
    void Show(const struct Picture& picture);

    Ref<Image> _surface;
    std::vector<Ref<SoundSource>> _tracks;
    std::shared_ptr<Texture> _texture;
    double _length = 0;
    bool _muted = false;
};

}
