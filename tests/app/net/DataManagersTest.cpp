/*
 * Feeds the data managers with server messages written out as JSON and checks what they then hold,
 * announce and ask for. The fixture binds the real managers into one container and puts a single
 * recording object in place of the services around them. A test usually begins with Login, which
 * delivers a complete login message, and goes on with Says for single answers. The managers keep
 * their state through a test, so the expected values build on the steps before them.
 */
#include "app/core/session/PlayerPrefs.h"
#include "app/net/data/BalanceManager.h"
#include "app/net/data/BetsDataManager.h"
#include "app/net/data/HourlyBonusDataManager.h"
#include "app/net/data/MachineDataManager.h"
#include "app/net/data/PromoBoxDataManager.h"
#include "app/net/data/SocialDataManager.h"
#include "app/net/data/StoreDataManager.h"
#include "app/net/data/UserSettingsDataManager.h"
#include "app/net/login/ILoginManager.h"
#include "app/net/requests/IRequestService.h"
#include "app/ui/images/IImageDownloadManager.h"
#include "tests/app/net/ServerTest.h"

#include <fmt/ranges.h>

namespace Tests {

namespace {

// One object plays three services and does no work of its own. It writes down requests, counts
// waits and keeps the callbacks of images, so that a test decides when a picture is done.
class Neighbours : public IRequestService, public ILoginManager, public IImageDownloadManager {
public:
    void SendExtensionRequest(std::string_view command, KeyValueObject parameters) override {
        // Leaves a space after each entry, so one request reads as UPDATE_USER_PREFERENCES
        // {"music":false} with a space at the end. Comparisons have to include that space.
        requests += fmt::format("{} {} ", command, parameters.ToJson().View().Write());
    }
    bool IsReady() const override { return waiting == 0; }
    // The name is ignored and only the number of waits is kept, so registering the same name twice
    // counts as two.
    void RegisterWaitObject(std::string_view) override { ++waiting; }
    // Stays at zero when more waits are ended than were begun, which keeps IsReady meaningful.
    void UnRegisterWaitObject(std::string_view) override { waiting = std::max(0, waiting - 1); }
    void LoadTexture(const std::string&, std::function<void(Asset<Texture>)>, bool, std::string_view) override {}
    bool RemoveAsset(const std::string&) override { return false; }
    void LoadImage(const std::string& url, Ref<Image>, std::function<void(const std::string&)> onDone, bool,
                   std::string_view, bool) override {
        // Nothing is loaded. The test calls the stored function itself, with the address for
        // success or an empty text for failure.
        images.emplace_back(url, onDone);
    }

    std::string requests;
    int waiting = 0;
    std::vector<std::pair<std::string, std::function<void(const std::string&)>>> images;
};

class DataManagersTest : public ServerTest {
public:
    DataManagersTest() {
        // Both stores are emptied before the managers exist, because switches and the token are
        // written to them and would carry over from the test before.
        Settings::Plain().DeleteAll();
        Settings::Protected().DeleteAll();
        // All three interfaces lead to the same object, so a test sees in one place what the
        // managers asked of any of them.
        container.BindInstance(neighbours).As<IRequestService, ILoginManager, IImageDownloadManager>();
        container.BindNone<IBIManager>();
        Bind<MachineDataManager, IMachineDataManager>();
        Bind<PromoBoxDataManager, IPromoBoxDataManager>();
        Bind<HourlyBonusDataManager, IHourlyBonusDataManager>();
        Bind<UserSettingsDataManager, IUserSettingsDataManager>();
        Bind<SessionSettingsDataManager, ISessionSettingsDataManager>();
        Bind<BalanceManager, IBalanceManager>();
        Bind<BetsDataManager, IBetsDataManager>();
        Bind<StoreDataManager, IStoreDataManager>();
        Bind<SocialDataManager, ISocialDataManager>();
        // Comes after all the bindings. The wait for the banners' pictures is already registered
        // when a test body begins.
        container.Start();
    }
    template <class C, class I>
    void Bind() {
        // The keyword template is needed because the type of the bound object depends on C;
        // without it the compiler would read the angle bracket as a comparison.
        container.Bind<C>().template As<I>();
    }
    // The second argument goes inside the braces of the preferences. The first goes behind them,
    // so it must begin with a comma, as in , "auth_token": "token". Doubled braces are literal
    // ones for fmt. Tests count on the values here: 1000 coins, bonus 1 and 60 seconds.
    void Login(std::string_view more = "", std::string_view preferences = R"("sound": true)") {
        Says("ZONE_LOGIN", fmt::format(R"({{"profile": {{"lvl": 3, "gems": 0, "hb_time": 60, "name": "Ann",
             "hb_count": 1, "cash": 1000, "xp_percentage": 45}}, "preferences": {{{}}}{}}})",
                                       preferences, more));
    }

    Neighbours neighbours;
};

}

