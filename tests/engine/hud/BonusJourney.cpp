// How the shared bonus games look over a machine, played with real taps.
#include "engine/core/loading/LocalizationManager.h"
#include "runtime/text/Text.h"
#include "tests/engine/hud/BonusMachine.h"
#include "tests/journeys/Journey.h"

using namespace Tests;

namespace {

// Each test puts together its own extras and first round, then Open builds the machine and starts
// the spin. Pass, Pick and InEveryShape use the machine on screen, so they come after Open.
class BonusJourney : public Journey {
protected:
    // `extras` is a copy, so the symbol templates added here don't reach the caller's object. They
    // must be in before the machine is built, because its constructor hands the templates to the
    // bundles and then loads.
    void Open(HudMachine::Extras extras, const std::string& round) {
        constexpr const char* Symbols[]{"cherry", "bell", "seven", "lemon", "grapes", "dynamite", "eagle", "wild"};
        // The template names count up from `a`, so cherry becomes `main/Symbols_Spine/a` and wild,
        // the eighth, becomes `h`. The order of Symbols therefore decides which letter on the
        // reels shows which picture.
        for (char id = 'a'; auto* symbol : Symbols)
            extras.templates.emplace_back(
                fmt::format("main/Symbols_Spine/{}", id++),
                fmt::format(R"({{"use": "Prefabs/Symbol", "SpriteRenderer": {{"sprite": "symbol/{}"}}}})", symbol));
        machine.emplace(*this, extras);
        auto texts = Assets::LoadNow<Json>("demo_localization");
        // The HudMachine constructor sets its own short test texts, so the demo texts can replace
        // them only after the machine exists.
        machine->api.SetLocalizationData(Culture::Invariant(), "en", texts->View()["en"].Write());
        machine->answers = {round};
        Tap("Spin");
    }
    void Pass(const std::string& popup) {
        WaitFor(popup, 60);
        Advance(0.8);
        Picture(popup);
        Tap("Go/Button");
    }
    // A location only says which place on the board is tapped. What is found there follows the
    // order of the round's prizes: the first tap gets the first prize, wherever it lands.
    void Pick(std::initializer_list<int> locations) {
        for (int location : locations) {
            Tap(fmt::format("Board/{}", location));
            Advance(0.5);
        }
    }
    // The plain 1920x1080 comes last and has no suffix, so the screen is back in its usual shape
    // for the steps that follow.
    void InEveryShape(const std::string& name) {
        for (auto [shape, size] : {std::pair{"-4x3", Vec2{1440, 1080}}, {"-21x9", {2520, 1080}}, {"", {1920, 1080}}}) {
            Screen::SetSize(size);
            Frames(3);
            Picture(name + shape);
        }
    }

    // Empty until Open, since the extras that the constructor needs differ from test to test.
    std::optional<HudMachine> machine;
};

}

TEST_F(BonusJourney, Wheel) {
    // The wedges count from 1 in the wheel's prize pool, and a prize is its coin_pay times the
    // line bet of 50. Wedge 7 pays 200 * 50 = 10,000 and wedge 1 pays 500 * 50 = 25,000.
    Open(BonusGames(), WheelRound({7, 1}, {10'000, 25'000}));
    Pass("WheelEnterPopup");
    Tap("Hub");
    // The round has two prizes, so waiting for the amount of the first one takes the pictures
    // before the second is added.
    WaitUntil("the first prize", [&] { return machine->TextOf("Win/Amount") == "10,000"; });
    Advance(0.2);
    InEveryShape("won");
    Pass("WheelSummaryPopup");
    WaitUntilGone("Disc");
}

