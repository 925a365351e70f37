// Plays any machine's rounds through the app, and compares what the player reads with what the server has answered:
//
//     class WyrmhoardJourney : public RoundsJourney {
//     protected:
//         WyrmhoardJourney() : RoundsJourney("Wyrmhoard") {}
//     };
//
//     TEST_F(WyrmhoardJourney, PlaysEveryKind) {
//         for (auto kind : {"small", "respins", "free_spins"})
//             Play(kind);
//     }
//
//     TEST_F(WyrmhoardJourney, GoesOnAfterARestart) {
//         PlayWithRestart("free_spins", [this] { return gamesShown == 3; });
//     }
//
// "STRIP=500" leaves a picture every 500 ms of each round, 16 at most, and a checked one of each popup.
#pragma once

#include "tests/journeys/MachineJourney.h"

namespace Tests {

// Begins at the machine, with a player whose level has opened them all.
class RoundsJourney : public RoadJourney {
protected:
    using Moment = std::function<bool()>;
    struct SeenPopup {
        std::string name;   // "FreeSpinsWinSummaryPopup"
        std::string amount; // the big thing to read in it
    };

    explicit RoundsJourney(std::string machine, uint64_t seed = 11) : RoadJourney(seed), _machine(std::move(machine)) {}
    void SetUp() override;
    void MoveTo(std::string machine); // by way of the lobby

    // A whole round of that kind (docs/machines-server.md), or as chance has it without one. After each game the reels
    // show the server's symbols; at the end the win and the balance are the server's.
    void Play(std::string_view kind = {});
    // The same with the app ended at that moment and started again. The round is paid once.
    void PlayWithRestart(std::string_view kind, const Moment& moment);

    // The steps of Play, to look at something between them.
    void Begin(std::string_view kind = {});
    void PlayUntil(std::string_view what, const Moment& moment); // closes popups, chooses and picks meanwhile
    virtual void Step();                                         // between those
    void Finish();
    void GoOnAfterARestart();
    bool IsAtRest();

    void LeafThroughThePaytable(int pages);

    int64_t Win() const;      // of the round's answers so far
    int64_t BonusWin() const; // without that of its first game
    int64_t SummedUp() const; // what the player has read in its summaries, together
    bool Saw(std::string_view popup) const;
    static std::string Written(int64_t coins); // "12,500"
    // As "ABC DEF", reel by reel, with what sticks or lies on top.
    static std::string SymbolsOnScreen(const std::string& mode);

    int choice = 1; // the option that the player takes, from 1

    // Of the round that was begun last.
    std::vector<Json> answers; // as the server wrote them
    std::vector<SeenPopup> popups;
    int gamesShown = 0, picks = 0;

private:
    void OpenMachine();
    bool PassPopup();
    bool Pick();
    void ExpectSymbolsOf(const App::SlotEngine::SDF::GameResult& game);
    void ExpectRoundPaidOnce();

    std::string _machine, _kind;
    int64_t _coinsBefore = 0;
    int _round = 0, _strip = 0;
    double _nextStrip = 0;
    Owner _visit;
};

}