// Follows one balance through all that can hold back the server's figure: a machine, the daily
// wheel, a lock, coins still flying and numbers out of range. Each step starts from the balance
// the last one left.
TEST_F(DataManagersTest, TheServersBalanceCountsUnlessSomethingIsInItsWay) {
    auto& balance = container.Resolve<IBalanceManager>();
    // Delivers a profile with this many coins and returns the balance the manager holds
    // afterwards, whether or not it took the figure.
    auto profile = [&](double cash) {
        Says("GET_USER_PROFILE", fmt::format(R"({{"cash": {}}})", cash));
        return balance.CurrentBalance().Value();
    };
    Login();
    EXPECT_EQ(balance.CurrentBalance().Value(), 1000);

    app.IsInMachine().Set(true);
    EXPECT_EQ(profile(1), 1000) << "in a machine";
    balance.ModifyBalance(-300, "SPIN_PLACE_BET");
    EXPECT_EQ(balance.CurrentBalance().Value(), 700);
    EXPECT_EQ(balance.PreviousBalance().Value(), 1000);
    // In a machine the server's figure counts only after CatchUp. The win of 500 then takes 700 to
    // 1200, so the answer of 700 is out of date and is passed over, and the next one, 1300, is
    // taken.
    balance.CatchUp();
    balance.ModifyBalance(500, "SPIN_RESPONSE");
    EXPECT_EQ(profile(700), 1200) << "asked for before the win was collected";
    EXPECT_EQ(profile(1300), 1300) << "asked for again";
    balance.CatchUp();
    balance.ModifyBalance(200, "SPIN_RESPONSE");
    // A second CatchUp while the first is unanswered means two answers are due. The first, 1300,
    // lacks the win of 200 and must not undo the 1500.
    balance.CatchUp();
    EXPECT_EQ(profile(1300), 1500) << "the first answer of two";
    EXPECT_EQ(profile(1500), 1500);
    // Cleared so that the check below sees only what this last profile causes. Having caught up,
    // the manager ignores the figure of 1 and sends no request.
    neighbours.requests.clear();
    EXPECT_EQ(profile(1), 1500) << "it has caught up";
    EXPECT_EQ(neighbours.requests, "") << "and asks no more";
    balance.ModifyBalance(-800, "SPIN_PLACE_BET");
    app.IsInMachine().Set(false);

    app.activeScreen = "DailySpinScreen";
    EXPECT_EQ(profile(1), 700) << "on the daily wheel";
    app.activeScreen.clear();

    balance.LockBalance("WOTScreen");
    // A lock is released only under the name that set it, so this call leaves it in place.
    balance.UnLockBalance("another");
    EXPECT_EQ(profile(1), 700) << "locked";
    balance.UnLockBalance("WOTScreen");

    auto coins = MakeOwner<Owner>();
    // Coins announced but not yet shown are taken off the server's figure: 1000 less 200 gives
    // 800. From the 700 before, that is the delta of 100 in the log.
    balance.RegisterBalanceUpdate(*coins, 200);
    EXPECT_EQ(profile(1000), 800) << "without the coins that still fly";
    EXPECT_TRUE(log.Has("<Color=#FF0000FF>\nBalance Update (data) - previousBalance: 700, balance: 800, delta: 100"))
        << "a correction";
    EXPECT_EQ(profile(1000), 800);
    // The announced amount lasts as long as its owner. Once that is gone, the same figure of 1000
    // counts in full.
    coins.reset(); // whoever let them fly is gone
    EXPECT_EQ(profile(1000), 1000);

    // The total equals the balance already held, so the bonus of 50 must not be added again. With
    // a total of 1050 it is.
    Says("COLLECT_STORE_BONUS", R"({"totalCoins": 1000, "coinBonus": 50})");
    EXPECT_EQ(balance.CurrentBalance().Value(), 1000) << "known already";
    Says("COLLECT_STORE_BONUS", R"({"totalCoins": 1050, "coinBonus": 50})");
    EXPECT_EQ(balance.CurrentBalance().Value(), 1050);

    // A signed 64-bit integer ends near 9.22e18 on either side, so 9.3e18 does not fit. The whole
    // answer is dropped, including its readable total of 2000.
    Says("COLLECT_STORE_BONUS", R"({"totalCoins": 2000, "coinBonus": -9.3e18})");
    EXPECT_EQ(balance.CurrentBalance().Value(), 1050) << "no number of coins";
    coins = MakeOwner<Owner>();
    // An amount out of range is not held back either, so the profile of 1100 counts in full.
    balance.RegisterBalanceUpdate(*coins, 9.3e18);
    EXPECT_EQ(profile(1100), 1100);
    EXPECT_EQ(profile(-9.3e18), 1100);
}

