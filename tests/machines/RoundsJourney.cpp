/*
 * Drives a machine round by round and holds the screen against the server's answers. OpenMachine()
 * subscribes to both sides: each answer goes into answers, and each finished game raises
 * gamesShown and has its symbols compared. Begin() clears what the last round left, notes the
 * coins and spins; PlayUntil() then passes popups, picks or steps until its moment comes; Finish()
 * waits for rest and checks games, win and balance. A restart keeps answers and the noted coins,
 * so the sums still cover the whole round.
 */
#include "tests/machines/RoundsJourney.h"

#include "app/machine/ISlotMachineManager.h"
#include "app/net/data/MachineDataManager.h"
#include "app/net/responses/SpinSessionBaseResponseService.h"
#include "engine/core/api/SlotEngineAPI.h"
#include "engine/core/signals/Slot.h"
#include "engine/core/spin/SignalManager.h"
#include "engine/hud/pickem/PickemMatchButton.h"
#include "engine/hud/popups/SlotPopups.h"
#include "engine/reels/GridManager.h"
#include "engine/reels/Reel.h"
#include "engine/reels/mechanics/StuckSymbol.h"
#include "engine/reels/symbols/SymbolHelper.h"
#include "runtime/draw/SpriteRenderer.h"
#include "runtime/input/Picking.h"
#include "runtime/text/Text.h"

#include <sstream>

