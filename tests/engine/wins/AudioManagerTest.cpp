/*
 * Sends the game's sound signals and checks which clips play and how loud music and effects are.
 * The clips are silent WAV files of known length, put into the bundles before the game loads, so a
 * test can move the clock to just before or after the end of a sound. Playing() tells what runs
 * even when its volume is down, while Music(), Effects() and Level() read the mixer. Signals go
 * through the global hub, and their effects add up within a test.
 */
#include "engine/core/signals/API.h"
#include "engine/core/signals/Audio.h"
#include "runtime/sound/Mixer.h"
#include "runtime/sound/SoundSource.h"
#include "tests/engine/wins/WinMachine.h"

using namespace Tests;
using namespace KVR::SlotEngine::Client;
using namespace KVR::SlotEngine::Client::Project;

namespace {

// Silence of that length, as a WAV file.
std::string Sound(float seconds) {
    // 8000 samples a second at two bytes each: 0.3 seconds make 2400 samples and 4800 bytes. The
    // samples are cut to a whole number before doubling, so none is left half written.
    auto bytes = uint32_t(seconds * 8000) * 2;
    auto number = [](uint32_t value) { return std::string(reinterpret_cast<const char*>(&value), 4); };
    // The length is given because the text contains zero bytes and would otherwise end at the
    // first of them.
    std::string format("\1\0\1\0\x40\x1f\0\0\x80\x3e\0\0\2\0\x10\0", 16);
    // The 36 bytes are what follows the size field before the samples: 4 for WAVE, 8 + 16 for the
    // format chunk and 8 for the head of the data chunk.
    return "RIFF" + number(36 + bytes) + "WAVEfmt " + number(16) + format + "data" + number(bytes) +
           std::string(bytes, '\0');
}

constexpr auto Modes = R"({"wheel": {"type": "wheel", "game_definition": {}}})";

class AudioManagerTest : public WorldTest {
protected:
    // The default list names a file that is not among the clips below, so sounds are found by
    // their names in the bundle and have no fades of their own.
    explicit AudioManagerTest(std::string_view sounds = R"("sound_list": [{"sound_file": "Nothing"}])",
                              bool hasNoises = false)
        : machine(*this, "", sounds, Modes) {
        struct Clip {
            const char* name;
            float seconds;
        };
        for (auto& [name, seconds] : {Clip{"main/Sounds/bgmusic", 20},
                                      {"wheel/Sounds/bgmusic", 20},
                                      {"main/Sounds/reelstop", 0.3f},
                                      {"main/Sounds/buttonrelease", 0.5f},
                                      {"main/Sounds/winningtune", 3},
                                      {"main/Sounds/wild", 1},
                                      {"main/Sounds/a", 1},
                                      {"main/Sounds/coincountup", 0.2f},
                                      {"wheel/Sounds/wheelspinend", 2},
                                      {"wheel/Sounds/wheelspinning", 1}})
            machine.bundles.Add(fmt::format("bare/sounds/Bare/{}.wav", name), Sound(seconds));
        // Has to be there before Load, like the other clips.
        if (hasNoises) machine.bundles.Add("bare/sounds/Bare/main/Sounds/noises.wav", Sound(15));
        machine.Load();
        Advance(0.7); // the music is at its level
    }

    template <class S, class... A>
    void Send(const A&... args) {
        SignalHub::Global().Dispatch<S>(args...);
    }
    // The set sorts the names and merges equal ones, so a clip that plays twice is listed once,
    // and the text does not depend on the order of the sources.
    std::string Playing() { // by name
        std::set<std::string> names;
        for (auto* source : machine.engine.Find("AudioManager")->GetAll<SoundSource>())
            if (source->IsPlaying()) names.insert(source->Clip()->name);
        return fmt::format("{}", fmt::join(names, " "));
    }
    static int Music() { return int(std::lround(Mixer::Level("SlotMusicVolume"))); }
    static int Effects() { return int(std::lround(Mixer::Level("SlotEffectsVolume"))); }

