// Every machine that has a definition, played on the wire and read with the engine's own readers.
#include "engine/core/definition/DefinitionReader.h"
#include "engine/core/result/SpinResult.h"
#include "tests/server/MachineFiles.h"
#include "tests/server/ServerFixture.h"

namespace {

using namespace Tests;
using namespace KVR::SlotEngine::Client;
namespace fs = std::filesystem;
using Grid = std::vector<std::string>;

// A missing field gives an empty grid, so that laying it on the reels does nothing.
Grid GridOf(JsonView json) {
    return json.IsArray() ? FromJson<Grid>(json) : Grid();
}

// Adds up the numbers themselves or, with a key, that field of each entry, and stops after count
// entries. Negative values count as 0: 5, -1, 3 give 8, and only 5 with a count of 2.
int64_t Sum(JsonView list, std::string_view key = "", std::size_t count = SIZE_MAX) {
    int64_t sum = 0;
    for (std::size_t i = 0; i < std::min(list.Count(), count); ++i)
        sum += std::max<int64_t>((key.empty() ? list[i] : list[i][key]).Integer(), 0);
    return sum;
}

// Does to the reels what the client does, game after game.
class Reels {
public:
    // Takes one game from the symbols the reels stopped on to its final ones. The order matters:
    // what is stuck is moved first and laid over the reels, then symbols change, and only then are
    // final and winning symbols compared. The stuck ones stay in this object, so games must be
    // passed in the order they are played.
    void Expect(JsonView game) {
        Grid shown = GridOf(game["reel_symbols"]);
        // Reels count from 1. Rows do too within the window, as index 0 is the symbol above it. A
        // place outside of the grid throws.
        auto at = [&](int64_t x, int64_t y) -> char& { return shown.at(std::size_t(x - 1)).at(std::size_t(y)); };
        // Calls put for each mark that is not a dot: "..W" as the second text becomes put(2, 3,
        // 'W').
        auto lay = [&](JsonView marks, auto put) {
            for (int64_t x = 1; const std::string& reel : GridOf(marks)) {
                for (std::size_t row = 0; row < reel.size(); ++row)
                    if (reel[row] != '.') put(x, int64_t(row) + 1, reel[row]);
                ++x;
            }
        };
        // A place can hold one stuck symbol only, so a second one for it is an error.
        auto stick = [&](int64_t x, int64_t y, char symbol) {
            EXPECT_TRUE(_stuck.emplace(Place(x, y), symbol).second);
        };
        // A game without this field is one that holds nothing, so all symbols must have been
        // released before it.
        if (!game["newly_stuck_symbols"].Exists()) EXPECT_TRUE(_stuck.empty()) << "let go of too early";
        lay(game["transferred_symbols"], stick);
        Roam(game["roaming_symbols"]);
        for (auto [place, symbol] : _stuck)
            at(place.first, place.second) = symbol;
        // These symbols must already lie on the reels, the stuck ones included, before they are
        // held for the next game.
        lay(game["newly_stuck_symbols"], [&](int64_t x, int64_t y, char symbol) {
            EXPECT_EQ(at(x, y), symbol);
            stick(x, y, symbol);
        });
        lay(game["post_spin_changes"]["changed_symbols"],
            [&](int64_t x, int64_t y, char symbol) { at(x, y) = symbol; });
        // These features name their cells by reel and row instead of sending a grid. They are
        // applied in this order, and a later one overwrites an earlier one in the same cell.
        for (auto key : {"expansions", "explosions", "randoms"})
            for (auto& [i, group] : game[key].Entries())
                for (auto& [k, cell] : group["symbol_replacements"].Entries())
                    at(cell["x"].Integer(), cell["y"].Integer()) = cell["symbol"].Text()[0];
        EXPECT_EQ(shown, GridOf(game["final_reel_symbols"]));
        lay(game["winning_symbols"], [&](int64_t x, int64_t y, char symbol) { EXPECT_EQ(at(x, y), symbol); });

        // The last respin is the one whose index equals the count, such as 3 of 3. The -1 keeps a
        // game that has no respin index from passing for one.
        const bool isLastRespin =
            game["respins_early_end"].Bool() || game["respin_index"].Integer(-1) == game["respin_count"].Integer();
        if (game["remove_stuck_symbols"].Bool() || isLastRespin) _stuck.clear();
        // Comes after the clearing, so that these symbols survive it and are there in the next
        // game.
        lay(game["delayed_stuck_symbols"], stick);
    }
    bool HoldsAny() const { return !_stuck.empty(); }

private:
    using Place = std::pair<int64_t, int64_t>;

