/*
 * Drives the machine through what hangs on the game mode or on app-wide signals: whose reels are
 * visible, when a background is decoded, when flags are announced, how the layout follows the
 * camera. The tests stand in for server, player and spin cycle, sending mode changes to the game's
 * hub and round results, flag steps and the spinning state to the global one. What comes back is
 * mostly gathered in a string by listeners, so order counts as much as content. A test that needs
 * the machine loads it itself, after adding its bundles.
 */
#include "engine/core/signals/API.h"
#include "engine/core/signals/Bet.h"
#include "engine/core/signals/SpinModeManager.h"
#include "engine/core/signals/UI.h"
#include "engine/hud/FlagDependentObject.h"
#include "engine/reels/stage/BackgroundAspectRatios.h"
#include "engine/reels/stage/GameCamera.h"
#include "runtime/draw/GpuTexture.h"
#include "runtime/draw/LoadedPictures.h"
#include "runtime/draw/Renderer.h"
#include "runtime/draw/SpriteMask.h"
#include "runtime/draw/SpriteRenderer.h"
#include "runtime/draw/Window.h"
#include "runtime/templates/Template.h"
#include "runtime/text/Text.h"
#include "tests/engine/reels/ReelMachine.h"

using namespace Tests;
using namespace KVR::SlotEngine::Client;
using namespace KVR::SlotEngine::Client::Project;

namespace {

// Members are destroyed in reverse order, so the machine goes first, while the owner that the
// listeners were registered with still exists. Keep the machine last.
class SpinModesTest : public WorldTest {
protected:
    // Pictures have to be there before Load, which is left to the tests because each brings its
    // own definition.
    SpinModesTest() { machine.AddSquares(); }
    void Show(const std::string& mode) { machine.hub.Dispatch<SpinModeManager::ManageSpinModeSignal>(mode); }

    Owner owner;
    SignalHub& global = SignalHub::Global();
    ReelMachine machine{*this};
};

}

TEST_F(SpinModesTest, EachHasReelsOfItsOwn) {
    Log::Capture log;
    machine.Load("{}", R"({"Free Spins": {"type": "slot", "game_definition": {
        "number_of_reels": 3, "reel_symbol_heights": [3, 4, 3], "display_reelstrips": ["AB", "AB", "AB"],
        "paytable": {"symbol_list": {"A": {"path": "a"}, "B": {"path": "b"}}}}},
        "bonus": {"type": "wheel", "popup": true, "game_definition": {}}})");
    std::string heard;
    // Both listeners write into one string, so the comparison at the end also proves that the
    // covering of buttons follows the popup's mode change and happens just once.
    global.AddListener<UI::SetSpinModeSignal>(owner, [&](const std::string& mode) { heard += mode + "; "; });
    global.AddListener<UI::DisableButtonColliderSignal>(owner, [&] { heard += "covered; "; });
    // The first reel speaks for its whole mode; looking at the hierarchy also catches a mode
    // hidden through a parent.
    auto isShown = [&](const std::string& mode) {
        return machine.grid->GetFrameData(mode)->reels[0]->Object().IsActiveInHierarchy();
    };
    Show("main");
    EXPECT_EQ(heard, "") << "as it is";
    Show("Free Spins");
    EXPECT_TRUE(isShown("Free Spins"));
    EXPECT_FALSE(isShown("main"));
    machine.Spin("Free Spins");
    // Three windows of 3, 4 and 3 letters, matching the heights this mode defines rather than the
    // five reels of main.
    machine.Answer(LandOn("AAB ABAB BBA"));
    Advance(5);
    EXPECT_EQ(machine.Shown("Free Spins"), "AAB ABAB BBA");
    // A mode with "popup" leaves the mode below it active, unlike the change from main to Free
    // Spins above.
    Show("bonus");
    EXPECT_TRUE(isShown("Free Spins")) << "a popup lies over it";
    Show("main");
    EXPECT_TRUE(isShown("main"));
    EXPECT_FALSE(isShown("Free Spins"));
    // An unknown mode is logged and announces nothing, which is why it is missing from the string
    // below.
    Show("nowhere");
    EXPECT_EQ(heard, "Free Spins; bonus; covered; main; ");
    EXPECT_TRUE(log.Has("ERROR: Attempted to switch to mode nowhere this mode doesn't exist in SDF."));
}