    WinMachine machine;
};

struct NoisesTest : AudioManagerTest {
    NoisesTest() : AudioManagerTest("", true) {}
};

// Music that rises from -40 in one second, stays for two and falls back in one.
struct FadingMusicTest : AudioManagerTest {
    FadingMusicTest()
        : AudioManagerTest(R"("fadeout_volume": -40, "sound_list": [{"sound_file": "BgMusic", "clip_type": "music",
            "fadein_duration": 1000, "fadeout_duration": 1000, "duration": 2000}])") {}
    static float Level() { return Mixer::Level("SlotFade1"); }
};

}

TEST_F(AudioManagerTest, EachSignalHasItsSound) {
    Send<Audio::ReelEndSoundSignal>();
    EXPECT_EQ(Playing(), "reelstop");
    Advance(0.5);
    EXPECT_EQ(Playing(), "");
    // The clip is found by the symbol's name in lower case.
    Send<Audio::SymbolsLandingSoundSignal>("Wild");
    Send<Audio::SymbolsLandingSoundSignal>("A");
    EXPECT_EQ(Playing(), "a wild") << "they overlap";
    Advance(1.1);
    // There is no clip for the long name, so the one for its first part is played; the other entry
    // adds no sound.
    Send<Audio::ExpandingReelSoundSignal>(std::set<std::string>{"Wild_Big_Gold", "none_random"});
    EXPECT_EQ(Playing(), "wild");
    Advance(1.1);
    // The clip lasts 0.2 seconds and is still heard after one, so it has to repeat until it is
    // switched off.
    Send<Audio::CoinCountupSoundSignal>(true);
    Advance(1);
    EXPECT_EQ(Playing(), "coincountup") << "as long as it counts";
    Send<Audio::CoinCountupSoundSignal>(false);
    EXPECT_EQ(Playing(), "");
    Log::Capture log;
    Send<Audio::BigWinSignal>();
    Send<Audio::GridWinSoundSignal>(nullptr);
    EXPECT_EQ(Playing(), "");
    EXPECT_EQ(log.Count(Log::Level::Error), 1) << log.Text();
}

TEST_F(NoisesTest, AreHeardUntilTheFirstSpin) {
    for (bool hasMusic : {true, false}) {
        // Switching music off changes its level and not what plays, so the same clips are expected
        // in both turns.
        Send<API::EnableMusicSignal>(hasMusic);
        Send<UI::LevelLoadedSignal>();
        // More than three times the length of the clip, which must therefore start over.
        Advance(50);
        EXPECT_EQ(Playing(), "noises");
        Send<Audio::BackgroundMusicSignal>();
        Advance(3);
        EXPECT_EQ(Playing(), "bgmusic noises") << "it fades";
        Advance(2);
        EXPECT_EQ(Playing(), "bgmusic");
        Send<UI::LevelExitedSignal>();
    }
}

TEST_F(AudioManagerTest, TheLeverIsHeardWheneverReelsStart) {
    // Signals come at 0, 0.2 and 0.4 seconds, and the clip lasts 0.5. The last lever thus rings
    // until 0.9: it is heard at 0.8 and gone at 1.0. The signal with false does not cut it off.
    for (bool spins : {true, false, true}) { // the second spin while the first one's lever still rings
        Send<API::ReelsSpinningSignal>(spins);
        Advance(0.2);
        EXPECT_EQ(Playing(), "buttonrelease");
    }
    Advance(0.2);
    EXPECT_EQ(Playing(), "buttonrelease");
    Advance(0.2);
    EXPECT_EQ(Playing(), "");
}

TEST_F(AudioManagerTest, SymbolsAreHeardOneAfterTheOther) {
    // Each entry has 1.2 seconds, and the empty one uses up its turn in silence. The checks from
    // 0.1 on, every 0.6 seconds, see A twice, nothing twice and then the wild, which is over
    // before 3.7.
    Send<Audio::SymbolSoundsSignal>(std::vector<SymbolSoundPlayData>{{"A"}, {""}, {"Wild", true}}, 1.2f);
    Advance(0.1);
    for (auto* heard : {"a", "a", "", "", "wild", "wild", ""}) {
        EXPECT_EQ(Playing(), heard);
        Advance(0.6);
    }
    Send<Audio::SymbolSoundsSignal>(std::vector<SymbolSoundPlayData>{{"A"}}, 1.2f);
    Send<Audio::StopSymbolSoundsSignal>();
    EXPECT_EQ(Playing(), "");
}

