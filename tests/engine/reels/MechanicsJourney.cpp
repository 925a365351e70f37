// How the mechanics of the reels look. STRIP=100 leaves a picture every 100 ms.
#include "tests/engine/reels/ReelMachine.h"
#include "tests/journeys/Journey.h"

using namespace Tests;

namespace {

// Plays rounds whose results are fixed and takes pictures while they run. The checks at the end
// compare only the symbols that remain; the movement itself is left to the pictures.
class MechanicsJourney : public Journey {
protected:
    MechanicsJourney() {
        ExpectError("Missing localization"); // this machine has neither texts nor buttons
        // Hands out the names a to h in the order of the list, so the lion becomes "a". These are
        // the paths that the basic game definition gives to the symbols A to H.
        char name = 'a';
        for (std::string picture : {"lion", "tiger", "fox", "owl", "ruby", "emerald", "cherry", "lemon"})
            machine.AddAnimated(std::string(1, name++), "symbol/" + picture);
        machine.AddAnimated("wild", "symbol/wild", "Sticky");
        machine.AddAnimated("fish", "symbol/dolphin", "Sticky");
        machine.AddAnimated("coin", "coin", "Valued");
        machine.AddAnimated("tile", "symbol/mystery", "Animated", "Mystery");
    }
    // The text goes in front of "paytable" and is followed by a comma, so it has to be at least
    // one JSON member and must not end in a comma. The symbols named here join A to H of the basic
    // definition.
    void Load(std::string_view more) {
        machine.Load(
            fmt::format(R"({{{}, "paytable": {{"symbol_list": {{"W": {{"path": "wild"}}, "M": {{"path": "tile"}},
            "R": {{"path": "fish", "roaming_type": "orthogonal", "roam_speed": 7000, "roaming_wilds_stop_time": 400}},
            "V": {{"path": "coin", "value": [{{"coin_pay": 10}}]}}}}}}}})",
                        more));
    }
    void Watch(double seconds) {
        // Without STRIP there is one picture, at the end of the span. With STRIP=100, Watch(1.1)
        // gives 11 pictures 0.1 seconds apart. The time that passes is the same in both cases.
        const char* strip = std::getenv("STRIP");
        int pictures = strip ? int(seconds * 1000 / std::atof(strip)) : 1;
        for (int i = 0; i < pictures; ++i) {
            Advance(seconds / pictures);
            // The number runs on through all calls in a test, so a later Watch() doesn't reuse the
            // name of an earlier picture.
            Picture(fmt::format("{:02}", _pictures++));
        }
    }

    ReelMachine machine{*this};

private:
    int _pictures = 0;
};

}

TEST_F(MechanicsJourney, ReelsCollapse) {
    Load(R"("spin_experience": "collapsing", "reel_spin_speeds": [9000], "reel_start_times": [0, 60, 120, 180, 240],
            "collapse_options": {"collapse_gravity": 110, "collapse_spacing_delay": 80, "collapse_before_spin": true})");
    machine.PlayRound(LandOn("BCD EFG HAB CDE FGH"));
    Watch(1.1);
    Watch(0.9);
    EXPECT_EQ(machine.Shown(), "BCD EFG HAB CDE FGH");
}

TEST_F(MechanicsJourney, MysteryTilesBurstAndWildsAppear) {
    Load(R"("transformation_options": {"sequential_reveal": true})");
    // In changed_symbols a dot keeps the symbol: "BMD" with ".A." becomes "BAD". The replacements
    // count reels and rows from 1, so x 2, y 2 turns "EFG" into "EWG".
    machine.PlayRound(LandOn("BMD EFG HMM CDE FGH", R"("post_spin_changes": {"changed_symbols": [".A.", "", ".AA"]},
        "randoms": [{"symbol_replacements": [{"x": 2, "y": 2, "symbol": "W"}, {"x": 5, "y": 1, "symbol": "W"}]}])"));
    Advance(2.6);
    Watch(0.9);
    Watch(1.9);
    EXPECT_EQ(machine.Shown(), "BAD EWG HAA CDE WGH");
}

TEST_F(MechanicsJourney, WildsStickAndRoam) {
    Load(R"("zsort_order": "bottom_to_top")");
    // The first game sticks W to reel 2, row 2 and R to reel 3, row 3. The second moves R to reel
    // 5, row 1, so its old cell is empty at the end while W stays.
    machine.PlayRound(LandOn("BCD EWG HAR CDE FGH", R"("newly_stuck_symbols": ["", ".W.", "..R"])") + "," +
                      LandOn("ABC DEF GHA BCD EFG", R"("newly_stuck_symbols": [],
                          "roaming_symbols": [{"old_x": 3, "old_y": 3, "new_x": 5, "new_y": 1}])"));
    Advance(1.4);
    Watch(3);
    Watch(3);
    EXPECT_EQ(machine.Stuck(), "... .W. ... ... R..");
}

TEST_F(MechanicsJourney, CoinsAreHeldWhileTheOtherCellsSpin) {
    // There are 15 stop times because cells spin one by one here: 5 reels of 3 rows.
    Load(R"("individual_reels": "Conditional", "highlight_options": {"reel_list": [], "highlighted_symbols": "V",
            "dimming_percentage": 35}, "individual_reel_options": {"reel_spin_speeds": [26000], "reel_stop_times":
            [600, 660, 720, 780, 840, 900, 960, 1020, 1080, 1140, 1200, 1260, 1320, 1380, 1440]},
            "display_reelstrips": ["ABVCDEFGH", "HGFEDVCBA", "ACEGVBDFH", "BADCFVEHG", "AVBCDEFGH"])");
    // Listed by reel, then by row, with empty strings for cells without a value. "25K" therefore
    // belongs to reel 2, row 3, and "1,000" to the coin that lands on reel 4 in the second game.
    constexpr auto values = R"("prize_values": [["500"], ["", "", "25K"], ["", "MINI"], ["1,000"]])";
    machine.PlayRound(
        LandOn("VCD EFV HVB CDE FGH", fmt::format(R"("respins_awarded": 1, "respin_count": 1, {},
                   "newly_stuck_symbols": ["V..", "..V", ".V."])",
                                                  values)) +
        "," +
        LandOn("VAB CDV EVF VGH ABC", fmt::format(R"("respin_index": 1, "respin_count": 1, "individual_reels": true, {},
                   "newly_stuck_symbols": ["...", "...", "...", "V.."])",
                                                  values)));
    Advance(2.6);
    Watch(2);
    Watch(3);
    EXPECT_EQ(machine.Stuck(), "V.. ..V .V. V.. ...");
}
