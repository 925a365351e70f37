// What a machine's own templates can hang on the session.
#include "engine/core/api/SlotEngineAPI.h"
#include "engine/hud/popups/SlotPopups.h"
#include "runtime/templates/Template.h"
#include "tests/journeys/MachineJourney.h"

using namespace Tests;
using namespace App;

namespace {

// Builds a template from JSON under the name "Views" in the running scene, which is why the tests
// look their objects up below that name. The frames afterwards let the new views set themselves up
// before a test raises its events.
class FeatureViewsJourney : public RoadJourney {
protected:
    void Add(std::string_view json) {
        Instantiate(*AssetType<Template>::Read("Views", std::as_bytes(std::span(json))));
        Frames(3);
    }
};

}

TEST_F(FeatureViewsJourney, FollowRespinsAndTheBetThatAJackpotNeeds) {
    // The panel is reversed: "Locked" is shown as long as the major jackpot is out of reach.
    // Counter is meant for respins, and Lines, with its empty setting, for the time outside them.
    Add(R"({"JackpotFeature": {"isReversed": true, "panels": [{"Type": "collect_major_jackpot", "Objects": ["#Locked"]}]},
        "children": [{"name": "Locked"}, {"name": "Counter", "EnableInRespins": {"enable": true}},
                     {"name": "Lines", "EnableInRespins": {}}]})");
    // The second false matters: the views have to change back when the respins end, not just start
    // out right.
    for (bool isInRespins : {false, true, false}) {
        Session().RespinHandler.IsInRespins.Set(isInRespins);
        EXPECT_EQ(bool(Find("Views/Counter")), isInRespins);
        EXPECT_EQ(bool(Find("Views/Lines")), !isInRespins);
    }
    struct Case {
        std::string type, collection;
        bool qualifies, isLocked;
    };
    // Just one case meets all three conditions: the type, the collection and a sufficient bet. The
    // others miss one each. The last follows the unlocked case, so it also proves that the panel
    // locks again.
    for (auto& [type, collection, qualifies, isLocked] : {
             Case{"wheel", "collect_major_jackpot", true, true},
             Case{"jackpot", "collect_minor_jackpot", true, true},
             Case{"jackpot", "collect_major_jackpot", true, false},
             Case{"jackpot", "collect_major_jackpot", false, true},
         }) {
        SlotEngine::SDF::PrizeData prize;
        // The bonus prize is optional and has to be created before its type can be written.
        prize.bonus_prize.emplace().game_type = type;
        prize.collection_id = collection;
        Session().OnFeatureStateChange.OnNext({prize, qualifies});
        EXPECT_EQ(bool(Find("Views/Locked")), isLocked) << type << " " << collection;
    }
}

TEST_F(FeatureViewsJourney, TheBetGivesWayUntilTheOutermostFreeSpinsAreSummedUp) {
    using namespace SlotEngine::Popups;
    Add(R"({"BetPanel": {"hideInFreeSpins": ["#Bet"]}, "children": [{"name": "Bet"}]})");
    auto& engine = Session().SlotEngineAPI();
    SceneObject& popups = SceneObject::Create("Popups");
    // Switched off before the popups are added, because they serve as arguments of the events and
    // are not to be played.
    popups.SetActive(false);
    const Ref<SlotEngine::Popups::Popup> intro = &popups.Add<FreeSpinsEnterPopup>();
    const Ref<SlotEngine::Popups::Popup> summary = &popups.Add<FreeSpinsWinSummaryPopup>();
    // Two intros stand for free spins won within free spins. The first summary closes the inner
    // ones and leaves the bet hidden; the second closes the outer ones and brings it back.
    for (int i = 0; i < 2; ++i)
        engine.OnPopupHide.OnNext(intro);
    for (bool isLast : {false, true}) {
        engine.OnPopupShow.OnNext(summary);
        // Checked while the summary is showing, so the bet has to return with the last summary and
        // not only after it is hidden.
        EXPECT_EQ(bool(Find("Views/Bet")), isLast);
        engine.OnPopupHide.OnNext(summary);
    }
}

TEST_F(FeatureViewsJourney, AMeterMovesWithItsCollectionAndBeginsAnewWhenFull) {
    Open();
    // The scale of 2 stretches the way from -1 to 4 into -2 to 8 in the scene. With 3 of 10 the
    // marker stands at -2 + 0.3 * 10 = 1, with 4 of 10 at 2.
    Add(R"({"scale": 2, "ProgressBarView": {"IsHorizontal": true, "StartPos": "#From", "EndPos": "#To",
            "MovingObject": "#Marker", "ProgressText": "#Count"},
        "children": [{"name": "From", "position": [-1, 0]}, {"name": "To", "position": [4, 0]}, {"name": "Marker"},
                     {"name": "Count", "Text": {}}]})");
    struct Case {
        int collected;
        double after;
        float place;
        std::string_view text;
    };
    // The first amount is in place without any time passing, while a later one gets 0.6 seconds to
    // move there. A full meter goes straight back to the start at -2 and reads 0, not 10.
    for (auto [collected, after, place, text] : {Case{3, 0, 1, "3/10"}, {4, 0.6, 2, "4/10"}, {10, 0, -2, "0/10"}}) {
        // A new dictionary is made for each step. Changing the old one behind its shared pointer
        // would leave Set with the same pointer as before.
        auto collections = std::make_shared<SlotEngineController::Collections>();
        (*collections)[SlotEngine::TextLocationId::MINOR_JACKPOT_COLLECTION] = {{}, {}, collected, 10};
        Session().CollectionDictionary.Set(collections);
        Advance(after);
        EXPECT_NEAR(WaitFor("Views/Marker").Position().x, place, 1e-3) << collected;
        EXPECT_EQ(Read("Views/Count"), text);
    }
}
