// Outside games, in the real web view.
#include "app/lobby/providers/IProvidersManager.h"
#include "app/lobby/scene/ILobbyStateController.h"
#include "app/machine/ISlotMachineManager.h"
#include "app/net/data/MachineDataManager.h"
#include "app/net/data/SessionSettingsDataManager.h"
#include "app/net/requests/IRequestService.h"
#include "app/ui/coins/FloatingBalanceManager.h"
#include "app/ui/popups/IPopupManager.h"
#include "runtime/web/WebView.h"
#include "tests/journeys/MachineJourney.h"
#include "tests/server/ServerData.h"

#include <csignal>
#include <thread>

namespace Tests {

namespace {

using State = App::ProviderMachineState;

// Plays against pages that run in a process of their own. The server is told how the dice fall,
// bets are placed by tapping points of the page, and the outcome is read from the provider
// manager, the server's coins and the coins on screen.
struct ProvidersJourney : RoadJourney {
    // Points in the units of TapAt, which hold as long as the table page keeps its layout. The
    // first two are fields that take a bet, the last one is the chip that raises the stake to
    // 5000.
    static constexpr Vec2 LuckySeven{0, -130}, OverSeven{410, -130}, FiveThousand{67, -332};

    // The offer comes before the login, so the lobby already has the providers' games when it is
    // built.
    void SetUp() override {
        Offer("providers");
        EnterLobby();
    }
    App::IProvidersManager& Providers() { return Get<App::IProvidersManager>(); }
    // Needs a page to be open, as the result is dereferenced. To check that none is left, the
    // tests ask FindByType themselves.
    WebView& Page() { return *Scene::FindByType<WebView>(); }

    // Pages live by the wall's clock.
    void Await(std::string_view what, const std::function<bool()>& holds) {
        // The test's frames would otherwise rush past while the page has had hardly any real time.
        // Sleeping about a frame's length per check lets its process load, draw and answer.
        WaitUntil(what, [&] {
            std::this_thread::sleep_for(16ms);
            return holds();
        });
    }
    // An open game is not enough: the page must also be reachable by a tap, with nothing left
    // lying over it.
    void AwaitTable() {
        Await("the table opens", [&] { return Providers().IsOpen.Value() && CanTap("Page"); });
    }
    // Goes through the manager instead of a tile, with machine data in which just the provider is
    // filled in.
    void OpenSlot(const std::string& provider) { // with the features beside it
        auto slot = std::make_shared<App::MachineData>();
        slot->Provider = provider;
        Providers().OpenLiveDealerGame(slot);
        AwaitTable();
    }
    void AwaitState(State state) {
        Await("the round goes on", [&] { return Providers().MachineState.Value() == state; });
    }
    // Plays a round with the usual stake of 1000 and waits until its win is on screen. From 50,000
    // coins a win of 5700 has to show 50,000 - 1000 + 5700 = 54,700.
    void WinOn(Vec2 field, std::string_view dice, int64_t win) {
        const int64_t before = CoinsOnServer();
        // The dice must be settled before the tap, as the tap places the bet.
        Order("dice", dice);
        TapAt(field);
        EXPECT_TRUE(Providers().IsInteracting.Value());
        // Running has to be seen first. Before the bet the state is Idle already, and waiting for
        // that alone would end before the round had begun.
        AwaitState(State::Running);
        AwaitState(State::Idle);
        Await("the win shows", [&] { return CoinsOnScreen() == before - 1000 + win; });
    }
    // The common end of the failures: the player is told, the lobby comes back and no web view is
    // left behind.
    void ExpectApology() {
        Await("the player is told", [&] { return Find("OopsPopup") != nullptr; });
        Get<App::IPopupManager>().HideAll();
        WaitForTheLobby();
        EXPECT_FALSE(Scene::FindByType<WebView>());
    }
    // Replaces the server's answer to the request for a game's address, so it has to be ordered
    // before the game is tapped.
    void AnswerWith(const std::string& url) {
        Order("answer",
              fmt::format(R"({{"command": "GET_PROVIDERS_MACHINE_URL", "params": {{"play_url": "{}"}}}})", url));
    }
};

}

TEST_F(ProvidersJourney, TheLiveTableTakesABetAndKnowsWhoHasLeft) {
    Tap("LiveDealerButton");
    AwaitTable();
    WinOn(LuckySeven, R"({"dice": [2, 5]})", 5700);
    Picture("table");

    Get<App::IPopupManager>().ShowPopup("RateUsPopup");
    WaitFor("Rate/NotNow");
    // Time for the touch that placed the bet to stop counting. Without it the check below could
    // not tell that touch from the one on the popup.
    Advance(3, 0.1);
    Tap("Rate/NotNow");
    EXPECT_FALSE(Providers().IsInteracting.Value()) << "only the popup was touched";
    WaitUntilGone("RateUsPopup");

    // Feeds the message into the page's stream as if the page had sent it. It names the player who
    // left, and the game may close just for this one: the name is "id-" and the session's token.
    const auto leave = [&](const std::string& player) {
        Page().MessageEmitted.OnNext(R"({"type": "Tavrens_Game_Provider_LeftTheGame", "player": ")" + player + "\"}");
        Frames(2);
    };
    leave("somebody");
    EXPECT_TRUE(Providers().IsOpen.Value());
    leave("id-" + Get<App::ISessionSettingsDataManager>().AuthToken.Value());
    WaitForTheLobby();
    // Leaving must tell the server once, not once for the message and again for the closing.
    EXPECT_EQ(Requests("EXIT"), 1);
}

