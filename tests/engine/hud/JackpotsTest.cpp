/*
 * Plays jackpots and collection meters through the HUD and reads what the player sees of them:
 * amounts that follow the bet, meters, messages and popups. Pot, Meter and Events write the
 * server's JSON; Join builds a machine whose game starts with such events, and Land sends more of
 * them as the answer to a spin and waits for the wins to begin. Join has to come first, since it
 * creates the machine that the other helpers use.
 */
#include "engine/core/loading/SlotDefinitionFile.h"
#include "engine/hud/popups/Popup.h"
#include "tests/engine/hud/BonusMachine.h"

using namespace Tests;
namespace API = Client::Project::API;

namespace {

std::string Pot(std::string_view id, std::string_view place, int64_t value, int64_t won = 0) {
    return fmt::format(R"({{"jackpot_id": "{}", "event_name": "{}", "jackpot_value": {}, "countup_time": 1000,
        "won_jackpot": {}, "won_amount": {}}})",
                       id, place, value, won > 0, won);
}

// The two strings are the first two reels, with a dot for a place without a collected symbol:
// "..A" is the third place of the first reel, ".E." the second place of the second.
std::string Meter(std::string_view place, int collected, bool won = false) {
    return fmt::format(R"({{"event_name": "{}", "collection_val1": {}, "collection_val2": 10, "won_collection": {},
        "collected_symbols": ["..A", ".E."]}})",
                       place, collected, won);
}

std::string Events(std::string_view pots, std::string_view meters) {
    return fmt::format(R"("jackpot_events": [{}], "collection_events": [{}])", pots, meters);
}

class JackpotsTest : public WorldTest {
protected:
    void Join(std::string_view hudManager, std::string_view events) {
        machine.emplace(*this, Jackpots(hudManager));
        // The state is set before the machine is reported as loaded, so it is there for those who
        // listen. Events has no braces of its own, so they are added here.
        machine->api.SetGameState(fmt::format("{{{}}}", events));
        SignalHub::Global().Dispatch<API::MachineLoadedSignal>(*machine->engine.Get<Client::SlotDefinitionFile>());
        Advance(0.2);
    }
    void Land(std::string_view events) {
        machine->answers = {Round(0, Game(0, "main", events))};
        machine->Tap("Spin");
        for (int i = 0; i < 600 && machine->manager.State() != Client::SignalManagerState::WINNING; ++i)
            Frames();
        Frames(2);
    }
    std::string Major() const { return machine->TextOf("jackpotMajorText"); }

    std::optional<HudMachine> machine;
};

}

TEST_F(JackpotsTest, FollowTheBetAndCountUp) {
    // Small and capital letters in the names of the places are treated alike, and an unknown place
    // is passed over: the 1 from "nowhere" does not replace the 500.
    Join("{}", Events(Pot("major", "major_jackpot_balance", 1'000'000) + "," +
                          Pot("minor", "MINOR_JACKPOT_BALANCE", 500) + "," + Pot("minor", "nowhere", 1),
                      Meter("MINOR_JACKPOT_COLLECTION", 4)));
    // A fortieth of the bet is added: 100 gives 2.5, which is rounded to 2, and 1000 gives 25.
    EXPECT_EQ(Major(), "1000002") << "2.5 goes to the even neighbour";
    EXPECT_EQ(machine->TextOf("collectionMinorText"), "4 of 10");
    machine->api.SetBetIndex(2);
    Frames(2);
    EXPECT_EQ(Major(), "1000025");
    EXPECT_EQ(machine->TextOf("jackpotMinorText"), "500");

    Land(Events(Pot("major", "MAJOR_JACKPOT_BALANCE", 1'001'000) + "," + Pot("minor", "MINOR_JACKPOT_BALANCE", 200),
                ""));
    EXPECT_EQ(machine->TextOf("jackpotMinorText"), "200") << "down at once";
    Advance(0.5);
    // Half of the way from 1000025 to 1001025 is 1000525. The two frames at the end of Land add a
    // little, which the tolerance allows for.
    EXPECT_NEAR(std::stod(Major()), 1'000'550, 60);
    Advance(1);
    EXPECT_EQ(Major(), "1001025");
}

