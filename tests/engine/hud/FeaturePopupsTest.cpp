// What the popups of features say, and what machines can do to them.
#include "engine/core/api/Engine.h"
#include "engine/core/signals/SpinModeManager.h"
#include "engine/hud/popups/PopupManager.h"
#include "engine/hud/popups/SlotPopups.h"
#include "runtime/draw/LoadedPictures.h"
#include "runtime/draw/Renderer.h"
#include "runtime/draw/Window.h"
#include "runtime/templates/Template.h"
#include "tests/engine/hud/BonusMachine.h"

using namespace Tests;
using namespace KVR::SlotEngine::Client;
using FeaturePopupsTest = WorldTest;

TEST_F(FeaturePopupsTest, RespinsAndFurtherFreeSpinsSayTheirAmounts) {
    HudMachine machine(*this, BonusGames());
    machine.api.OnCollectBonus.Subscribe(machine.owner, [&](Unit) { machine.Note("collect"); });
    // Returns the text "no popup" when none comes, so that the expectation fails with a readable
    // value; TextOf would throw instead. The button is tapped only where there is one, and the
    // wait gives the popup time to leave before the next step.
    auto amountOn = [&](const std::string& popup) {
        auto amount = machine.Await(popup) ? machine.TextOf(popup + "/Amount") : "no popup";
        if (machine.Shows(popup + "/Button")) machine.Tap(popup + "/Button");
        Advance(0.5);
        return amount;
    };
    // The first game awards one respin and the second is that respin; 300 + 600 make the 900 of
    // the summary.
    machine.answers = {Round(900, Game(300, "main", R"("respins_awarded": 1, "respin_count": 1)") + "," +
                                      Game(600, "main", R"("respin_index": 1, "respin_count": 1)"))};
    machine.Tap("Spin");
    EXPECT_EQ(amountOn("RespinsEnterPopup"), "1");
    // Lets the respin play to its end before the summary is asked for.
    Advance(10);
    SignalHub::Global().Dispatch<Project::API::GetPopupModelSignal>(0, std::string("RespinExitPopupModel"), nullptr);
    EXPECT_EQ(amountOn("RespinsSummaryPopup"), "900");
    EXPECT_EQ(machine.Heard(), "collect");

    // The main game awards two free spins and the first of them five more. The second popup must
    // show the 5 that were added, not a total of 7.
    machine.answers = {Round(0, Game(0, "main", Wins("freespins", "free", 2)) + "," +
                                    Game(0, "free", Wins("freespins", "free", 5)) + "," + Game(0, "free"))};
    machine.Tap("Spin");
    EXPECT_EQ(amountOn("FreeSpinsEnterPopup"), "2");
    EXPECT_EQ(amountOn("FreeSpinsExtraPopup"), "5");
}

TEST_F(FeaturePopupsTest, OneThatFadesLeavesTheNextOneToBeSeen) {
    HudMachine::Extras extras;
    // HudMachine's own template for this popup shows it by an External animation. A linear fade of
    // length 1 takes its place, so that the alpha halfway through is known to be about 0.5.
    extras.templates = {{"Prefabs/RespinsEnterPopup", R"({"use": "SlotPopups/RespinsEnterPopup", "RespinsEnterPopup": {
        "showAnimation": {"Type": "Fade", "Duration": 1, "Ease": "Linear"}, "hideAnimation": {"Type": "Fade", "Duration": 1}}})"}};
    HudMachine machine(*this, extras);
    SignalHub::Global().Dispatch<Project::API::GetPopupModelByModeSignal>(
        0, std::string("free"), std::string("RespinEnterPopupModel"), nullptr);
    Advance(0.5);
    // The group sits above the popup, so what a popup leaves in it also applies to whatever is
    // shown there next. The pointer is taken now because the popup can't be found by name once it
    // is hidden.
    auto* group = machine.Find("RespinsEnterPopup").GetInParents<CanvasGroup>();
    ASSERT_TRUE(group);
    EXPECT_NEAR(group->Alpha(), 0.5, 0.1);
    machine.Tap("Button");
    Advance(1.5);
    EXPECT_FALSE(machine.Shows("RespinsEnterPopup"));
    // Fading out brings the alpha down, so it has to be set back to 1 or the next popup in this
    // group would stay invisible.
    EXPECT_EQ(group->Alpha(), 1);
}

