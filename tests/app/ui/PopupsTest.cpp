/*
 * Drives the real popup manager through showing, queueing, hiding, presenting and failing loads,
 * and checks what stands in the scene against what was reported. The fixture puts three small
 * templates into a bundle, starts the app on it and subscribes to the manager's events. Events and
 * settings callbacks write into one string, heard, so a test can check their order across both
 * sources. Seen reads the scene itself, back to front. Loading takes frames, so a test has to let
 * frames pass between an order and its check, unless it wants to catch the popup on its way.
 */
#include "app/ui/popups/Popup.h"
#include "app/ui/popups/PopupManager.h"
#include "tests/app/ui/StageTest.h"

namespace {

using namespace App;

// The types are empty on purpose: what sets the popups apart stands in their templates. EXPOSE is
// what makes the names usable there.
struct PopupA : Popup {};
struct PopupB : Popup {};
struct PopupC : Popup {};
EXPOSE(PopupA, Popup)
EXPOSE(PopupB, Popup)
EXPOSE(PopupC, Popup)

class AppPopupsTest : public Tests::StageTest {
protected:
    // PopupA has the defaults. PopupB has no dimmer and may interrupt a spin, which the presenter
    // test uses to tell them apart. PopupC is kept after hiding and takes 0.3 s to grow and to
    // shrink, so tests with it must advance time and not just a few frames; its Panel ends at
    // scale 2.
    AppPopupsTest()
        : StageTest({{"one/templates/PopupA.json", R"({ "PopupA": {} })"},
                     {"one/templates/PopupB.json", R"({ "PopupB": { "hasDimmer": false, "canInterruptSpin": true } })"},
                     {"one/templates/PopupC.json", R"({
            "Canvas": {}, "PopupC": { "destroyAfterHide": false, "showAnimation": { "Type": "Scale", "Duration": 0.3 },
                                      "hideAnimation": { "Type": "Scale", "Duration": 0.3 } },
            "children": [{ "name": "Panel", "scale": 2 }] })"}}) {
        // A plus or minus marks what the manager reports; words such as "shows" or "closed" come
        // from a popup's own settings.
        popups.OnPopupShow.Subscribe(owner, [this](Popup* popup) { Note("+" + popup->Name()); });
        popups.OnPopupHide.Subscribe(owner, [this](Popup* popup) { Note("-" + popup->Name()); });
    }

    void Note(const std::string& what) { heard += (heard.empty() ? "" : " ") + what; }
    void Show(std::string_view popup, PopupOrder order = PopupOrder::OnTopOfOpenPopup) {
        auto settings = std::make_shared<PopupSettings>();
        settings->PopupOrder = order;
        Show(popup, settings);
    }
    // Three frames are enough for a popup without animation to load and stand there. Tests that
    // need one still loading call ShowPopup directly instead.
    void Show(std::string_view popup, std::shared_ptr<PopupSettings> settings) {
        popups.ShowPopup(popup, std::move(settings));
        Frames(3);
    }
    // What the player sees, from back to front; the active popup has a star.
    std::string Seen() const {
        // The word comes first wherever the dimmer stands, so it tells that there is one but not
        // which popup it lies behind. Popups that are loaded but inactive are not listed.
        std::string seen = Scene::FindByName("Dimmer") ? "dimmed" : "";
        for (auto* popup : Scene::FindAllByType<Popup>()) {
            seen += (seen.empty() ? "" : " ") + popup->Name();
            if (popups.ActivePopup() == popup) seen += "*";
        }
        return seen;
    }

    // The tests need the manager itself, for its events and its active popup. The cast to a
    // reference throws if the app has registered another class.
    PopupManager& popups = dynamic_cast<PopupManager&>(Get<IPopupManager>());
    Owner owner;
    std::string heard;
};

}