TEST_F(JackpotsTest, AMeterWaitsForItsSymbolsAndAWinForThePlayer) {
    Join(R"({"showWinnerTextForCollections": true})", Events("", Meter("MAJOR_JACKPOT_COLLECTION", 6)));
    std::function<void()> landed;
    machine->api.collectionWonDataCallback = [&](int, const auto& collections, const auto& whenShown) {
        auto& places = collections.at(Client::TextLocationId::MAJOR_JACKPOT_COLLECTION).symbolLocations;
        EXPECT_EQ(places, (std::vector{machine->ReelAt(0).GetVisibleSymbols()[2]->Position(),
                                       machine->ReelAt(1).GetVisibleSymbols()[1]->Position()}));
        // Kept and called later in place of the app: the meter stays at 6 until the symbols are
        // said to have arrived.
        landed = whenShown;
    };
    auto meter = [this] { return machine->TextOf("collectionMajorText"); };
    Land(Events("", Meter("MAJOR_JACKPOT_COLLECTION", 8)));
    Advance(3);
    EXPECT_EQ(meter(), "6 of 10");
    landed();
    Frames(2);
    EXPECT_EQ(meter(), "8 of 10");

    Land(Events(Pot("major", "MAJOR_JACKPOT_BALANCE", 1000, 777'000), Meter("MAJOR_JACKPOT_COLLECTION", 0, true)));
    landed();
    ASSERT_TRUE(machine->Await("JackpotPopup"));
    Advance(5);
    EXPECT_EQ(machine->TextOf("Images/Amount"), "777000");
    EXPECT_EQ(Major() + meter(), "WINNER!WINNER!");
    machine->Tap("Button");
    Advance(1);
    EXPECT_EQ(Major(), "1002");
    EXPECT_EQ(meter(), "0 of 10");
}

TEST_F(JackpotsTest, AFixedJackpotSaysWhatIsLeftToWinIt) {
    auto events = [](int collected) {
        return Events(Pot("minor", "JACKPOT_3_BALANCE", 5000), Meter("JACKPOT_3_BALANCE", collected));
    };
    Join(R"({"showJackpotPrizeAndProgress": true})", events(6));
    EXPECT_EQ(machine->TextOf("jackpot3Text"), "5000");
    // The first landing moves the meter from 6 to 7, so 10 - 7 = 3 are left to go. The second
    // brings 7 again, and the amount stays.
    for (auto* said : {"3 TO GO", "5000"}) { // only when it has changed
        Land(events(7));
        Advance(1);
        EXPECT_EQ(machine->TextOf("jackpot3Text"), said);
        Advance(3);
        EXPECT_EQ(machine->TextOf("jackpot3Text"), "5000");
    }
}

TEST_F(JackpotsTest, TwoThatAreWonTogetherShowTheirOwnAmounts) {
    Join("{}", Events("", ""));
    Land(Events(Pot("major", "MAJOR_JACKPOT_BALANCE", 1, 700) + "," + Pot("minor", "MINOR_JACKPOT_BALANCE", 1, 500),
                ""));
    ASSERT_TRUE(machine->Await("JackpotPopup"));
    std::set<std::string> seen;
    for (int popups = 0; popups < 2; ++popups) {
        Advance(0.5);
        seen.insert(machine->TextOf("Images/Amount"));
        machine->Tap("Button");
        Advance(0.5);
    }
    EXPECT_EQ(seen, (std::set<std::string>{"500", "700"}));
    EXPECT_FALSE(machine->Shows("JackpotPopup"));
}

TEST_F(JackpotsTest, TheAppHearsOfAPopupThatIsMissing) {
    Join("{}", Events("", ""));
    machine->api.OnPopupNotFound.Subscribe(machine->owner,
                                           [this](Client::Popups::PopupType type) { machine->Note(type->Name()); });
    Land(Events(Pot("minor", "JACKPOT_2_BALANCE", 1, 5), ""));
    Advance(5);
    EXPECT_EQ(machine->Heard(), "JackpotPopupModel");
    // Nothing taps a popup away here, and the machine still has to come to rest.
    EXPECT_EQ(machine->manager.State(), Client::SignalManagerState::IDLE);
}