    // Moves all stuck symbols at once. The old places are read from a copy, because one symbol may
    // go where another has just left: from reel 1 to 2 while that one goes from 2 to 3.
    void Roam(JsonView moves) {
        if (moves.Count() == 0) return;
        const auto before = std::exchange(_stuck, {});
        for (auto& [i, move] : moves.Entries())
            _stuck[{move["new_x"].Integer(), move["new_y"].Integer()}] =
                before.at({move["old_x"].Integer(), move["old_y"].Integer()});
        // Fewer symbols than before mean that two met in one place, or that one was given no move.
        EXPECT_EQ(_stuck.size(), before.size());
    }

    std::map<Place, char> _stuck;
};

// Runs a server of its own on a copy of the data. The database stays the same when SitDown starts
// the server anew, which is how the tests below restart it in the middle of a round.
class Machines : public Tests::ServerFixture {
protected:
    static constexpr int64_t Id = 1, Bet = 1000;

    ~Machines() override { fs::remove_all(data); }

    // At a server whose lobby has this machine only, and which knows the player again when it is started anew.
    JsonView SitDown(const std::string& machine) {
        // Copied once for each test; later calls only rewrite the lobby, so the machine and its
        // level can change between them.
        if (!fs::exists(data)) fs::copy("server/data", data, fs::copy_options::recursive);
        std::ofstream(data + "/lobbies.json") << fmt::format(
            R"({{"lobbies": [{{"tiles_config": {{"0": [{{"id": 1, "level": {}, "clientName": "{}"}}]}}}}]}})", level,
            machine);
        name = machine;
        // Putting in the new server ends the old one first, so the two never share the database.
        // The fixed seed repeats the same rounds in each run.
        server.emplace(Server::Settings{.database = database, .data = data, .seed = 5, .needsMachineBundles = false});
        guest = SignIn(*server, "phone");
        return Ask(*guest, "JOIN_ROOM", KeyValueObject().Put("slotId", Id));
    }
    void Force(std::string_view kind) { Order(*server, "round", fmt::format(R"({{"kind": "{}"}})", kind)); }
    // A bet of 0 goes on with an open round. Choices count from 1, and 0 sends none.
    Json Spin(int64_t bet = Bet, int choice = 0) {
        auto parameters = KeyValueObject().Put("bet", bet).Put("slotId", Id);
        if (choice > 0) parameters.Put("choiseIndex", choice);
        Json answer(Ask(*guest, "SES_SPIN", parameters));
        // Coins for a new level land in the same balance as the wins, so they are summed up here
        // for Booked to take off again.
        for (auto& [i, level] : guest->Last("LVL_UP")["levels"].Entries())
            gifts += level["coins"].Integer();
        return answer;
    }
    // An answer without a result, such as a refusal, becomes an empty object and not a parsing
    // error.
    static Json ResultOf(const Json& answer) { return Json::Parse(answer["rawSesData"].Text("{}")); }
    // The balance as bets and wins alone have made it.
    int64_t Booked() { return Coins(*server) - gifts; }
    void Collect() { Ask(*guest, "COLLECT_SPIN_BONUS", KeyValueObject().Put("machine_name", name)); }