// The rows are one story: each starts with the popups that the row before has left, so they can't
// be reordered or taken out one by one.
TEST_F(AppPopupsTest, PopupsTakeTheirPlaceAndMakeRoom) {
    using enum PopupOrder;
    struct Step {
        std::string_view what;
        std::function<void()> does;
        std::string_view seen, heard;
    };
    // Gives back an action for the table instead of hiding at once. The name is captured by value
    // because the inner lambda outlives this call.
    auto hide = [&](std::string_view popup) {
        return [this, popup] {
            popups.HidePopup(popup);
            Frames(3);
        };
    };
    // The star moves only with popups that are shown directly. When PopupB goes, PopupA is in
    // front again but not active, and a popup that comes out of the queue has no star either. With
    // nothing open, BehindOfOpenPopup shows at once, and then the popup is active. In "whose turn
    // has come" the next one is reported before the old one is gone: "+PopupB -PopupA".
    for (auto& [what, does, seen, says] : std::vector<Step>{
             {"the first", [&] { Show("PopupA"); }, "dimmed PopupA*", "+PopupA"},
             {"on top of it", [&] { Show("PopupB"); }, "PopupA PopupB*", "+PopupB"},
             {"back to the one below", hide("PopupB"), "dimmed PopupA", "-PopupB"},
             {"behind it", [&] { Show("PopupB", BehindOfOpenPopup); }, "dimmed PopupA", ""},
             {"whose turn has come", hide("PopupA"), "PopupB", "+PopupB -PopupA"},
             {"gone", hide("PopupB"), "", "-PopupB"},
             {"behind nothing", [&] { Show("PopupA", BehindOfOpenPopup); }, "dimmed PopupA*", "+PopupA"},
             {"beside the others", [&] { Show("PopupB", SeparatePopup); }, "PopupA PopupB*", "+PopupB"},
             {"all that wait",
              [&] {
                  // Takes PopupA but spares PopupB, which was opened as a SeparatePopup and needs
                  // the next row to go.
                  popups.HideAll();
                  Frames(3);
              },
              "PopupB*", "-PopupA"},
             {"only the active one is left",
              [&] {
                  popups.HideActivePopup();
                  Frames(3);
              },
              "", "-PopupB"},
             {"something else to look at", [&] { popups.SetDimmerActive(true); }, "dimmed", ""},
             {"no more", [&] { popups.SetDimmerActive(false); }, "", ""},
         }) {
        does();
        EXPECT_EQ(Seen(), seen) << what;
        // Emptied with every row, so that each one sees only its own events.
        EXPECT_EQ(std::exchange(heard, {}), says) << what;
    }
}

// Behind the open PopupA wait PopupB and then a second PopupA. Once PopupB is dead, hiding the
// first must bring the second straight away, with no turn spent on the dead one.
TEST_F(AppPopupsTest, OneThatDiesBehindTheOthersHoldsNobodyUp) {
    Show("PopupA");
    Show("PopupB", PopupOrder::BehindOfOpenPopup);
    Show("PopupA", PopupOrder::BehindOfOpenPopup);
    EXPECT_TRUE(popups.IsWaitingPopup("PopupB"));
    // GetPopup also finds one that waits. DestroyNow works within the call, so the next check
    // needs no frame in between.
    popups.GetPopup("PopupB")->Object().DestroyNow();
    EXPECT_FALSE(popups.IsWaitingPopup("PopupB"));
    popups.HidePopup("PopupA");
    Frames(3);
    EXPECT_EQ(Seen(), "dimmed PopupA");
}

// The object is destroyed past the manager, without any HidePopup. An empty Seen means that
// neither the popup nor a dimmer is left.
TEST_F(AppPopupsTest, OneThatIsDestroyedInFrontTakesItsDimmerAlong) {
    Show("PopupA");
    popups.ActivePopup()->Object().Destroy();
    Frames(3);
    EXPECT_EQ(Seen(), "");
}

TEST_F(AppPopupsTest, HidingAllShowsNoneOfThoseThatWait) {
    Show("PopupA");
    auto settings = std::make_shared<PopupSettings>();
    settings->PopupOrder = PopupOrder::BehindOfOpenPopup;
    settings->OnShow = [&] { Note("shows"); };
    Show("PopupC", settings);
    popups.HideAll();
    // A second is longer than PopupC's 0.3 s animations, so it would be seen or heard by now if it
    // had come.
    Advance(1);
    EXPECT_EQ(heard, "+PopupA -PopupA") << "who was never seen does not go either";
    EXPECT_EQ(Seen(), "");
}

// With PopupA and PopupB open, HideActivePopup takes only PopupB, so the old PopupA stays below
// the new one. HideOtherPopups takes both.
TEST_F(AppPopupsTest, SettingsHideWhatIsInTheWay) {
    for (bool others : {false, true}) {
        Show("PopupA");
        Show("PopupB");
        auto settings = std::make_shared<PopupSettings>();
        (others ? settings->HideOtherPopups : settings->HideActivePopup) = true;
        Show("PopupA", settings);
        EXPECT_EQ(Seen(), others ? "dimmed PopupA*" : "dimmed PopupA PopupA*");
        // Clears the stage for the second round.
        popups.HideAll();
        Frames(3);
    }
}