TEST_F(ProvidersJourney, APageCountsAsLoadedOnceItHasBeenDrawn) {
    Tap("LiveDealerButton");
    AwaitTable();
    std::string heard;
    Owner listener;
    Page().LoadProgressChanged.Subscribe(listener, [&](WebView::Progress progress) {
        if (progress == WebView::Progress::Finished) heard += "loaded ";
    });
    Page().MessageEmitted.Subscribe(listener, [&](const std::string& text) {
        if (text == "\"drawn\"") heard += "drawn ";
        if (text.find("LoadingStarted") != text.npos) heard += "begun ";
    });
    // The script has to be added before the reload to run in the new page. A frame callback runs
    // before its frame is painted, so the second one tells that the first has been drawn.
    Page().AddPageLoadScript(R"(
        const frame = () => new Promise(requestAnimationFrame);
        addEventListener('load', () => frame().then(frame).then(() => bridge.postMessage('drawn')));)");
    Page().Reload();
    // Waits for the length of three words and not for their order, so a wrong order ends in the
    // expectation below, which prints it, and not in a timeout.
    Await("the page tells all", [&] { return heard.size() >= std::string_view("drawn loaded begun ").size(); });
    EXPECT_TRUE(heard.starts_with("drawn")) << heard;
}

TEST_F(ProvidersJourney, WhoCannotPayTheirBetAnyMorePlaysOnWithALowerOne) {
    Offer("crm");
    // The restart that follows lets the app log in with the new coins.
    Order("change", R"({"Coins": 6000})");
    CloseApp();
    EnterLobby();
    Tap("LiveDealerButton");
    AwaitTable();
    TapAt(FiveThousand);
    // A sum of 2 loses on over seven: 6000 - 5000 leaves 1000, which no longer pays for the same
    // bet.
    Order("dice", R"({"dice": [1, 1]})");
    TapAt(OverSeven);
    Await("the player is told", [&] { return CanTap("PictureOffer/Board/Close"); });
    EXPECT_EQ(CoinsOnServer(), 1000);
    Picture("offer");
    Tap("PictureOffer/Board/Close");
    WaitUntilGone("PictureOffer");
    // No chip is chosen again. The round passes only if the stake has come down to 1000: 1000 -
    // 1000 + 5700 leaves 5700 on screen.
    WinOn(LuckySeven, R"({"dice": [2, 5]})", 5700);
}

