/*
 * Plays generated tones through a SoundSource and checks the source's own state and
 * Sound::Loudness(). A typical test sets a clip, starts it, lets time run with Advance or Frames,
 * then compares IsPlaying, Position and loudness with what the clip's length predicts. The same
 * 400 Hz sine serves as material, either as samples in memory or as a compressed clip decoded
 * during play. The last test reads back the recorded output and looks at the steps between
 * neighbouring samples.
 */
#include "runtime/sound/Sound.h"
#include "runtime/device/Device.h"
#include "runtime/draw/Window.h"
#include "runtime/sound/Mixer.h"
#include "runtime/sound/SoundFile.h"
#include "runtime/sound/SoundSource.h"
#include "tests/Fixture.h"

#include <sndfile.h>

#include <filesystem>
#include <fstream>
#include <iterator>

using namespace Runtime;

namespace {

constexpr int Rate = 8000;
constexpr float Silence = 0.001f; // OpenAL dithers

// At 8000 samples a second one wave takes 20 samples, so a clip of one second holds 400 whole
// waves and loops without a jump. An amplitude of 0.5 peaks at 16383.
std::vector<int16_t> Tone(double seconds, double amplitude = 0.5) {
    std::vector<int16_t> samples(std::size_t(seconds * Rate));
    for (std::size_t i = 0; i < samples.size(); ++i)
        samples[i] = int16_t(amplitude * 32767 * std::sin(double(i) * 2 * Pi * 400 / Rate));
    return samples;
}

Asset<SoundClip> Clip(double seconds, double amplitude = 0.5) {
    return SoundClip::Create("tone", 1, Rate, Tone(seconds, amplitude));
}

std::string TemporaryFile(const char* name) {
    // The process id keeps test processes that run at the same time from sharing a file.
    return (std::filesystem::temp_directory_path() / fmt::format("{}-{}", getpid(), name)).string();
}

// A long one, which is decoded while it plays.
Asset<SoundClip> LongClip(double seconds) {
    std::string file = TemporaryFile("long.ogg");
    SF_INFO info{};
    info.channels = 1;
    info.samplerate = Rate;
    info.format = SF_FORMAT_OGG | SF_FORMAT_VORBIS;
    SNDFILE* out = sf_open(file.c_str(), SFM_WRITE, &info);
    auto samples = Tone(seconds);
    sf_write_short(out, samples.data(), sf_count_t(samples.size()));
    // Closing completes the Ogg stream on disk, so it has to come before the file is read back.
    sf_close(out);
    std::ifstream stream(file, std::ios::binary);
    std::string bytes{std::istreambuf_iterator<char>(stream), {}};
    std::filesystem::remove(file);
    return SoundClip::Decode("long", std::as_bytes(std::span(bytes)));
}

class SoundTest : public Tests::WorldTest {
protected:
    // Member initialisers run after the base fixture is constructed, and each test gets a fixture
    // of its own, so no test inherits a source from another.
    SoundSource& source = SceneObject::Create("Sound").Add<SoundSource>();
    // How loud it is after a few frames.
    float Heard() {
        Frames(6);
        return Sound::Loudness();
    }
};

TEST_F(SoundTest, PlaysToItsEndAndStartsWhereItIsTold) {
    // The clip held in memory and the one decoded during play must behave alike.
    for (auto& clip : {Clip(1), LongClip(14)}) {
        source.SetClip(clip);
        // For the long clip this is a jump to 13.5 s. After 0.3 s the position is 0.2 s before the
        // end; after 0.3 s more the end has passed by 0.1 s, so the source has stopped and its
        // position is back at 0.
        source.SetPosition(clip->Length() - 0.5f);
        source.Play();
        EXPECT_TRUE(source.IsPlaying());
        Advance(0.3);
        EXPECT_TRUE(source.IsPlaying());
        EXPECT_NEAR(source.Position(), clip->Length() - 0.2, 0.03);
        EXPECT_GT(Sound::Loudness(), 0.1f);
        Advance(0.3);
        EXPECT_FALSE(source.IsPlaying());
        EXPECT_EQ(source.Position(), 0);
        EXPECT_LT(Heard(), Silence);

        source.SetLoop(true);
        source.Play();
        // Two full rounds and a quarter second: 2.25 s for the short clip, 28.25 s for the long
        // one, both leaving the position at 0.25.
        Advance(clip->Length() * 2 + 0.25);
        EXPECT_TRUE(source.IsPlaying());
        EXPECT_NEAR(source.Position(), 0.25, 0.03);
        // Turning the loop off lets the running round finish. Length - 0.25 is left of it, so one
        // more Length is enough to reach the end.
        source.SetLoop(false);
        Advance(clip->Length());
        EXPECT_FALSE(source.IsPlaying());
    }
}

TEST_F(SoundTest, PausesWithItsOneShotsAndGoesOn) {
    source.SetClip(Clip(1));
    source.Play();
    source.PlayOneShot(Clip(2), 0.5f);
    source.PlayOneShot(Clip(2), 0.5f);
    Advance(0.4);
    source.Pause();
    // Five seconds is longer than what is left of the clip and the one-shots. That they go on
    // afterwards shows that paused time does not count.
    Advance(5);
    EXPECT_FALSE(source.IsPlaying());
    EXPECT_NEAR(source.Position(), 0.4, 0.03);
    EXPECT_LT(Sound::Loudness(), Silence);
    source.Resume();
    EXPECT_GT(Heard(), 0.3f);
    // The clip had 0.6 s left and is over by now, while the one-shots had 1.6 s left. They alone
    // keep IsPlaying true until the next second ends them too.
    Advance(1);
    EXPECT_TRUE(source.IsPlaying()); // the one-shots
    Advance(1);
    EXPECT_FALSE(source.IsPlaying());
    source.Resume(); // nothing is paused
    EXPECT_FALSE(source.IsPlaying());
}

TEST_F(SoundTest, DelayedStartCountsRealTime) {
    // At this scale a delay in game time would be over after 0.2 s. Instead the source waits
    // silently at 0.9 s, though it already counts as playing, sounds at 1.1 s and has ended at 1.6
    // s.
    Time::SetScale(5);
    source.SetClip(Clip(0.5));
    source.PlayDelayed(1);
    Advance(0.9);
    EXPECT_TRUE(source.IsPlaying());
    EXPECT_LT(Sound::Loudness(), Silence);
    Advance(0.2);
    EXPECT_GT(Sound::Loudness(), 0.1f);
    Advance(0.5);
    EXPECT_FALSE(source.IsPlaying());
}

TEST_F(SoundTest, LevelsAddDownTheTree) {
    Mixer::AddGroup("Master");
    Mixer::AddGroup("Music", "Master");
    Mixer::AddGroup("Fade", "Music");
    Mixer::AddGroup("Effects", "Master");
    EXPECT_EQ(Mixer::GroupsUnder("Master"), (std::vector<std::string>{"Effects", "Music", "Fade"}));
    source.SetClip(Clip(1));
    source.SetLoop(true);
    source.SetGroup("Fade");
    source.Play();
    float full = Heard();
    struct Case {
        const char* group;
        float decibels, heard; // of the full loudness
    };
    // The levels stay set from case to case, so their order matters. -6.02 dB halves the loudness:
    // Master gives 0.5, Fade on top of it 0.25. Effects is not above Fade and changes nothing.
    // Putting Music back to 0 dB restores 0.25, not 1.
    for (auto& [group, decibels, heard] : {
             Case{"Master", -6.02f, 0.5f},
             Case{"Fade", -6.02f, 0.25f},
             Case{"Effects", -80, 0.25f},
             Case{"Music", Mixer::Silent, 0},
             Case{"Music", 0, 0.25f},
         }) {
        Mixer::SetLevel(group, decibels);
        EXPECT_NEAR(Heard() / full, heard, 0.02f) << group << " " << decibels;
    }
    // Effects is still at -80 dB, a factor of 0.0001, from the cases above.
    source.SetGroup("Effects");
    EXPECT_LT(Heard(), Silence);
    source.SetGroup("");
    EXPECT_NEAR(Heard() / full, 1, 0.02f);
    source.SetVolume(0.5f);
    EXPECT_NEAR(Heard() / full, 0.5f, 0.02f);
    source.SetMuted(true);
    EXPECT_LT(Heard(), Silence);
    // Muting silences the source but does not stop it.
    EXPECT_TRUE(source.IsPlaying());
}

TEST_F(SoundTest, HidingStopsIt) {
    source.SetClip(Clip(1));
    source.Play();
    Frames();
    source.Object().SetActive(false);
    EXPECT_FALSE(source.IsPlaying());
    // Play has no effect while the object is inactive, and the source has to be started anew once
    // it is active again.
    source.Play();
    EXPECT_FALSE(source.IsPlaying());
    source.Object().SetActive(true);
    source.Play();
    source.Object().Destroy();
    Frames(6);
    EXPECT_LT(Sound::Loudness(), Silence);
}

TEST_F(SoundTest, WhatRingsInAMinimisedWindowIsOverWhenItIsBack) {
    auto tell = [](WindowEvent::Kind kind) { Device::Handle({.kind = kind}); };
    EXPECT_EQ(Heard(), 0);
    tell(WindowEvent::Kind::Paused);
    source.SetClip(Clip(1));
    source.Play();
    // Play is accepted while the window is paused. These few frames use up only part of the clip,
    // so the rest is heard after the return.
    EXPECT_LT(Heard(), Silence);
    tell(WindowEvent::Kind::Resumed);
    EXPECT_GT(Heard(), Silence) << "it goes on";
    tell(WindowEvent::Kind::Paused);
    source.Play();
    EXPECT_LT(Heard(), Silence);
    // The frames in Heard and this second together outlast the one-second clip, so nothing is left
    // to hear on the return.
    Advance(1);
    tell(WindowEvent::Kind::Resumed);
    EXPECT_LT(Heard(), Silence);
    source.Play();
    EXPECT_GT(Heard(), Silence);
}

TEST_F(SoundTest, RecordsWithoutClicks) {
    std::string file = TemporaryFile("recorded.wav");
    Sound::RecordTo(file);
    Advance(0.1);
    auto waves = Tone(1); // 400 whole ones, from the top of one
    // A quarter wave is 8000 / 400 / 4 = 5 samples. Starting there puts the first sample at the
    // peak, where a start without a fade would be a jump.
    std::rotate(waves.begin(), waves.begin() + Rate / 400 / 4, waves.end());
    source.SetClip(SoundClip::Create("waves", 1, Rate, std::move(waves)));
    source.SetLoop(true);
    source.Play();
    // 1.41 s is 564 whole waves, so the stop falls near a peak as well.
    Advance(1.41);
    source.Stop();
    Advance(0.49);
    Sound::RecordTo("");

    std::ifstream stream(file, std::ios::binary);
    std::string bytes{std::istreambuf_iterator<char>(stream), {}};
    std::filesystem::remove(file);
    SoundFile recorded(std::as_bytes(std::span(bytes)));
    EXPECT_NEAR(double(recorded.Frames()) / recorded.Rate(), 2, 0.02);
    std::vector<int16_t> samples(std::size_t(recorded.Frames() * recorded.Channels()));
    recorded.Read(samples);
    int loudest = 0, steepest = 0;
    // The step of two stays within one channel of an interleaved two-channel recording.
    for (std::size_t i = 2; i < samples.size(); i += 2) {
        loudest = std::max(loudest, std::abs(int(samples[i])));
        steepest = std::max(steepest, std::abs(samples[i] - samples[i - 2]));
    }
    EXPECT_GT(loudest, 5000);
    // A sine of peak A rises by at most A * 2 * Pi * 400 / rate per sample, about 0.052 A at
    // 48000. A cut at the peak would be a step of nearly A, far beyond the 10% margin.
    EXPECT_LT(steepest, loudest * 2 * Pi * 400 / recorded.Rate() * 1.1);
}

}
