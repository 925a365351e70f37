// What the session makes of rounds that Moon Vault's own server never plays, and of the app around the machine.
#include "app/core/events/EventsManager.h"
#include "app/core/events/NotificationNames.h"
#include "app/features/royalchests/RoyalChestsManager.h"
#include "app/machine/ISlotMachineManager.h"
#include "app/net/connection/IServerConnection.h"
#include "app/net/data/BalanceManager.h"
#include "app/ui/popups/IPopupManager.h"
#include "engine/core/api/SlotEngineAPI.h"
#include "engine/core/signals/API.h"
#include "runtime/ui/CanvasGroup.h"
#include "tests/journeys/MachineJourney.h"

#include <fstream>
#include <sstream>

using namespace Tests;
using namespace App;

namespace {

// One entry for the list of games in a round. The coins go in twice, so that the single win adds
// up to the total of the game, and each mode but "main" counts as a free spin. Further fields are
// put before the closing brace and must bring their own leading comma.
std::string Game(std::string_view mode, int coins, std::string_view more = {}) {
    return fmt::format(R"({{"type": "slot", "game_mode_name": "{0}", "coins_won": {1}, "is_free_spin": {2},
        "reel_symbols": ["AFKQ", "JFTE", "BFCA", "KQJT", "ECRB"], "reel_stop_times": [100, 200, 300, 400, 500],
        "final_reel_symbols": ["AFKQ", "JFTE", "BFCA", "KQJT", "ECRB"], "win_results": [{{"coins_won": {1}}}]{3}}})",
                       mode, coins, mode != "main", more);
}

// Takes the games as a list already joined by commas. The total is not added up here, so the
// caller has to pass one that fits: two games with 0 and 700 coins need 700.
std::string Round(int coins, std::string_view games, std::string_view more = {}) {
    return fmt::format(R"({{"total_bet": 1000, "total_coins_won": {}, "game_results": [{}]{}}})", coins, games, more);
}

constexpr std::string_view FreeSpin = R"({"game_type": "freespins", "game_name": "freespins", "rounds": 1})";

class MachineSessionJourney : public MachineJourney {
protected:
    // In place of the server's own answer, whose coins are then no measure.
    void Answer(const std::string& round, std::string_view more = {}) {
        endsWithServersBalance = false;
        // The round travels as text inside the answer, so it is written as a JSON string with its
        // quotes escaped. Answers ordered one after another are used up in that order, one for
        // each spin request.
        Order("answer", fmt::format(R"({{"command": "SES_SPIN", "params": {{"rawSesData": {}{}}}}})",
                                    Json::Of(round).View().Write(), more));
    }
    // Counted from the 1,000,000 coins that a player starts with. The bet is included, so a lost
    // round at 1000 gives -1000.
    double Gain() { return Get<IBalanceManager>().CurrentBalance().Value() - 1'000'000; }
    void ShowAppPopup() {
        auto settings = std::make_shared<GenericPopupSettings>();
        // Asks for the default presenter, so that the popup shows without one made for a
        // particular feature.
        settings->ForceDefaultPresenter = true;
        Get<IPopupManager>().ShowPopup("GenericPopup", settings);
        WaitFor("GenericPopup");
        Advance(0.5);
    }
    void HideAppPopup() {
        Get<IPopupManager>().HidePopup("GenericPopup");
        WaitUntilGone("GenericPopup");
    }

    Owner listener;
};

}

TEST_F(MachineSessionJourney, AsksForAChosenBonusWithoutABetAndPaysTheRoundOnce) {
    // The main game wins 300 coins and a choice with free spins behind it. The free spins are not
    // in this answer, so the session has to send a second request, which the next answer serves.
    Answer(
        Round(300,
              Game("main", 300,
                   fmt::format(R"(, "bonus_prizes": [{{"game_type": "choices", "choices": [{{"bonus_prize": {}}}]}}])",
                               FreeSpin)),
              R"(, "sub_games": [{"choices": [{"sub_games": [{"game_mode": "freespins"}]}]}])"));
    Answer(Round(123'456'789, Game("freespins", 123'456'789)), R"(, "ready_to_collect": true)");
    Tap("Bar/Spin");
    ClosePopup("won");
    WaitForTheEnd();
    EXPECT_EQ(Requests(R"("bet":0,)"), 1);
    // The only choice on offer is sent as 1, so the index does not start at 0.
    EXPECT_EQ(Requests(R"("choiseIndex":1)"), 1);
    WaitFor("Go/Button");
    Advance(1);
    // Just the bet has been taken so far. The 300 coins of the main game are held back together
    // with those of the free spins.
    EXPECT_EQ(Gain(), -1000) << "held until it is collected";
    Tap("Go/Button");
    Advance(1);
    // 123,456,789 and 300 less the bet make 123,456,089. A round paid twice, or paid without its
    // main game, would miss this sum.
    EXPECT_EQ(Gain(), 123'456'789 + 300 - 1000);
    EXPECT_EQ(Requests("COLLECT_SPIN_BONUS"), 1);

    Spin("lose");
    WaitForTheEnd();
    // One bet for the first round and one for this one. The choice belongs to the finished round
    // and must not be sent along again.
    EXPECT_EQ(Requests(R"("bet":1000,)"), 2);
    EXPECT_EQ(Requests("choiseIndex"), 1);
}

