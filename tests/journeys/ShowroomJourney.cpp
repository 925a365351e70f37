#include "tests/journeys/Journey.h"
#include "tests/journeys/Showroom.h"

#include "runtime/data/Json.h"
#include "runtime/templates/Template.h"

#include <fstream>

using namespace Tests;

namespace {

class ShowroomJourney : public Journey {
public:
    ShowroomJourney() {
        Assets::AddBundles(Assets::ContentFolder());
        std::ifstream file("tests/journeys/Showroom.json");
        std::string text(std::istreambuf_iterator<char>(file), {});
        std::vector<std::string> problems;
        Template scene("Showroom", Json::Parse(text, true), problems);
        for (auto& problem : problems)
            ADD_FAILURE() << problem;
        Instantiate(scene);
        Frames(2);
    }
};

}

TEST_F(ShowroomJourney, APlayerWins) {
    auto& showroom = *WaitFor("Showroom").Get<Showroom>();
    showroom.StartRoutine(showroom.Play());
    Advance(0.6);
    Picture("spinning");
    Advance(3.7);
    Picture("coins");
    WaitUntil("the round is over", [&] { return !showroom.IsPlaying(); });
    EXPECT_EQ(WaitFor("Balance/Amount").Get<Text>()->GetText(), "15,000");
    for (auto* reel : Scene::FindAllByType<ShowroomReel>())
        EXPECT_EQ(reel->Middle(), "seven");
}