    const std::string data = database + ".data";
    std::string name;
    int level = 1; // that the machine asks for
    std::optional<Server::GameServer> server;
    // Declared after the server, and so destroyed before it.
    std::unique_ptr<Guest> guest;
    int64_t gifts = 0; // for new levels
};

// Plays complete rounds through the engine's own result reader and checks at each step that the
// server's books agree. Each answer passes through Read, which checks its sums and hands its slot
// games to the reels.
class EachMachine : public Machines, public testing::WithParamInterface<std::string> {
protected:
    // Walks through a round as the engine does. Gives the winType of its last answer.
    int64_t PlayRound(int option) {
        const int64_t before = Booked();
        Json answer = Spin();
        EXPECT_EQ(answer["error"].Text(), "");
        const auto result = Read(answer);
        bool hasFreeSpins = false, hasSummary = false;
        while (!result->CompletedAllGames() && !HasFailure()) {
            // The games at hand are used up but the round is not over, so the next answer is
            // fetched and joined to the same result.
            if (!result->HasNextGameResult()) answer = AskOn(*result, option, before);
            // Has to be taken before the game is processed, as processing may open a bonus that
            // this game does not yet belong to.
            const auto open = result->GetBonusTracker();
            const auto game = result->ProcessGameResult();
            EXPECT_EQ(game->game_mode_name, open ? open->bonusPrize->game_name : "main");
            // The first turn of a wheel is already counted by processing the game, so a wheel with
            // 2 picks needs one more merge and a wheel with 1 none.
            for (int turn = 1; game->type == SDF::GameType::WHEEL && turn < game->total_picks; ++turn)
                result->MergeAndUpdateBonusTracker();
            hasFreeSpins |= game->is_free_spin;
            // Whatever goes beyond a single game on the reels ends in a summary, and the server
            // must then say that it waits for the player to collect.
            hasSummary |= game->is_free_spin || game->type != SDF::GameType::SLOT || game->respin_index > 0;
            // One game can end more than one bonus.
            while (result->ProcessedBonus())
                result->ClearLastBonus();
        }
        EXPECT_FALSE(result->GetBonusTracker()) << "a bonus is left open";
        EXPECT_EQ(answer["ready_to_collect"].Bool(), hasSummary);
        // Wins from free spins are held back until they are collected, all others are booked when
        // the round ends. With a bet of 1000 and 3000 won in free spins the balance is 1000 down
        // here, and 2000 up after collecting.
        EXPECT_EQ(Booked(), before - Bet + (hasFreeSpins ? 0 : result->total_coins_won));
        if (hasSummary) Collect();
        // Holds for both cases, so collecting a win that was already booked must not pay it again.
        EXPECT_EQ(Booked(), before - Bet + result->total_coins_won);
        return answer["winType"].Integer();
    }

    Reels reels;
    std::string told; // since it was last emptied

private:
    Json AskOn(SDF::SpinResult& result, int option, int64_t before) {
        EXPECT_EQ(Booked(), before - Bet) << "an open round is paid when it ends";
        // A copy, because the entry it comes from is removed before the choice is looked up.
        const auto choices = result.GetNextGameData().choices;
        if (!choices.empty()) {
            // The entry that offers the choice makes way for the games of the branch taken. Only
            // after that does the next mode tell what the server should send.
            result.sub_games.pop_front();
            result.ApplySubGameChoice(choices.at(std::size_t(option)));
            result.ApplyBonusChoice(option);
        }
        const std::string mode = result.GetNextGameMode();
        result.sub_games.pop_front();
        // The option counts from 0 here and from 1 on the wire.
        Json answer = Spin(0, choices.empty() ? 0 : option + 1);
        const auto further = Read(answer);
        EXPECT_EQ(further->game_results.at(0)->game_mode_name, mode);
        result.game_results.insert(result.game_results.end(), further->game_results.begin(),
                                   further->game_results.end());
        result.total_coins_won += further->total_coins_won;
        return answer;
    }

