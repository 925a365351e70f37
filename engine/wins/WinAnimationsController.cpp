/*
 * Turns the end of a spin into a celebration and reports when it is over. Initialize() sets up the
 * listeners and loads the config, the view and the templates. OnSpinEnd() picks a size and starts
 * a routine that waits until no block, pause or held free spins stand in the way, leaves the reels
 * in sight for a while and then plays an animation. Its callbacks lead to OnAnimationComplete(),
 * which fires OnFinishedAnimating; a win of 0, a missing view or a missing animation fires it at
 * once.
 */
#include "engine/wins/WinAnimationsController.h"

#include "engine/core/MachinePart.h"
#include "engine/core/api/Engine.h"
#include "engine/core/loading/AddressablesManager.h"
#include "engine/core/signals/API.h"
#include "engine/core/signals/Bet.h"
#include "engine/hud/popups/SlotPopups.h"
#include "runtime/core/Log.h"
#include "runtime/core/Random.h"
#include "runtime/input/EventTrigger.h"
#include "runtime/templates/Template.h"

namespace KVR::SlotEngine::Client::Animations::Win {

JSON_FIELDS(WinAnimationData, JSON_KEYS(WinAnimationData, Type, Id, Weight, Delay))
JSON_FIELDS(WinAnimationsConfig, JSON_KEYS(WinAnimationsConfig, CalculateLocally, Animations))

namespace {

constexpr double FastAutoSpinSeconds = 0.7; // to the result, and again until it ends

// The player has seen what they brought.
bool EndsFreeSpins(Popups::PopupType popup) {
    return popup->IsA(ClassInfo::Of<Popups::FreeSpinsWinSummaryPopup>()) ||
           popup->IsA(ClassInfo::Of<Popups::FreeSpinsNoWinExitPopup>());
}

template <class Type>
void LogWin(std::string_view step, Type winType, int64_t amount, int64_t totalBet) {
    Log::Info("Win animations {}, winType {}, totalWinAmount = {}, totalBet = {}", step, EnumName(winType), amount,
              totalBet);
}

// The flag exists for its initializer, which sets the interface's factory during static
// initialization.
[[maybe_unused]] const bool isKnown = [] {
    IWinAnimationsController::Make = [] { return std::make_unique<WinAnimationsController>(); };
    return true;
}();

}

void WinAnimationsController::Initialize(const std::string& machineName) {
    Clear(); // the same machine may come again
    auto& hub = SignalHub::Global();
    hub.AddListener<Project::API::SetFastAutoSpinEnabled>(_machine, [this](bool on) { _isFastAutoSpinMode = on; });
    hub.AddListener<Project::API::PauseSlotSignal>(_machine, [this](bool pause) { OnPauseSlot(pause); });
    hub.AddListener<Project::API::OnEnterFreeSpinsSignal>(_machine, [this] { SetInFreeSpins(true); });
    hub.AddListener<Project::API::FreeSpinsRetriggerSignal>(_machine, [this] { SetInFreeSpins(true); });
    hub.AddListener<Project::API::ReelsSpinningSignal>(_machine, [this](bool spinning) {
        if (spinning) OnNextSpin();
    });
    if (auto& popups = Engine::Get().PopupManager) ListenTo(*popups);
    Runtime::StartRoutine(_machine, Load(machineName));
}

// A machine without the popup enters and leaves free spins all the same.
void WinAnimationsController::ListenTo(Popups::IPopupManager& popups) {
    popups.OnPopupNotFound.Subscribe(_machine, [this](Popups::PopupType popup) {
        if (popup->IsA(ClassInfo::Of<Popups::FreeSpinsEnterPopup>())) SetInFreeSpins(true);
        if (EndsFreeSpins(popup)) SetInFreeSpins(false);
    });
    popups.OnPopupHide.Subscribe(_machine, [this](const Ref<Popups::Popup>& popup) {
        if (popup && EndsFreeSpins(&popup->Class())) SetInFreeSpins(false);
    });
}

void WinAnimationsController::Dispose() {
    Clear();
    // Clear() leaves blocks alone, so those still held are released here one by one; otherwise
    // they would delay the wins of the next machine.
    while (AreAnimationsBlocked())
        BlockAnimations(false);
}

void WinAnimationsController::Clear() {
    _machine.EndOwned();
    if (_view) _view->Object().Destroy();
    _view = {};
    _currentWinAnimation = {};
    _isAnimating = _isInFreeSpins = _isPaused = _waitsForFreeSpins = false;
}

// --- loading

Routine WinAnimationsController::Load(std::string machineName) {
    // The view is created only after the config has arrived, so wherever _view is set, _config may
    // be read. If either fails to load, _view stays empty and wins pass without a celebration.
    auto& assets = AddressablesManager::Instance();
    _config = co_await assets.FindAddressable<WinAnimationsConfig>("WinAnimationsConfig");
    if (!_config) {
        Log::Error("Win Animations Config could not be loaded.");
        co_return;
    }
    auto view = co_await assets.FindAddressable<Template>("WinAnimationsView");
    if (!view) {
        Log::Error("WinAnimationsView could not be loaded.");
        co_return;
    }
    _view = Instantiate(*view).Get<WinAnimationsView>();
    _view->Get<EventTrigger>()->Add(PointerEventKind::Down, _machine, [this](const PointerEvent&) { OnTap(); });
    // Each template loads in its own routine; a win that comes before its animation has arrived
    // finds none and finishes at once.
    for (auto& animation : _config->Animations)
        Runtime::StartRoutine(_machine, LoadAnimation(machineName, animation));
}

// Both parameters are copies, which the coroutine keeps while it waits; references could outlive
// what they refer to.
Routine WinAnimationsController::LoadAnimation(std::string machineName, WinAnimationData animation) {
    auto& assets = AddressablesManager::Instance();
    // For type Big with no Id the name is "BigWin": machineName + "/WinAnimations/BigWin.prefab"
    // is tried first, then "WinAnimations/BigWin.prefab".
    auto name = animation.AssetName(), shared = "WinAnimations/" + name + ".prefab";
    auto found = co_await assets.FindAddressable<Template>(machineName + "/" + shared);
    if (!found) {
        Log::Info("Custom Win Animation {} could not be loaded. Will try to load default one", name);
        found = co_await assets.FindAddressable<Template>(shared);
    }
    if (!found)
        Log::Error("Default Win Animation {} could not be loaded.", name);
    else if (_view)
        _view->Add(*found);
    else
        Log::Info("Win animation view destroyed");
}

// --- when to celebrate

void WinAnimationsController::SetInFreeSpins(bool isInFreeSpins) {
    Log::Info("Win animations: Set _isInFreeSpins = {}", isInFreeSpins);
    _isInFreeSpins = isInFreeSpins;
    if (!isInFreeSpins) _waitsForFreeSpins = false;
}

// The app repeats a pause while several overlap, so it is no count. One that ends during free spins lasts until they
// do.
void WinAnimationsController::OnPauseSlot(bool pause) {
    // In free spins a pause of true and then false first sets _isPaused and then swaps it for
    // _waitsForFreeSpins, so IsBlocked() stays true. A further false finds wasPaused false and
    // changes nothing.
    bool wasPaused = std::exchange(_isPaused, pause);
    if (wasPaused != pause) Log::Info("Win animations: Set BlockAnimations = {}", pause);
    if (pause || !wasPaused || !_isInFreeSpins) return;
    Log::Info("Win animations: Prevented unblocking animations in free spins");
    _waitsForFreeSpins = true;
}

WinAnimationType WinAnimationsController::TypeOf(WinTypes winType) {
    switch (winType) {
    case WinTypes::MediumWin:
        return WinAnimationType::Medium;
    case WinTypes::BigWin:
        return WinAnimationType::Big;
    case WinTypes::MegaWin:
        return WinAnimationType::Mega;
    case WinTypes::LegendaryWin:
        return WinAnimationType::Legendary;
    default:
        return WinAnimationType::Small;
    }
}

// With a bet of 100, a win of 100 is Small, 299 Medium, 300 Big, 700 Mega and 5000 Legendary: a
// ratio of 1 still belongs to the lower size, while 3, 7 and 50 begin the next. A bet of 0 or less
// gives Legendary before any division.
WinAnimationType WinAnimationsController::TypeOf(int64_t win, int64_t totalBet) {
    if (totalBet <= 0) return WinAnimationType::Legendary;
    float times = float(win) / float(totalBet);
    if (times <= 1) return WinAnimationType::Small;
    if (times < 3) return WinAnimationType::Medium;
    if (times < 7) return WinAnimationType::Big;
    return times < 50 ? WinAnimationType::Mega : WinAnimationType::Legendary;
}

int64_t WinAnimationsController::CurrentBetValue() const {
    int64_t bet = 0;
    // The listener has to call back before Dispatch() returns, as the callback writes to a local;
    // if none answers, the result is 0.
    SignalHub::Global().Dispatch<Project::Bet::GetSelectedBetSignal>([&bet](int64_t selected, int) { bet = selected; });
    return bet;
}

void WinAnimationsController::OnSpinEnd(int64_t totalWinAmount, WinTypes winType, int64_t totalBet) {
    if (totalWinAmount == 0 || !_view) return OnFinishedAnimating.OnNext();
    if (_config->CalculateLocally) LogWin("- CalculateLocally", winType, totalWinAmount, totalBet);
    auto type = _config->CalculateLocally ? TypeOf(totalWinAmount, totalBet) : TypeOf(winType);
    _next = Runtime::StartRoutine(_machine, PlayWhenAllowed(totalWinAmount, type, totalBet));
}

Routine WinAnimationsController::PlayWhenAllowed(int64_t amount, WinAnimationType type, int64_t totalBet) {
    // Read before the waiting, since the end of free spins that lets the win through also clears
    // the flag.
    const bool followsSummary = _isInFreeSpins; // the reels have nothing to show of that win
    if (IsBlocked()) LogWin("delayed because of BlockAnimations", type, amount, totalBet);
    while (IsBlocked())
        co_await EndOfFrame();
    LogWin(_config->CalculateLocally ? "- OnWinAmount (CalculateLocally)" : "- about to play", type, amount, totalBet);
    // Copied out of the config, because a pointer into it would have to survive the waits below.
    std::optional<WinAnimationData> chosen;
    if (auto* entry = Choose(type)) chosen = *entry;
    if (chosen && !followsSummary) co_await LeaveReelsInSight(chosen->Delay);
    // By now it pauses the machine itself, so only a block tells that something has come.
    while (AreAnimationsBlocked())
        co_await EndOfFrame();
    PlayAnimationWithType(amount, type, chosen);
    // A tap during the delay found no animation and was only noted; now it is passed on to the one
    // that has begun.
    if (std::exchange(_isTapped, false)) OnTap();
}

// It counts as part of the celebration, so nothing else begins meanwhile. A tap ends it, and the counting after it.
Routine WinAnimationsController::LeaveReelsInSight(float seconds) {
    // With no current animation, OnTap() notes a tap instead of passing it on, and that ends the
    // wait below.
    EndCurrent();
    SetAnimating(true);
    _isTapped = false;
    // The end is fixed once, so slow frames don't add up. Rounding saves a further frame when only
    // a tiny remainder is left; a delay of 0 waits for no frame at all.
    for (const double end = Time::Now() + seconds; Time::Now() + Time::Rounding < end && !_isTapped;)
        co_await NextFrame();
}

// --- the celebration

void WinAnimationsController::EndCurrent() {
    if (auto before = std::exchange(_currentWinAnimation, {})) {
        before->End();
        before->Hide();
    }
}

void WinAnimationsController::PlayAnimationWithType(int64_t amount, WinAnimationType type,
                                                    const std::optional<WinAnimationData>& chosen) {
    EndCurrent();
    SetAnimating(true);
    _currentWinAnimation = chosen ? _view->Find(type, chosen->Id) : nullptr;
    if (!_currentWinAnimation) {
        Log::Error("Win animation of type \"{}\" and id \"{}\" was not found", EnumName(type),
                   chosen ? chosen->Id : "");
        return OnAnimationComplete();
    }
    // The first callback only ends IsAnimating() and the taking of taps; the second also stops the
    // skips, lifts the muting and reports the end.
    _currentWinAnimation->Play(
        amount, _view->AudioHandler(), [this] { SetAnimating(false); }, [this] { OnAnimationComplete(); });
    Log::Info("Win animation played: {}, win amount = {}", EnumName(type), amount);
    _autoSkipCoroutine.Stop();
    if (IsAutoSpin && _isFastAutoSpinMode) _autoSkipCoroutine = Runtime::StartRoutine(_machine, SkipInFastAutoSpin());
}

// The result points into _config. A single entry is taken whatever its weight, even 0; with
// weights 1 and 3 the second comes about three times in four. A negative index gives null.
const WinAnimationData* WinAnimationsController::Choose(WinAnimationType type) const {
    std::vector<const WinAnimationData*> choices;
    std::vector<double> weights;
    for (auto& animation : _config->Animations) {
        if (animation.Type != type) continue;
        choices.push_back(&animation);
        weights.push_back(animation.Weight);
    }
    int index = choices.size() == 1 ? 0 : Random::Shared().Weighted(weights);
    return index < 0 ? nullptr : choices[std::size_t(index)];
}

void WinAnimationsController::SetAnimating(bool isAnimating) {
    _isAnimating = isAnimating;
    if (_view) _view->TakeTaps(isAnimating);
}

void WinAnimationsController::OnTap() {
    if (_currentWinAnimation)
        _currentWinAnimation->Skip();
    else
        _isTapped = true;
}

// Who has cut a celebration short to spin on wants to see the reels.
void WinAnimationsController::OnNextSpin() {
    if (_currentWinAnimation && !_autoSkipCoroutine.IsRunning()) _currentWinAnimation->End();
}

// Skips 0.7 and 1.4 seconds after the start. The field is read anew each time, since the animation
// may have gone meanwhile.
Routine WinAnimationsController::SkipInFastAutoSpin() {
    for (int skips = 0; skips < 2; ++skips) {
        co_await Seconds(FastAutoSpinSeconds);
        if (_currentWinAnimation) _currentWinAnimation->Skip();
    }
}

// The state is settled before OnFinishedAnimating, so a subscriber that starts the next spin finds
// IsAnimating() false and no skips due. _currentWinAnimation stays set until EndCurrent() or
// Clear() empties it.
void WinAnimationsController::OnAnimationComplete() {
    SetAnimating(false);
    _autoSkipCoroutine.Stop();
    SignalHub::Global().Dispatch<Project::API::TempMuteAllAudio>(false);
    OnFinishedAnimating.OnNext();
}

}
