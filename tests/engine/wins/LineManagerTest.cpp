/*
 * Checks how winning paylines are drawn over the reels, one after the other or all at once, and
 * how filled reels are framed. The fixture lands a grid without wins, keeps its symbols and notes
 * the number of each line shown and the end of the display. Draw sends the style and then the
 * lines; Lines and HeightsAt read the result back from the renderers in the scene. Reading the
 * notes empties them, so an "over" that comes twice or too late is caught by a later check.
 */
#include "runtime/draw/LineRenderer.h"
#include "tests/engine/wins/WinMachine.h"

using namespace Tests;
using namespace KVR::SlotEngine::Client;
using namespace KVR::SlotEngine::Client::Project;

namespace {

class LineManagerTest : public WorldTest {
protected:
    LineManagerTest() {
        machine.Load();
        auto& hub = SignalHub::Global();
        // Numbers of zero and below are kept out of the notes, which would otherwise hold more
        // than the lines shown.
        hub.AddListener<UI::DisplayPerPaylineWinInfoSignal>(machine.Listener(), [this](int number) {
            if (number > 0) machine.Note(fmt::format("{}", number));
        });
        hub.AddListener<API::LineDisplaySignal>(machine.Listener(),
                                                [this](const std::vector<Box>& symbols) { announced = symbols; });
        machine.Listen<Slot::PaylinesCompleteSignal>(machine.hub, "over");
        machine.Land("BCD EFG HAB CDE FGH", LineWins({}));
        for (int reel = 0; reel < 5; ++reel)
            symbols.push_back(machine.ReelAt(reel).GetVisibleSymbols());
    }
    // The style goes first because the signal with the lines does not carry it. Each line wins on
    // its first three reels, and a number given twice shares one mask.
    void Draw(LineDisplayStyle style, std::vector<int> numbers) {
        OrderedMap<int, std::string> masks;
        for (int number : numbers)
            masks[number] = "***..";
        machine.hub.Dispatch<Slot::SetLineStyleSignal>(style, "main");
        machine.hub.Dispatch<Slot::PaylinesSignal>(symbols, numbers, masks, "main");
    }
    std::vector<LineRenderer*> Lines() {
        std::vector<LineRenderer*> lines;
        // Lines that are about to be destroyed, or are switched off, can still be children here,
        // so they are passed over; otherwise a redraw would seem to add to the old lines.
        auto& managers = *machine.engine.Find("BareSlot/SlotManagers");
        for (auto* child : managers.Children())
            if (auto* line = child->Get<LineRenderer>(); line && !child->IsDestroying() && child->IsActive())
                lines.push_back(line);
        return lines;
    }
    // How far each line lies from the middle of a cell, in cells.
    std::vector<float> HeightsAt(std::size_t reel) {
        std::vector<float> heights;
        // A line has one point before the first reel, so the point over a reel is at reel + 1.
        // Index 1 is the middle cell, which makes 0 its centre and 1 a whole cell away.
        for (auto* line : Lines())
            heights.push_back((line->Points()[reel + 1].y - symbols[reel][1]->Position().y) /
                              machine.ReelAt(0).Cell().y);
        return heights;
    }

    WinMachine machine{*this, R"("payline_blink_on_time": 0)"};
    SymbolGrid symbols;
    std::vector<Box> announced;
};

void ExpectNear(const std::vector<float>& found, const std::vector<float>& expected) {
    // A wrong count leaves only this helper, before the expected values are read out of range; the
    // calling test goes on.
    ASSERT_EQ(found.size(), expected.size());
    for (std::size_t i = 0; i < found.size(); ++i)
        EXPECT_NEAR(found[i], expected[i], 1e-4) << i;
}

}

TEST_F(LineManagerTest, LinesComeOneAfterTheOther) {
    for (float turbo : {1.0f, 2.0f}) {
        SignalHub::Global().Dispatch<UI::SetTurboSpeedSignal>(turbo);
        Draw(LineDisplayStyle::SERIAL, {2, 4, 99, 1});
        // The checks fall at 0.7, 0.9, 1.65 and 2.4 seconds, each divided by the turbo. Three
        // lines are over by 2.4, so each takes about 0.8 at most, and the missing 99 must not take
        // up a turn.
        Advance(0.7 / turbo);
        EXPECT_EQ(machine.Heard(), "2") << "a line that does not exist is left out";
        EXPECT_EQ(Lines().size(), 1u);
        ASSERT_EQ(announced.size(), 3u);
        EXPECT_TRUE(announced[1].Contains(symbols[1][0]->Position().XY()));
        Advance(0.2 / turbo);
        EXPECT_EQ(machine.Heard(), "4");
        Advance(0.75 / turbo);
        EXPECT_EQ(machine.Heard(), "1");
        Advance(0.75 / turbo);
        EXPECT_EQ(machine.Heard(), "over");
        EXPECT_TRUE(Lines().empty());
    }
}

