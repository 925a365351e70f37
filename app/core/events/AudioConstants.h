// What features ask of the app's audio manager, over the event bus or directly.
#pragma once

#include "app/Runtime.h"
#include "runtime/sound/SoundClip.h"
#include "runtime/streams/EventBus.h"

namespace App {

// Left at its defaults, a request with a clip is a sound effect that is not looped, queued or
// silencing others. Music has to set Type, and Loop if it is to repeat.
struct AudioRequestPayload {
    enum class AudioType { Music, SoundFX };

    Asset<SoundClip> Clip;
    float VolumeMultiplyer = 1;
    AudioType Type = AudioType::SoundFX;
    bool Loop = false;
    bool QueToPlay = false; // after what is playing
    bool SilenceOthers = false;
};

namespace AudioConstants {

// The name and the payload type together make the event, so publish and subscribe through these
// constants instead of spelling the string again.
inline constexpr BusEvent<AudioRequestPayload> PlayAudioEvent{"SoundManager/PlayAudio"};
inline constexpr BusEvent<bool> PlayGenericClick{"SoundManager/PlayGenericClick"};
inline constexpr BusEvent<bool> PlayWelcome{"SoundManager/PlayWelcome"};
inline constexpr BusEvent<bool> StopLobbySound{"SoundManager/StopLobbySound"};
inline constexpr BusEvent<bool> StopMusic{"SoundManager/StopMusic"};
// Carries the clip, which tells the effect to stop from others.
inline constexpr BusEvent<Asset<SoundClip>> StopSoundEffect{"SoundManager/StopSoundEffect"};

// The mixer's groups.
inline constexpr std::string_view MasterVolume = "MasterVolume", MusicVolume = "MusicVolume",
                                  EffectsVolume = "EffectsVolume";

}

}
