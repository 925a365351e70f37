/*
 * Chooses one clip for the wins of a game result and plays it once. Awake listens on the hub of
 * its own game: a result is kept and clears the played flag, and the winning animation that
 * follows picks a clip from it, so the result has to come first. A clip for several wins goes
 * before that of a symbol, and the default comes last.
 */
#include "engine/wins/audio/WinningMusicalFeature.h"

#include "engine/core/result/GameResult.h"
#include "engine/core/signals/Slot.h"
#include "engine/reels/Reel.h"
#include "engine/reels/symbols/SymbolPoolManager.h"
#include "engine/wins/Params.h"
#include "runtime/core/Log.h"
#include "runtime/data/JsonFields.h"
#include "runtime/templates/Expose.h"

namespace KVR::SlotEngine::Client::Audio {

using SymbolMusicData = WinningMusicalFeature::SymbolMusicData;
JSON_FIELDS(SymbolMusicData, JSON_KEYS(SymbolMusicData, Symbol, AudioClip))
EXPOSE(WinningMusicalFeature, Component, _audioSource, _defaultMusic, _multiWin, _musicsForSymbols)

void WinningMusicalFeature::Awake() {
    auto& game = GameHubOf(*this);
    game.AddListener<Project::Slot::GameResultSignal>(*this, [this](const GameResultPtr& result) {
        _gameResult = result;
        _playedForTheSpin = false;
    });
    game.AddListener<Project::Slot::WinningAnimationSignal>(*this, &WinningMusicalFeature::OnWinningAnimation);
}

void WinningMusicalFeature::OnWinningAnimation(const Params::WinningAnimationParams& params) {
    if (_playedForTheSpin || !_gameResult || _gameResult->win_results.empty() || _gameResult->coins_won == 0) return;
    if (params.IsMultiWin && _multiWin) return Play(_multiWin, "multi win");
    auto symbol = FirstWinningSymbol(params);
    for (auto& music : _musicsForSymbols)
        if (music.Symbol == symbol) return Play(music.AudioClip, symbol);
    Play(_defaultMusic, "default");
}

std::string WinningMusicalFeature::FirstWinningSymbol(const Params::WinningAnimationParams& params) const {
    auto* pool = Object().Root().GetInChildren<SymbolPoolManager>(true);
    auto& marks = _gameResult->win_results.front()->winning_symbols;
    auto& symbols = params.SymbolObjects;
    // The first marked symbol that is not wild decides, reel by reel; a dot stands for a place
    // without a win. With a wild on reel 0 and an ace on reel 1 the answer is the ace. The marks
    // and the objects may differ in size, so the smaller one sets the limit.
    for (std::size_t reel = 0; reel < std::min(marks.size(), symbols.size()); ++reel)
        for (std::size_t row = 0; row < std::min(marks[reel].size(), symbols[reel].size()); ++row) {
            auto& symbol = symbols[reel][row];
            if (marks[reel][row] == '.' || !symbol) continue;
            if (!pool || !pool->IsWild(params.SpinMode, symbol->Name())) return symbol->Name();
        }
    return {};
}

void WinningMusicalFeature::Play(const Asset<SoundClip>& clip, std::string_view what) {
    // Without a clip the flag stays false, so a later animation of the same result may still play
    // one.
    if (!clip || !_audioSource) return;
    Log::Info("Musical play - {}", what);
    _playedForTheSpin = true;
    _audioSource->Stop();
    _audioSource->SetClip(clip);
    _audioSource->SetLoop(false);
    _audioSource->Play();
}

}