// One point of experience is missing, so the first roll brings level 2. The popup must wait for
// the end of the round and yet must not wait for the player to pause.
TEST_F(ProvidersJourney, ALevelThatARollHasReachedIsToldOnceTheDiceLie) {
    Order("change", fmt::format(R"({{"Xp": {}}})", ServerData("economy")["levels"]["xp"].Integer() - 1));
    const int64_t coins = ServerData("economy")["levels"]["coins"].Integer();
    Tap("LiveDealerButton");
    AwaitTable();
    Owner player;
    // Sets the flag again with every frame, so that a popup which waited for a rest would never
    // come.
    Every(player, 0, [this] { Providers().IsInteracting.Set(true); }); // who goes on without a rest
    WinOn(LuckySeven, R"({"dice": [2, 5]})", 5700);
    Await("the level is told", [&] { return CanTap("LevelUpPopup/Content/Beat/Collect"); });
    EXPECT_EQ(Read("LevelUpPopup/Content/Star/NewLevel"), "2");
    // The server has booked the level's coins already; the screen shows them after Collect. WinOn
    // above relies on this too, as it expects the win alone.
    EXPECT_EQ(CoinsOnScreen(), CoinsOnServer() - coins);
    Picture("level");
    Tap("LevelUpPopup/Content/Beat/Collect");
    ExpectServersBalance();
}

TEST_F(ProvidersJourney, WhoLeavesTheTableBeforeALevelIsToldHearsOfItInTheLobby) {
    for (auto feature : {"levelup", "minigames"})
        Offer(feature);
    // Leaving level 4 takes four times the base experience. With a base of 100 the player starts
    // at 399, and one roll is enough for level 5.
    Order("change",
          fmt::format(R"({{"Level": 4, "Xp": {}}})", ServerData("economy")["levels"]["xp"].Integer() * 4 - 1));
    OpenSlot("oddsworks");
    TapAt(LuckySeven);
    AwaitState(State::Running);
    // Asks the server, since the app has the new level to tell but must not have told it when the
    // table is left.
    Await("the roll has brought it", [&] { return PlayerOnServer()["Level"].Integer() == 5; });
    Providers().MachineState.Set(State::Results); // now the way home is open
    Tap("HomeButton");
    WaitToRead("LevelUpPopup/Content/Star/NewLevel", "5");
    EXPECT_FALSE(Providers().IsOpen.Value());
    Tap("LevelUpPopup/Content/Beat/Collect");
    WaitFor("MiniGameScreen");
}

TEST_F(ProvidersJourney, OfSeveralLevelsOnlyTheOneThatBringsAGameShowsIt) {
    for (auto feature : {"levelup", "minigames"})
        Offer(feature);
    // Levels 3, 4 and 5 take 3, 4 and 5 times the base, together 12 times. With a base of 100 the
    // player starts at 1199, so a single roll passes all three and reaches level 6.
    Order("change", fmt::format(R"({{"Level": 3, "Xp": {}}})",
                                ServerData("economy")["levels"]["xp"].Integer() * (3 + 4 + 5) - 1));
    Tap("LiveDealerButton");
    AwaitTable();
    WinOn(LuckySeven, R"({"dice": [2, 5]})", 5700);
    std::string shown;
    for (std::string level : {"4", "5", "6"}) {
        // The number is compared as well, because the popup before may still be closing and would
        // otherwise be counted a second time.
        Await("the level is told", [&] {
            return CanTap("LevelUpPopup/Content/Beat/Collect") && Read("LevelUpPopup/Content/Star/NewLevel") == level;
        });
        if (Find("LevelUpPopup/Content/Games/Game")) shown += level;
        Tap("LevelUpPopup/Content/Beat/Collect");
    }
    // The game belongs to level 5, so neither 4 nor 6 may show it. It opens after the last popup
    // has been collected.
    EXPECT_EQ(shown, "5");
    WaitFor("MiniGameScreen");
}

