/*
 * Plays a journey into the lobby, answers its requests with errors and checks that no lasting text
 * on the screen disappears or changes.
 */
#include "runtime/text/Text.h"
#include "tests/journeys/AppJourney.h"

#include <set>

namespace {

using namespace Tests;

using RefusalJourney = AppJourney;

// The path is part of each entry, so the same words in two places count as two texts, and a
// changed text counts as a missing one.
std::set<std::string> Texts() {
    std::set<std::string> texts;
    for (auto* text : Scene::FindAllByType<Text>())
        texts.insert(fmt::format("{}: {}", text->Object().Path(), text->GetText()));
    return texts;
}

std::set<std::string> Missing(const std::set<std::string>& texts) {
    std::set<std::string> missing;
    std::ranges::set_difference(texts, Texts(), std::inserter(missing, missing.end()));
    return missing;
}

TEST_F(RefusalJourney, ARefusedAnswerTakesNothingFromTheLobby) {
    for (auto feature : {"blast", "lottery", "dailyrush", "inbox", "leaderboards"})
        Offer(feature);
    EnterLobby();
    Advance(3, 0.1);
    std::set<std::string> lasting = Texts();
    // What differs after two more seconds changes by itself, as a countdown does. It is taken out
    // before the refusals are sent, or it would look like something they had removed.
    Advance(2, 0.1);
    for (auto& ticking : Missing(lasting))
        lasting.erase(ticking);

    for (auto command : {"GET_USER_PROFILE", "GET_BLAST_DATA", "GET_LOTTERY_INFO", "GET_DAILY_RUSH_INFO",
                         "GET_CHASER_BONUS_INFO", "GET_HOURLY_WHEEL", "GET_INBOX_MESSAGES", "GET_LEADERBOARD_DATA",
                         "GET_LEADERBOARD_SUMMARY", "GET_ROYAL_CHESTS_DATA", "GET_STORE_ITEMS"})
        Order("push", fmt::format(R"({{"command": "{}", "params": {{"error": "out of order"}}}})", command));
    Advance(2, 0.1);
    EXPECT_EQ(Missing(lasting), std::set<std::string>());
    Picture("lobby");
}

}