    // Checks that the parts of an answer add up before the engine reads it: games to the total,
    // and lines, picked prizes and sets to each game. It also keeps the text, in which the signs
    // are looked for later.
    std::shared_ptr<SDF::SpinResult> Read(const Json& answer) {
        const Json result = ResultOf(answer);
        told += result.View().Write();
        EXPECT_EQ(Sum(result["game_results"], "coins_won"), result["total_coins_won"].Integer());
        for (auto& [i, game] : result["game_results"].Entries()) {
            const auto picks = std::size_t(game["total_picks"].Integer());
            // A pick game lists more prizes than are picked, and only the first ones count: 100,
            // 200 and 300 with 2 picks make 300.
            EXPECT_EQ(Sum(game["win_results"], "coins_won") + Sum(game["coin_prizes"], "", picks) +
                          Sum(game["sets_coin_prizes"]),
                      game["coins_won"].Integer());
            EXPECT_EQ(Sum(game["jackpot_events"], "won_amount"), game["bonus_coins_won"].Integer());
            // Wheels and pick games have no reels, and leave the stuck symbols as they are.
            if (game["type"].Text() == "slot") reels.Expect(game);
        }
        return SDF::SpinResult::Read(result.View().Write());
    }
};

// What the client must find in a round of that kind.
const std::map<std::string, std::string_view> Signs{
    {"anticipation", "anticipation_reels"},
    {"big_symbol", "symbol_animations"},
    {"choices", "sub_games"},
    {"collect", "collected_symbols"},
    {"expanding_wilds", "expansions"},
    {"exploding_wilds", "explosions"},
    {"filled_reels", "winning_reels_filled_groups"},
    {"five_of_a_kind", R"("is_five_kind_won":true)"},
    {"free_spins", R"("is_free_spin":true)"},
    {"from_the_right", R"(***")"},
    {"jackpot_", R"("won_jackpot":true)"},
    {"mystery", "changed_symbols"},
    {"mystery_surge", "pre_spin_changes"},
    {"mystery_wilds", "tagged_symbols"},
    {"pattern", "winning_grid_pattern_groups_prizes"},
    {"pickem", "prizes_pickem"},
    {"pickem_level_two", R"("game_mode_name":"pickem_mode2")"},
    {"pickem_match", "sets_coin_prizes"},
    {"random_wilds", "randoms"},
    {"respins", R"("respin_index":3)"},
    {"retrigger", R"("is_free_spin":true)"},
    {"roaming_wilds", "roaming_symbols"},
    {"six_of_a_kind", R"("is_six_kind_won":true)"},
    {"spell", "flags_enabled"},
    {"sticky_wilds", R"("remove_stuck_symbols":true)"},
    {"super_free_spins", R"("game_mode_name":"freespin_mode2")"},
    {"wheel", R"("type":"wheel")"},
    {"wheel_spins", R"("total_picks":2)"},
};

TEST_P(EachMachine, EveryKindOfRoundIsReadAndBooked) {
    const Json joined(SitDown(GetParam()));
    EXPECT_EQ(SDF::ReadDefinition(Json::Parse(joined["slot_config"].Text()))->global_definitions.game_name, GetParam());
    // The value is not needed; reading it is the check that the engine understands the packet.
    FromJson<SDF::UpdatePacket>(Json::Parse(joined["game_state"].Text()));

    const auto kinds = FromJson<std::vector<std::string>>(Order(*server, "kinds", R"({"slotId": 1})")["kinds"]);
    constexpr std::size_t WinTypes = 6; // they come first
    for (std::size_t i = 0; i < kinds.size() && !HasFailure(); ++i) {
        const std::string& kind = kinds[i];
        SCOPED_TRACE(kind);
        told.clear();
        Force(kind);
        const int64_t winType = PlayRound(int(OptionWith(kind)));
        // The first six kinds are the sizes of a win, listed so that the position of each is its
        // winType.
        if (i < WinTypes) {
            EXPECT_EQ(winType, int64_t(i));
        } else {
            // Goes through the sorted map from its end, where a longer name comes before its own
            // beginning: "pickem_level_two" finds its own sign and not that of "pickem", while
            // "jackpot_minor" ends at "jackpot_".
            auto sign =
                std::find_if(Signs.rbegin(), Signs.rend(), [&](auto& sign) { return kind.starts_with(sign.first); });
            ASSERT_NE(sign, Signs.rend());
            EXPECT_NE(told.find(sign->second), std::string::npos);
        }
        // Symbols may still be held when the round is over. They are played out, or the next
        // forced kind would start on reels that are not free.
        while (reels.HoldsAny() && !HasFailure()) // a spell
            PlayRound(0);
    }
    // Unforced rounds after the planned ones, with the options 0, 1 and 2 in turn.
    for (int i = 0; i < 30 && !HasFailure(); ++i)
        PlayRound(i % 3);
}

INSTANTIATE_TEST_SUITE_P(Server, EachMachine, testing::ValuesIn(MachineNames()), [](auto& info) { return info.param; });

TEST_F(Machines, NobodySitsDownWithoutADefinitionOrTheLevel) {
    EXPECT_FALSE(SitDown("Undefined")["slot_config"].Exists());
    // The machine now asks for more than a new player has; one level up, the same request gets its
    // definition.
    level = 2;
    EXPECT_FALSE(SitDown("MoonVault")["slot_config"].Exists());
    Order(*server, "levelUp");
    EXPECT_TRUE(SitDown("MoonVault")["slot_config"].Exists());
}

TEST_F(Machines, AChoiceStaysOpenOverARestart) {
    SitDown("Tidewhisper");
    Force("choices");
    const Json first = Spin();
    // Collecting must not pay as long as the choice is open, so only the bet is missing from the
    // million the player starts with.
    Collect();
    EXPECT_EQ(Booked(), 1'000'000 - Bet);

    JsonView open = SitDown("Tidewhisper")["recovery_data"];
    EXPECT_EQ(Json::Parse(open["recovery_raw_data"][std::size_t(0)].Text())["rawSesData"].Text(),
              first["rawSesData"].Text());
    EXPECT_FALSE(open["ready_to_collect"].Bool(true));
    // Refused while a choice is open: a new bet, even with a choice, going on without one, and an
    // option that is not on offer.
    for (auto [bet, choice] : {std::pair<int64_t, int>{Bet, 1}, {0, 0}, {0, 4}})
        EXPECT_TRUE(Spin(bet, choice)["error"].Exists()) << bet << " " << choice;
    // The round's win has two parts, from the spin itself and from the branch taken, and the
    // recovery data must report their sum.
    const int64_t win = first["totalWinAmount"].Integer() + Spin(0, 2)["totalWinAmount"].Integer();
    EXPECT_TRUE(guest->Last("BONUS_WIN_TYPE").Exists());
    EXPECT_TRUE(Spin(0, 1)["error"].Exists()) << "only one";

    JsonView held = SitDown("Tidewhisper")["recovery_data"];
    EXPECT_EQ(held["recovery_raw_data"].Count(), 2u);
    EXPECT_EQ(held["choice_selected_index"].Integer(), 2);
    EXPECT_EQ(held["total_won"].Integer(), win);
    EXPECT_TRUE(held["ready_to_collect"].Bool());
    Force("lose");
    Spin();
    EXPECT_EQ(Booked(), 1'000'000 - 2 * Bet + win) << "what was not collected is paid with the next spin";
    EXPECT_FALSE(SitDown("Tidewhisper")["recovery_data"].Exists());
}

TEST_F(Machines, EndlessFreeSpinsGoOnAfterARestart) {
    SitDown("OwlwickHollow");
    Force("free_spins");
    int64_t win = 0;
    // The first spin costs the bet and the next two go on with the round, hence 2 games played in
    // the recovery data.
    for (int64_t bet : {Bet, int64_t(0), int64_t(0)})
        win += Spin(bet)["totalWinAmount"].Integer();
    JsonView open = SitDown("OwlwickHollow")["recovery_data"];
    EXPECT_EQ(open["total_sub_games_played"].Integer(), 2);
    EXPECT_EQ(open["total_won"].Integer(), win);
    // Goes on until the server refuses, as nothing else here tells how many free spins there are.
    for (Json answer = Spin(0); !answer["error"].Exists(); answer = Spin(0))
        win += answer["totalWinAmount"].Integer();
    Collect();
    // The second time must not pay again.
    Collect();
    EXPECT_EQ(Booked(), 1'000'000 - Bet + win);
}

TEST_F(Machines, ASpellLocksTheBetWhileThePlayerCanMakeIt) {
    // Sits down anew each time, which restarts the server, so the state comes from the database.
    // It lies one level deeper, within a field of the same name.
    auto stateAtJoining = [&] {
        return Json(Json::Parse(SitDown("OwlwickHollow")["game_state"].Text())["game_state"]);
    };
    stateAtJoining();
    Force("spell");
    Spin(500);
    const Json after = ResultOf(Spin(500)), state = stateAtJoining();
    EXPECT_EQ(state["locked_bet"].Integer(), 500);
    EXPECT_EQ(state["flags"]["spell"].Integer(), 4);
    EXPECT_EQ(GridOf(state["main_stuck_symbols"]), GridOf(after["game_state"]["main_stuck_symbols"]));
    Force("spell"); // has to wait
    // Another bet is refused while the spell lasts, and each spin at the locked bet takes one off:
    // 3, 2, 1, 0.
    for (int left = 4; left > 0; --left) {
        EXPECT_TRUE(Spin(10'000)["error"].Exists());
        EXPECT_EQ(ResultOf(Spin(500))["game_state"]["flags"]["spell"].Integer(), left - 1);
    }
    // With the spell used up, the higher bet is accepted and is locked in its turn.
    EXPECT_EQ(ResultOf(Spin(10'000))["game_state"]["locked_bet"].Integer(), 10'000);
    // One coin short of the locked 10,000: a player who cannot make that bet must not be tied to
    // it, and may spin for less.
    Order(*server, "change", R"({"Coins": 9999})");
    EXPECT_FALSE(stateAtJoining()["locked_bet"].Exists());
    EXPECT_FALSE(Spin(100)["error"].Exists());
}

TEST_F(Machines, AJackpotPaysWhatItShowedAndItsMeterIsThePlayersOwn) {
    // The Major comes second among the jackpots but first among the meters.
    constexpr std::size_t Major = 1, MajorMeter = 0;
    auto collect = [&](int64_t bet) {
        Force("collect");
        return Json(ResultOf(Spin(bet))["game_results"][std::size_t(0)]["collection_events"][MajorMeter]);
    };
    SitDown("CinderOrchard");
    int64_t count = 0;
    for (int i = 0; i < 8; ++i)
        count = collect(Bet)["collection_val1"].Integer();
    EXPECT_GT(count, 0);
    for (int i = 0; i < 8; ++i)
        EXPECT_EQ(collect(500)["collection_val1"].Integer(), 0) << "below the qualifying bet";

    const Json joined = Json::Parse(SitDown("CinderOrchard")["game_state"].Text());
    const int64_t pot = joined["jackpot_events"][Major]["jackpot_value"].Integer(), ownShare = 15;
    EXPECT_EQ(joined["collection_events"][MajorMeter]["collection_val1"].Integer(), count);
    // Parts of a coin are rounded up: 1.5 percent of 1000 is 15, of 500 it is 7.5 and counts as 8.
    // Eight spins of each make 120 + 64 = 184.
    EXPECT_EQ(pot, 8 * 15 + 8 * 8) << "1.5 of 100 coins bet";
    // The first win pays the 184 shown before the spin and 15 bets, 15,184 in all. Its own 15
    // coins go into the next pot, so the second pays 15,015.
    for (int64_t won : {pot, ownShare}) { // the second time, only what the first of these spins has added
        Force("jackpot_major");
        EXPECT_EQ(Spin()["jackpot_won"]["coins"].Integer(), won + 15 * Bet);
    }

    // A different player at the same server must find all pots and meters at zero.
    guest = SignIn(*server, "tablet");
    const Json other = Json::Parse(Ask(*guest, "JOIN_ROOM", KeyValueObject().Put("slotId", Id))["game_state"].Text());
    EXPECT_EQ(Sum(other["jackpot_events"], "jackpot_value") + Sum(other["collection_events"], "collection_val1"), 0);
}

}
