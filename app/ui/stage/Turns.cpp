#include "app/ui/stage/Turns.h"

#include "app/core/start/Services.h"
#include "app/core/waits/Waits.h"
#include "app/features/indicators/RailFlyout.h"
#include "app/features/profile/TierCelebration.h"
#include "app/machine/ISlotMachineManager.h"
#include "app/ui/stage/Covers.h"
#include "runtime/core/Clock.h"
#include "runtime/data/Settings.h"

namespace App {

REGISTER_SERVICE(App, Turns)

namespace {

constexpr double OpeningTime = 1, Pause = 0.5, LeastReading = 2; // seconds
constexpr double LongestLoad = 2;

std::string KeyOf(const std::string& card) {
    return "Told by " + card;
}

bool IsTold(const std::string& card, const std::string& news) {
    return !news.empty() && Settings::OfAccount().Text(KeyOf(card)) == news;
}

}

Turns::Turns() = default;
Turns::~Turns() = default;

void Turns::Initialize() {
    _covers->Changed.Subscribe(*this, [this] {
        EndRowAfterFreeMoment();
        _freeSince = _covers->IsFree() ? std::optional(Time::Now()) : std::nullopt;
        if (!_freeSince) _loadsUntil = 0;
    });
    _slotMachineManager->IsInMachine().WhereEquals(false).Subscribe(*this, [this] {
        _showing.Stop();
        _cards.clear();
    });
}

// --- beside the reels

void Turns::ShowCard(Owner& owner, const std::string& name, std::string news, std::function<void()> open) {
    std::erase_if(_cards, [&](const Card& card) { return card.name == name; });
    if (IsTold(name, news)) return;
    const auto place = news.empty() ? _cards.begin() : _cards.end();
    _cards.insert(place, {name, std::move(news), Bound(owner, std::move(open))});
    if (!_showing.IsRunning()) _showing = StartRoutine(*this, ShowCards());
}

Routine Turns::ShowCards() {
    while (!_cards.empty()) {
        co_await UntilFree(_cards.front().name, [this] { return WhatHidesCards(); });
        co_await Seconds(Pause); // in which others may be asked for
        if (_cards.empty() || !WhatHidesCards().empty()) continue;
        const Card card = std::move(_cards.front());
        _cards.erase(_cards.begin());
        if (IsTold(card.name, card.news)) continue; // it was asked for again while it was out
        card.open();
        double seen = 0;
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
    if (_tierCelebration->IsHeld()) return "the new level to be celebrated";
    if (!machine.IsInMachine().Value()) return {}; // beside a provider's game
    return machine.HasMachineFullyFinishedLoading().Value() ? _covers->Topmost() : "the machine to open";
}

// --- over the game

std::string_view Turns::Obstacle(int views) {
    EndRowAfterFreeMoment();
    if (Time::Now() < _loadsUntil) return "the view before it to load";
    if (_tierCelebration->IsHeld()) return "the new level to be celebrated";
    return _inARow + views > MostInARow ? "the player to have a free moment" : "";
}

void Turns::Take(int views) {
    _inARow = std::min(_inARow + views, MostInARow); // some come at once, whatever came before
    if (!_freeSince) return;
    _freeSince = Time::Now();
    _loadsUntil = Time::Now() + LongestLoad;
}

void Turns::EndRowAfterFreeMoment() {
    if (_freeSince && Time::Now() - *_freeSince >= FreeMoment) _inARow = 0;
}

}