TEST_F(BonusJourney, Pickem) {
    // Three picks to begin with and two from TwoPicks make the five of the round. The picked
    // coins, 6000 + 36,000 + 9000, give the 51,000; the last three prizes stay unpicked and don't
    // count.
    Open(BonusGames("{}", R"({"multiplier_usage_mode": "RoundEnd"})"),
         PickemRound("picks", 51'000,
                     PickemGame("picks", 5, 51'000, {Coins, TwoPicks, Thrice, Chest, Bag, WinAll, Coins, Bag},
                                {6000, 0, 0, 36'000, 9000, -1, 3000, 7500},
                                R"({"initial_picks": 3, "final_multiplier": 3})")));
    Pass("PickemEnterPopup");
    Pick({2, 7, 9, 4});
    InEveryShape("picking");
    // The fifth and last pick is kept apart, so that the pictures above still show a game in
    // progress.
    Pick({11});
    Advance(1.2);
    Picture("over");
    EXPECT_EQ(machine->TextOf("Win/Amount"), "51,000");
    Pass("PickemSummaryPopup");
}

TEST_F(BonusJourney, PickemOverTheReels) {
    // The first game wins 2000 + 10,000 and its own bonus prize leads to the second, which wins
    // 8000 + 1000. Together they make the 21,000 of the round.
    Open(BonusGames(), PickemRound("over", 21'000,
                                   PickemGame("over", 3, 12'000, {Coins, Twice, Bag, Chest, TwoPicks},
                                              {2000, 0, 10'000, 50'000, 0}, "{" + Wins("pickem", "over2") + "}") +
                                       "," + PickemGame("over2", 2, 9000, {Chest, Bag}, {8000, 1000})));
    Pass("PickemEnterPopup");
    Pick({2, 7});
    InEveryShape("picking");
    Pick({15});
    Advance(1.2);
    Picture("over");
    // Both boards are reached as `Board/n`, so the first must be gone before a tap on 3 can mean
    // the second.
    WaitUntilGone("Board/15");
    Pick({3});
    Picture("on symbols");
    // The amount runs on from the first game: 12,000 and the first prize of 8000.
    EXPECT_EQ(machine->TextOf("Win/Amount"), "20,000");
}

TEST_F(BonusJourney, AChoiceLeadsToThreeOfAKind) {
    auto extras = BonusGames();
    // Renames the mode by overwriting the six characters of `"sets"`. The search includes `: {`
    // because the prize pools hold `"sets": [` members too, and those must stay as they are.
    extras.modes.replace(extras.modes.find("\"sets\": {"), 6, "\"sets3\"");
    extras.templates.emplace_back("sets3/Prefabs/Feature", R"({"use": "Bonus/PickemSets"})");
    auto first = Game(0, "main", R"("bonus_prizes": [{"game_type": "choices", "choices": [{}, {},
        {"bonus_prize": {"game_type": "pickem", "game_name": "sets3", "rounds": 1}}]}])");
    // Written out by hand because Round has no place for sub_games. The choices there stand in the
    // same order as those of `first`, with "sets3" third in both.
    Open(extras, fmt::format(R"({{"game_results": [{}], "sub_games": [{{"game_mode": "choices", "choices": [
        {{"sub_games": [{{"game_mode": "free1"}}]}}, {{"sub_games": [{{"game_mode": "free2"}}]}},
        {{"sub_games": [{{"game_mode": "sets3"}}]}}]}}]}})",
                             first));
    // This answers the request that follows the choice. The picks give two rubies, two sapphires
    // and an emerald before the third ruby completes a set, and the win is in sets_coin_prizes
    // while the single prizes are all -1.
    machine->answers.push_back(
        Round(40'000, PickemGame("sets3", 6, 40'000, {Ruby, Sapphire, Ruby, Emerald, Sapphire, Ruby},
                                 std::vector<int64_t>(6, -1), R"({"sets_coin_prizes": [40000]})")));
    auto& choices = WaitFor("Content/Choices");
    Advance(0.8);
    Picture("choice");
    // Tap finds its target by name, so the third choice gets a name of its own.
    choices.Child(2).SetName("Third");
    Tap("Third");
    Pass("PickemEnterPopup");
    Pick({1, 6, 8, 11, 3});
    Picture("matching");
    Pick({12});
    WaitFor("PickemSummaryPopup");
    EXPECT_EQ(machine->TextOf("Total"), "40,000");
}

TEST_F(BonusJourney, JackpotsAndTips) {
    auto extras = Jackpots();
    extras.templates.emplace_back("main/Prefabs/Feature",
                                  R"({"children": [{"name": "Wizard", "use": "Bonus/Character", "position": [-7.8, 0]},
        {"name": "Times", "use": "Hud/FreeSpinMultiplier", "position": [7.8, 0]}]})");
    std::string pots;
    // The values are 500 * 20^number: 10,000, 200,000, 4,000,000 and 80,000,000, the last of which
    // is expected on the meter below. Each entry ends in a comma because the minor jackpot follows
    // them in the list.
    for (int number = 1; number <= 4; ++number)
        pots += fmt::format(R"({{"event_name": "JACKPOT_{}_BALANCE", "jackpot_value": {}}},)", number,
                            std::pow(20, number) * 500);
    Open(extras, Round(0, Game(0, "main", R"("jackpot_events": [)" + pots + R"(
        {"event_name": "MINOR_JACKPOT_BALANCE", "jackpot_value": 254300},
        {"event_name": "MAJOR_JACKPOT_BALANCE", "jackpot_value": 1000000, "won_jackpot": true, "won_amount": 12875000}],
        "collection_events": [{"event_name": "MINOR_JACKPOT_COLLECTION", "collection_val1": 7, "collection_val2": 25},
        {"event_name": "MAJOR_JACKPOT_COLLECTION", "collection_val2": 100, "won_collection": true}])")));
    Pass("JackpotPopup");
    Advance(3);
    // 5000 is the one bet that the machine's definition doesn't have yet.
    machine->api.UpdateNewMaxBet({100, 500, 1000, 5000}, true);
    // The round carries no multiplier, so its sign is found among the inactive objects and
    // switched on by hand for the picture.
    auto& multiplier = *machine->Find("Feature").FindByName("Times", true);
    multiplier.SetActive(true);
    multiplier.GetInChildren<Text>()->SetText("x3");
    Advance(0.5);
    Picture("meters");
    EXPECT_EQ(machine->TextOf("jackpot4Text"), "80,000,000");
}