// Decoding a background takes longer than a frame has.
TEST_F(SpinModesTest, WhatTheRoundWillShowIsDecodedWhileTheReelsTurn) {
    // A static switch, shared by the whole process. With it off, a decoded texture can be put down
    // to the spin result and not to drawing.
    LoadedPictures::decodesWhenDrawn = false;
    const Window window({.width = 64, .height = 36, .offscreen = true});
    Renderer::Get();
    machine.bundles.Add("bare/templates/Bare/freespins/Prefabs/Frame.json", R"({"children": [
        {"name": "Night", "tag": "Background", "SpriteRenderer": {"sprite": "background"}}]})");
    machine.Load("{}", R"({"freespins": {"type": "slot", "game_definition": {}}})");
    // Held by reference from the scene's own renderer, so the lambda below looks at the very
    // texture the mode would draw.
    const auto& night = machine.engine.FindAllByTag("Background", true).at(0)->Get<SpriteRenderer>()->GetSprite();
    auto isDecoded = [&] { return !static_cast<GpuTexture&>(*night->texture).Rests(); };
    // Sent straight to the global hub, without turning a reel. The ten seconds leave room for
    // decoding that is spread over frames.
    auto answer = [&](std::string_view result) {
        global.Dispatch<UI::SpinResultSignal>(std::map<int, SpinResultPtr>{{1, SDF::SpinResult::Read(result)}});
        Advance(10);
    };
    // A coming mode can be named in two places: directly among the game results, or deep inside
    // the choices of a sub game, where the key is "game_mode" instead of "game_mode_name".
    for (auto wins : {R"({"game_results": [{"game_mode_name": "main"}, {"game_mode_name": "freespins"}]})",
                      R"({"game_results": [{"game_mode_name": "main"}],
                          "sub_games": [{"choices": [{"sub_games": [{"game_mode": "freespins"}]}]}]})"}) {
        // In the second pass this also shows that a decoded picture is let go again once a result
        // no longer needs it.
        answer(R"({"game_results": [{"game_mode_name": "main"}]})");
        EXPECT_FALSE(isDecoded()) << "nobody will see it";
        answer(wins);
        EXPECT_TRUE(isDecoded()) << wins;
    }
    LoadedPictures::decodesWhenDrawn = true;
}

TEST_F(SpinModesTest, FlagsAreShownAfterTheWinsAndCountDown) {
    machine.Load();
    std::string heard;
    auto note = [&](const std::string& what) { heard += (heard.empty() ? "" : ", ") + what; };
    // The old count is empty when the flag was not on before: "hot 2" at first, "hot 5 after 1"
    // when it is renewed.
    global.AddListener<API::FlagEnabledSignal>(owner, [&](const std::string& flag, int now, std::optional<int> before) {
        note(fmt::format("{} {}{}", flag, now, before ? fmt::format(" after {}", *before) : ""));
    });
    global.AddListener<API::FlagDisabledSignal>(owner, [&](const std::string& flag) { note(flag + " off"); });
    global.AddListener<API::FlagsDecrementedSignal>(owner, [&](const OrderedMap<std::string, int>& flags) {
        for (auto& [flag, spins] : flags)
            note(fmt::format("{} left of {}", spins, flag));
    });
    // Returns what was heard during this spin and empties the string, so every expectation below
    // covers one step alone.
    auto result = [&](std::string_view more) {
        machine.Spin();
        machine.Answer(LandOn("AAA BBB CCC DDD EEE", more));
        Advance(5);
        return std::exchange(heard, {});
    };
    // The signal type is deduced from the tag passed in, which spares the caller the awkward
    // syntax of a lambda's explicit template argument.
    auto after = [&]<class S>(std::type_identity<S>) {
        global.Dispatch<S>();
        return std::exchange(heard, {});
    };
    constexpr std::type_identity<UI::DisplayFlagsOnWinSignal> wins;
    constexpr std::type_identity<UI::DecrementFlagsSignal> nextSpin;

    EXPECT_EQ(result(R"("flags_enabled": [{"flag_name": "hot", "rounds": 2}])"), "");
    // The bet is locked as soon as the result arrives, although listeners hear of the flag after
    // the wins.
    EXPECT_TRUE(machine.manager.IsBetLockedBySpecialFeature()) << "at once";
    EXPECT_EQ(after(wins), "hot 2");
    EXPECT_EQ(after(nextSpin), "1 left of hot");
    EXPECT_EQ(result(R"("flags_enabled": [{"flag_name": "hot", "rounds": 5}])"), "");
    // The signal for the wins was never sent for the renewed flag, so its news is still held back.
    // The next spin delivers it first, with the 1 that was left of the earlier 2 rounds.
    EXPECT_EQ(result(R"("flags_disabled": ["hot"])"), "hot 5 after 1") << "its wins were cut short";
    EXPECT_FALSE(machine.manager.IsBetLockedBySpecialFeature());
    // The end of a flag is held back in the same way; this step releases it, and nothing is left
    // to count down.
    EXPECT_EQ(after(nextSpin), "hot off");
}

