// Tabs, strips and sections, what lies behind them, and the places around them.
#include "app/lobby/ILobbyManager.h"
#include "app/net/data/ClientConfigDataManager.h"
#include "app/ui/images/IImageDownloadManager.h"
#include "runtime/assets/Catalogue.h"
#include "runtime/draw/Camera.h"
#include "runtime/draw/Renderer.h"
#include "tests/app/lobby/LobbyJourney.h"
#include "tests/runtime/assets/TestBundles.h"

namespace Tests {
namespace {

// "ATile [BTile CTile] ComingSoon": what stands in a strip, with sections and columns in brackets.
std::string Outline(const SceneObject& parent) {
    // A child with Items is written as a section and a Column as bare brackets, both by calling
    // this again for their children. Inactive children are left out, so the text tells what is in
    // use and not what merely exists.
    std::vector<std::string> parts;
    for (SceneObject* child : parent.Children()) {
        if (!child->IsActive()) continue;
        if (SceneObject* items = child->Find("Items"))
            parts.push_back(fmt::format("{}[{}]", child->Name(), Outline(*items)));
        else
            parts.push_back(child->Name() == "Column" ? "[" + Outline(*child) + "]" : child->Name());
    }
    return fmt::format("{}", fmt::join(parts, " "));
}

TEST_F(LobbyJourney, ANewPlayerBrowsesEveryTabInFewDrawCalls) {
    EnterLobby();
    WaitToRead("AllTab/Name", "All our slots");
    Advance(0.5);
    Picture("lobby");
    WaitUntilGone("AllTab/Name");

    for (int swipe = 0; swipe < 6; ++swipe) {
        Drag("AllPanel", {-520, 0}, 0.5);
        // The budget is checked after each swipe, since new tiles come into view on the way and
        // not only at the end.
        EXPECT_LE(Renderer::Get().Collect().drawCalls, 40) << "after swipe " << swipe;
    }
    Advance(1);
    EXPECT_FALSE(Find("MoonVaultTile/Content")) << "a tile far from the screen draws nothing";
    // The right edge of the last tile lies inside the screen, so the swipes have really reached
    // the end of the strip.
    EXPECT_LT(WaitFor("AllPanel/Content/Tiles/ComingSoon").WorldRect().max.x, Camera::MainView().halfSize.x);
    Picture("end");

    Tap("AdventureTab");
    EXPECT_FALSE(Find("AllPanel"));
    WaitFor("AdventurePanel");
    // The tap is given in pixels, at 100 to a world unit.
    TapAt(WaitFor("FavoritesTab").Position().XY() * 100); // it only answers with its tooltip
    WaitToRead("FavoritesTab/Empty", "The slots you play will show up here.");
    WaitUntilGone("AdventureTab/Name", 0.5);
    EXPECT_TRUE(Find("AdventurePanel")) << "a category without machines cannot be chosen";
    Picture("adventure");
}

TEST_F(LobbyJourney, StripsFollowTheServersColumnsAndSections) {
    const Columns four{{Big(101, "MoonVault")}, {Big(2, "B")}, {Big(3, "C")}, {Big(4, "D")}};
    const auto section = [](std::string_view theme, int start, int count) {
        return fmt::format(R"({{"theme": "{}", "tile_start_position": {}, "tiles_count": {}}})", theme, start, count);
    };
    struct Case {
        std::string name;
        Columns columns;
        std::string sections, strip;
    };
    // In Columns, a big tile leaves no room for the small one beside it, and the empty column
    // vanishes. In AnyCase, start 2 and count 2 take the second and third tile, whatever the case
    // of the theme. In Unfit, an unknown theme and a count of zero make no section. In Overlap,
    // the second section begins inside the first and is dropped, while the third asks for three
    // tiles from the fourth on and gets the one that is left.
    const Case cases[] = {
        {"Columns",
         {{Big(101, "MoonVault"), Small(2, "B")}, {Small(3, "C"), Small(4, "D"), Small(5, "E")}, {}, {Small(6, "F")}},
         "",
         "MoonVaultTile [CTile ETile] [FTile] ComingSoon"},
        {"AnyCase", four, section("JACKPOTS", 2, 2), "MoonVaultTile Section - JACKPOTS[BTile CTile] DTile ComingSoon"},
        {"Unfit", four, section("Winter", 1, 2) + "," + section("Jackpots", 3, 0),
         "MoonVaultTile BTile CTile DTile ComingSoon"},
        {"Overlap", four,
         section("Jackpots", 1, 3) + "," + section("Enchanted", 2, 1) + "," + section("Enchanted", 4, 3),
         "Section - Jackpots[MoonVaultTile BTile CTile] Section - Enchanted[DTile] ComingSoon"},
    };
    std::vector<std::string> lobbies;
    for (auto& one : cases)
        lobbies.push_back(Lobby(one.name, one.columns, "[" + one.sections + "]"));
    LayOut(lobbies);
    // The empty column is reported while the lobby is built, so the error has to be announced
    // before entering.
    ExpectError("Empty column in lobby");
    EnterLobby();

    for (auto& one : cases)
        EXPECT_EQ(Outline(*WaitFor("Categories/Panels").Find(one.name + "Panel/Content/Tiles")), one.strip) << one.name;
    WaitFor("CTile/Content/MissingFace");
    // The tabs are pulled upward first, to bring the last one within reach of the tap.
    Drag("UnfitTab", {0, 300});
    Advance(1);
    Tap("OverlapTab");
    WaitFor("OverlapPanel");
}

TEST_F(LobbyJourney, OneLobbyHasNoTabsUntilALoginBringsMore) {
    const std::string only = Lobby("Only", {{Big(101, "MoonVault")}}),
                      more = Lobby("More", {{Big(102, "CinderOrchard")}});
    // Without tabs the only panel starts at the left edge of the screen. Once there are tabs it
    // has to begin further to the right.
    const float edge = -Camera::MainView().halfSize.x;
    LayOut({only});
    EnterLobby();
    EXPECT_TRUE(CanTap("MoonVaultTile"));
    EXPECT_FALSE(Find("OnlyTab"));
    EXPECT_FLOAT_EQ(WaitFor("OnlyPanel").WorldRect().min.x, edge);

    // The new layout takes effect with the next login, which the dropped connection brings about.
    LayOut({more, only});
    Order("drop");
    WaitFor("OnlyTab");
    EXPECT_EQ(Outline(*WaitFor("OnlyTab").Parent()), "MoreTab OnlyTab FavoritesTab");
    EXPECT_GT(WaitFor("OnlyPanel").WorldRect().min.x, edge);
    Tap("MoreTab");
    EXPECT_TRUE(CanTap("CinderOrchardTile"));

    LayOut({only});
    Order("drop");
    WaitUntilGone("MoreTab");
    EXPECT_TRUE(CanTap("MoonVaultTile"));
    EXPECT_FALSE(Find("CinderOrchardTile"));
}

TEST_F(LobbyJourney, ANewLoginRebuildsOnlyTheCategoriesThatHaveChanged) {
    const std::string same = Lobby("Same", {{Big(101, "MoonVault")}});
    LayOut({same, Lobby("Grows", {{Big(102, "CinderOrchard")}})});
    EnterLobby();
    // A Ref becomes empty when its object is destroyed. If it still holds after the next login,
    // this very tile was kept and not rebuilt as an equal one.
    const Ref<SceneObject> kept = &WaitFor("MoonVaultTile");
    Tap("GrowsTab");

    LayOut({same, Lobby("Grows", {{Big(102, "CinderOrchard")}, {Big(103, "Wyrmhoard")}})});
    Order("drop");
    WaitFor("WyrmhoardTile");
    EXPECT_TRUE(kept);
    EXPECT_EQ(WaitFor("Tabs/View/Column").ChildCount(), 3) << "with the favorites";

    // The number of machines stays at two and only an id differs, so a comparison by count would
    // miss the change.
    LayOut({same, Lobby("Grows", {{Big(102, "CinderOrchard")}, {Big(105, "FuseGulch")}})});
    Order("drop");
    WaitFor("FuseGulchTile");
    EXPECT_FALSE(Find("WyrmhoardTile")) << "as many as before, but not the same";
}

TEST_F(LobbyJourney, ScrollsToAMachineAsFarAsItsStripGoes) {
    Columns many;
    // Twelve columns make the strip longer than the screen, so machines in the middle can be
    // centred and the first one cannot.
    for (int id = 1; id <= 12; ++id)
        many.push_back({Big(id, fmt::format("M{}", id))});
    LayOut({Lobby("Few", {{Big(101, "MoonVault")}}), Lobby("Many", many)});
    EnterLobby();
    auto& scrollTo = Get<App::ILobbyStateController>().ScrollToMachine;

    // With frames of 0.3 s the scroll gets only about five steps and still has to end at the
    // centre without overshooting.
    for (auto [id, frame] : {std::pair(8, 1 / 60.0), {5, 0.3}}) { // also on a slow machine
        scrollTo.Execute(id);
        Advance(1.5, frame);
        EXPECT_NEAR(WaitFor(fmt::format("M{}Tile", id)).Position().x, 0, 0.8) << "in the other category";
    }

    // The strip cannot move past its start, so the first machine stops short of the centre but
    // remains within reach.
    scrollTo.Execute(1);
    Advance(1.5);
    const float atTheStart = WaitFor("M1Tile").Position().x;
    EXPECT_TRUE(CanTap("M1Tile"));
    // A drag of 300 pixels is about 3 units. If the scroll still held the strip, it would pull the
    // tile back.
    Drag("ManyPanel", {-300, 0});
    Advance(1);
    EXPECT_LT(WaitFor("M1Tile").Position().x, atTheStart - 2) << "the strip is the player's again";
}

TEST_F(LobbyJourney, FeaturesFillThePlacesInTheirOrder) {
    TestBundles features;
    const auto box = [](int width, int height) {
        return fmt::format(R"({{"rect": {{"size": [{}, {}]}}, "Image": {{"sprite": "card-gold"}}}})", width, height);
    };
    // The number in front of a name sets the order, across bundles and regardless of which was
    // added first. It counts as a number: as text, 1100 would come before 905. The part behind it
    // becomes the object's name.
    for (auto name :
         {"late/templates/places/LobbyRightRail/1100-Last", "early/templates/places/LobbyRightRail/920-Second",
          "late/templates/places/LobbyRightRail/905-First"})
        features.Add(fmt::format("{}.json", name), box(170, 170));
    features.Add("early/templates/places/LobbyPromos/999-Banner.json", box(420, 640));
    features.Use();
    EnterLobby();
    WaitFor("Right/Last");
    Frames();
    EXPECT_TRUE(Outline(*WaitFor("Right/Last").Parent()).ends_with("First Second Last"));
    EXPECT_LT(WaitFor("Promos/Banner").WorldRect().max.x, WaitFor("MoonVaultTile").WorldRect().min.x);
    EXPECT_LT(WaitFor("Right/First").WorldRect().max.y, WaitFor("TopHud/Bar").WorldRect().min.y);
    Picture("places");
}

TEST_F(LobbyJourney, TheServersBackgroundTakesThePlaceOfItsLastOne) {
    EnterLobby();
    // The address leads to a picture that lies in a bundle, so the download has something real to
    // fetch.
    const auto address = [](std::string_view picture) {
        auto& entry = static_cast<const CatalogueEntry&>(*Assets::Find(picture));
        return fmt::format("{}/{}/{}", entry.home->place, entry.bundle, entry.file);
    };
    auto& background = Get<App::IClientConfigDataManager>().LobbyBackground;
    const Image& shown = *WaitFor("Background/Remote").Get<Image>();
    EXPECT_EQ(shown.Alpha(), 0);
    for (auto [picture, width] : {std::pair{"sections/jackpots", 920}, {"BigMachineIcons/MoonVault", 420}}) {
        background.Set(address(picture));
        // The width tells the pictures apart, 920 against 420. Waiting for full alpha alone would
        // succeed at once in the second round, with the first picture still showing.
        WaitUntil(picture,
                  [&, width = width] { return shown.Alpha() == 1 && shown.GetSprite()->size.x == float(width); });
        Advance(0.2);
    }
    // An empty address leaves the last picture standing.
    background.Set("");
    EXPECT_EQ(shown.Alpha(), 1);
    auto& images = Get<App::IImageDownloadManager>();
    // Removing reports whether there was something to remove. Only the picture shown last is still
    // stored, because its predecessor went when it was replaced.
    EXPECT_FALSE(images.RemoveAsset(address("sections/jackpots"))) << "it has left the device";
    EXPECT_TRUE(images.RemoveAsset(address("BigMachineIcons/MoonVault")));

    // Two addresses follow without a frame between them. The first must be fetched and finishes
    // after the second, and its late arrival must not replace the picture chosen last.
    background.Set(address("sections/enchanted"));
    background.Set(address("BigMachineIcons/MoonVault")); // which is still in memory
    Advance(0.5);
    EXPECT_EQ(shown.GetSprite()->size.x, 420) << "the other one came too late";
}

}
}
