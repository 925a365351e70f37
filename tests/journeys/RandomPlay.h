// A player who taps at random while the network fails at random. It knows no feature by name. Whatever goes wrong
// without a fault to explain it fails the test, with the seed, the last taps and a picture.
#pragma once

#include "runtime/core/Random.h"
#include "tests/journeys/MachineJourney.h"

#include <deque>

namespace Tests {

int Setting(const char* name, int otherwise); // from the environment

class RandomPlay : public RoadJourney {
protected:
    using Filter = std::function<bool(const std::string& path)>;

    explicit RandomPlay(int seed) : RoadJourney(uint64_t(seed)), random(uint64_t(seed)), _seed(seed) {}
    void TearDown() override;

    void Live(double seconds); // reads the log meanwhile, and starts the app again when it has quit
    // One of the things that can be touched now, the seldom touched ones rather. False when there is none.
    bool TapAny(const Filter& allowed = nullptr);
    void ActUntil(std::string_view what, const std::function<bool()>& holds, const std::function<void()>& act);

    void ReadLog();
    void RestartApp();
    void Fault();         // any of them
    void SpoilAnAnswer(); // the next one is lost, doubled or unreadable
    // Answers that are awaited come too late for those who wait: what they bring, such as a purchase's coins, the next
    // profile may bring.
    void Sleep(std::chrono::hours time);

    bool IsRestingInTheLobby();
    void ReturnToTheLobby(); // by whatever leads out; the balance is then the server's
    void ExpectBalanceAtRest();
    void SitDown();      // at the first machine
    void ExpectToSpin(); // from wherever the player is: to the lobby, into a machine, a spin, and back

    std::size_t Any(std::size_t count) { return std::size_t(random.Whole(0, int64_t(count) - 1)); }
    void Note(std::string what);
    std::string Story() const;

    Random random;
    int paidSpins = 0;       // that the app has asked for
    bool excusesAll = false; // errors in the log and a wrong balance

private:
    void Excuse(std::string fault);
    void Stall();

    int _seed;
    std::optional<Log::Capture> _lines; // since they were last read
    std::deque<std::string> _story;
    std::map<std::string, int> _taps;
    // A fault explains what happens in the next minute, and until the server has answered some times more.
    double _excusedUntil = 0;
    int _excusedAnswers = 0;
    double _wokeUp = -1000;
    bool _isInRound = false, _isInLobby = false;
    bool _mayCorrectBalance = false; // after a fault or a round that was left, until the balance was seen to be right
};

}