TEST_F(SpinModesTest, WhatAFlagShowsIsHiddenFromTheStart) {
    constexpr std::string_view text = R"({"FlagDependentObject": {"flagName": "hot", "currentSpins": -1,
        "objectsWhenFlagOn": ["#On"], "objectsWhenFlagOff": ["#Off"]}, "children": [{"name": "On"}, {"name": "Off"}]})";
    auto& sign = Instantiate(*AssetType<Template>::Read("sign", std::as_bytes(std::span(text))));
    auto shows = [&](const char* part) { return sign.Find(part)->IsActive(); };
    Frames();
    EXPECT_TRUE(!shows("On") && shows("Off"));
    // Set by hand instead of through a flag signal. The parts change with the next frame, not with
    // the assignment.
    sign.Get<FlagDependentObject>()->currentState = true;
    Frames();
    EXPECT_TRUE(shows("On") && !shows("Off"));
}

TEST_F(SpinModesTest, MayBringMasksOfTheirOwn) {
    machine.Load();
    auto& api = *machine.engine.Get<SlotEngineAPI>();
    auto masks = [this] { return machine.engine.GetAllInChildren<SpriteMask>().size(); };
    // One mask for each of the five reels. Masks that are switched off drop out of this count.
    EXPECT_EQ(masks(), 5u);
    api.SetVisibilityIdsActive("SymbolMask", false);
    EXPECT_EQ(masks(), 0u);
    api.SetVisibilityIdsActive("SymbolMask", true);
    EXPECT_EQ(masks(), 5u);
}

TEST_F(SpinModesTest, DevelopersSeeWhatTheSpinWaitsForAndTheFrameRate) {
    machine.Load();
    auto& view = *machine.engine.Find("SpinTasks");
    view.SetActive(true);
    machine.Spin();
    machine.Answer(LandOn("AAA BBB CCC DDD EEE"));
    // Ten pairs of 1/30 s and 1/60 s add up to the 0.5 s shown below. The rate shown is the mean
    // of 30 and 60, that is 45; 20 frames in 0.5 s would have given 40.
    for (int i = 0; i < 10; ++i) {
        Frames(1, 1.0 / 30);
        Frames(1, 1.0 / 60);
    }
    EXPECT_EQ(view.Find("Tasks")->Get<Text>()->GetText(), "  0.5 s  Slot.GameResultSignal x1\n");
    EXPECT_EQ(view.Find("FrameRate")->Get<Text>()->GetText(), "45");
}