TEST_F(ProvidersJourney, TilesOpenTheirGames) {
    for (auto [id, tile] : {std::pair{201, "StarfallDiceTile"}, {202, "StarfallNightsTile"}}) {
        Container::Current()->Resolve<App::ILobbyStateController>().ScrollToMachine.Execute(id);
        // Frames for the scrolling to come to rest, so that the tap hits the tile.
        Frames(90);
        if (id == 201) Picture("tiles");
        Tap(tile);
        AwaitTable();
        WinOn(OverSeven, R"({"dice": [6, 5]})", 2300);
        if (id == 201) Picture("table");
        Tap("HomeButton");
        // The tile has to be reachable again too; otherwise the next scroll would start while the
        // game is still closing.
        WaitUntil("the game has closed", [&] { return !Providers().IsOpen.Value() && CanTap(tile); });
    }
}

// One roll at a table has to move each feature on as a spin at a machine would: the rush's bar,
// the challenge and the royal chest.
TEST_F(ProvidersJourney, RollsCountForAllThatStandsBesideTheTable) {
    for (auto feature : {"dailyrush", "goldrush", "challenges", "blast", "royalchests", "leaderboards"})
        Offer(feature);
    Order("change", R"({"Level": 4})");
    CloseApp();
    EnterLobby();
    Order("chestWin");
    // With a target of 1 the single roll below completes the challenge, and its claim button
    // appears.
    Order("challenge", R"({"event": "trail", "with": {"target": 1}})");
    OpenSlot("oddsworks");
    WaitToRead("State/Bar", "0%");
    WinOn(OverSeven, R"({"dice": [6, 5]})", 2300);
    // 1 / 15 is 6.67 percent, shown rounded.
    WaitToRead("State/Bar", "7%"); // of 15 spins
    WaitToRead("IndicatorView ChallengeIndicatorStateHandler/Claim/Label", "Claim");
    Tap("Won/Skip");
    Advance(1, 0.1);
    Picture("beside");
}

// The mission is cut down to two spins. The first roll leaves "1 SPIN LEFT", the second removes
// the indicator, and the bar goes over to the time that is left.
TEST_F(ProvidersJourney, TheBonusMissionIsLostWithItsLastRoll) {
    Offer("dailyrush");
    Order("mission", R"({"count": 5, "collected": true})");
    // Read after the mission has been ordered, so that the text contains it. It is changed as text
    // and sent back whole, which leaves the other features as they were.
    std::string features = PlayerOnServer()["Features"].Write();
    for (auto [given, wanted] :
         {std::pair(R"("SpinsLeft":40)", R"("SpinsLeft":2)"), {R"("MinBet":2000)", R"("MinBet":1000)"}})
        features.replace(features.find(given), std::string_view(given).size(), wanted);
    Order("change", fmt::format(R"({{"Features": {}}})", features));
    OpenSlot("oddsworks");
    WaitToRead("BonusIndicator/Condition", "2 SPINS LEFT");
    WinOn(OverSeven, R"({"dice": [6, 5]})", 2300);
    WaitToRead("BonusIndicator/Condition", "1 SPIN LEFT");
    WinOn(OverSeven, R"({"dice": [6, 5]})", 2300);
    WaitUntilGone("BonusIndicator");
    // Just the front is compared, as the rest runs on during the two rolls.
    EXPECT_TRUE(Read("State/Bar").starts_with("08:3"));
}