// A message is taken whole or not at all. Each case has one part that cannot be read, and besides
// leaving the state alone it must log exactly one error.
TEST_F(DataManagersTest, WhatMakesNoSenseChangesNothing) {
    // Gives the managers something to lose, since a change from empty to empty would not show.
    Login(R"(, "lobbies": [{"tiles_config": {"0": [{"id": 1}]}}], "promo_boxes": {"1": []})");
    Says("JOIN_ROOM", R"({"m_info": {"bets": [100]}})");
    // Puts one figure from each of six managers into a line, so that a single comparison covers
    // them all.
    auto state = [&] {
        return fmt::format("{} {} {} {} {} {}", container.Resolve<IBalanceManager>().CurrentBalance().Value(),
                           container.Resolve<IBetsDataManager>().Bets.Value().size(),
                           container.Resolve<IMachineDataManager>().LobbyMachines().Value().size(),
                           container.Resolve<IPromoBoxDataManager>().PromoBoxData.Value().size(),
                           container.Resolve<IHourlyBonusDataManager>().HourlyBonusCountdown.Value(),
                           container.Resolve<IStoreDataManager>().StoreData.Value().size());
    };
    const std::string before = state();
    // The profile is sound but differs from the first login, with 1 coin and 1 second instead of
    // 1000 and 60. If the good half of a bad message were taken, the state would show it.
    const auto login = [](std::string_view more) {
        return fmt::format(
            R"({{"preferences": {{}}, "profile": {{"lvl": 1, "gems": 0, "hb_time": 1, "name": "", "hb_count": 1,
                             "cash": 1, "xp_percentage": 1}}, {}}})",
            more);
    };
    struct Case {
        std::string_view command;
        std::string json;
    };
    // Two of the numbers lie just past a limit: 9223372036854775808 is one more than a signed
    // 64-bit integer holds, and 2147483648 one more than a signed 32-bit one.
    for (auto& [command, json] : {
             Case{"ZONE_LOGIN", login(R"("lobbies": {"a": 1})")},
             Case{"ZONE_LOGIN", login(R"("lobbies": [{"tiles_config": {"first": []}}])")},
             Case{"ZONE_LOGIN", login(R"("promo_boxes": [1, 2])")},
             Case{"ZONE_LOGIN", login(R"("update_required": "PERHAPS")")},
             Case{"ZONE_LOGIN", login(R"("wot_data": {})")},
             Case{"GET_USER_PROFILE", R"({"cash": "many"})"},
             Case{"GET_USER_PROFILE", R"({"cash": 1, "lvl": 9223372036854775808})"},
             Case{"GET_USER_PROFILE", R"({"cash": 1, "avatarId": 2147483648})"},
             Case{"GET_USER_PROFILE", R"({"cash": 1, "lvl": 1.5})"},
             Case{"JOIN_ROOM", R"({"m_info": {"bets": [1, [2]]}})"},
             Case{"JOIN_ROOM", R"({"m_info": {}, "slot_config": {}})"},
             Case{"COLLECT_HOURLY_BONUS", R"({"timeToNextBonus": null, "hb_count": 1})"},
             Case{"GET_STORE_ITEMS", R"({"offers": {}})"},
         }) {
        // Counted anew for each case, because the capture keeps the errors of the earlier ones.
        const int errors = log.Count(Log::Level::Error);
        Says(std::string(command), json);
        EXPECT_EQ(state(), before) << json;
        EXPECT_EQ(log.Count(Log::Level::Error), errors + 1) << json;
    }
}

