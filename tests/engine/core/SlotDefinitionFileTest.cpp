/*
 * Drives the loading of slot definitions and the restoring of a saved game state through signals
 * on the global hub. The fixture turns the signals that come back into short words in one string,
 * so a case compares what was announced and in which order. A definition arrives either as text
 * handed over by the app or by download from a local web peer, and both ways end in a loaded or a
 * failed signal. A game state is announced when it comes and once more when the machine has
 * loaded, until the level is left.
 */
#include "engine/core/loading/SlotDefinitionFile.h"

#include "engine/core/definition/SlotGameDefinition.h"
#include "engine/core/result/SpinResult.h"
#include "engine/core/signals/API.h"
#include "engine/core/signals/SDF.h"
#include "engine/core/signals/UI.h"
#include "tests/Fixture.h"
#include "tests/runtime/net/WebPeer.h"

using namespace Tests;
using namespace KVR::SlotEngine::Client;

namespace {

// The settings are spliced in as raw JSON. The definition names no number_of_reels, so a value
// found later must come from a settings file.
std::string Definition(std::string_view name, std::string_view settings = "[]") {
    return fmt::format(R"({{"global_definitions": {{"game_name": "{}", "settings_files": {}}}, "game_modes": {{"main":
                           {{"type": "slot", "game_definition": {{"reel_symbol_heights": [3]}}}}}}}})",
                       name, settings);
}

class SlotDefinitionFileTest : public WorldTest {
protected:
    SlotDefinitionFileTest() {
        hub.AddListener<Project::SDF::DefinitionLoadedSignal>(
            owner, [this](SlotDefinitionFile& file) { Note("loaded " + file.root->global_definitions.game_name); });
        hub.AddListener<Project::API::LoadMachineFailedSignal>(owner, [this] { Note("failed"); });
        hub.AddListener<Project::UI::DisplayTextSignal>(
            owner, [this](TextLocationId, const std::string& text) { Note("version " + text); });
        hub.AddListener<Project::UI::SetJackpotTextSignal>(
            owner, [this](const std::vector<SDF::JackpotEvent>& jackpots, const std::vector<SDF::CollectionEvent>&) {
                Note(fmt::format("{} jackpots", jackpots.size()));
            });
        hub.AddListener<Project::UI::LoadStickySymbolsSignal>(
            owner, [this](const std::vector<std::string>& reels) { Note("stuck " + reels.at(0)); });
        hub.AddListener<Project::UI::LoadFlagsSignal>(
            owner, [this](const OrderedMap<std::string, int>& flags) { Note(fmt::format("{} flags", flags.size())); });
        hub.AddListener<Project::SDF::LockBetOnGameLoadSignal>(owner, [this](int64_t bet, bool stuck, bool flags) {
            Note(fmt::format("bet {}{}{}", bet, stuck ? " stuck" : "", flags ? " flagged" : ""));
        });
    }

    void Note(const std::string& what) { heard += (heard.empty() ? "" : ", ") + what; }
    // Reading empties the string, so each expectation covers just what was heard since the last
    // one.
    std::string Heard() { return std::exchange(heard, {}); }
    void HandOver(const std::string& definition, const std::vector<std::string>& settings = {"{}"}) {
        hub.Dispatch<Project::SDF::SetLevelDataSignal>("machine", definition, settings);
    }
    const SDF::SlotGameDefinition& Main() { return *file.root->Definition<SDF::SlotGameDefinition>("main"); }

    SignalHub& hub = SignalHub::Global();
    Owner owner;
    SlotDefinitionFile& file = SceneObject::Create("engine").Add<SlotDefinitionFile>();
    std::string heard;
};

}

TEST_F(SlotDefinitionFileTest, TakesADefinitionFromTheApp) {
    // Settings are applied in order and the later one wins: 5 reels, then a blank text that is
    // passed over, then 4 reels.
    HandOver(Definition("First"), {R"({"number_of_reels": 5})", " ", R"({"number_of_reels": 4})"});
    EXPECT_EQ(Heard(), "loaded First");
    EXPECT_EQ(file.sdfFileName, "machine");
    EXPECT_EQ(Main().number_of_reels, 4);
    // There are 4 reels but still one height, as a list handed over by the app is not filled up to
    // the number of reels. The download below does fill it.
    EXPECT_EQ(Main().reel_symbol_heights.size(), 1u) << "lists are handed over complete";

    Log::Capture log;
    for (std::string broken : {"", "[]", "{\"game_modes\": {}}", "{\"game_modes\": 1}"}) {
        HandOver(broken);
        EXPECT_EQ(Heard(), "failed") << broken;
    }
    // A good definition with one broken settings text fails as a whole, and the root loaded before
    // is left in place.
    HandOver(Definition("Second"), {"{"});
    EXPECT_EQ(Heard(), "failed");
    EXPECT_EQ(file.root->global_definitions.game_name, "First") << "what was loaded stays whole";

    for (std::string name : {"Second", "First", "Second"}) {
        // The weak pointer expires only if nothing keeps the former root alive once the new one is
        // in. Going back to a name used before must load it afresh too.
        std::weak_ptr<SDF::Root> old = file.root;
        HandOver(Definition(name));
        EXPECT_EQ(Heard(), "loaded " + name);
        EXPECT_TRUE(old.expired());
    }
}