// The middle half of the background is what every screen shows.
TEST_F(SpinModesTest, FitFramedObjectsIntoTheSafeAreaOfTheBackground) {
    // The collider marks the safe area: 9.6 of the 19.2 units of width. The frame of 12 is too
    // wide for it and the sign of 4 too narrow, so both have to be scaled.
    machine.bundles.Add("bare/templates/Bare/main/Prefabs/Frame.json", R"({"BackgroundData": {}, "children": [
        {"name": "Background", "tag": "Background", "SpriteRenderer": {"sprite": "white", "size": [19.2, 10.8]},
         "BoxCollider": {"size": [9.6, 10.8]}},
        {"name": "ReelFrame", "tag": "ReelFrame", "SpriteRenderer": {"sprite": "white", "size": [12, 7.2]}},
        {"name": "Sign", "position": [3, 3], "ScalerByBackgroundData": {}, "children": [
            {"name": "Frame", "SpriteRenderer": {"sprite": "white", "size": [4, 1]}}]}]})");
    machine.Load();
    auto& sign = *machine.engine.FindByName("Sign");
    auto width = [&] { return sign.Find("Frame")->Get<SpriteRenderer>()->WorldBounds().Width(); };
    // The sign grows from 4 to 9.6 and moves from x = 3 to the centre, while five reels share the
    // same 9.6, which makes 1.92 for each.
    EXPECT_NEAR(width(), 9.6f, 0.01f);
    EXPECT_NEAR(machine.grid->GetFrameData("main")->fSymWidth, 9.6f / 5, 0.01f);
    EXPECT_NEAR(sign.Position().x, 0, 0.01f);
    GameCamera::GetCamera()->SetSize(2 * Camera::DefaultSize);
    Frames(2);
    EXPECT_NEAR(width(), 19.2f, 0.01f);
}

TEST_F(SpinModesTest, FitTheScreenUnlessReelsSpin) {
    machine.Load();
    // Copied, because the frame data itself changes when the layout is fitted anew.
    float cell = machine.grid->GetFrameData("main")->fSymWidth;
    machine.Spin();
    // Nothing else announces this here, as the test spins the reels without the spin cycle. The
    // layout waits for the matching false below.
    global.Dispatch<API::ReelsSpinningSignal>(true);
    GameCamera::GetCamera()->SetSize(2 * Camera::DefaultSize);
    Advance(1);
    EXPECT_FLOAT_EQ(machine.grid->GetFrameData("main")->fSymWidth, cell);
    machine.Answer(LandOn("AAA BBB CCC DDD EEE"));
    Advance(5);
    global.Dispatch<API::ReelsSpinningSignal>(false);
    Frames();
    EXPECT_FLOAT_EQ(machine.grid->GetFrameData("main")->fSymWidth, 2 * cell);
    EXPECT_FLOAT_EQ(machine.ReelAt(0).GetVisibleSymbols()[0]->Get<SpriteRenderer>()->WorldBounds().Height(), 4.8f);
    // A spin after the change shows that the reels also travel and land by the new cell size: the
    // middle of three symbols rests at y = 0.
    machine.Spin();
    machine.Answer(LandOn("BBB BBB CCC DDD EEE"));
    Advance(5);
    EXPECT_EQ(machine.Shown(), "BBB BBB CCC DDD EEE");
    EXPECT_FLOAT_EQ(machine.ReelAt(0).GetVisibleSymbols()[1]->Position().y, 0);
}

TEST_F(SpinModesTest, TakeTheBackgroundThatFitsBest) {
    auto picture = [](const char* name, Vec2 size) {
        auto& background = SceneObject::Create(name).Add<SpriteRenderer>();
        // Sprites are measured in pixels, the cases in units, hence the factor.
        background.SetSprite(std::make_shared<Sprite>(Sprite{.size = size * PixelsPerUnit}));
        return Ref<SceneObject>(&background.Object());
    };
    Backgrounds backgrounds{{"narrow", picture("narrow", {13.33f, 10})},
                            {"wide", picture("wide", {17.78f, 10})},
                            {"phone", picture("phone", {21.6f, 10})}};
    BackgroundAspectRatios ratios;
    ratios.Initialize({{"main", backgrounds}});
    struct Case {
        Vec2 screen;
        std::string_view chosen;
    };
    // The ratios are about 1.33, 1.78 and 2.16. A height of 10.001 exceeds each picture by a hair
    // and must not push the choice away from "wide".
    for (auto& [screen, chosen] : {Case{{17.78f, 10}, "wide"}, Case{{13.33f, 10}, "narrow"}, Case{{21.6f, 10}, "phone"},
                                   Case{{17.78f, 10.001f}, "wide"}, Case{{10, 20}, "narrow"}}) // none covers it
        EXPECT_EQ(ratios.FindClosestBackground(screen, "main"), chosen) << screen.x;
    // A mode that was never handed to Initialize yields an empty name instead of an error.
    EXPECT_EQ(ratios.FindClosestBackground({16, 9}, "free"), "");
}