TEST_F(FeaturePopupsTest, WhoAsksForThePaytableIsAlwaysAnswered) {
    HudMachine machine(*this);
    auto ask = [&] {
        // The callback gets null when there is no model, and that counts as an answer too. Without
        // any call, nothing would be noted.
        machine.api.GetPaytablePopupModel([&](PaytablePopupModel* model) { machine.Note(model ? "pages" : "none"); });
        return machine.Heard();
    };
    EXPECT_EQ(ask(), "pages");
    EXPECT_TRUE(machine.Await("PaytablePopup", 1));
    // Destroys the model inside the loaded template itself, so the next request finds the template
    // but no model in it.
    Assets::LoadNow<Template>("Bare/Prefabs/PaytablePopupModel")->Root().Get<PaytablePopupModel>()->DestroyNow();
    EXPECT_EQ(ask(), "none");
}

TEST_F(FeaturePopupsTest, AModelColoursLabelsByTheirNames) {
    auto& popup = SceneObject::Create("Popup");
    auto &title = SceneObject::Create("Title", &popup).Add<Text>(),
         &hint = SceneObject::Create("Hint", &popup).Add<Text>();
    hint.SetColor(Color::White());
    // Three cases at once: a colour that is applied, a clear one that leaves the label as it was,
    // and a name with no object in the popup, which must do no harm.
    popup.Add<TextConfigurator>().Init(
        {{"Title", Color(1, 0, 0, 1), "", ""}, {"Hint", Color::Clear(), "", ""}, {"Gone", {}, "", ""}});
    EXPECT_EQ(title.GetColor(), Color(1, 0, 0, 1));
    EXPECT_EQ(hint.GetColor(), Color::White());
}

// Decoding one takes longer than a frame has.
TEST_F(FeaturePopupsTest, ThePaytablesPagesAreDecodedBesideTheFrames) {
    // This flag is static and outlives the test, so the last line sets it back for the tests that
    // follow.
    LoadedPictures::decodesWhenDrawn = false;
    const Window window({.width = 64, .height = 36, .offscreen = true});
    Renderer::Get().drawsOffscreenFrames = true;
    HudMachine::Extras extras;
    extras.templates = {
        {"Prefabs/PaytablePopupModel", R"({"PaytablePopupModel": {"pages": ["background-gate", "ball-red"]}})"}};
    HudMachine machine(*this, extras);
    Advance(10);
    auto& hub = SignalHub::Global();
    hub.Dispatch<Project::Paytable::ActivatePanelSignal>();
    // Read right after opening, with no frame in between: the page stays empty for now and nothing
    // waits for the decoding.
    EXPECT_EQ(machine.PictureOf("Paytable/Page"), "");
    Advance(1);
    EXPECT_EQ(machine.PictureOf("Paytable/Page"), "background-gate");
    hub.Dispatch<Project::Paytable::ArrowRightSignal>();
    // No time passes after the arrow, so the second picture can only be there if it was decoded
    // while the first page was showing.
    EXPECT_EQ(machine.PictureOf("Paytable/Page"), "ball-red") << "it is ready by now";
    LoadedPictures::decodesWhenDrawn = true;
}

// Both wake only when their mode has begun.
TEST_F(FeaturePopupsTest, MultiplierAndTextsOfFreeSpinsShowInThemOnly) {
    HudMachine::Extras extras;
    extras.modes = R"({"freespin_mode1": {"type": "slot", "game_definition": {}}})";
    extras.templates = {{"main/Prefabs/Feature", R"({"children": [{"name": "Sign", "active": false, "children": [
        {"name": "Times", "use": "Hud/FreeSpinMultiplier"},
        {"name": "Wins", "OverlayElements": {}, "children": [{"name": "winAmountText", "Text": {}}]}]}]})"}};
    HudMachine machine(*this, extras);
    // The sign is inactive in the template, so the search has to include inactive objects. Waking
    // it here, after the machine has loaded, makes its children start late.
    for (auto* sign : machine.engine.FindAll([](auto& object) { return object.Name() == "Sign"; }, true))
        sign->SetActive(true);
    struct Case {
        const char* mode;
        int multiplier;
        const char* shown;
    };
    // A multiplier shows when the mode is one of free spins and the value is above 1. The second
    // case breaks the one condition, the third the other.
    for (auto& [mode, multiplier, shown] :
         {Case{"freespin_mode1", 3, "x3"}, {"freespin_mode1", 1, ""}, {"main", 3, ""}}) {
        machine.hub.Dispatch<Project::SpinModeManager::ManageSpinModeSignal>(mode);
        machine.Answer(LandOn("ABC DEF GHA BCD EFG", fmt::format(R"("multiplier": {})", multiplier)));
        // A hidden multiplier is read as an empty text, because TextOf would throw for an object
        // that isn't shown.
        EXPECT_EQ(machine.Shows("Times") ? machine.TextOf("Times/Amount") : "", shown) << mode;
        SignalHub::Global().Dispatch<Project::UI::SetWinAmountSignal>(multiplier);
        Frames();
        EXPECT_NE(machine.TextOf("Wins/winAmountText"), "") << mode;
    }
}