TEST_F(DataManagersTest, BetsFollowTheMachineAndTheLevel) {
    auto& bets = container.Resolve<IBetsDataManager>();
    int newMaxBets = 0;
    bets.OnNewMaxBet.Subscribe(owner, [&] { ++newMaxBets; });
    Says("JOIN_ROOM", R"({"m_info": {"bets": [100, 200, 500], "recommendedBet": 200}})");
    // The index counts from zero, so 200 among 100, 200 and 500 is at 1.
    EXPECT_EQ(bets.RecommendedBetIndex, 1);
    Says("JOIN_ROOM", R"({"m_info": {"bets": [100, 200, 500], "recommendedBet": 300}})");
    EXPECT_EQ(bets.RecommendedBetIndex, 2) << "the last one when none is equal";

    // The highest bet goes from 500 to 500.0001, too small a difference to be announced as a new
    // maximum. The rise to 1000 in the next message is announced.
    Says("LVL_UP", R"({"tier": 1, "lvlUp": 2, "updatedBets": {"bets": [50, 100, 500.0001]}})");
    EXPECT_EQ(bets.Bets.Value().front(), 50);
    EXPECT_EQ(newMaxBets, 0);
    Says("LVL_UP", R"({"tier": 1, "lvlUp": 3, "updatedBets": {"bets": [100, 1000]}})");
    EXPECT_EQ(newMaxBets, 1);
    // A level without new bets leaves the list as it was, with the two from the level before.
    Says("LVL_UP", R"({"tier": 1, "lvlUp": 4})");
    EXPECT_EQ(bets.Bets.Value().size(), 2u);
    // A machine that names no bets puts the index back to 0, so that it does not keep pointing
    // into the list of another machine.
    Says("JOIN_ROOM", R"({"m_info": {}})");
    EXPECT_EQ(bets.RecommendedBetIndex, 0);
}

TEST_F(DataManagersTest, SwitchesAreStoredAndTheServerHearsOfChanges) {
    auto& settings = container.Resolve<IUserSettingsDataManager>();
    EXPECT_TRUE(settings.EffectsEnabled.Value());
    EXPECT_FALSE(settings.SpinSpeed.Value());
    // Agrees with what the switches hold at the start, so the first login gives no reason to send
    // anything.
    constexpr std::string_view asStored =
        R"("sound": true, "music": true, "vibrations": true, "full_screen": true, "bonus_push": true,
           "promotions_push": true)";
    Login("", asStored);
    EXPECT_EQ(neighbours.requests, "");

    // Both switches change but only the music is reported; the spin speed is kept on the device
    // alone.
    settings.MusicEnabled.Set(false);
    settings.SpinSpeed.Set(true);
    EXPECT_EQ(neighbours.requests, R"(UPDATE_USER_PREFERENCES {"music":false} )");
    // The fallback is the opposite of the expected value here and in the next line, so a switch
    // that was never stored would fail the check.
    EXPECT_FALSE(PlayerPrefsHelper::Get(PlayerPrefsKey::MusicVolume, true));
    EXPECT_TRUE(PlayerPrefsHelper::Get(PlayerPrefsKey::SpeedSpin, false));

    Login("", asStored);
    EXPECT_TRUE(settings.MusicEnabled.Value()) << "the server's word counts";
    EXPECT_TRUE(settings.SpinSpeed.Value()) << "but not on what it is never told";
}

