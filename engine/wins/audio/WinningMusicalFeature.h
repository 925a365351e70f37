// Plays one jingle when a game's winning symbols begin to move: one for several wins, or that of the symbol that wins.
// Anywhere in the slot of a machine with pay lines.
#pragma once

#include "engine/core/signals/Types.h"
#include "runtime/sound/SoundSource.h"

namespace KVR::SlotEngine::Client::Audio {

class WinningMusicalFeature : public Component {
public:
    struct SymbolMusicData {
        std::string Symbol; // its id
        Asset<SoundClip> AudioClip;
    };

protected:
    void Awake() override;

private:
    void OnWinningAnimation(const Params::WinningAnimationParams& params);
    std::string FirstWinningSymbol(const Params::WinningAnimationParams& params) const; // "" when all are wild
    void Play(const Asset<SoundClip>& clip, std::string_view what);

    Ref<SoundSource> _audioSource;
    Asset<SoundClip> _defaultMusic, _multiWin; // either may be absent
    std::vector<SymbolMusicData> _musicsForSymbols;
    GameResultPtr _gameResult;
    bool _playedForTheSpin = false;
};

}