TEST_F(AudioManagerTest, TheWheelsLastSoundEndsWithIt) {
    // The closing clip lasts 2 seconds. With 5 to go it must start late, or it would be over by
    // 4.9; with 1 to go it must not ring on after the wheel.
    for (float seconds : {5.0f, 1.0f}) {
        Send<Audio::WheelBeginSoundSignal>(false);
        EXPECT_EQ(Playing(), "wheelspinning");
        Send<Audio::WheelEndSoundSignal>(seconds);
        Advance(seconds - 0.1);
        EXPECT_EQ(Playing(), "wheelspinend");
        Advance(0.2);
        EXPECT_EQ(Playing(), "");
    }
}

TEST_F(AudioManagerTest, MusicStepsBackForEffectsBetweenSpins) {
    Send<Audio::BackgroundMusicSignal>();
    EXPECT_EQ(Playing(), "bgmusic");
    Send<Audio::WinningTuneSoundSignal>();
    // Music falls by 10 within a second, so half of that is gone here. The tune lasts 3 seconds:
    // at 2.9 the music is still down, and at 3.7 it is back.
    Advance(0.5);
    EXPECT_NEAR(Music(), -5, 1);
    Advance(0.7);
    EXPECT_EQ(Music(), -10);
    Advance(1.7);
    EXPECT_EQ(Music(), -10) << "until it ends";
    Advance(0.8);
    EXPECT_EQ(Music(), 0);

    Send<Audio::WinningTuneSoundSignal>();
    Advance(1.2);
    Send<API::ReelsSpinningSignal>(true);
    Advance(0.6);
    EXPECT_EQ(Music(), 0) << "a spin brings it back";
    // While the reels spin, the same effect leaves the music alone.
    Send<Audio::WinningTuneSoundSignal>();
    Advance(1.2);
    EXPECT_EQ(Music(), 0);
    Send<API::ReelsSpinningSignal>(false);

    Send<API::EnableSoundFXSignal>(false);
    Send<Audio::WinningTuneSoundSignal>();
    Advance(1.2);
    EXPECT_EQ(Music(), 0) << "an effect that is not heard";
}

TEST_F(AudioManagerTest, MusicThatPlaysGoesOnInEachMode) {
    Send<Audio::SetSpinModeSignal>("wheel");
    EXPECT_EQ(Playing(), "");
    // Once started, music follows the mode without another signal, as the switches below show.
    Send<Audio::BackgroundMusicSignal>();
    for (auto mode : {"main", "wheel"}) {
        Send<Audio::SetSpinModeSignal>(mode);
        EXPECT_EQ(Playing(), "bgmusic") << mode;
    }
    Send<Audio::FadeOutBackgroundMusicSignal>();
    EXPECT_EQ(Playing(), "") << "the wheel is over";
    // Fading out ended the wheel's music and not that of main, which plays again on return.
    Send<Audio::SetSpinModeSignal>("main");
    EXPECT_EQ(Playing(), "bgmusic");
    Send<Audio::FadeOutBackgroundMusicSignal>();
    Send<UI::LevelExitedSignal>();
    // Leaving the level forgets what was playing, so a change of mode starts nothing.
    Send<Audio::SetSpinModeSignal>("wheel");
    EXPECT_EQ(Playing(), "");
}

TEST_F(AudioManagerTest, MusicComesBackSoftly) {
    // The second release finds nothing muted and must not disturb the return.
    for (bool mute : {true, false, false})
        Send<API::TempMuteAllAudio>(mute);
    // Effects are back at once, while music starts at -18 and climbs for 1.5 seconds, which makes
    // -9 at half time.
    EXPECT_EQ(std::pair(Music(), Effects()), std::pair(-18, 0));
    Advance(0.75);
    EXPECT_NEAR(Music(), -9, 1);
    Advance(1);
    EXPECT_EQ(Music(), 0);
}