TEST_F(DataManagersTest, TheSessionKeepsItsTokenInProtectedStorage) {
    auto& session = container.Resolve<ISessionSettingsDataManager>();
    // The interval has a value before any login, and the server's setting then replaces it.
    EXPECT_EQ(session.JackpotPoolInterval.Value(), 30);
    Login(R"(, "auth_token": "token", "rate_us_bonus": true, "settings": {"machine_jackpot_poll_interval_sec": 5})");
    EXPECT_EQ(session.JackpotPoolInterval.Value(), 5);
    EXPECT_TRUE(session.RateUsEligible.Value());
    // The token must be in the protected store and, as the next line checks, have no copy in the
    // plain one.
    EXPECT_EQ(Settings::Protected().Text("AuthToken"), "token");
    EXPECT_FALSE(Settings::Plain().Has("AuthToken"));
    Says("GET_RATE_US_BONUS", R"({"rate_us_bonus": 500})");
    EXPECT_EQ(session.RateUsBonus.Value(), 500);
}

TEST_F(DataManagersTest, TheHourlyBonusCountsOnFromEveryAnswer) {
    auto& bonus = container.Resolve<IHourlyBonusDataManager>();
    bonus.UpdateState.Subscribe(owner, [this] { app.Note("update"); });
    bonus.OnBonusCollected.Subscribe(owner, [this] { app.Note("collected"); });
    // Taking the notes empties them, so each line shows only the signals since the last call.
    auto state = [&] {
        return fmt::format("{} {} {}: {}", bonus.HourlyBonusIndex.Value(), bonus.HourlyBonusCountdown.Value(),
                           bonus.CollectedAmount.Value(), app.TakeNotes());
    };
    Login();
    EXPECT_EQ(state(), "1 60 0: update");
    // Five thousand million does not fit into 32 bits, so the amount must be kept in a wider type.
    Says("COLLECT_HOURLY_BONUS", R"({"hb_count": 2, "timeToNextBonus": 3600, "coinBonus": 5000000000})");
    EXPECT_EQ(state(), "2 3600 5000000000: collected");
    Says("GET_USER_PROFILE", R"({"hb_count": 3, "hb_time": 7200})");
    EXPECT_EQ(state(), "3 7200 5000000000: update");
    // The time to the next bonus is absent, so the count of 4 is not taken either and no signal is
    // sent.
    Says("COLLECT_HOURLY_BONUS", R"({"hb_count": 4})");
    EXPECT_EQ(state(), "3 7200 5000000000: ") << "unreadable";
}