TEST_F(MachineSessionJourney, GoesOnWithARoundThatWasLeftOpen) {
    // Turns a piece of JSON into a quoted string. It is applied twice for the recovery data: first
    // to the round inside an answer, then to the whole answer.
    auto text = [](std::string_view json) { return Json::Of(json).View().Write(); };
    auto answerWith = [&](const std::string& round) {
        return text(fmt::format(R"({{"rawSesData": {}, "chest": {{"chest_id": "told before"}}}})", text(round)));
    };
    // The main game wins two free spins. One of them counts as played in the recovery data below,
    // so one is left to be asked for.
    const std::string won = Round(
        300,
        Game("main", 300, R"(, "bonus_prizes": [{"game_type": "freespins", "game_name": "freespins", "rounds": 2}])"),
        R"(, "sub_games": [{"game_mode": "freespins"}, {"game_mode": "freespins"}])");
    std::stringstream definition;
    // The path is relative, so the test has to run from the directory that holds "server".
    definition << std::ifstream("server/data/machines/MoonVault.json").rdbuf();
    // The recovered answers still carry a chest that the app was told of at the time. Subscribed
    // before the machine is opened again, so that a repeated message fails the test.
    Get<RoyalChestsManager>().OnWinChestResponse.Subscribe(listener, [] { ADD_FAILURE() << "a chest again"; });
    GoHome();
    // This replaces the answer to entering the machine, so it is ordered after going home and
    // before opening.
    Order("answer",
          fmt::format(R"({{"command": "JOIN_ROOM", "params": {{"ses_machine": true, "m_info": {{"bets": [1000.0]}},
        "slot_config": {}, "global_config": {{"sample_global": "{{}}", "sample_theme": "{{}}", "sample_format": "{{}}"}},
        "recovery_data": {{"recovery_raw_data": [{}, {}], "total_sub_games_played": 1}}}}}})",
                      text(definition.str()), answerWith(won), answerWith(Round(20, Game("freespins", 20)))));
    Answer(Round(5000, Game("freespins", 5000)), R"(, "ready_to_collect": true)");
    Open();
    EXPECT_TRUE(Find("Bar/Stop")) << "it opens in the free spins";
    ClosePopup("won"); // the last answer is played again, and it held the first of them
    ClosePopup("summary");
    // The open round asks once, for the free spin that is left. Nothing that was recovered is
    // asked for again, and no new bet is made.
    EXPECT_EQ(Requests("SES_SPIN"), 1);
    EXPECT_EQ(Requests(R"("bet":0,)"), 1);
    // The 300 and 20 coins of the recovered part are paid along with the 5000 of the last spin. No
    // bet is taken off, as this visit has not placed one.
    EXPECT_EQ(Gain(), 300 + 20 + 5000);
}

// Picks that win further picks are one game.
TEST_F(MachineSessionJourney, TakesItsOverlayAwayDuringABonusGame) {
    using namespace SlotEngine::Project::API;
    auto& engine = SignalHub::Global();
    const std::string mode = "bonus";
    // The overlay stays in the scene and is hidden through its opacity, so the alpha is compared
    // and not the existence of the object.
    auto isShown = [this] { return WaitFor("MachineUI").Get<CanvasGroup>()->GetColor().a == 1; };
    engine.Dispatch<OnEnterWheelSignal>(0, mode, 1);
    EXPECT_FALSE(isShown());
    engine.Dispatch<OnExitWheelSignal>(0, mode);
    EXPECT_TRUE(isShown());
    for (bool winsAnother : {true, false}) {
        engine.Dispatch<OnEnterPickemSignal>(0, mode, 3);
        EXPECT_FALSE(isShown());
        // The first pick leaves with another one won, and the overlay has to stay away between the
        // two. It returns after the second, which wins none.
        engine.Dispatch<OnExitPickemSignal>(0, mode, SlotEngine::PickemExitData{winsAnother, 0});
        EXPECT_EQ(isShown(), !winsAnother);
    }
}

