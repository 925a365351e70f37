/*
 * Picks the best win of a finished result and celebrates it with a banner if it is five or six of
 * a kind. Outside free spins it looks at the whole spin's result, within them at each completed
 * game. The banners load when the engine first calls back for them. A win that comes before they
 * are there, or while IsAnimating holds, is passed over.
 */
#include "app/machine/handlers/XofAKindHandler.h"

#include "app/machine/handlers/XofAKindView.h"
#include "app/machine/session/SlotEngineController.h"
#include "engine/core/api/SlotEngineAPI.h"
#include "runtime/core/Log.h"
#include "runtime/templates/Template.h"

namespace App {

using SlotEngine::SDF::GameResult;
using SlotEngine::SDF::SpinResult;
using SlotEngine::SDF::WinResult;

void XofAKindHandler::Listen(SlotEngineController& session) {
    _session = &session;
    session.OnSpinEndResult.Subscribe(*this, [this](const std::shared_ptr<SpinResult>& spin) {
        if (!_session->FreeSpinsHandler.IsInFreeSpins.Value() && spin->currentGameResult)
            Check(*spin->currentGameResult);
    });
    session.OnSingleGameCompleted.Subscribe(*this, [this](const std::shared_ptr<GameResult>& game) {
        if (_session->FreeSpinsHandler.IsInFreeSpins.Value()) Check(*game);
    });
    session.SlotEngineAPI().xOfAKindCallback = Bound(*this, [this](const std::vector<int>&) {
        // The exchange returns the former flag, so further callbacks start no second load until
        // CleanUp resets it.
        if (!std::exchange(_isViewAskedFor, true)) StartRoutine(_visit, LoadView());
    });
}

void XofAKindHandler::CleanUp() {
    _visit.EndOwned();
    _isViewAskedFor = false;
    if (auto view = std::exchange(_view, {})) view->Object().Destroy();
    // Once the view is destroyed its completion may not come, and a flag left true would make
    // Celebrate refuse later wins.
    IsAnimating.Set(false);
}

Routine XofAKindHandler::LoadView() {
    try {
        const Asset<Template> view = co_await _addressablesManager->GetViewAsset("XofAKindView");
        _view = Instantiate(*view, {.parent = _session->Object().Parent(), .container = _container.Get()})
                    .Get<XofAKindView>();
    } catch (const AsyncError& error) {
        Log::Warning("The machine plays without its banners: {}", error.what());
    }
}

void XofAKindHandler::Check(const GameResult& game) {
    // Tuples compare from the left: a five of a kind worth 100 coins beats an ordinary win of 900,
    // and coins decide only between equal kinds.
    auto best = std::ranges::max_element(game.win_results, {}, [](auto& win) {
        return std::tuple(win->is_six_kind_won, win->is_five_kind_won, win->coins_won);
    });
    if (best == game.win_results.end()) return;
    const WinResult& win = **best;
    if (win.is_six_kind_won || win.is_five_kind_won)
        Celebrate(win.is_six_kind_won ? 6 : 5,
                  _session->SlotEngineAPI().GetWinningSymbolSprite(win, game.game_mode_name));
}

void XofAKindHandler::Celebrate(int number, const Asset<Sprite>& symbol) {
    if (!_view || IsAnimating.Value()) return;
    IsAnimating.Set(true);
    _view->Show(number, symbol, Bound(*this, [this] { IsAnimating.Set(false); }));
}

}
