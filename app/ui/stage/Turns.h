// What comes by itself, one after the other, so that each of it is seen and none of it wears the player out. A view
// says what it is; whom it waits for is decided here alone.
//
//     _turns->Show(*this, {.name = "WOTScreen", .isForLobby = true}, [this] { Open(); }); // over the game
//     co_await _turns->Wait({.name = "The mini game", .kind = TurnKind::Game});           // the same, inside a routine
//     _turns->ShowCard(*this, "the lottery", "from a bet of 500", [this] { OpenCard(); }); // beside a machine's reels
#pragma once

#include "app/Runtime.h"
#include "app/core/waits/Waits.h"
#include "runtime/core/Clock.h"
#include "runtime/core/Owner.h"
#include "runtime/core/Routine.h"
#include "runtime/streams/Container.h"

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace App {

class Covers;
class IActivePopup;
class IAddressablesManager;
class ILoadingPopups;
class ILobbyManager;
class IProvidersManager;
class IScreenManager;
class ISlotMachineManager;

// In the order in which they come when several may. Turns.cpp has the table of what else tells them apart.
enum class TurnKind {
    Level,
    Game,        // won, dealt or left
    Celebration, // of what the player has just got
    News,        // what has happened while the player was away or did something else
    Asked,       // the player waits for it
    Offer
};

struct Turn {
    std::string name; // for the log
    TurnKind kind = TurnKind::News;
    int views = 1;                  // that come with it, one after the other
    bool isForLobby = false;        // it comes neither at a machine nor at a table
    bool isPopup = false;           // of that name, which is loaded before: it opens in the very frame of its turn
    Obstacle ownObstacle = nullptr; // as "its pictures"
    double since = Time::Now();     // who asks after a round has seen how it ended
};

using TurnHold = std::shared_ptr<const void>;

class Turns : public IInitializable, public Owner {
public:
    static constexpr int MostInARow = 2;
    static constexpr double FreeMoment = 10; // seconds in which nothing covers the game

    Turns();
    ~Turns() override;
    void Initialize() override;

    // Whoever has its turn opens at once. The wait ends with its owner or its handle.
    RoutineHandle Show(Owner& owner, Turn turn, std::function<void()> open);
    Routine ShowInTurn(Turn turn, std::function<void()> open); // the same, inside a routine
    Routine Wait(Turn turn);

    std::string_view WhatBars(const Turn& turn) const; // now; "" when nothing does
    bool IsAnyComing() const;                          // in a moment
    bool IsAnyDue() const;                             // at the latest when the player has seen how the round has ended
    void Take(int views = 1);                          // for what has come without a turn
    // As long as somebody keeps it, nothing of a later kind comes. The name is for the log.
    [[nodiscard]] TurnHold Hold(std::string name, TurnKind last);
    std::string_view WhoHolds(TurnKind kind) const; // back

    // Cards come one after the other, once the machine can be seen, and those that still wait go with it. Who asks
    // again under the same name changes what waits. What a card says is told once, until it changes; "" is always told,
    // and first.
    void ShowCard(Owner& owner, const std::string& name, std::string news, std::function<void()> open);

private:
    struct Card {
        std::string name, news;
        std::function<void()> open;
    };
    struct Held {
        std::string by;
        TurnKind last;
    };
    using Queued = std::shared_ptr<const Turn>;

    Queued Enqueue(Turn turn);
    Routine WaitInQueue(Queued turn);
    std::string_view WhatRuns(const Turn& turn) const;
    std::string_view WhatLiesInTheWay(const Turn& turn) const;
    bool IsAskedOnScreen(const Turn& turn) const;
    std::string_view WhoIsFirst(const Turn& turn) const;
    int InARow() const; // since the last free moment
    Routine ShowCards();
    std::string_view WhatHidesCards() const;

    Injected<Covers> _covers;
    Injected<IActivePopup> _activePopup;
    Injected<IAddressablesManager> _addressablesManager;
    Injected<ILoadingPopups> _loadingPopups;
    Injected<ILobbyManager> _lobbyManager;
    Injected<IProvidersManager> _providersManager;
    Injected<IScreenManager> _screenManager;
    Injected<ISlotMachineManager> _slotMachineManager;

    std::vector<Queued::weak_type> _waiting; // in their order; of those that are over nothing is left
    std::vector<std::weak_ptr<const Held>> _holds;
    double _restsSince = 0; // the last round's end
    int _inARow = 0;
    std::optional<double> _freeSince; // none while something covers the game

    std::vector<Card> _cards; // that wait
    RoutineHandle _showing;
};

}
