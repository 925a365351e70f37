// What the player hears of the app.
#include "app/core/events/EventsManager.h"
#include "app/core/events/NotificationNames.h"
#include "app/core/start/Services.h"
#include "app/machine/session/SpinEndModel.h"
#include "app/ui/audio/MainAudioManager.h"
#include "runtime/assets/Bundles.h"
#include "runtime/sound/Sound.h"
#include "runtime/ui/Dropdown.h"
#include "runtime/ui/Toggle.h"
#include "tests/Fixture.h"

using namespace App;
namespace Names = NotificationNames;

namespace {

struct AudioTest : Tests::WorldTest {
    AudioTest() {
        Bundles::AddShipped();
        services.BindInstance(settings);
        services.Bind<AudioConfig>();
        BindServices({"MainAudioManager"}, services);
        services.Start();
        Advance(0.3);
    }

    // A sine of 0.3 radians a sample, about 380 Hz at 8000 samples a second. Tone(2) has 16,000
    // samples and ends after 2 s unless it loops.
    static Asset<SoundClip> Tone(float seconds) {
        std::vector<int16_t> samples(std::size_t(8000 * seconds));
        for (std::size_t i = 0; i < samples.size(); ++i)
            samples[i] = int16_t(12'000 * std::sin(double(i) * 0.3));
        return SoundClip::Create("tone", 1, 8000, std::move(samples));
    }
    // Time moves before the loudness is read, so a check also costs the test 0.2 s, or what it
    // asks for, and these times add up.
    bool IsHeard(double after = 0.2) { return Advance(after), Sound::Loudness() > 0.01f; }
    IAudioManager& Audio() { return services.Resolve<IAudioManager>(); }
    // The channels of spins that play, with their volumes in tenths.
    std::string Channels(double after) {
        Advance(after, 0.05);
        std::string playing;
        // A volume of 0.5 gives "UserSpinMusic:5 ", with a space after each entry. A nearly silent
        // channel still shows as 0 while it plays, so an empty string means that all have stopped.
        for (auto* channel : Audio().View().Object().GetAllInChildren<MusicInstance>())
            if (channel->IsPlaying())
                playing += fmt::format("{}:{:.0f} ", channel->Object().Name(), channel->MusicSource->Volume() * 10);
        return playing;
    }

    IUserSettingsDataManager settings;
    Container services;
    EventsManager& bus = EventsManager::Instance();
    Asset<SoundClip> tone = Tone(2);
};

}

TEST_F(AudioTest, MusicFollowsTheSwitchesSilencesAndPauses) {
    Audio().PlayAudioEffectMusic(0.75f, tone, true);
    // Three seconds outlast the 2 s tone, so hearing it here proves the loop.
    EXPECT_TRUE(IsHeard(3));
    settings.EffectsEnabled.Set(false);
    EXPECT_TRUE(IsHeard());
    settings.MusicEnabled.Set(false);
    EXPECT_FALSE(IsHeard());
    settings.MusicEnabled.Set(true);
    Audio().PlayAudioEffectMusic(1, nullptr);
    EXPECT_TRUE(IsHeard());
    // Both calls are tried through member pointers: true must hush the music, and false must bring
    // the track back without another request to play it.
    for (auto hush : {&IAudioManager::SilenceMusic, &IAudioManager::PausePlayingSounds}) {
        (Audio().*hush)(true);
        EXPECT_FALSE(IsHeard(0.4));
        (Audio().*hush)(false);
        EXPECT_TRUE(IsHeard(0.4));
    }
    Audio().SilenceMusic(true);
    Audio().PlayAudioEffectMusic(0.75f, Tone(1), true);
    EXPECT_TRUE(IsHeard(0.5)) << "the old track's fade leaves the new one alone";
    bus.Publish(AudioConstants::StopMusic, true);
    EXPECT_FALSE(IsHeard());
}

TEST_F(AudioTest, EffectsOverlapAndStop) {
    Audio().PlayAudioEffectSFX(0, tone, true);
    Audio().StopSound(tone);
    Audio().PlayOneShot(tone);
    Audio().StopSound(tone);
    EXPECT_TRUE(IsHeard()) << "a one-shot takes over nothing from the sound that its source had before";
    // The shots of four frames in a row overlap, because the tone is far longer than a frame. They
    // need sources of their own, and the name of the last source shows how far the list has grown.
    for (int i = 0; i < 4; ++i) {
        Audio().PlayOneShot(tone, 0.2f);
        Audio().PlayOneShot(tone, 0.2f); // what happens at once sounds as one
        Frames(1);
    }
    EXPECT_EQ(Audio().View().EffectsAudioSources.back()->Object().Name(), "Audio - Effects 4");
    settings.EffectsEnabled.Set(false);
    EXPECT_FALSE(IsHeard()) << "the new source too";
    settings.EffectsEnabled.Set(true);
    // Little more than 0.4 s of the 2 s tones has passed, so the silence after this call without a
    // clip does not come from their running out.
    Audio().PlayAudioEffectSFX(1, nullptr, false, false, true);
    EXPECT_FALSE(IsHeard());
    bus.Publish(AudioConstants::PlayGenericClick, true);
    EXPECT_TRUE(IsHeard(2 * FrameTime));
}

TEST_F(AudioTest, TheMusicOfSpinsMakesRoomForWinsAndFadesWhenNobodySpins) {
    const AudioRequestPayload loop{.Clip = tone, .Loop = true}, jingle{.Clip = tone};
    bus.Publish(Names::OnUserSpinStarted_Music, loop);
    bus.Publish(Names::OnUserSpinEnded, SpinEndModel());
    EXPECT_EQ(Channels(8), "UserSpinMusic:10 ");
    // The win halves the spin music while its jingle plays. The spin ended 8 s ago; the checks
    // below fall 9, 17 and 26 s after that end. At 17 s the music is still at full volume, and by
    // 26 s it has faded.
    bus.Publish(Names::RegularWinStarted_Music_First, jingle);
    EXPECT_EQ(Channels(1), "UserSpinMusic:5 RegularWinMusic:10 ");
    EXPECT_EQ(Channels(8), "UserSpinMusic:10 ") << "the win has put the fade off";
    EXPECT_EQ(Channels(9), "");

    bus.Publish(Names::OnAutoSpin_Music, loop);
    bus.Publish(Names::BigWinStarted_Music, loop);
    // A regular win during a big win gets no channel of its own, and the spin music stays at a
    // tenth until the big win is over.
    bus.Publish(Names::RegularWinStarted_Music_Second, jingle);
    EXPECT_EQ(Channels(1), "AutoSpinsMusic:1 BigWinMusic:10 ");
    bus.Publish(Names::BigWinFinished, true);
    EXPECT_EQ(Channels(2.5), "AutoSpinsMusic:10 ");
    bus.Publish(Names::FreeSpinStart_Music, loop);
    EXPECT_EQ(Channels(2.5), "FreeSpinsMusic:10 ");
    bus.Publish(Names::FreeSpinEnd, true);
    // Between the end of the free spins and their exit even a win stays silent. The exit then
    // brings back the music of the auto spins that the free spins had put aside.
    bus.Publish(Names::RegularWinStarted_Music_Second, jingle);
    EXPECT_EQ(Channels(0.5), "");
    bus.Publish(Names::FreeSpinExit, true);
    EXPECT_EQ(Channels(2.5), "AutoSpinsMusic:10 ");
    bus.Publish(Names::OnAutoSpin, 0);
    EXPECT_EQ(Channels(2.5), "UserSpinMusic:10 ");
    Audio().SetLobbyReady();
    EXPECT_EQ(Channels(1.5), "");
}

TEST_F(AudioTest, EveryControlOfTheKitHasASound) {
    const std::string folder = "widgets";
    int controls = 0;
    for (const Assets::Entry* widget : Assets::FindByLabels(std::span(&folder, 1), "template")) {
        if (widget->bundle != "kit") continue;
        const auto loaded = Assets::LoadNow<Template>(widget->key);
        for (Control* control : loaded->Root().GetAllInChildren<Control>(true)) {
            if (!dynamic_cast<Button*>(control) && !dynamic_cast<Toggle*>(control) && !dynamic_cast<Dropdown*>(control))
                continue;
            ++controls;
            EXPECT_TRUE(*control->Class().Field("sound")->As<Asset<SoundClip>>(*control)) << control->Object().Path();
        }
    }
    // Without this the test would also pass if the search found no widgets at all.
    EXPECT_GT(controls, 15);
}