TEST_F(LineManagerTest, LinesThatMeetMoveApart) {
    Draw(LineDisplayStyle::PARALLEL, {1});
    EXPECT_EQ(Lines()[0]->Points().size(), 7u) << "a point a cell, and one on each side";
    Draw(LineDisplayStyle::PARALLEL, {1, 4});
    Frames();
    ExpectNear(HeightsAt(1), {0.05f, -0.05f});
    ExpectNear(HeightsAt(0), {0, 1});
    Draw(LineDisplayStyle::PARALLEL, {1, 4, 5});
    ExpectNear(HeightsAt(1), {0, -0.1f, 0.1f});
    // Twelve lines at a tenth apart would spread over 11 * 0.1 = 1.1 cells, so the gaps have to
    // shrink to keep them within one.
    Draw(LineDisplayStyle::PARALLEL, std::vector<int>(12, 1));
    auto heights = HeightsAt(2);
    auto [low, high] = std::minmax_element(heights.begin(), heights.end());
    EXPECT_NEAR(*high - *low, 1, 1e-4) << "never further than a cell";
}

TEST_F(LineManagerTest, WithoutLinesItIsOverAtOnce) {
    Draw(LineDisplayStyle::SERIAL, {});
    EXPECT_EQ(machine.Heard(), "over");
    // Neither number has a line, which has to count the same as an empty list: the end is reported
    // at once.
    Draw(LineDisplayStyle::PARALLEL, {0, 99});
    EXPECT_EQ(machine.Heard(), "over");
    Draw(LineDisplayStyle::SERIAL, {1, 2});
    machine.hub.Dispatch<Slot::StopPaylinesSignal>();
    EXPECT_EQ(machine.Heard(), "over");
    Draw(LineDisplayStyle::SERIAL, {1, 2});
    // Stopping the lines reports the end, but a new spin clears them silently, so a late "over"
    // cannot be taken for one of the new spin.
    machine.hub.Dispatch<Slot::SpinAllReelsSignal>();
    EXPECT_EQ(machine.Heard(), "") << "the next spin";
    EXPECT_TRUE(Lines().empty());
}

TEST_F(LineManagerTest, HoldsWhileTheGameIsHeld) {
    auto& hub = SignalHub::Global();
    Draw(LineDisplayStyle::PARALLEL, {1});
    // A turbo of zero stands for a halt, so it must neither end the lines nor be divided by. Lines
    // drawn during the halt also have to run normally once the speed is back.
    hub.Dispatch<UI::SetTurboSpeedSignal>(0);
    Advance(5);
    EXPECT_EQ(machine.Heard(), "");
    Draw(LineDisplayStyle::PARALLEL, {1});
    hub.Dispatch<UI::SetTurboSpeedSignal>(1);
    Advance(0.8);
    EXPECT_EQ(machine.Heard(), "over");
}

TEST_F(LineManagerTest, FramesReelsThatAreFilled) {
    // Each group has one string per reel, and a reel with any P in it counts as filled. The
    // listener gets reel numbers from 1, so the first group becomes 1 and 3.
    std::vector<std::vector<std::string>> groups{{"PP.", "...", "PPP", "...", "..."},
                                                 {"...", "P..", "...", "...", "..."}};
    std::vector<std::vector<int>> reels;
    SignalHub::Global().AddListener<UI::SetReelsFilledInfoSignal>(
        machine.Listener(), [&](const std::vector<int>& filled) { reels.push_back(filled); });
    machine.hub.Dispatch<Slot::ReelsFilledSignal>(symbols, groups, "main");
    EXPECT_EQ(reels, (std::vector<std::vector<int>>{{1, 3}, {2}}));
    EXPECT_EQ(Lines().size(), 6u) << "what wins is framed at each gap, and at the end";
    // Sending the same groups again has to replace the frames instead of adding six more.
    machine.hub.Dispatch<Slot::ReelsFilledSignal>(symbols, groups, "main");
    EXPECT_EQ(Lines().size(), 6u) << "once";
    Advance(1.1);
    EXPECT_EQ(Lines().size(), 0u);
    Advance(0.6);
    EXPECT_EQ(Lines().size(), 3u) << "then group after group";
    machine.hub.Dispatch<Slot::StopPaylinesSignal>();
    EXPECT_TRUE(Lines().empty());
}
