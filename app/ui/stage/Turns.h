// What nobody asked for comes in turn, so that each of it is seen and none of it wears the player out.
//
//     _turns->ShowCard(*this, "the lottery", "from a bet of 500", [this] { OpenCard(); }); // beside a machine's reels
//
//     if (auto obstacle = _turns->Obstacle(); !obstacle.empty()) return obstacle; // over the game
//     _turns->Take();
#pragma once

#include "app/Runtime.h"
#include "runtime/core/Owner.h"
#include "runtime/core/Routine.h"
#include "runtime/streams/Container.h"

#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace App {

class Covers;
class ISlotMachineManager;
class TierCelebration;

class Turns : public IInitializable, public Owner {
public:
    static constexpr int MostInARow = 2;
    static constexpr double FreeMoment = 10; // seconds in which nothing covers the game

    Turns();
    ~Turns() override;
    void Initialize() override;

    // Cards come one after the other, once the machine can be seen, and those that still wait go with it. Who asks
    // again under the same name changes what waits. What a card says is told once, until it changes; "" is always told,
    // and first.
    void ShowCard(Owner& owner, const std::string& name, std::string news, std::function<void()> open);

    // Popups and screens: "" when so many more may come now. The others wait for the next free moment.
    std::string_view Obstacle(int views = 1);
    void Take(int views = 1);

private:
    struct Card {
        std::string name, news;
        std::function<void()> open;
    };
    Routine ShowCards();
    std::string_view WhatHidesCards() const;
    void EndRowAfterFreeMoment();

    Injected<Covers> _covers;
    Injected<ISlotMachineManager> _slotMachineManager;
    Injected<TierCelebration> _tierCelebration;

    std::vector<Card> _cards; // that wait
    RoutineHandle _showing;
    int _inARow = 0;
    std::optional<double> _freeSince; // none while something covers the game
    double _loadsUntil = 0;           // what has taken its turn and does not cover the game yet
};

}
