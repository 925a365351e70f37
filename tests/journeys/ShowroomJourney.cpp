/*
 * Loads the showroom scene from its JSON template and plays it as a user would, by taps, typing
 * and drags. The fixture's constructor adds the bundles, reports what the template complains of
 * and runs two frames before a test begins. One test goes through the options panel, the other
 * plays a round with its sound recorded and then checks balance and reels.
 */
#include "tests/journeys/Journey.h"
#include "tests/journeys/Showroom.h"

#include "runtime/data/Json.h"
#include "runtime/sound/Sound.h"
#include "runtime/templates/Template.h"
#include "runtime/ui/TextInput.h"

#include <filesystem>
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
        // Problems are reported as failures, yet the scene is still built, so the test's own
        // checks run too.
        for (auto& problem : problems)
            ADD_FAILURE() << problem;
        Instantiate(scene);
        Frames(2);
    }
};

}

TEST_F(ShowroomJourney, APlayerChangesOptions) {
    Tap("OptionsButton");
    EXPECT_FALSE(CanTap("SpinButton")) << "behind the dimmer";
    Tap("Options/Panel/Name");
    Type("Adah");
    Press(Key::Backspace);
    EXPECT_EQ(WaitFor("Name").Get<TextInput>()->Value(), "Ada");
    EXPECT_FALSE(CanTap("Row 7")) << "below the list's end";
    Drag("List", {0, 300});
    EXPECT_EQ(WaitFor("Rows").AnchoredPosition().x, 0) << "it scrolls one way only";
    Picture("options");
    WaitUntil("the list has moved", [this] { return CanTap("Row 7") && !CanTap("Row 1"); });
    Tap("Close");
    WaitUntilGone("Options");
}

TEST_F(ShowroomJourney, APlayerWins) {
    Sound::RecordTo("build/journeys/round.wav");
    Tap("SpinButton");
    EXPECT_GT(Sound::Loudness(), 0);
    Advance(0.6);
    Picture("spinning");
    Advance(3.7);
    EXPECT_GT(Sound::Loudness(), 0) << "coins ring";
    Picture("coins");
    auto& showroom = *WaitFor("Showroom").Get<Showroom>();
    WaitUntil("the round is over", [&] { return !showroom.IsPlaying(); });
    // Twelve coins of 1250 make 15,000. Play ends half a second after the last is credited, longer
    // than the 0.3 second roll, so the text is final.
    EXPECT_EQ(WaitFor("Balance/Amount").Get<Text>()->GetText(), "15,000");
    for (auto* reel : Scene::FindAllByType<ShowroomReel>())
        EXPECT_EQ(reel->Middle(), "seven");
    Sound::RecordTo("");
    EXPECT_GT(std::filesystem::file_size("build/journeys/round.wav"), 500'000u) << "some six seconds";
}