namespace Tests {

using namespace KVR::SlotEngine::Client;

namespace {

constexpr double Frame = 0.05, LongestRound = 400, PopupOpening = 0.6; // game seconds
constexpr int LongestStrip = 16;

// Seconds between pictures: "500" gives 0.5, and 0, which also stands for an unset STRIP, turns
// them off.
double StripStep() {
    const char* milliseconds = std::getenv("STRIP");
    return milliseconds ? std::atof(milliseconds) / 1000 : 0;
}

template <class T>
std::vector<T*> AllShown() {
    std::vector<T*> shown;
    for (SceneObject* root : Scene::Roots())
        for (T* each : root->GetAllInChildren<T>())
            if (each->Object().IsActiveInHierarchy()) shown.push_back(each);
    return shown;
}

bool IsInReach(SceneObject& object) {
    SceneObject* hit = Picking::At(Sight::MiddleOf(object)).object;
    return hit && hit->IsChildOf(object);
}

std::string FromItsParent(const SceneObject& object) {
    return object.Parent()->Name() + "/" + object.Name();
}

std::string AmountIn(SceneObject& popup) {
    for (auto name : {"Total", "Amount"})
        if (SceneObject* amount = popup.FindByName(name); amount && amount->Get<Text>())
            return amount->Get<Text>()->GetText();
    return {};
}

// A stuck symbol less than half a cell away comes first, then the tagged symbol, then the symbol
// below itself. Stuck ones that are still inside a reel are passed over.
std::string SymbolOver(const SceneObject& below, Vec2 cell) {
    for (auto* stuck : AllShown<StuckSymbol>()) {
        if (!stuck->symbol || stuck->symbol->GetInParents<Reel>()) continue;
        const Vec2 away = stuck->symbol->Position().XY() - below.Position().XY();
        if (std::abs(away.x) < cell.x / 2 && std::abs(away.y) < cell.y / 2) return stuck->symbol->Name();
    }
    auto* helper = below.Get<SymbolHelper>();
    return helper && helper->taggedSymbol ? helper->taggedSymbol->Name() : below.Name();
}

}

void RoundsJourney::SetUp() {
    EnterLobby();
    Order("change", R"({"Level": 14})");
    // The app starts anew after the change, so that it comes up with level 14.
    CloseApp();
    EnterLobby();
    OpenMachine();
}

void RoundsJourney::MoveTo(std::string machine) {
    GoHome();
    _machine = std::move(machine);
    OpenMachine();
}

void RoundsJourney::OpenMachine() {
    // Ends the subscriptions of the visit before, or an answer could be collected twice.
    _visit.EndOwned();
    // Subscribed before the machine starts, so that an answer during its start is collected too.
    Get<App::SpinSessionBaseResponseService>().OnReceived().Subscribe(
        _visit,
        [this](const App::SpinSessionResponse& answer) { answers.push_back(Json::Parse(answer.RawEngineData)); });
    Get<App::ISlotMachineManager>().StartMachine(Get<App::IMachineDataManager>().GetMachineData(_machine));
    WaitForTheMachine();
    Session().OnSingleGameCompleted.Subscribe(_visit, [this](const GameResultPtr& game) {
        ++gamesShown;
        ExpectSymbolsOf(*game);
    });
}

void RoundsJourney::Play(std::string_view kind) {
    Begin(kind);
    Finish();
}

void RoundsJourney::PlayWithRestart(std::string_view kind, const Moment& moment) {
    Begin(kind);
    PlayUntil("the moment of the restart has come", moment);
    EXPECT_FALSE(IsAtRest()) << kind << " was over before the restart";
    GoOnAfterARestart();
}

void RoundsJourney::GoOnAfterARestart() {
    CloseApp();
    EnterLobby();
    // Read while the machine is closed: a round that the server still holds open has to show a
    // popup and its win again, one already closed need not.
    const bool isOpen = PlayerOnServer()["Features"]["seat " + _machine]["Round"].IsObject();
    ExpectServersBalance();
    popups.clear();
    OpenMachine();
    if (isOpen) PlayUntil("the round goes on", [this] { return !popups.empty(); });
    PlayUntil("the recovered round is over", [this] { return IsAtRest(); });
    // Summaries may tell the whole win or only the bonus: with 200 from the first game and 1,000
    // after it, both 1,200 and 1,000 pass.
    if (isOpen && SummedUp() != Win()) EXPECT_EQ(SummedUp(), BonusWin()) << "in the summaries after the restart";
    if (isOpen && Win() > 0) WaitToRead("bbBottomText", Written(Win()));
    EXPECT_FALSE(Session().IsRecoveryData.Value()) << "the next spin would not announce its chest";
    ExpectRoundPaidOnce();
}

void RoundsJourney::Begin(std::string_view kind) {
    _kind = kind;
    answers.clear();
    popups.clear();
    gamesShown = picks = _strip = 0;
    ++_round;
    Order("change", R"({"Xp": 0})"); // a new level would pay too
    // Noted before the tap, as ExpectRoundPaidOnce() takes the bet off it.
    _coinsBefore = CoinsOnServer();
    if (!kind.empty()) Force(kind);
    // A tap may only end the celebration of the round before.
    for (int taps = 0; taps < 4 && !IsSpinning(); ++taps) {
        TapAt(Sight::ViewOf(WaitFor("Bar/Spin")).ScreenToWorld(Sight::MiddleOf(WaitFor("Bar/Spin"))) * 100);
        for (int frames = 0; frames < 20 && !IsSpinning(); ++frames)
            Advance(Frame, Frame);
    }
    WaitUntil("the server has answered", [this] { return !answers.empty(); });
}

void RoundsJourney::PlayUntil(std::string_view what, const Moment& moment) {
    // Each pass does one thing, a popup, else a pick, else a step, and asks for the moment first.
    // After 400 game seconds the loop gives up, and WaitUntil() below asks again and reports it.
    // So a moment has to bear being asked again after it was true.
    for (const double end = Time::Now() + LongestRound; !moment() && Time::Now() < end;)
        if (!PassPopup() && !Pick()) Step();
    WaitUntil(fmt::format("{} ({})", what, _kind), moment, 1);
}

void RoundsJourney::Finish() {
    SCOPED_TRACE(_kind);
    PlayUntil("the round is over", [this] { return IsAtRest(); });
    std::size_t games = 0;
    for (auto& answer : answers)
        games += answer["game_results"].Count();
    EXPECT_EQ(gamesShown, games);
    if (Win() > 0) WaitToRead("bbBottomText", Written(Win()));
    ExpectRoundPaidOnce();
}

void RoundsJourney::LeafThroughThePaytable(int pages) {
    Tap("Bar/Info");
    for (int page = 1; page <= pages; ++page) {
        Advance(0.2);
        EXPECT_EQ(WaitFor("Paytable/Page").Get<SpriteRenderer>()->GetSprite()->name, std::to_string(page));
        if (StripStep() > 0) Picture(fmt::format("paytable-{}", page));
        Tap("Paytable/Right");
    }
    Tap("Paytable/Close");
}

void RoundsJourney::Step() {
    Advance(Frame, Frame);
    if (StripStep() == 0 || _strip >= LongestStrip || Time::Now() < _nextStrip) return;
    // Half a frame early, because sums of 0.05 may end just below the due time and would lose a
    // frame: 0.5 is due from 0.475 on.
    _nextStrip = Time::Now() + StripStep() - Frame / 2;
    Snapshot(fmt::format("{}-{}-{:03}", _round, _kind, _strip++));
}

bool RoundsJourney::PassPopup() {
    const auto open = AllShown<Popups::Popup>();
    if (open.empty()) return false;
    Popups::Popup* front = open.back();
    // A Ref, because the popup may close and go while time advances; one that is gone by then
    // counts as passed but is not recorded.
    const Ref<SceneObject> popup = &front->Object();
    const std::string name = ClassInfo::NameOf(typeid(*front));
    Advance(PopupOpening, Frame);
    if (!popup || !popup->IsActiveInHierarchy()) return true;
    popups.push_back({name, AmountIn(*popup)});
    if (StripStep() > 0) Picture(fmt::format("{}-{}-{:03}-{}", _round, _kind, _strip++, name));

    if (SceneObject* options = popup->FindByName("Choices")) {
        // Options count from 1 and children from 0; the new name gives Tap() a path to just this
        // one.
        options->Child(choice - 1).SetName("Chosen");
        Tap("Choices/Chosen");
    } else if (popup->FindByName("Go")) {
        Tap("Go/Button");
    }
    WaitUntil(name + " has closed", [&] { return !popup || !popup->IsActiveInHierarchy(); });
    return true;
}

bool RoundsJourney::Pick() {
    for (auto* location : AllShown<PickemMatchButton>()) {
        if (location->IsPrizeActive() || !IsInReach(location->Object())) continue;
        const Ref<PickemMatchButton> picked = location;
        Tap(FromItsParent(location->Object()));
        for (int frames = 0; frames < 6; ++frames)
            Step();
        // A tap that opened no prize adds nothing, yet true is returned and PlayUntil() goes on
        // trying.
        picks += picked && picked->IsPrizeActive();
        return true;
    }
    return false;
}

bool RoundsJourney::IsAtRest() {
    return !IsSpinning() && Session().SlotEngineAPI().IsIdle() && !Session().IsReadyToCollect.Value() &&
           AllShown<Popups::Popup>().empty() && Find("Bar/Spin");
}

void RoundsJourney::ExpectSymbolsOf(const SDF::GameResult& game) {
    if (game.final_reel_symbols.empty()) return; // a wheel, or picks
    const std::string shown = SymbolsOnScreen(game.game_mode_name);
    std::istringstream windows(shown);
    std::string answered, window;
    for (auto& reel : game.final_reel_symbols) {
        windows >> window;
        // The answer's reel starts one symbol before the window, so "KABCQ" with three cells shown
        // gives "ABC".
        answered += (answered.empty() ? "" : " ") + reel.substr(1, window.size());
    }
    EXPECT_EQ(shown, answered) << _kind << ", game " << gamesShown;
}

void RoundsJourney::ExpectRoundPaidOnce() {
    // One bet and all wins: 100,000 coins, a bet of 500 and wins of 1,200 have to end at 100,700
    // on the screen and on the server.
    const int64_t coins = _coinsBefore - answers.front()["total_bet"].Integer() + Win();
    PlayUntil("the balance is read", [&] { return CoinsOnScreen() == coins && CoinsOnServer() == coins; });
    ExpectServersBalance();
}

int64_t RoundsJourney::Win() const {
    int64_t win = 0;
    for (auto& answer : answers)
        win += answer["total_coins_won"].Integer();
    return win;
}

int64_t RoundsJourney::BonusWin() const {
    return Win() - answers.front()["game_results"][0]["coins_won"].Integer();
}

int64_t RoundsJourney::SummedUp() const {
    int64_t sum = 0;
    // Copies, so taking the commas out leaves popups as they were read; "1,200" sums as 1200 and a
    // missing amount as 0.
    for (auto [name, amount] : popups) {
        std::erase(amount, ',');
        if (name.ends_with("SummaryPopup")) sum += std::atoll(amount.c_str());
    }
    return sum;
}

bool RoundsJourney::Saw(std::string_view popup) const {
    return std::ranges::any_of(popups, [&](auto& seen) { return seen.name == popup; });
}

std::string RoundsJourney::Written(int64_t coins) {
    std::string digits = std::to_string(coins);
    // Signed, so that up to three digits end the loop at once; 1234567 gets its commas at 4, then
    // at 1.
    for (auto at = std::ssize(digits) - 3; at > 0; at -= 3)
        digits.insert(std::size_t(at), ",");
    return digits;
}

std::string RoundsJourney::SymbolsOnScreen(const std::string& mode) {
    std::string shown;
    SignalManager::Get().GetSignalHub(0).Dispatch<Project::Slot::GetGridManagerSignal>([&](GridManager& grid) {
        const auto& frame = *grid.GetFrameData(mode);
        auto cell = frame.individualReels.begin();
        for (auto& reel : frame.reels) {
            shown += shown.empty() ? "" : " ";
            for (auto& symbol : reel->GetVisibleSymbols()) {
                // For a hidden reel, each of its symbols is read from a reel of one cell instead.
                // The iterator runs on from reel to reel, so individualReels has to lie in the
                // same order as the symbols it replaces.
                const bool isCell = !reel->Object().IsActiveInHierarchy() && cell != frame.individualReels.end();
                shown += SymbolOver(isCell ? *(*cell++)->GetVisibleSymbols().front() : *symbol, frame.Cell());
            }
        }
    });
    return shown;
}

}
