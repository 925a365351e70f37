// Sounds and music of a machine. On the global hub.
#pragma once

#include "engine/core/signals/Types.h"

namespace KVR::SlotEngine::Client::Project::Audio {

// Sound cues as message types: most carry nothing, and the rest bring what the listener needs to
// choose, time or switch a sound, such as a name, a length or a clip.
class BackgroundMusicSignal : public Signal<> {};
class RespinBackgroundMusicSignal : public Signal<> {};
class FadeOutBackgroundMusicSignal : public Signal<> {};
class BigWinSignal : public Signal<> {};
class ButtonSoundUpSignal : public Signal<> {};
class ButtonSoundDownSignal : public Signal<> {};
class PikemMouseUpSoundSignal : public Signal<> {};
class PickemPrizeRevealedSoundSignal : public Signal<> {};
class PickemPrizeAwardedSoundSignal : public Signal<std::string> {}; // soundName
class PickemSetCompleteSoundSignal : public Signal<std::string> {};  // soundName
class PickemCompleteSoundSignal : public Signal<> {};
class FlagEnabledSoundSignal : public Signal<std::string> {}; // soundName
class ReelEndSoundSignal : public Signal<> {};
class WheelBeginSoundSignal : public Signal<bool> {};
class WheelWinAnimationSoundSignal : public Signal<> {};
class WheelEndSoundSignal : public Signal<float> {}; // length in seconds
class CoinCountupSoundSignal : public Signal<bool> {};
class WinningTuneSoundSignal : public Signal<> {};
// The order of the arguments matters, since bool and int convert to each other silently: (true, 2)
// plays for reel 2, but a swapped (2, true) can turn into play for reel 1.
class AnticipationSoundSignal : public Signal<bool, int> {}; // play, reelId
class CollapseLandingSoundSignal : public Signal<> {};
class CollapseDroppingSoundSignal : public Signal<> {};
class SymbolsLandingSoundSignal : public Signal<std::string> {};                      // symbolPath
// A set holds each path once, so a symbol that expands on two reels is listed a single time.
class ExpandingReelSoundSignal : public Signal<std::set<std::string>> {};             // symbolPaths
// A vector, unlike the set above, keeps the order of the sounds and any repeats.
class SymbolSoundsSignal : public Signal<std::vector<SymbolSoundPlayData>, float> {}; // sounds, seconds between them
class StopSymbolSoundsSignal : public Signal<> {};
// UI and SpinModeManager have signals of this short name too, so qualify it outside this
// namespace.
class SetSpinModeSignal : public Signal<std::string> {};
class SymbolTransformationSoundSignal : public Signal<std::string> {};
class GridWinSoundSignal : public Signal<Asset<SoundClip>> {};

}