TEST_F(ProvidersJourney, AMachineThatIsAskedForAtATableHasAllThatBelongsToIt) {
    for (auto feature : {"dailyrush", "lottery", "crm"})
        Offer(feature);
    // Sets what the player counts as having been shown. The offers named there stay away, and an
    // empty object lets them come again.
    const auto setOffers = [this](std::string_view shown) {
        Order("change",
              fmt::format(R"({{"Level": 3, "Features": {{"crm": {{"HasSpun": true, "Shown": {}}}}}}})", shown));
    };
    setOffers(R"({"lucky_day": 99999999999, "spin_sprint": 99999999999, "wyrmhoard": 99999999999})");
    CloseApp();
    EnterLobby();
    Open();
    WaitFor("Panel/Drum");
    GoHome();
    OpenSlot("oddsworks");
    WaitFor("RushIndicator");
    Advance(2, 0.1);
    EXPECT_FALSE(Find("Panel/Drum")) << "dice earn no tickets";

    setOffers("{}");
    // The first machine is asked for at the table, the second at the first machine, so both ways
    // of changing over are covered. Neither may leave the web view behind.
    for (auto machine : {"MoonVault", "Wyrmhoard"}) {
        Get<App::ISlotMachineManager>().StartMachine(Get<App::IMachineDataManager>().GetMachineData(machine));
        WaitForTheMachine();
        EXPECT_FALSE(Scene::FindByType<WebView>());
        WaitFor("SpinGoals/Board");
        Tap("SpinGoals/Board/Close");
        WaitUntilGone("SpinGoals");
        EXPECT_TRUE(Find("RushIndicator") && Find("Panel/Drum"));
        // The board that was just closed now counts as shown; this clears it for the next machine.
        setOffers("{}");
    }
}

TEST_F(ProvidersJourney, AMachineThatRefusesWhoComesFromATableKeepsNobodyWaiting) {
    Tap("LiveDealerButton");
    AwaitTable();
    // The answer to joining holds nothing but a seat, so the machine cannot start. By then the
    // player is on the way from the table and must end up in the lobby, not in between.
    Order("answer", R"({"command": "JOIN_ROOM", "params": {"seat": 1}})");
    Get<App::ISlotMachineManager>().StartMachine(Get<App::IMachineDataManager>().GetMachineData("MoonVault"));
    ExpectApology();
}

TEST_F(ProvidersJourney, AnOfferThatLeadsToTheLobbyLeavesTheTable) {
    Tap("LiveDealerButton");
    AwaitTable();
    Order("popup", R"({"id": 13, "with": {"btn_lnk": 2}})");
    Tap("RegularOffer/Board/Go/Button");
    WaitForTheLobby();
    EXPECT_FALSE(Providers().IsOpen.Value());
}

