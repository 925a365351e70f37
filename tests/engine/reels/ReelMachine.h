// A bare machine of five reels and three rows, loaded as the app loads it. The test plays the server, and the spin
// cycle where that is not what it looks at.
#pragma once

#include "engine/core/api/SlotEngineAPI.h"
#include "engine/core/signals/Slot.h"
#include "engine/core/spin/SignalManager.h"
#include "engine/reels/GridManager.h"
#include "tests/Fixture.h"
#include "tests/runtime/assets/TestBundles.h"

namespace Tests {

namespace Client = KVR::SlotEngine::Client;

class ReelMachine {
public:
    // `game`: members of the mode's definition that are added or changed. `modes`: further modes.
    explicit ReelMachine(WorldTest& test, std::string_view game = "{}", std::string_view modes = "{}",
                         std::string_view globals = "{}");
    ~ReelMachine() { engine.DestroyNow(); }

    void AddPicture(const std::string& name, std::string_view content); // before Load
    void AddSquares();                                                  // for those who do not look
    // A skeleton of the shared kind. `kind`: "Animated", "Sticky" or "Valued".
    void AddAnimated(const std::string& name, std::string_view picture, std::string_view kind = "Animated",
                     std::string_view skeleton = "Symbol");
    void Load();
    void Load(std::string_view game, std::string_view modes = "{}"); // with others, also once more

    void Spin(const std::string& mode = "main");
    void Answer(const std::string& result); // a game result, as JSON
    void PlayRound(std::string_view games); // through the whole spin cycle; game results, separated by commas
    double Finish();                        // seconds until nothing holds the spin; throws when something does for ever
    // The symbols from the top of each window: "ABC DEF ...".
    std::string Shown(const std::string& mode = "main") const;
    std::string Stuck(const std::string& mode = "main") const; // likewise, by where they are seen; "." for none
    Client::Reel& ReelAt(int index) const;
    bool IsSpinning() const { return !manager.IsNotWaiting(); }

    TestBundles bundles;
    SceneObject& engine;
    Client::SignalManager& manager;
    SignalHub& hub; // of the game
    Client::GridManager* grid = nullptr;

private:
    WorldTest& _test;
    std::string _definition;
};

// Five reels that land on these windows, the symbol above each being A.
std::string LandOn(std::string_view windows, std::string_view more = "");

}