TEST_F(SlotDefinitionFileTest, DownloadsADefinitionWithItsSettings) {
    WebPeer peer;
    auto data = std::make_shared<SDF::SpinRequestData>();
    data->baseResourcePath = peer.Address("/");
    // The base path has to be known before a level is loaded, since the addresses of the
    // definition and its settings are built on it.
    hub.Dispatch<Project::SDF::InitializeSignal>(nullptr, data);
    auto load = [&](const std::string& name) {
        hub.Dispatch<Project::SDF::LoadLevelSignal>(name);
        // The definition and its settings are fetched one after the other, so several frames must
        // pass before anything is heard.
        Frames(6);
        return Heard();
    };
    auto answer = [](const std::string& text) { return WebPeer::Answer("200 OK", text); };
    // The text starts with a UTF-8 byte order mark, which must not upset the JSON reader. It names
    // two settings files of which the peer has one; the other is logged and the load still
    // succeeds.
    peer.Set("/m1.json",
             answer("\xEF\xBB\xBF" + Definition("Far", R"([{"filename": "a.json"}, {"filename": "gone.json"}])")));
    peer.Set("/settings/a.json", answer(R"({"number_of_reels": 3})"));
    // An answer with status 200 that is no JSON must fail like m3, for which the peer has nothing.
    peer.Set("/m2.json", answer("<html>"));

    Log::Capture log;
    EXPECT_EQ(load("m1"), "loaded Far");
    // One height of 3 is repeated for the 3 reels that the settings file asks for.
    EXPECT_EQ(Main().reel_symbol_heights, (std::vector{3, 3, 3})) << "completed";
    EXPECT_TRUE(log.Has("GetRequestWWW gone.json"));
    EXPECT_EQ(load("m2"), "failed");
    EXPECT_EQ(load("m3"), "failed");

    // Whoever leaves, or opens another machine, is not given this one any more.
    hub.Dispatch<Project::SDF::LoadLevelSignal>("m1");
    // The download is still under way here, and leaving must drop it without a loaded or a failed
    // signal.
    hub.Dispatch<Project::API::LevelExitedSignal>();
    Frames(6);
    EXPECT_EQ(Heard(), "");
    hub.Dispatch<Project::SDF::LoadLevelSignal>("m1");
    // Text handed over during a download takes its place, so the late answer for m1 is not
    // announced after it.
    HandOver(Definition("Near"));
    Frames(6);
    EXPECT_EQ(Heard(), "loaded Near");
}

TEST_F(SlotDefinitionFileTest, RestoresTheGameStateWhenItComesAndWhenTheMachineStands) {
    struct Case {
        std::string_view what, packet, heard;
    };
    // A row of dots counts as nothing stuck, so the bet of 50 is reported without the stuck mark
    // in the third case. Without a locked_bet no bet is sent at all, even if there are flags.
    for (auto& [what, packet, expected] :
         {Case{"a version alone", R"({"server_version": "7"})", "version 7, 0 jackpots"},
          Case{"stuck symbols", R"({"game_state": {"main_stuck_symbols": ["..A"], "locked_bet": 50}})",
               "version , 0 jackpots, stuck ..A, bet 50 stuck"},
          Case{"no symbol is stuck",
               R"({"game_state": {"main_stuck_symbols": ["..."], "flags": {}, "locked_bet": 50}})",
               "version , 0 jackpots, stuck ..., 0 flags, bet 50"},
          Case{"flags without a bet", R"({"jackpot_events": [{}], "game_state": {"flags": {"x": 1}}})",
               "version , 1 jackpots, 1 flags"}}) {
        hub.Dispatch<Project::SDF::SetGameStateSignal>(std::string(packet));
        EXPECT_EQ(Heard(), expected) << what;
        // The same state is announced again in full, because what shows it may not have existed
        // when it first came.
        hub.Dispatch<Project::API::MachineLoadedSignal>(file);
        EXPECT_EQ(Heard(), expected) << what;
    }
    Log::Capture log;
    // A state that cannot be read is logged and announces nothing. The last good one, with its
    // flag x of 1, stays.
    hub.Dispatch<Project::SDF::SetGameStateSignal>("{");
    EXPECT_TRUE(log.Has("Game State didn't deserialize properly"));
    EXPECT_EQ(Heard(), "");
    ASSERT_TRUE(file.LastGameState());
    EXPECT_EQ(file.LastGameState()->Write(),
              R"({"collection_counts":null,"jackpots":null,"main_sticky_rounds":null,"locked_bet":null,)"
              R"("main_sticky_symbols":null,"main_stuck_symbols":null,"fs_stuck_symbols":null,"flags":{"x":1},)"
              R"("upcoming_spin_reelstrips":null})");

    // A spin result carries a game state too, and that replaces the stored one.
    hub.Dispatch<Project::API::SetSpinResultSignal>(0, SDF::SpinResult::Read(R"({"game_state": {"locked_bet": 9}})"));
    EXPECT_EQ(file.LastGameState()->locked_bet, 9);
    // Leaving forgets the state, so the next load has nothing to announce.
    hub.Dispatch<Project::API::LevelExitedSignal>();
    hub.Dispatch<Project::API::MachineLoadedSignal>(file);
    EXPECT_EQ(Heard(), "") << "the next machine starts without it";
    EXPECT_FALSE(file.LastGameState());
}
