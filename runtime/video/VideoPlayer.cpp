/*
 * Plays a film in a routine: a worker opens it and decodes the first picture, the sound starts,
 * and then the worker decodes each next picture while the routine shows it when its time comes.
 * Both hold the Playing record, so it outlives a Stop that comes in the middle of a task. They
 * take turns with it: the routine touches it only while no task of its own is running.
 */
#include "runtime/video/VideoPlayer.h"

#include "runtime/core/Clock.h"
#include "runtime/core/Log.h"
#include "runtime/templates/Expose.h"
#include "runtime/video/VideoFile.h"

namespace Runtime {

namespace {

constexpr double LongestLag = 0.1; // seconds; older pictures are left out

struct Playing {
    std::optional<VideoFile> file;
    std::vector<std::vector<int16_t>> tracks;
    std::optional<VideoFile::Frame> frame;
};

Async<bool> Open(std::shared_ptr<Playing> video, std::string file) {
    return OnWorker("video " + file, [video, file] {
        video->tracks = video->file.emplace(file).ReadSoundTracks();
        video->frame = video->file->NextFrame();
        if (!video->frame) throw AsyncError(AsyncError::Kind::Broken, file + " has no pictures");
        return true;
    });
}

Async<bool> Decode(std::shared_ptr<Playing> video, double notBefore) {
    return OnWorker("video frame", [=] { return (video->frame = video->file->NextFrame(notBefore)).has_value(); });
}

}

EXPOSE(VideoPlayer, Component, _surface)

void VideoPlayer::Play(std::string file) {
    // Ends the routine and sound of an earlier film, so that two never share the image.
    Stop();
    StartRoutine(Run(std::move(file)));
}

void VideoPlayer::Stop() {
    StopRoutines();
    for (const Ref<SoundSource>& track : std::exchange(_tracks, {}))
        track->DestroyNow();
    _surface->SetSprite(nullptr);
    _texture = nullptr;
}

void VideoPlayer::SetMuted(bool muted) {
    _muted = muted;
    for (const Ref<SoundSource>& track : _tracks)
        track->SetMuted(muted);
}

Routine VideoPlayer::Run(std::string file) {
    const auto video = std::make_shared<Playing>();
    try {
        co_await Open(video, file);
        _length = video->file->Length();
        Show(video->frame->picture);
        StartSound(std::move(video->tracks));
        // Taken right after the sound starts, since pictures follow this clock and not the sound
        // itself.
        const double start = Time::RealNow();
        OnStarted.Execute();
        // After 2.0 seconds, pictures from before 1.9 are skipped, so a slow decoder catches up.
        // One that is early waits below.
        while (co_await Decode(video, Time::RealNow() - start - LongestLag)) {
            while (Time::RealNow() - start < video->frame->time)
                co_await NextFrame();
            Show(video->frame->picture);
        }
    } catch (const AsyncError& error) {
        Log::Warning("{}", error.what());
        OnFailed.Execute();
    }
}

void VideoPlayer::StartSound(std::vector<std::vector<int16_t>> tracks) {
    for (auto& samples : tracks) {
        if (samples.empty()) continue;
        auto& source = Object().Add<SoundSource>();
        source.SetClip(SoundClip::Create("video", VideoFile::SoundChannels, VideoFile::SoundRate, std::move(samples)));
        // Before Play, so that a muted film is not heard even briefly.
        source.SetMuted(_muted);
        source.Play();
        _tracks.push_back(&source);
    }
}

// Overwrites the texture while the size stays the same. After Stop there is none, so a new one is
// made and put on the image again.
void VideoPlayer::Show(const Picture& picture) {
    if (_texture && _texture->Width() == picture.width && _texture->Height() == picture.height)
        return _texture->Update(0, 0, picture.width, picture.height, picture.rgba);
    _texture = Texture::Create(picture.width, picture.height, picture.rgba, TextureUse::Glyphs); // replaced often
    _surface->SetTexture(_texture);
}

}