// A presenter gets each popup with a function that shows it, and may keep that function for as
// long as it likes. Here PopupB is let through and PopupA is held, twice, so held has two entries
// for two popups of one name.
TEST_F(AppPopupsTest, ThePresenterSaysWhenAPopupComes) {
    std::vector<std::function<void()>> held;
    popups.SetPresenter([&](Popup& popup, std::function<void()> show) {
        if (popup.CanInterruptSpin()) return show();
        held.push_back(std::move(show));
    });
    Show("PopupA");
    Show("PopupA");
    EXPECT_EQ(Seen(), "");
    Show("PopupB");
    EXPECT_EQ(Seen(), "PopupB*");
    auto urgent = std::make_shared<PopupSettings>();
    // Goes past the presenter above, so this PopupA never lands in held.
    urgent->ForceDefaultPresenter = true;
    Show("PopupA", urgent);
    EXPECT_EQ(Seen(), "dimmed PopupB PopupA*") << "at once";

    // Place is decided by when a popup is shown, not by when it was asked for: the oldest request
    // ends up in front and active.
    held.at(0)();
    EXPECT_EQ(heard, "+PopupB +PopupA +PopupA");
    EXPECT_EQ(Seen(), "dimmed PopupB PopupA PopupA*") << "in front of those that were opened while it waited";
    popups.HideAll();
    Frames(3);
    // True includes inactive objects, which is what a popup still held by the presenter is. With
    // it destroyed, calling its function must do nothing.
    for (auto* popup : Scene::FindAllByType<Popup>(true))
        popup->Object().DestroyNow();
    held.at(1)();
    EXPECT_EQ(Seen(), "") << "it is gone";
    popups.SetDefaultPresenter();
    Show("PopupA");
    EXPECT_EQ(Seen(), "dimmed PopupA*");
}

// OnHide is called although the popup was never seen, so whoever waits for its end is not left
// hanging. The manager's events stay silent, as it never showed.
TEST_F(AppPopupsTest, OneThatWaitsForThePresenterIsOnItsWayAndCanBeHidden) {
    std::vector<std::function<void()>> held;
    popups.SetPresenter([&](Popup&, std::function<void()> show) { held.push_back(std::move(show)); });
    auto settings = std::make_shared<PopupSettings>();
    settings->OnHide = [&] { Note("closed"); };
    // PopupC's object outlives its hiding, so the late call to show finds a living popup and still
    // must not bring it up.
    for (auto popup : {"PopupA", "PopupC"}) { // the second one is kept
        heard.clear();
        Show(popup, settings);
        EXPECT_TRUE(popups.IsProcessingPopup(popup)) << "a second tap asks for no other";
        popups.HidePopup(popup);
        EXPECT_FALSE(popups.IsProcessingPopup(popup));
        held.back()();
        EXPECT_EQ(Seen(), "") << popup;
        EXPECT_EQ(heard, "closed");
    }
}

// Follows one popup through a whole life and then a second one on the same object. Both callers of
// Hide get their callback, but OnHide and the manager's event come once for each hiding.
TEST_F(AppPopupsTest, APopupGrowsAndShrinksAndTellsItsEndOnce) {
    auto settings = std::make_shared<PopupSettings>();
    settings->OnLoaded = [&](Popup& popup) { Note("loaded " + popup.Name()); };
    settings->OnShow = [&] { Note("shows"); };
    settings->OnHide = [&] { Note("closed"); };
    popups.ShowPopup("PopupC", settings);
    Frames(3);
    Popup& popup = *popups.ActivePopup();
    SceneObject& panel = *popup.Object().Find("Panel");
    // Three frames are far less than 0.3 s, so the panel is still growing towards 2.
    EXPECT_LT(panel.LocalScale().x, 1.9f);
    Advance(0.4);
    EXPECT_FLOAT_EQ(panel.LocalScale().x, 2);

    popup.Hide([&] { Note("one"); });
    Advance(0.1);
    popup.Hide([&] { Note("two"); }); // a second tap
    // IsVisible drops as soon as the hiding starts; the object stays active until it has shrunk.
    EXPECT_FALSE(popup.IsVisible.Value());
    EXPECT_TRUE(popup.Object().IsActive());
    Advance(0.5);
    EXPECT_EQ(std::exchange(heard, {}), "loaded PopupC shows +PopupC one two closed -PopupC");
    EXPECT_FALSE(popup.Object().IsActive()) << "and is kept";

    // Shown by itself and not through the manager: OnShow is called again, but there is no
    // "+PopupC".
    popup.Show();
    Advance(0.1);
    popup.ClosePopup(); // while it still grows
    Advance(0.5);
    EXPECT_EQ(heard, "shows closed -PopupC");
}

// Without frames in between, both loads are still under way. HidePopup cancels one of them, and
// the other popup comes.
TEST_F(AppPopupsTest, LoadsCanBeCancelledAndMayFail) {
    popups.ShowPopup("PopupA");
    popups.ShowPopup("PopupA");
    EXPECT_TRUE(popups.IsProcessingPopup("PopupA"));
    EXPECT_TRUE(popups.HasLoadingPopup());
    popups.HidePopup("PopupA");
    Frames(3);
    EXPECT_EQ(heard, "+PopupA") << "one of two";

    auto settings = std::make_shared<PopupSettings>();
    settings->OnHide = [&] { Note("closed"); };
    for (auto popup : {"PopupX", "widgets/Panel"}) { // none, and no popup
        heard.clear();
        Show(popup, settings);
        // A failed load ends like a closed popup, with OnHide called once, and leaves nothing
        // marked as processing.
        EXPECT_EQ(heard, "closed") << "who waits for its end goes on";
        EXPECT_FALSE(popups.IsProcessingPopup(popup));
    }
    EXPECT_FALSE(popups.HasLoadingPopup());
}