TEST_F(MachineSessionJourney, CollectsAHeldWinThatNoSummaryFollows) {
    // The free spins are in the answer, but the main game names no bonus that leads to them. So no
    // summary appears whose button could collect, and the session has to do it by itself.
    Answer(Round(700, Game("main", 0) + "," + Game("freespins", 700)), R"(, "ready_to_collect": true)");
    Tap("Bar/Spin");
    WaitUntil("the win is paid", [this] { return Gain() == 700 - 1000; });
    EXPECT_EQ(Requests("COLLECT_SPIN_BONUS"), 1);
}

TEST_F(MachineSessionJourney, RespinsRunWithoutThePlayerAndGiveTheButtonBack) {
    // The respin comes in the same answer as the spin that won it. It needs no request of its own,
    // and the 900 coins belong to its part of the round.
    Answer(Round(900, Game("main", 0, R"(, "respins_awarded": 1, "respin_count": 1)") + "," +
                          Game("main", 900, R"(, "respin_index": 1, "respin_count": 1)")));
    Tap("Bar/Spin");
    WaitUntil("respins are won", [this] { return Session().RespinHandler.IsInRespins.Value(); });
    Advance(0.3);
    EXPECT_FALSE(CanTap("Bar/Spin"));
    WaitForTheEnd();
    EXPECT_EQ(Gain(), 900 - 1000);
    Advance(3);
    // A full round after the respins shows that the button works again. The two bets counted below
    // are this spin and the first; the respin has cost nothing.
    Spin("lose");
    WaitForTheEnd();
    EXPECT_EQ(Requests(R"("bet":1000,)"), 2);
}

TEST_F(MachineSessionJourney, IsAtRestOnceTheWinIsPaidAndCelebrated) {
    auto& isAtRest = Get<ISlotMachineManager>().IsAtRest();
    int rounds = 0, celebrated = 0;
    Session().SlotEngineAPI().OnFinishedAnimating.Subscribe(listener, [&] { ++celebrated; });
    // Skip drops the value that is there on subscribing, as the machine is at rest already. What
    // remains are its returns to rest.
    isAtRest.Skip(1).WhereEquals(true).Subscribe(listener, [&] {
        // Both counters have to agree at this very moment: the celebration of the round must have
        // been reported before the rest begins, and once for each round.
        EXPECT_EQ(++rounds, celebrated);
        EXPECT_EQ(int64_t(Get<IBalanceManager>().CurrentBalance().Value()), CoinsOnServer());
    });
    auto waitForRest = [&] {
        WaitUntil("the machine is at rest", [&] { return isAtRest.Value(); });
        // The extra second would reveal a rest that is given up and reached again, which would
        // raise the count of rounds too far.
        Advance(1);
    };
    EXPECT_TRUE(isAtRest.Value());
    Spin("lose");
    // Without this the next wait would end at once, on the rest from before the spin.
    WaitUntil("the reels turn", [&] { return !isAtRest.Value(); });
    waitForRest();
    Session().BlockWinAnimations(true);
    Spin("big");
    WaitForTheEnd();
    // The reels have stopped and the win is known, but its animations are blocked. Even ten
    // seconds must not be taken for a rest.
    Advance(10);
    EXPECT_FALSE(isAtRest.Value()) << "the celebration is still to come";
    Session().BlockWinAnimations(false);
    waitForRest();
    Spin("free_spins");
    ClosePopup("won");
    ClosePopup("summary");
    waitForRest();
    // Three rounds in all: the free spins with everything played in them count as one.
    EXPECT_EQ(rounds, 3);
}

TEST_F(MachineSessionJourney, AWinWithTheLastCoinsIsCelebratedBeforeAnythingIsOffered) {
    // Changed on the server before the app is closed, so that the next start brings the smaller
    // balance with it.
    Order("change", R"({"Coins": 1000})");
    CloseApp();
    Offer("crm");
    EnterLobby();
    Open();
    for (int steps = 0; steps < 3; ++steps)
        Tap("MoreBet");
    Spin("big");
    WaitUntil("the reels turn", [this] { return Session().IsReelSpinning.Value(); });
    bool isCelebrated = false;
    Session().SlotEngineAPI().OnFinishedAnimating.Subscribe(listener, [&] { isCelebrated = true; });
    // Ordered while the reels are turning, so the popup arrives during the round and has to wait
    // for its end. By the time its board is there, the celebration must be over.
    Order("popup", R"({"id": 6})");
    WaitFor("Board/Close");
    EXPECT_TRUE(isCelebrated);
    Tap("Board/Close");
    Advance(5);
    // The win has filled the balance again. An offer for an empty one, taken from the moment after
    // the bet, must not come later either.
    EXPECT_EQ(Requests("out_of_coins"), 0);
}

