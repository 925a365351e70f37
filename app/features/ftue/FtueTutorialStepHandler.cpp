/*
 * Runs a step's tutorial entries as a coroutine: each one lets the current round settle, shows its
 * dialog and highlight, waits for a time, a tap or a signal, and then cleans up. _isWaiting links
 * the parts: Show raises it, a tap or a button's signal lowers it, and PlayEntry polls it. What
 * listens during an entry belongs to _duringEntry, which End empties. After the last entry the
 * manager is told that the step is complete.
 */
#include "app/features/ftue/FtueTutorialStepHandler.h"

#include "app/features/ftue/FtueManager.h"
#include "app/features/ftue/FtueView.h"
#include "app/machine/session/SlotEngineController.h"
#include "engine/core/api/SlotEngineAPI.h"
#include "engine/core/signals/API.h"
#include "engine/hud/HudButtons.h"
#include "engine/hud/SpinButton.h"
#include "runtime/input/Input.h"

namespace App {

namespace Signals = SlotEngine::Project;

// The routine keeps only the pointer, so the step must outlive all of its waits.
Routine FtueTutorialStepHandler::Play(const FtueStepData* step) {
    for (auto& entry : step->TutorialConfig.Tutorials)
        co_await PlayEntry(&entry);
    _manager.CompleteStep(*step);
}

Routine FtueTutorialStepHandler::PlayEntry(const FtueTutorialStepData* entry) {
    _manager.View()->SetActive(true);
    _manager.View()->SetColliderBlockerActive(false); // a round's own popups and bonus games want their taps
    // The buttons go off before the waits, so that the player cannot press for another round while
    // the last one runs out. End turns them on again.
    EnableButtons(false);
    _manager.LogBi(entry->StartBiEventData);

    // Without a machine, the two waits for its round pass at once.
    const auto machine = _manager.SlotEngineController;
    while (entry->WaitForSpinningToEnd && machine && machine->IsGamePlaying.Value())
        co_await NextFrame();
    co_await Until([machine] {
        return !machine || !(machine->FreeSpinsHandler.IsInFreeSpins.Value() || machine->IsWinAnimating());
    });
    co_await Until([this] { return !_manager.View()->IsGivingWay(); });

    Show(*entry);
    // A FinishTime wins over taps and signals, as _isWaiting is not looked at then: with
    // FinishTime 3 and WaitTime 1 the entry ends after about four seconds.
    if (entry->FinishTime)
        co_await Seconds(*entry->FinishTime);
    else
        co_await Until([this] { return !_isWaiting; });
    if (entry->WaitTime) co_await Seconds(*entry->WaitTime);
    End(*entry);
}

void FtueTutorialStepHandler::Show(const FtueTutorialStepData& entry) {
    FtueView& view = *_manager.View();
    // Must come before Highlight, which lowers it again if the button is not found. An entry
    // without a FinishTime needs FinishByTap or a button to highlight, or nothing ends its wait.
    _isWaiting = true;
    view.SetColliderBlockerActive(entry.EnableColliderBlockerAtStart);
    view.SetDimmerEnabled(entry.HasDimmer);
    if (entry.DialogText.empty())
        view.Fairy().Hide();
    else
        view.ShowFairyDialog(LineOf(entry), entry.DialogPositionOnScreen, entry.DialogFairyScale,
                             entry.FairyLookingLeft);
    if (entry.HighlightObjectData) Highlight(*entry.HighlightObjectData);
    if (!entry.FinishByTap) return;
    When(
        _duringEntry, [&view] { return (Input::WentUp() || Input::TouchCount() > 0) && !view.IsGivingWay(); },
        [this] { _isWaiting = false; });
}

void FtueTutorialStepHandler::End(const FtueTutorialStepData& entry) {
    FtueView& view = *_manager.View();
    _duringEntry.EndOwned();
    EnableButtons(true);
    view.Fairy().HideDialogBubbles();
    view.ResetBroughtObject();
    view.Hand().Hide();
    if (entry.HideDimmerOnEnd) view.SetDimmerEnabled(false);
    if (entry.HideFairyOnEnd) view.Fairy().Hide();
    _manager.LogBi(entry.CompleteBiEventData);
    view.SetColliderBlockerActive(!entry.DisableColliderBlockerAtEnd);
}

void FtueTutorialStepHandler::Abort() {
    // The routine stops first, so that it cannot go on to the next entry or complete the step. End
    // then clears the overlay for an otherwise empty entry.
    EndOwned();
    End({.DisableColliderBlockerAtEnd = true, .HideDimmerOnEnd = true, .HideFairyOnEnd = true});
}

std::string FtueTutorialStepHandler::LineOf(const FtueTutorialStepData& entry) const {
    constexpr std::string_view Placeholder = "[MaxBet]";
    std::string line = _manager.TextOf(entry.DialogTextKey, entry.DialogText);
    // Replaces one placeholder per pass until none is left: with a MaxBet of 2.5, "Bet [MaxBet]
    // now" becomes "Bet 2.5 now". Without FormatText the line stays as it is.
    for (std::size_t at; entry.FormatText && (at = line.find(Placeholder)) != std::string::npos;)
        line.replace(at, Placeholder.size(), fmt::format("{}", _manager.MaxBet()));
    return line;
}

void FtueTutorialStepHandler::Highlight(const FtueHighlightObjectData& highlight) {
    using enum FtueHighlightObjectType;
    if (highlight.Type == SpinButton) WaitForButton<SlotEngine::SpinButton, Signals::API::BetVerifiedSignal>();
    if (highlight.Type == BetUp) WaitForButton<SlotEngine::BetIncreaseButton, Signals::Bet::BetIncreaseSignal>();
    if (highlight.Type == BetDown) WaitForButton<SlotEngine::BetDecreaseButton, Signals::Bet::BetDecreaseSignal>();
    if (highlight.ShowPointer) _manager.View()->PointOnBroughtObject(highlight.PointerShowingDelay);
}

template <class Button, class Signal>
void FtueTutorialStepHandler::WaitForButton() {
    auto* button = Scene::FindByType<Button>();
    _isWaiting = button != nullptr; // nobody waits for one that the machine lacks
    if (!button) return;
    _manager.View()->BringObject(button->Object());
    // PlayEntry has switched off the machine's buttons, so the highlighted one has to be made
    // pressable again.
    button->EnableCollider();
    // The signal ends the wait, not the press itself: for the spin button that is
    // BetVerifiedSignal.
    SignalHub::Global().AddListener<Signal>(_duringEntry, [this] { _isWaiting = false; });
}

void FtueTutorialStepHandler::EnableButtons(bool enable) {
    if (_manager.SlotEngineController) _manager.SlotEngineController->SlotEngineAPI().EnableButtonColliders(enable);
}

}