TEST_F(AudioManagerTest, SwitchesOutliveAMute) {
    Send<API::EnableMusicSignal>(false);
    Send<API::SetSoundFXVolumeSignal>(-6.0f);
    Send<API::TempMuteAllAudio>(true);
    EXPECT_EQ(std::pair(Music(), Effects()), std::pair(-80, -80));
    Send<Audio::WinningTuneSoundSignal>();
    Advance(2);
    EXPECT_EQ(std::pair(Music(), Effects()), std::pair(-80, -80)) << "nothing breaks a mute";
    Send<API::TempMuteAllAudio>(false);
    // Each gets back its own setting from before the mute: music was switched off and stays at
    // -80, effects return to -6.
    EXPECT_EQ(std::pair(Music(), Effects()), std::pair(-80, -6));

    Send<API::PauseAudioManagerSignal>(true);
    EXPECT_EQ(Playing(), "");
    Advance(5);
    // The tune had about one second left when it was paused. If its time had run on during the
    // five seconds, it would be over now.
    Send<API::PauseAudioManagerSignal>(false);
    EXPECT_EQ(Playing(), "winningtune") << "it goes on where it was";
    EXPECT_EQ(Music(), 0);
}

TEST_F(AudioManagerTest, TheAppPlaysSoundsByHandle) {
    SoundHandle tune = 0, unknown = 0;
    // Send passes on the type it is given, so the lambda is wrapped to arrive as the std::function
    // type.
    Send<API::PlaySound>("main", "WinningTune", std::function([&](SoundHandle handle) { tune = handle; }));
    Send<API::PlaySound>("main", "unknown", std::function([&](SoundHandle handle) { unknown = handle; }));
    EXPECT_EQ(Playing(), "winningtune");
    // A sound that does not exist has a handle different from the tune's, so stopping it cannot
    // hit the tune.
    EXPECT_NE(tune, unknown);
    Send<API::StopSound>(unknown);
    EXPECT_EQ(Playing(), "winningtune");
    Send<API::FadeOutSound>(tune);
    EXPECT_EQ(Playing(), "") << "it has no fade";
    // The handle's sound has already ended, and stopping it again must do no harm.
    Send<API::StopSound>(tune);
    // The app need not ask for the handle: an empty callback is allowed.
    Send<API::PlaySound>("main", "a", std::function<void(SoundHandle)>());
    Send<UI::LevelExitedSignal>();
    EXPECT_EQ(Playing(), "");
}

TEST_F(FadingMusicTest, EachSpinBringsItBack) {
    Send<Audio::BackgroundMusicSignal>();
    Advance(0.5);
    EXPECT_NEAR(Level(), -20, 2);
    Advance(2);
    EXPECT_NEAR(Level(), 0, 0.1);
    Advance(1);
    EXPECT_NEAR(Level(), -20, 3) << "it fades when nobody plays";
    // The level is near -20 and rises 40 in a second, so it needs half a second from there. A
    // start from -40 would not be done after 0.6.
    Send<Audio::BackgroundMusicSignal>();
    Advance(0.6);
    EXPECT_NEAR(Level(), 0, 0.1) << "from where it was";
    // 3.8 seconds after the signal: 0.5 to rise, 2 to stay and 1 to fall have passed, and the
    // source has stopped.
    Advance(3.2);
    EXPECT_EQ(Playing(), "");
    // Ten starts in quick succession, with a change of mode after each. Were the fade groups not
    // given back, they could run out, which the check for warnings would show.
    for (int i = 0; i < 10; ++i) { // groups come back
        Send<Audio::BackgroundMusicSignal>();
        Advance(0.1);
        Send<Audio::SetSpinModeSignal>(i % 2 ? "main" : "wheel");
    }
    Log::Capture log;
    Send<Audio::BackgroundMusicSignal>();
    EXPECT_EQ(log.Count(Log::Level::Warning), 0) << log.Text();
    EXPECT_EQ(Playing(), "bgmusic");
}