// Drives the round by hand to control when money arrives. While it runs, the screen holds the
// balance after the bet; the wins and the chest follow when it ends.
TEST_F(ProvidersJourney, ARoundsWinCountsOnceAndItsChestIsOffered) {
    Order("offer", R"({"royalchests": true})");
    Order("change", R"({"Level": 2})");
    CloseApp();
    EnterLobby();
    OpenSlot("Booming");
    // The page's own first report of the balance has to be over, or it would mix with the ones
    // sent below.
    Await("the page has looked at its table", [&] { return log.Text().find("Balance updated") != std::string::npos; });
    // Books the coins on the server and tells the app about them, as a provider does. Both must
    // agree, because the final check compares the screen with the server.
    const auto book = [&](int64_t coins, std::string_view more = "") {
        Order("change", fmt::format(R"({{"Coins": {}}})", coins));
        Order("push", fmt::format(R"({{"command": "PROVIDER_UPDATED_PROPERTIES", "params": {{"balance": {}{}}}}})",
                                  coins, more));
        Frames(3);
    };

    Providers().MachineState.Set(State::Running);
    // The first balance of the round is the one after the bet and is shown at once. The two rises
    // after it, to 920,000 and 950,000, are wins and have to wait.
    book(900'000);
    book(920'000);
    book(950'000, R"(, "chest": {"chest_id": "won", "chest_type": 3})");
    // The profile carries the 950,000 as well and is another way by which the win could show too
    // early.
    Get<App::IRequestService>().GetProfileData();
    Advance(2, 0.1);
    EXPECT_EQ(CoinsOnScreen(), 900'000);
    EXPECT_FALSE(Find("Cards/Won"));
    Providers().MachineState.Set(State::Idle);
    // Of the last rise, 10,000 belong to a gift that is still on its way. The balance arrives
    // before the gift is credited, and the coins must not be added twice.
    App::PendingCoins gift = Get<App::FloatingBalanceManager>().Expect(10'000, "GIFT");
    book(960'000);
    gift.Credit();
    ExpectServersBalance();

    WaitFor("Cards/Won");
    Advance(0.5);
    EXPECT_FALSE(Find("WinArea"));
    Picture("chest");
    // Counted before leaving, as the tray may have been asked for earlier; what matters is a new
    // request on the way home.
    const int asked = Requests("GET_ROYAL_CHESTS_DATA");
    Tap("HomeButton");
    WaitUntil("the tray is asked for", [&] { return Requests("GET_ROYAL_CHESTS_DATA") > asked; });
}

TEST_F(ProvidersJourney, AHostileFrameChangesNothing) {
    Tap("LiveDealerButton");
    AwaitTable();
    std::vector<std::string> heard;
    Owner listener;
    Page().MessageEmitted.Subscribe(listener, [&](const std::string& text) { heard.push_back(text); });
    // Puts a sandboxed frame into the page that tries to close the bets, once through its parent
    // and once through the bridge. It posts 'tried' last and the page passes that on, so hearing
    // it means that the attempts have been made.
    Page().AddPageLoadScript(R"(addEventListener('load', () => {
        const frame = document.createElement('iframe');
        frame.sandbox = 'allow-scripts';
        frame.srcdoc = `<script>
            parent.postMessage({event: 'round.no_more_bets'}, '*');
            window.webkit?.messageHandlers?.bridge?.postMessage({type: 'Tavrens_Game_Provider_BetClosed'});
            parent.postMessage('tried', '*');
        </script>`;
        addEventListener('message', event => event.data === 'tried' && bridge.postMessage('tried'));
        document.body.append(frame);
    });)");
    Page().Reload();
    // The quotes belong to the text, because messages arrive as JSON.
    Await("the frame has tried", [&] { return std::count(heard.begin(), heard.end(), "\"tried\"") > 0; });
    for (const std::string& message : heard)
        EXPECT_EQ(message.find("BetClosed"), message.npos);

    // Ends the page's process from outside. The app has to notice this by itself and bring the
    // player home with an apology.
    kill(Page().ProcessId(), SIGKILL);
    ExpectApology();
}

// Whichever is asked for first, the machine is the one that opens. When the table comes first, its
// request is under way already and its page must not appear later on.
TEST_F(ProvidersJourney, ATableAndAMachineThatAreAskedForAtOnceNeverBothOpen) {
    const auto machine = Get<App::IMachineDataManager>().FirstMachine();
    for (bool isMachineFirst : {true, false}) {
        SCOPED_TRACE(isMachineFirst);
        if (!isMachineFirst) Providers().OpenLiveDealer();
        Get<App::ISlotMachineManager>().StartMachine(machine);
        if (isMachineFirst) Providers().OpenLiveDealer();
        WaitForTheMachine();
        EXPECT_FALSE(Scene::FindByType<WebView>());
        GoHome();
    }
}

TEST_F(ProvidersJourney, AGameThatCannotOpenEndsInTheLobby) {
    // A page that the server does not have, two local ports without a game and an address that is
    // not of the web: each must lead to the same apology, and the next round shows that the lobby
    // still works after it.
    for (const std::string& url : {GameServer().Address() + "/tables/none.html", std::string("http://127.0.0.1:9/"),
                                   std::string("http://127.0.0.1:2/"), std::string("file:///")}) {
        AnswerWith(url);
        Tap("LiveDealerButton");
        ExpectApology();
    }
    // The web view's program is static and outlives this test, so the old name is kept and put
    // back for the tests that follow.
    const std::string program = std::exchange(WebView::Program, "missing");
    Tap("LiveDealerButton");
    ExpectApology();
    WebView::Program = program;
}

}
