/*
 * Turns the engine's popup streams and callbacks into properties that tell which feature is
 * running. Each handler subscribes in Listen and returns to its idle state in CleanUp. Pickem and
 * wheel also hide the app's UI. Respins do the most: an award blocks the spin button, the end of
 * the spin starts Celebrate, which plays the machine's animation and asks for the summary, and the
 * end of that summary releases the spin again.
 */
#include "app/machine/handlers/FeatureHandlers.h"

#include "app/machine/ISlotMachineManager.h"
#include "app/machine/handlers/RespinWinParticleAnimation.h"
#include "app/machine/session/SlotEngineController.h"
#include "engine/core/api/SlotEngineAPI.h"
#include "engine/core/loading/AddressablesManager.h"
#include "engine/hud/popups/PopupModels.h"
#include "engine/hud/popups/SlotPopups.h"
#include "runtime/core/Log.h"
#include "runtime/templates/Template.h"

namespace App {

using namespace SlotEngine::Popups;

namespace {

constexpr const char* RespinSummaryModel = "RespinExitPopupModel";
constexpr double AfterRespinWinAnimation = 2; // seconds

template <class... Classes>
bool IsOneOf(PopupType type) {
    // Subclasses match too, and one matching class is enough.
    return (type->IsA(ClassInfo::Of<Classes>()) || ...);
}

Observable<PopupType> TypesOf(const Observable<Ref<SlotEngine::Popups::Popup>>& popups) {
    // Empty references are dropped first, since the next step dereferences the popup to get its
    // class.
    return popups.Where([](auto& popup) { return bool(popup); }).Select([](auto& popup) { return &popup->Class(); });
}

// A popup that a machine lacks is as good as closed.
Observable<PopupType> ClosedPopups(SlotEngine::SlotEngineAPI& engine) {
    return TypesOf(engine.OnPopupHide).Merge(engine.OnPopupNotFound);
}

}

void FreeSpinsHandler::Listen(SlotEngineController& session) {
    ClosedPopups(session.SlotEngineAPI()).Subscribe(*this, [this, &session](PopupType popup) {
        if (session.ShowsTestPopups()) return; // no free spins follow those
        if (IsOneOf<FreeSpinsEnterPopup, FreeSpinsExtraPopup>(popup)) IsInFreeSpins.Set(true);
        if (IsOneOf<FreeSpinsEnterPopup>(popup)) ++_open;
        // Free spins won within free spins count up and down: enter 1, inner enter 2, inner
        // summary 1, outer summary 0, and only then is the feature over. Extra spins do not count,
        // as they have no summary of their own here. A summary without an enter gives -1, which
        // CleanUp sets back to 0.
        if (IsOneOf<FreeSpinsNoWinExitPopup, FreeSpinsWinSummaryPopup>(popup) && --_open <= 0) CleanUp();
    });
}

void FreeSpinsHandler::CleanUp() {
    _open = 0;
    IsInFreeSpins.Set(false);
}

void JackpotsHandler::Listen(SlotEngineController& session) {
    auto& engine = session.SlotEngineAPI();
    auto isJackpot = IsOneOf<SlotEngine::JackpotPopupModel, JackpotPopup>;
    engine.OnPopupModelStartedLoading.Where(isJackpot).Subscribe(*this, [this] { IsWaitingForJackpotPopup.Set(true); });
    // A popup that was not found ends the waiting as well, or the flag would stay set for one that
    // never shows.
    TypesOf(engine.OnPopupShow).Merge(engine.OnPopupNotFound).Where(isJackpot).Subscribe(*this, [this] {
        IsWaitingForJackpotPopup.Set(false);
    });
}

void ChoicesHandler::Listen(SlotEngineController& session) {
    auto& engine = session.SlotEngineAPI();
    TypesOf(engine.OnPopupShow).Where(IsOneOf<ChoicesPopup>).Subscribe(*this, [this] { IsInChoices.Set(true); });
    // Only the flag falls here. SelectedIndex outlives the popup, because the next request still
    // has to take it.
    TypesOf(engine.OnPopupHide).Where(IsOneOf<ChoicesPopup>).Subscribe(*this, [this] { IsInChoices.Set(false); });
    engine.OnChoicesSelectedIndex.Subscribe(*this, [this](int index) { SelectedIndex = index; });
}

void ChoicesHandler::CleanUp() {
    IsInChoices.Set(false);
    SelectedIndex.reset();
}

void PickemHandler::Listen(SlotEngineController& session) {
    auto setInPickem = [this, &session](bool isInPickem) {
        // Between linked picks nothing may change: the exit of the first and the entry of the next
        // both stop here, so the feature stays on and the UI hidden.
        if (_waitForExitPopup) return;
        IsInPickem.Set(isInPickem);
        session.ToggleRoomKeepAlive(isInPickem);
        _slotMachineManager->HideUI().Set(isInPickem);
    };
    auto& engine = session.SlotEngineAPI();
    engine.enterPickemCallback = Bound(*this, [setInPickem](int, const std::string&, int) {
        Log::Info("Pickem started");
        setInPickem(true);
    });
    engine.exitPickemCallback =
        Bound(*this, [this, setInPickem](int, const std::string&, const SlotEngine::PickemExitData& data) {
            Log::Info("Pickem ended");
            // Has to be set before the call below. With another pick won, the call is then
            // ignored; at the last exit the flag is false again and the call ends the feature.
            _waitForExitPopup = data.WonAnotherPickem;
            setInPickem(false);
        });
}

void PickemHandler::CleanUp() {
    IsInPickem.Set(false);
    _waitForExitPopup = false;
}

void WheelHandler::Listen(SlotEngineController& session) {
    auto& engine = session.SlotEngineAPI();
    engine.enterWheelCallback = Bound(*this, [this](int, const std::string&, int spins) {
        Log::Info("WheelHandler: OnEnter, numWheelSpins: {}", spins);
        SetInWheel(true);
    });
    engine.exitWheelCallback = Bound(*this, [this](int, const std::string&) {
        Log::Info("WheelHandler: OnExit");
        SetInWheel(false);
    });
}

void WheelHandler::SetInWheel(bool isInWheel) {
    _slotMachineManager->HideUI().Set(isInWheel);
    IsInWheel.Set(isInWheel);
}

void RespinHandler::Listen(SlotEngineController& session) {
    _session = &session;
    auto& engine = session.SlotEngineAPI();
    engine.respinsAwardedCallback = Bound(*this, &RespinHandler::OnAwarded);
    // Replaces the amount instead of adding to it, which is enough because Celebrate only asks
    // whether it is above zero.
    engine.extraRespinsAwardedCallback = Bound(*this, [this](int respins) { _amount = respins; });
    for (auto model : {"RespinEnterPopupModel", "RespinExtraPopupModel", RespinSummaryModel})
        engine.SetPopupModelCallback(model, Bound(*this, [this](SlotEngine::PopupModel&) {
                                         // Whichever of these popup models comes first starts the
                                         // loading, so the animation has time to arrive before the
                                         // end. The flag keeps it to one load per visit.
                                         if (!std::exchange(_isWinAnimationAskedFor, true))
                                             StartRoutine(_visit, LoadWinAnimation());
                                     }));
    ClosedPopups(engine).Where(IsOneOf<RespinsSummaryPopup>).Subscribe(*this, &RespinHandler::End);
    session.OnSpinEnd.Subscribe(*this, [this] {
        if (IsInRespins.Value()) StartRoutine(_visit, Celebrate());
    });
    // A round that was over when the player left is not played again: the engine reports its last game while it loads.
    session.OnSingleGameCompleted.Subscribe(*this, [this](const SlotEngine::GameResultPtr& game) {
        if (_session->IsMachineLoaded.Value() || game->respin_index == 0) return;
        _amount = 0; // no coins are on the reels to be celebrated
        StartRoutine(_visit, Celebrate());
    });
}

void RespinHandler::OnAwarded(int respins) {
    _amount = respins;
    IsInRespins.Set(true);
    // The button stays blocked until Celebrate has finished with the animation, or gone on without
    // one.
    _session->SlotEngineAPI().SetSpinButtonEnabled(false);
    _session->SlotEngineAPI().BlockSpinButton(true);
}

Routine RespinHandler::LoadWinAnimation() {
    const std::string key = _session->MachineToLoad() + "/CustomAnimations/RespinWinAnimation.prefab";
    auto animation = co_await SlotEngine::AddressablesManager::Instance().FindAddressable<Template>(key);
    // _winAnimation then stays null, and Celebrate goes straight to the summary.
    if (!animation) co_return;
    _winAnimation = &Instantiate(*animation);
    _winAnimation->SetActive(false);
}

Routine RespinHandler::Celebrate() {
    auto& engine = _session->SlotEngineAPI();
    _holdsSpin = true; // also without an animation: no automatic spin starts below the summary
    _session->PauseSpin(true);
    // Plays only if respins were awarded, the animation has been loaded, and its object carries an
    // ICustomAnimation. If any of these fails, the steps below still run.
    if (auto* animation = _amount > 0 && _winAnimation ? _winAnimation->Get<ICustomAnimation>() : nullptr) {
        engine.DisableButtons();
        engine.SetTurboSpeed(0);
        co_await animation->Play();
        _session->SetUsualSpeed();
        co_await Seconds(AfterRespinWinAnimation);
    }
    engine.BlockSpinButton(false);
    engine.EnableButtons();
    // End can be reached both from this callback and from the closed summary popup, so it must
    // bear being called twice.
    engine.GetPopupModel(_session->GameId(), RespinSummaryModel, nullptr, Bound(*this, &RespinHandler::End));
    if (_winAnimation) _winAnimation->SetActive(false);
}

void RespinHandler::End() {
    IsInRespins.Set(false);
    // The exchange lets only the first call release the spin; a call without a preceding Celebrate
    // does not touch the session.
    if (std::exchange(_holdsSpin, false)) _session->PauseSpin(false);
}

void RespinHandler::CleanUp() {
    // Comes first so that no routine goes on with an animation destroyed below, or creates a new
    // one after the player has left.
    _visit.EndOwned();
    // Celebrate may have been cut off between setting the turbo speed to 0 and restoring it.
    // _holdsSpin tells that it had begun, and must be read before End clears it.
    if (_holdsSpin) _session->SlotEngineAPI().SetDefaultTurboSpeed();
    if (_winAnimation) _winAnimation->Destroy();
    _winAnimation = nullptr;
    _isWinAnimationAskedFor = AreDue = false;
    End();
}

}