TEST_F(DataManagersTest, FavoritesHaveALobbyOfTheirOwn) {
    // Column 1 is written before column 0 on purpose: the lobby must list its columns by number,
    // not in the order of the message.
    constexpr std::string_view tiles = R"("tiles_config": {"1": [{"clientName": "C", "id": 3}],
        "0": [{"clientName": "A", "id": 1, "level": 7, "bigSymbolMachine": true}, {"clientName": "B", "id": 2}]})";
    auto& machines = container.Resolve<IMachineDataManager>();
    // Logs in with these lobbies and writes out the result. Each column is its number followed by
    // its machines, and an exclamation mark stands for a big symbol machine, as in 0A!B.
    auto lobbiesOf = [&](std::string_view lobbies) {
        Login(fmt::format(R"(, "lobbies": [{}])", lobbies));
        std::string shown;
        for (auto& lobby : machines.Lobbies().Value()) {
            shown += lobby.Name + ":";
            for (auto& [index, column] : lobby.Tiles) {
                shown += fmt::format(" {}", index);
                for (auto& machine : column)
                    shown += machine->ClientName + (machine->IsBigSymbolMachine ? "!" : "");
            }
            shown += "; ";
        }
        return shown;
    };
    const std::string all = fmt::format(R"({{"name": "All", {}}})", tiles);
    struct Case {
        std::string lobbies, shown;
    };
    // With two lobbies or more and none for favorites, an empty one is put in third place; a
    // single lobby gets none. In the last case the unknown "gone" is left out, repeats stay, and C
    // A B C B falls into columns of two: CA, BC and B. A has no mark there, since the favorite is
    // a copy that is not big.
    for (auto& [lobbies, shown] : {
             Case{"", ""},
             Case{all, "All: 0A!B 1C; "},
             Case{all + R"(, {"name": "New"})", "All: 0A!B 1C; New:; Favorites:; "},
             Case{all + R"(, {"name": "New"}, {"name": "Old"})", "All: 0A!B 1C; New:; Favorites:; Old:; "},
             Case{R"({"name": "FAVORITES"}, )" + all, "Favorites:; All: 0A!B 1C; "},
             Case{all + R"(, {"favorites_machines": ["C", "A", "gone", "B", "C", "B"]})",
                  "All: 0A!B 1C; Favorites: 0CA 1BC 2B; "},
         })
        EXPECT_EQ(lobbiesOf(lobbies), shown);

    // Counts the last case: three machines in the first lobby and five favorites, repeats
    // included.
    EXPECT_EQ(machines.LobbyMachines().Value().size(), 8u);
    EXPECT_EQ(machines.FirstMachine()->ClientName, "A");
    EXPECT_TRUE(machines.GetMachineData("A")->IsBigSymbolMachine) << "not the copy";
    EXPECT_EQ(machines.GetUnlockLevel(1), 7);
    // A machine that is not known counts as open from level 1.
    EXPECT_EQ(machines.GetUnlockLevel("gone"), 1);
}

// A machine's picture path depends on its kind. A provider comes before the big symbol flag, which
// is still set in the last checks. For a provider the name is put in small letters and loses its
// space, hyphen and exclamation mark.
TEST(MachineData, NamesItsPictures) {
    MachineData machine;
    machine.ClientName = "Gold Coin-Run!";
    EXPECT_EQ(machine.IconAddressablesPath(), "velmoraicons/Gold Coin-Run!");
    machine.IsBigSymbolMachine = true;
    EXPECT_EQ(machine.IconAddressablesPath(), "BigMachineIcons[Gold Coin-Run!]");
    machine.ProviderMachineId = "7";
    machine.Provider = "Booming";
    EXPECT_EQ(machine.IconAddressablesPath(), "boomingicons/booming_goldcoinrun");
    EXPECT_EQ(machine.IconAnimationName(), "booming_goldcoinrun");
}

TEST_F(DataManagersTest, TheStartWaitsForTheFirstPictureOfEachBanner) {
    // The wait exists before any login, so the start cannot be taken for ready before the banners
    // are known.
    EXPECT_EQ(neighbours.waiting, 1);
    Login(R"(, "promo_boxes": {"1": [{"bg": "a"}, {"bg": "b"}], "2": [{"bg": "c"}], "3": []})");
    // The three boxes ask for two pictures: "a" as the first of box 1 and "c" for box 2. The
    // second picture of box 1 is not waited for, and the empty box asks for none.
    ASSERT_EQ(neighbours.images.size(), 2u);
    EXPECT_EQ(neighbours.images[1].first, "c");
    neighbours.images[0].second("a");
    EXPECT_EQ(neighbours.waiting, 1);
    // An empty text reports a failure. It ends the wait like a success, since a picture that
    // cannot be loaded must not hold up the start for good.
    neighbours.images[1].second(""); // could not be loaded
    EXPECT_EQ(neighbours.waiting, 0);

    // Later boxes replace the old ones, but no more pictures are requested for them here; that
    // belongs to the start.
    Says("GET_PROMO_BOXES", R"({"9": [{"bg": "d"}]})");
    EXPECT_EQ(container.Resolve<IPromoBoxDataManager>().PromoBoxData.Value().begin()->first, "9");
    EXPECT_EQ(neighbours.images.size(), 2u);
}