TEST_F(MachineSessionJourney, FreeSpinsWaitUntilThePlayerLooks) {
    Spin("free_spins");
    Tap("MenuButton");
    Advance(15);
    // An open menu holds back the popup of the free spins, even long after the reels must have
    // stopped.
    EXPECT_FALSE(Find("Go/Button"));
    // The same button closes the menu, and the popup has to follow without another spin.
    Tap("MenuButton");
    ClosePopup("won");
    ClosePopup("summary");
}

TEST_F(MachineSessionJourney, TellsTheAppWhatASpinBrought) {
    std::vector<SpinEndModel> spins;
    std::vector<std::string> chests;
    int64_t jackpots = 0;
    auto& events = EventsManager::Instance();
    events.Subscribe(NotificationNames::OnUserSpinEnded, listener, [&](auto& spin) { spins.push_back(spin); });
    events.Subscribe(NotificationNames::JackpotWon, listener, [&](auto& jackpot) { jackpots += jackpot.Coins; });
    // The event also comes for a spin without a chest and then brings an empty pointer, recorded
    // here as "none".
    Get<RoyalChestsManager>().OnWinChestResponse.Subscribe(
        listener, [&](auto& chest) { chests.push_back(chest ? chest->ChestId : "none"); });

    // Pushed before the first spin, this type outranks the one in its answer: 4 makes it a mega
    // win although the answer says 1. The second spin goes by its own answer.
    Order("push", R"({"command": "BONUS_WIN_TYPE", "params": {"winType": 4}})");
    Answer(Round(0, Game("main", 0)),
           R"(, "winType": 1, "newTotalTickets": 7, "chest": {"chest_id": "a"}, "jackpot_won": {"coins": 50})");
    Answer(Round(0, Game("main", 0)), R"(, "winType": 1)");
    for (int i = 0; i < 2; ++i) {
        events.Publish(NotificationNames::SpinInMachine);
        events.Publish(NotificationNames::SpinInMachine); // it spins already
        WaitForTheEnd();
        Advance(1);
    }
    // An assertion, as the entries are accessed by index below. Four events were published, but
    // two rounds are reported.
    ASSERT_EQ(spins.size(), 2u);
    EXPECT_EQ(spins[0].WinType, WinTypes::MegaWin);
    EXPECT_EQ(spins[0].LotteryTicketsWon, 7);
    EXPECT_EQ(spins[1].WinType, WinTypes::SmallWin) << "the push counts once";
    EXPECT_EQ(chests, (std::vector<std::string>{"a", "none"}));
    EXPECT_EQ(jackpots, 50);
    // Two bets of 1000. The 50 coins of the jackpot are announced to the app but do not pass
    // through the balance here.
    EXPECT_EQ(Gain(), -2000);
}

TEST_F(MachineSessionJourney, NeitherTheAppsPopupNorTheMachinesLetsTheSpinGoForTheOther) {
    Spin("free_spins");
    WaitFor("Go/Button");
    ShowAppPopup();
    // Hiding the app's popup ends just the app's own hold. The machine's popup is still open and
    // has to keep the free spins waiting.
    HideAppPopup();
    Advance(3);
    EXPECT_FALSE(Find("Bar/Stop")) << "the free spins wait for their own popup";
    // Now the other way round: the app pauses first, and closing the machine's popup must not
    // start the free spins before the app lets go as well.
    Session().PauseSpin(true);
    Tap("Go/Button");
    Advance(3);
    EXPECT_FALSE(Find("Bar/Stop")) << "and then for the app";
    Session().PauseSpin(false);
    WaitFor("Bar/Stop");
    ClosePopup("summary");
}

TEST_F(MachineSessionJourney, KeepsTheSeatOnlyWhileAsked) {
    int answers = 0;
    Get<IServerConnection>().OnServerExtensionReceived().Subscribe(
        listener, [&](auto& message) { answers += message.command == "ROOM_KEEP_ALIVE"; });
    auto keepAlive = [](bool on) { EventsManager::Instance().Publish(NotificationNames::OnRoomKeepAlive, on); };
    keepAlive(true);
    keepAlive(true);
    Advance(7);
    // Both calls are answered at once, and within 7 seconds the timer fires after 3 and 6. If the
    // second call had started another timer, there would be 6 answers.
    EXPECT_EQ(answers, 2 + 2) << "one for each call, then one every three seconds";
    GoHome();
    // Asked for again after leaving the machine. There is no seat to keep, so neither this call
    // nor the old timer may send anything.
    keepAlive(true);
    Advance(7);
    EXPECT_EQ(answers, 2 + 2);
}
