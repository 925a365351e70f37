/*
 * Lets views and cards that come by themselves open one at a time. A view becomes a Turn in
 * _waiting, and its routine asks WhatBars and WhoIsFirst until both have named no obstacle for a
 * few frames; only then is it counted and opened. Cards take a separate path: ShowCard fills
 * _cards, and the single ShowCards routine empties it. Both paths respect the holds and read the
 * covers. Initialize must have subscribed first, since it keeps the times of the last free moment
 * and of the last round's end, on which the waiting rules rest.
 */
#include "app/ui/stage/Turns.h"

#include "app/core/start/Services.h"
#include "app/features/indicators/RailFlyout.h"
#include "app/lobby/ILobbyManager.h"
#include "app/lobby/providers/IProvidersManager.h"
#include "app/machine/ISlotMachineManager.h"
#include "app/ui/assets/IAddressablesManager.h"
#include "app/ui/popups/IPopupManager.h"
#include "app/ui/screens/IScreenManager.h"
#include "app/ui/stage/Covers.h"
#include "runtime/data/Settings.h"

namespace App {

REGISTER_SERVICE(App, Turns)

namespace {

constexpr double OpeningTime = 1, Pause = 0.5, LeastReading = 2; // seconds
constexpr double LookAtTheRound = 1;
constexpr double FreeTime = 0.06; // that each waits for
constexpr int FreeFrames = 3;     // in which it looks around at least
constexpr std::string_view LastLook = "the player to see how the round has ended";

// What a view may lie on, beside the game: a popup that has stepped aside for a won game and comes back after it; the
// store, in which nothing is played; whichever screen the player has asked on, and none that has come since.
enum class Ground { Game, PopupAside, Store, Screen };

struct Rules {
    bool canWait;   // for a free moment; others come whatever came before
    bool counts;    // as one of the views in a row
    bool isPatient; // the player sees first how the round has ended
    Ground ground;
};
// The rows stand in the order of TurnKind, because RulesFor uses the kind as the index. A new kind
// needs its row at the same position.
constexpr Rules RulesOf[] = {
    {false, false, false, Ground::PopupAside}, // Level
    {false, true, false, Ground::PopupAside},  // Game
    {false, true, false, Ground::Store},       // Celebration
    {true, true, false, Ground::Game},         // News
    {false, false, true, Ground::Screen},      // Asked
    {true, true, true, Ground::Game},          // Offer
};

const Rules& RulesFor(const Turn& turn) {
    return RulesOf[int(turn.kind)];
}

std::string KeyOf(const std::string& card) {
    return "Told by " + card;
}

// Empty news never counts as told, so such a card is shown each time it is asked for.
bool IsTold(const std::string& card, const std::string& news) {
    return !news.empty() && Settings::OfAccount().Text(KeyOf(card)) == news;
}

}

Turns::Turns() = default;
Turns::~Turns() = default;

void Turns::Initialize() {
    _covers->Changed.Subscribe(*this, [this] {
        // This must come before _freeSince is overwritten, because InARow reads the old value. If
        // a cover comes after 12 free seconds, the count is stored as 0; in the other order the
        // free moment would be forgotten and the old count kept.
        _inARow = InARow();
        _freeSince = _covers->IsFree() ? std::optional(Time::Now()) : std::nullopt;
    });
    _slotMachineManager->IsAtRest().Skip(1).WhereEquals(true).Subscribe(*this, [this] { _restsSince = Time::Now(); });
    _slotMachineManager->IsInMachine().WhereEquals(false).Subscribe(*this, [this] {
        _showing.Stop();
        _cards.clear();
    });
}

// --- beside the reels

void Turns::ShowCard(Owner& owner, const std::string& name, std::string news, std::function<void()> open) {
    // The waiting card goes even when its new text turns out to be told already, so asking again
    // with old news withdraws it.
    std::erase_if(_cards, [&](const Card& card) { return card.name == name; });
    if (IsTold(name, news)) return;
    // A card without news goes before all others, the rest queue up behind.
    const auto place = news.empty() ? _cards.begin() : _cards.end();
    _cards.insert(place, {name, std::move(news), Bound(owner, std::move(open))});
    if (!_showing.IsRunning()) _showing = StartRoutine(*this, ShowCards());
}

Routine Turns::ShowCards() {
    while (!_cards.empty()) {
        co_await UntilFree(_cards.front().name, [this] { return WhatHidesCards(); });
        co_await Seconds(Pause); // in which others may be asked for
        // The list and the covers may both have changed during the pause, so both are looked at
        // again before a card is taken.
        if (_cards.empty() || !WhatHidesCards().empty()) continue;
        const Card card = std::move(_cards.front());
        _cards.erase(_cards.begin());
        if (IsTold(card.name, card.news)) continue; // it was asked for again while it was out
        card.open();
        double seen = 0;
        // Stays with the card for at least a second, which gives its flyout time to appear, and
        // then until no flyout is out. Only frames in which nothing covers the game count as seen:
        // out for 3 seconds but covered for 1.5 of them, the card stays untold and may be shown
        // again.
        for (const double opened = Time::Now(); IsAnyFlyoutOut() || Time::Now() < opened + OpeningTime;) {
            co_await NextFrame();
            if (_covers->IsFree()) seen += Time::Delta();
        }
        if (seen >= LeastReading) Settings::OfAccount().SetText(KeyOf(card.name), card.news);
    }
}

std::string_view Turns::WhatHidesCards() const {
    ISlotMachineManager& machine = *_slotMachineManager;
    if (IsAnyFlyoutOut()) return "the card before it";
    // Only a hold whose last kind is Level stops cards; one that lets Game pass does not.
    if (const auto levels = WhoHolds(TurnKind::Game); !levels.empty()) return levels;
    if (!machine.IsInMachine().Value()) return {}; // beside a provider's game
    return machine.HasMachineFullyFinishedLoading().Value() ? _covers->Topmost() : "the machine to open";
}

// --- over the game

RoutineHandle Turns::Show(Owner& owner, Turn turn, std::function<void()> open) {
    return StartRoutine(owner, ShowInTurn(std::move(turn), std::move(open)));
}

Routine Turns::ShowInTurn(Turn turn, std::function<void()> open) {
    Asset<Template> popup;
    try {
        // Loading comes before queueing, so a slow popup holds up nobody else. The local keeps the
        // asset until open() has returned. After a failed load the turn is still taken.
        if (turn.isPopup) popup = co_await _addressablesManager->GetPopupAsset(turn.name);
    } catch (const AsyncError&) {
        // whoever opens it is told
    }
    co_await Wait(std::move(turn));
    open();
}

// Not a coroutine itself, so the place in the queue is taken at the call.
Routine Turns::Wait(Turn turn) {
    return WaitInQueue(Enqueue(std::move(turn)));
}

Turns::Queued Turns::Enqueue(Turn turn) {
    std::erase_if(_waiting, [](auto& waiting) { return waiting.expired(); });
    // Dropping the expired entries first is what makes lock() certain to succeed here. Equal kinds
    // keep the order in which they came: with Game, News and Offer waiting, another News lands
    // right before Offer. The queue holds only weak pointers, so a turn vanishes from it when its
    // routine ends.
    const auto place = std::ranges::find_if(_waiting, [&](auto& other) { return other.lock()->kind > turn.kind; });
    const auto queued = std::make_shared<const Turn>(std::move(turn));
    _waiting.insert(place, queued);
    return queued;
}

// Free for a moment, since what has waited in another queue opens in the first frames.
Routine Turns::WaitInQueue(Queued turn) {
    const auto obstacle = [this, &turn = *turn] {
        const std::string_view bar = WhatBars(turn);
        return bar.empty() ? WhoIsFirst(turn) : bar;
    };
    double freeSince = Time::Now();
    // Needs both three looks and 0.06 seconds without an obstacle. At 30 frames a second the looks
    // at 0, 33 and 67 ms are enough; at 10 frames a second the three looks decide, not the time.
    // An obstacle starts the count again.
    for (int looks = 0; looks < FreeFrames || Time::Now() < freeSince + FreeTime; ++looks) {
        if (looks > 0) co_await NextFrame();
        if (obstacle().empty()) continue;
        co_await UntilFree(turn->name, obstacle);
        freeSince = Time::Now();
        looks = 0;
    }
    // Counted before the view opens, so that whoever looks next already sees the new number.
    if (RulesFor(*turn).counts) Take(turn->views);
}

std::string_view Turns::WhoIsFirst(const Turn& turn) const {
    for (auto& waiting : _waiting) {
        const auto before = waiting.lock();
        if (before.get() == &turn) break;
        // An earlier turn that is barred itself does not hold up those behind it.
        if (before && WhatBars(*before).empty()) return before->name;
    }
    return {};
}

bool Turns::IsAnyComing() const {
    return std::ranges::any_of(_waiting, [this](auto& waiting) {
        const auto turn = waiting.lock();
        return turn && WhatBars(*turn).empty();
    });
}

bool Turns::IsAnyDue() const {
    return IsAnyComing() || std::ranges::any_of(_waiting, [this](auto& waiting) {
               const auto turn = waiting.lock();
               // WhatBars tests the last look at the very end, so this answer means that nothing
               // else stands in the way.
               return turn && WhatBars(*turn) == LastLook;
           });
}

// What is asked for on a screen belongs to that, and not behind what waits for the game below it.
std::string_view Turns::WhatBars(const Turn& turn) const {
    const auto& [canWait, counts, isPatient, ground] = RulesFor(turn);
    const bool isPlaying = _slotMachineManager->IsInMachine().Value() || _providersManager->IsOpen.Value();
    if (!_lobbyManager->IsLobbyScene.Value() || (turn.isForLobby && isPlaying)) return "the lobby";
    if (const auto round = WhatRuns(turn); !round.empty()) return round;
    if (const auto holder = WhoHolds(turn.kind); !holder.empty() && !IsAskedOnScreen(turn)) return holder;
    if (_loadingPopups->HasLoadingPopup()) return "a popup that loads";
    if (const auto view = WhatLiesInTheWay(turn); !view.empty()) return view;
    // With one view in a row, a turn of two gives 3 and is barred until ten free seconds have set
    // the count to 0. A turn that can wait must not have more than two views, since it would be
    // barred even at 0.
    if (canWait && InARow() + turn.views > MostInARow) return "the player to have a free moment";
    if (const auto own = turn.ownObstacle ? turn.ownObstacle() : std::string_view(); !own.empty()) return own;
    // Somebody who asked after the round came to rest has seen its end and need not wait the
    // second; an offer waits in any case.
    const bool hasSeenTheEnd = !canWait && turn.since > _restsSince;
    return isPatient && !hasSeenTheEnd && Time::Now() < _restsSince + LookAtTheRound ? LastLook : "";
}

// A touch may begin a round that its page does not tell.
std::string_view Turns::WhatRuns(const Turn& turn) const {
    const ProviderMachineState round = _providersManager->MachineState.Value();
    if (round == ProviderMachineState::Running || round == ProviderMachineState::Results)
        return "the provider's round to end";
    // A touch bars whatever can wait. The other kinds it bars only where the provider does not
    // tell its rounds.
    if (_providersManager->IsInteracting.Value() && (RulesFor(turn).canWait || !_providersManager->TellsRounds))
        return "the player to play";
    return _slotMachineManager->WhatRuns();
}

std::string_view Turns::WhatLiesInTheWay(const Turn& turn) const {
    const Ground ground = RulesFor(turn).ground;
    const bool isInStore = ground == Ground::Store && _screenManager->IsActive("StoreScreen");
    const std::string_view cover = IsAskedOnScreen(turn)      ? _covers->Topmost({CoverKind::Screen, CoverKind::Crown})
                                   : isInStore                ? _covers->Topmost({CoverKind::Screen})
                                   : ground == Ground::Screen ? _covers->Topmost({CoverKind::Crown})
                                                              : _covers->Topmost();
    // A popup that is active although no cover was found has stepped aside, and only kinds with
    // the ground PopupAside may open over it.
    const bool isAnyAside = cover.empty() && _activePopup->IsActivePopup();
    return isAnyAside && ground != Ground::PopupAside ? "the popup before it" : cover;
}

bool Turns::IsAskedOnScreen(const Turn& turn) const {
    const auto screen = _covers->Since(CoverKind::Screen);
    // With a screen open since second 10, a turn from second 12 belongs to it and one from second
    // 8 does not.
    return RulesFor(turn).ground == Ground::Screen && screen && *screen <= turn.since;
}

TurnHold Turns::Hold(std::string name, TurnKind last) {
    std::erase_if(_holds, [](auto& hold) { return hold.expired(); });
    // The caller gets the only owning pointer and the list a weak one, so dropping the result ends
    // the hold.
    const auto hold = std::make_shared<const Held>(std::move(name), last);
    _holds.push_back(hold);
    return hold;
}

std::string_view Turns::WhoHolds(TurnKind kind) const {
    for (auto& kept : _holds)
        if (const auto hold = kept.lock(); hold && hold->last < kind) return hold->by;
    return {};
}

void Turns::Take(int views) {
    // Limited to two, so that kinds which ignore the limit cannot push the count beyond it.
    _inARow = std::min(InARow() + views, MostInARow); // some come at once, whatever came before
    // A view taken while the game is free starts the ten seconds anew.
    if (_freeSince) _freeSince = Time::Now();
}

int Turns::InARow() const {
    return _freeSince && Time::Now() - *_freeSince >= FreeMoment ? 0 : _inARow;
}

}