TEST_F(DataManagersTest, TheStoreShowsTheBiggestOffersFirst) {
    auto& store = container.Resolve<IStoreDataManager>();
    Says("GET_STORE_ITEMS", R"({"storeBonus": null, "bonusTimeLeft": 9, "offers": [{"coins": 500, "price": 1},
        {"coins": 2000, "price": 3}, {"coins": 2000, "price": 2}]})");
    std::vector<double> prices;
    for (auto& offer : store.StoreData.Value())
        prices.push_back(offer.Price);
    // The order is by coins, not by price. The two offers of 2000 coins stay as they came, the one
    // for 3 before the one for 2.
    EXPECT_EQ(prices, (std::vector<double>{3, 2, 1}));
    // A bonus given as null leaves no value at all, which differs from the 0 that follows a
    // collection without an amount.
    EXPECT_FALSE(store.StoreBonusCoinBonus.Value());
    Says("COLLECT_STORE_BONUS", R"({"bonusTimeLeft": 10})");
    EXPECT_EQ(store.StoreBonusCoinBonus.Value(), 0);
    EXPECT_EQ(store.StoreBonusTimeLeft.Value(), 10);
    // One second more than the 10 that were left, to show that the countdown stops at 0 and does
    // not turn negative.
    Advance(11);
    EXPECT_EQ(store.StoreBonusTimeLeft.Value(), 0) << "for who asks when it is due";
}

TEST_F(DataManagersTest, PlayersComeGoAndChangeSeats) {
    auto& social = container.Resolve<ISocialDataManager>();
    // Writes each player as name, seat and previous seat, in the order of the list; -1 means there
    // was no earlier seat.
    auto players = [&] {
        std::string shown;
        for (auto& player : social.PlayersData)
            shown += fmt::format("{}{}({}) ", player.Name, player.Seat, player.PreviousSeat);
        return shown;
    };
    auto enters = [&](std::string_view name, int seat) {
        Says("ENTER_EXIT",
             fmt::format(R"({{"seat": {}, "action": 0, "player": {{"name": "{}", "seat": {}}}}})", seat, name, seat));
        return players();
    };
    Says("ROOM_STATUS", R"({"players": [{"name": "Ann", "seat": 2}, {"name": "Bob", "seat": 3}]})");
    EXPECT_EQ(players(), "Ann2(-1) Bob3(-1) ");
    // A player who enters again is moved rather than listed twice: Ann leaves seat 2, goes to the
    // end of the list and keeps 2 as her previous seat.
    EXPECT_EQ(enters("Ann", 4), "Bob3(-1) Ann4(2) ");
    EXPECT_EQ(enters("Ann", 1), "Bob3(-1) Ann1(2) ");
    EXPECT_EQ(enters("Eve", 3), "Bob3(-1) Ann1(2) ") << "the seat is taken";
    EXPECT_EQ(enters("Eve", 5), "Bob3(-1) Ann1(2) Eve5(-1) ");
    // Action 1 empties a seat, so Bob goes. Seat 9 has nobody and a room status without players
    // says nothing, so neither of the next two messages changes the list.
    Says("ENTER_EXIT", R"({"seat": 3, "action": 1})");
    Says("ENTER_EXIT", R"({"seat": 9, "action": 1})");
    Says("ROOM_STATUS", "{}");
    EXPECT_EQ(players(), "Ann1(2) Eve5(-1) ");

    std::string said;
    // Adds text and id of each message without a gap, so "Hello" with id "1" becomes Hello1.
    social.OnResponseReceived.Subscribe(owner, [&](auto& message) { said += message.TextValue + message.MessageId; });
    social.ChatTexts.Set({{"1", "Hello"}});
    Says("CHAT", R"({"chat_message": "1", "sender_seat": 1})");
    // There is no text for this id, so the text is empty and the id alone is passed on. The
    // message after it names no sender's seat and is not passed on at all.
    Says("CHAT", R"({"chat_message": "Emoji_2", "sender_seat": 1})");
    Says("CHAT", R"({"chat_message": "1"})");
    EXPECT_EQ(said, "Hello1Emoji_2");
}

}
