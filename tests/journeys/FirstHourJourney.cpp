// A sensible new player, with every feature on and the server's own settings. The journey ends when all that the first
// hour promises has happened; FIRST_HOUR=1 plays the whole hour, prints its diary and leaves it as a strip of pictures.
#include "app/features/crm/CrmPopup.h"
#include "app/machine/ISlotMachineManager.h"
#include "app/net/data/UserSettingsDataManager.h"
#include "app/ui/popups/Popup.h"
#include "app/ui/screens/ScreenBase.h"
#include "app/ui/stage/Turns.h"
#include "runtime/sound/Sound.h"
#include "runtime/sound/SoundSource.h"
#include "runtime/sound/SoundSystem.h"
#include "tests/journeys/RandomPlay.h"

#include <fmt/ranges.h>
#include <set>

using namespace Tests;

namespace {

constexpr double Hour = 3600, Glance = 0.7, Frame = 0.1, Puzzled = 8, Curiosity = 10; // seconds
// Bored and LongestDetour bound the stay in a view: after 45 seconds the player closes what can be
// closed, after 300 the test fails. LongestFlight is how long coins may still rise once their
// reason has gone from the screen.
constexpr double Bored = 45, LongestDetour = 300, LongestFlight = 10;
constexpr double LongestCrossfade = 4, ShortestMusic = 6;
// Heard is the level above which a sound counts as audible; Dither is the much lower one that
// silence has to stay below.
constexpr float Heard = 0.1f, Dither = 0.0001f; // of full volume

// What leads on in whatever shows, the most obvious first.
constexpr std::string_view ObviousButtons[] = {
    "/Approve",    "/Collect",      "/Claim",      "/PlayStep/Tile", "/Continue", "/Duck",
    "/ScratchAll", "/Present/Open", "/Wheel/Spin", "/Done",          "/Ok",       "/Panel/Play",
    "/Decline",    "/Go/Button",    "/Go/Play",    "/Choice",        "/Action"};
constexpr std::string_view Errands[] = {"/Ready/Collect",    "/Open",        "/Activate",
                                        "/DailyWheelButton", "/BlastButton", "/InboxButton"};
const std::string Challenge = "IndicatorView ChallengeIndicatorStateHandler";

bool HasAny(const std::string& path, std::initializer_list<std::string_view> parts) {
    return std::ranges::any_of(parts, [&](auto part) { return path.find(part) != path.npos; });
}

// Plays the app by what can be seen and tapped, without a script. PlayUntil repeats one cycle:
// read the log, note which views are shown, check coins and music, then act. The checks run on the
// way, so a test may consist of little more than playing. Whether a view was asked for depends on
// the last HasActed, which the player's own moves and the tests both call.
class FirstHour : public RandomPlay {
protected:
    FirstHour() : RandomPlay(Setting("FIRST_HOUR_SEED", 1)) {}
    void SetUp() override {
        OfferAllFeatures();
        ReadLog();
        StartApp();
    }

    void PlayUntil(const std::function<bool()>& isEnough, double seconds) {
        // Ends at a failure too. isEnough is also asked before the first cycle, so nothing is
        // played if it already holds.
        for (const double end = Time::Now() + seconds; Time::Now() < end && !HasFailure() && !isEnough();) {
            Advance(Glance, Frame);
            ReadLog();
            Look();
            Count();
            Listen();
            Act();
        }
    }
    // What comes after this was asked for, or was not.
    void HasActed(bool asks) {
        _isAsking = asks;
        _inARow.clear();
    }
    void BeginSecondDay() {
        _coins = CoinsOnServer();
        CloseApp();
        Skip(24h);
        StartApp();
        HasActed(false);
        // These marks start anew after the restart, so that none of them measures a span from the
        // day before.
        _lastProgress = _lastClearMusic = _sitsSince = _coveredSince = Time::Now();
    }
    bool HasMet(const std::string& view) const { return met.contains(view); }
    const std::set<std::string>& Shown() const { return _shown; }
    bool IsUndisturbed() const { return _shown.empty(); }
    bool HasTapped(std::string_view button) const {
        return std::ranges::any_of(_tapped, [&](auto& path) { return path.ends_with(button); });
    }

    const bool isWholeHour = Setting("FIRST_HOUR", 0);
    std::set<std::string> met; // popups and screens
    std::vector<std::string> beforeTheFirstSpin;
    std::set<int64_t> machines; // at which the player has spun
    float loudest = 0;
    double longestSitting = 600; // then the player looks into the lobby

private:
    App::ISlotMachineManager& Machines() { return Get<App::ISlotMachineManager>(); }

    void Tell(const std::string& what) {
        Note(what);
        if (!isWholeHour) return;
        const int now = int(Time::Now());
        std::cout << fmt::format("{:2}:{:02} level {:2}, {:4} spins, {:9} coins: {}\n", now / 60, now % 60,
                                 PlayerOnServer()["Level"].Integer(), paidSpins, CoinsOnServer(), what);
        // Cut at the first space or slash: "PrivacyPopup (unasked)" after 65 seconds becomes
        // "01m05-PrivacyPopup".
        _pictureName = fmt::format("{:02}m{:02}-{}", now / 60, now % 60, what.substr(0, what.find_first_of(" /")));
    }

    // --- what comes

    template <class View>
    static void AddShown(std::set<std::string>& names, auto isShown) {
        for (View* view : Scene::FindAllByType<View>())
            if (view->IsActiveAndEnabled() && isShown(*view)) names.insert(view->Object().Name());
    }

    void Look() {
        std::set<std::string> shown;
        AddShown<App::Popup>(shown, [](auto& popup) { return popup.IsVisible.Value(); });
        AddShown<App::CrmPopup>(shown, [](auto&) { return true; });
        AddShown<App::ScreenBase>(shown, [](auto& screen) { return screen.IsDisplayed(); });
        for (auto part : {"AppLoadingScreen", "LobbyMachineOpeningAnimationPopup", "DiroInfoPopup", "BlastInfoPopup",
                          "BlastFillToPlayPopup", "BlastRewardPopup", "BlastOutOfTurnsPopup"})
            shown.erase(part);                                  // of what it lies on
        if (HasTapped("/Approve")) shown.erase("PrivacyPopup"); // its curtains open on what comes next
        for (auto view : {"WelcomeStep", "Messages/List"})      // the second is the inbox
            if (Find(view)) shown.insert(view);
        // The picture is taken one look after the view was met, when it has had a glance of 0.7
        // seconds to unfold.
        if (std::exchange(_hasJustCome, false) && isWholeHour) Snapshot(_pictureName);
        // Compared with the views of the last look, which _shown holds until the end of this one.
        // A view that stays is met once, and one that went and came back is met again.
        for (const std::string& view : shown)
            if (!_shown.contains(view)) Meet(view, shown);
        if (shown.empty()) _coveredSince = Time::Now();
        _shown = std::move(shown);
    }

    void Meet(const std::string& view, const std::set<std::string>& shown) {
        _hasJustCome = true;
        _lastProgress = Time::Now();
        Tell(view + (_isAsking ? "" : " (unasked)"));
        met.insert(view);
        if (paidSpins == 0) beforeTheFirstSpin.push_back(view);
        // PrivacyPopup and WelcomeStep are let off. For other unasked views the row grows until
        // HasActed empties it, so the third without such a call in between fails.
        if (_isAsking || view == "PrivacyPopup" || view == "WelcomeStep") return;
        _inARow.push_back(view);
        EXPECT_LE(_inARow.size(), 2u) << "unasked in a row: " << fmt::to_string(fmt::join(_inARow, ", "));
        EXPECT_EQ(shown.size(), 1u) << "at the same time: " << fmt::to_string(fmt::join(shown, ", "));
    }

    // A view tells of coins, or the machine, or they were asked for.
    void Count() {
        const auto coins = CoinsOnScreen();
        // As long as coins have a reason to move, the mark follows the time. If the last reason
        // was at 100 seconds, a higher number is accepted until 110 and fails after that, while a
        // lower one is accepted at any time.
        if (!_shown.empty() || _isAsking || Machines().IsInMachine().Value()) _lastTold = Time::Now();
        if (!coins) return;
        if (Time::Now() - _lastTold > LongestFlight) EXPECT_LE(*coins, _coins) << "coins came without a word";
        _coins = *coins;
    }

    void Listen() {
        loudest = std::max(loudest, Sound::Loudness());
        std::vector<std::string> music;
        // Only clips of six seconds or more count as music, and only if they can be heard: a
        // volume of 0.5 at a gain of 0.15 gives 0.075, below 0.1, and is left out.
        for (SoundSource* source : Scene::FindAllByType<SoundSource>())
            if (source->IsPlaying() && source->Clip() && source->Clip()->Length() >= ShortestMusic &&
                !source->IsMuted() && source->Volume() * SoundSystem::Get().GainOf(source->Group()) > Heard)
                music.push_back(source->Clip()->name + " of " + source->Object().Path());
        // Two pieces may overlap for up to four seconds while one fades into the other. The mark
        // stands still as long as more than one is heard.
        if (music.size() < 2) _lastClearMusic = Time::Now();
        EXPECT_LE(Time::Now() - _lastClearMusic, LongestCrossfade)
            << "music over music: " << fmt::to_string(fmt::join(music, ", "));
    }

    // --- what the player does

    void Act() {
        if (_hasJustCome) return; // it is read first
        _touchable.clear();
        // The filter refuses every path after writing it down, so nothing is tapped here and
        // _touchable holds what could be.
        TapAny([this](const std::string& path) { return _touchable.push_back(path), false; });
        const bool isAtAMachine = Machines().IsInMachine().Value();
        if (!_shown.empty() || !Sees(isAtAMachine ? "/Bar/Spin" : "/MenuButton")) return GoOn();
        if (Take("/Won/Accept")) return;
        if (Machines().IsGamePlaying().Value()) return;
        if (isAtAMachine)
            PlayAtTheMachine();
        else
            RunErrands();
    }

    bool Sees(std::string_view button) const {
        return std::ranges::any_of(_touchable, [&](auto& path) { return path.ends_with(button); });
    }

    bool TapOne(const Filter& fits) {
        const auto found = std::ranges::find_if(_touchable, fits);
        if (found == _touchable.end()) return false;
        _lastProgress = Time::Now();
        _tapped.insert(*found);
        // A tap on one of these calls a view up, so what comes next does not count as unasked.
        if (HasAny(*found, {"Rail/", "Tray/", "RegularOffer/Board/Go"})) HasActed(true);
        return TapAny([&](const std::string& path) { return path == *found; });
    }

    bool Take(std::string_view button) { // unless it costs money
        return TapOne([&](auto& path) { return path.ends_with(button) && Read(path).find('$') == path.npos; });
    }

    void GoOn() {
        const double covered = Time::Now() - _coveredSince;
        // There are two ways to be stuck: in views that never leave though there is always
        // something to tap, and in one that offers nothing to tap.
        EXPECT_LT(std::max(covered, Time::Now() - _lastProgress), LongestDetour)
            << "nothing leads on: " << fmt::to_string(fmt::join(_touchable, "\n"));
        // Comes before the obvious buttons, or a view that keeps offering one would hold the
        // player for good.
        if (covered > Bored && Take("/Close")) return;
        if (std::ranges::any_of(ObviousButtons, [this](auto button) { return Take(button); })) return;
        // Goes through TapAny and not TapOne, so these picks do not count as progress. After ten
        // seconds under cover the player turns to cashing out.
        if (covered < Curiosity && TapAny([](auto& path) { return HasAny(path, {"/Pot", "/Rock"}); })) return;
        if (Take("/Game/CashOut")) return;
        if (Time::Now() - _lastProgress > 3 && Take("/Close")) return;
        // Eight seconds have to pass without progress before the player tries whatever lies in the
        // machine or a popup, since something may still be on its way.
        if (Time::Now() - _lastProgress < Puzzled) return;
        TapAny([](auto& path) {
            return HasAny(path, {"Session/Engine", "PopupContainer"}) && !HasAny(path, {"/Bar/"});
        }); // a bonus game
    }

    void PlayAtTheMachine() {
        // Filled here and only emptied in the lobby, so each visit from a machine starts with the
        // whole list.
        _errands.assign(std::begin(Errands), std::end(Errands));
        if (Take("/Unlock/Card/Play")) {
            _sitsSince = Time::Now();
            return HasActed(false);
        }
        if (Take("/Activate") || Take("/Claim") || (Find(Challenge + "/Claim") && Take(Challenge))) return;
        if (Time::Now() - _sitsSince > longestSitting && Take("/HomeButton")) return HasActed(false);
        const int before = paidSpins;
        Take("/Bar/Spin");
        // The log is read again so that paidSpins includes this tap. If the count has not moved,
        // no new spin was paid for, and neither the row of unasked views nor the set of machines
        // changes.
        ReadLog();
        _isAsking = false;
        if (paidSpins == before) return;
        HasActed(false);
        if (machines.insert(Machines().ActiveMachineId().Value().value_or(0)).second) Tell(Session().MachineToLoad());
    }

    void RunErrands() {
        // Kept at the present while in the lobby, so the time at a machine counts from when the
        // player left here.
        _sitsSince = Time::Now();
        if (Time::Now() - _lastProgress < 3) return; // what wants to come, comes
        while (!_errands.empty()) {
            const std::string_view errand = _errands.front();
            // Struck off even if its button is not there, so the loop ends and an errand is not
            // tried twice in one visit. Those behind a successful one wait for the next return to
            // the lobby.
            _errands.pop_front();
            if (Take(errand)) return HasActed(true);
        }
        TapAny([](auto& path) { return path.ends_with("MoonVaultTile"); });
        _lastProgress = Time::Now();
        HasActed(false);
    }

    std::set<std::string> _shown, _tapped;
    std::vector<std::string> _touchable, _inARow;
    std::string _pictureName;              // of what has just come
    std::deque<std::string_view> _errands; // left of this visit to the lobby
    bool _isAsking = false, _hasJustCome = false;
    double _lastProgress = 0, _lastClearMusic = 0, _sitsSince = 0, _coveredSince = 0, _lastTold = 0;
    int64_t _coins = 0;
};

}

TEST_F(FirstHour, KeepsItsPromises) {
    auto unmet = [this] {
        std::string list;
        for (auto [promise, isMet] : {std::pair{"a level", PlayerOnServer()["Level"].Integer() > 1},
                                      {"a further machine", machines.size() > 1},
                                      {"a mission", HasTapped("/State/Claim")},
                                      {"a chest", HasTapped("/Won/Accept") || HasTapped("/Activate")},
                                      {"a mini game", HasMet("ScratchCardPopup") || HasMet("MiniGameScreen")}})
            if (!isMet) list += fmt::format("{}; ", promise);
        return list;
    };
    // For a whole hour the condition stays false and the time runs out. Otherwise play ends as
    // soon as nothing is missing and no view is open.
    PlayUntil([&] { return !isWholeHour && IsUndisturbed() && unmet().empty(); }, Hour);
    EXPECT_EQ(unmet(), "");
    EXPECT_EQ(beforeTheFirstSpin, (std::vector<std::string>{"PrivacyPopup", "WelcomeStep"}));
    EXPECT_GT(loudest, Heard);
    ReturnToTheLobby();

    BeginSecondDay();
    PlayUntil([] { return false; }, 5 * 60);
    ReturnToTheLobby();
}

TEST_F(FirstHour, TheSwitchesSilenceEveryFeature) {
    auto playThrough = [this](const std::string& view) {
        PlayUntil([&] { return HasMet(view) && IsUndisturbed(); }, 120);
        EXPECT_TRUE(HasMet(view)) << view;
        // Takes the peak and sets it back to zero, so the next view is measured by itself.
        EXPECT_LT(std::exchange(loudest, 0), Dither) << view;
    };
    PlayUntil([this] { return paidSpins > 0; }, 60);
    Get<App::IUserSettingsDataManager>().MusicEnabled.Set(false);
    Get<App::IUserSettingsDataManager>().EffectsEnabled.Set(false);
    // What was already sounding may die away before the peak is reset.
    Advance(1, Frame);
    loudest = 0;
    for (auto [order, view] :
         {std::pair{"miniGame", "MiniGameScreen"}, {"diro", "DiroScreen"}, {"mission", "DailyRushPopup"}}) {
        // Ordered by the test, so the view must not count as unasked.
        HasActed(true);
        Order(order);
        playThrough(view);
    }
    longestSitting = App::Turns::FreeMoment + 2; // after the games, the wheel waits for a free moment
    for (auto view : {"WOTScreen", "DailySpinScreen"})
        playThrough(view);
    ReturnToTheLobby();
}

// MANY_ROUNDS=15 goes on with it.
TEST_F(FirstHour, WhateverComesAtTheSameTimeIsSeenOneAfterTheOther) {
    struct News {
        std::string_view order, with, view;
    };
    constexpr News Each[] = {{"scratchCard", "{}", "ScratchCardPopup"},
                             {"miniGame", R"({"kind": 1})", "MiniGameScreen"},
                             {"diro", R"({"pots": "c"})", "DiroScreen"},
                             {"levelUp", "{}", ""},
                             {"tierUp", "{}", "TierUpPopup"},
                             {"popup", R"({"id": 6})", "SingleOffer"},
                             {"popup", R"({"id": 2})", "TripleOffer"},
                             {"wot", "{}", "WOTScreen"},
                             {"finishLeaderboard", "{}", "LeaderboardsSummaryScreen"},
                             {"lotteryDraw", R"({"place": 2, "seconds": 1})", "LotteryResultsPopup"}};
    constexpr int Tiers = 6; // that are left to reach
    PlayUntil([this] { return paidSpins > 1; }, 120);
    longestSitting = 40;
    for (int round = 0, tiers = 0; round < Setting("MANY_ROUNDS", 3) && !HasFailure(); ++round) {
        std::set<std::string> awaited;
        std::string story;
        // Each round is judged by its own views alone.
        met.clear();
        for (int left = 2 + int(Any(3)); left > 0; --left) {
            const auto& [order, with, view] = Each[Any(std::size(Each))];
            // True for levelUp and tierUp, but not for popup, whose ending is in lower case.
            const bool isLevel = order.ends_with("Up");
            if (isLevel && !Get<App::ISlotMachineManager>().IsInMachine().Value()) continue; // it comes without a word
            if (order == "tierUp" && ++tiers > Tiers) continue;
            if (order == "finishLeaderboard" &&
                PlayerOnServer()["Features"]["leaderboards.DAILY"]["Round"].Integer() == 0)
                continue; // who has not scored gets no result
            if (!view.empty()) awaited.emplace(view);
            Order(order, with);
            story += fmt::format("{} ", order);
            Advance(double(Any(20)) * Frame, Frame);
        }
        const auto isOver = [&] {
            HasActed(true); // games come however many there were
            const auto isOffer = [](const std::string& view) { return view.ends_with("Offer"); };
            const auto others = std::ranges::count_if(Shown(), std::not_fn(isOffer)); // it may be asked for on them
            EXPECT_LE(others, 1) << story << "lie on each other: " << fmt::to_string(fmt::join(Shown(), ", "));
            // Once RegularOffer has been met, an awaited set of SingleOffer and WOTScreen shrinks
            // to WOTScreen.
            if (HasMet("RegularOffer")) std::erase_if(awaited, isOffer); // it leads away from those that wait
            // includes needs both sides sorted, which the sets are.
            return IsUndisturbed() && std::ranges::includes(met, awaited);
        };
        PlayUntil(isOver, 300);
        // Asked once more, because play may also have ended by time or by a failure.
        EXPECT_TRUE(isOver()) << story << "brought only " << fmt::to_string(fmt::join(met, ", "));
    }
}

TEST_F(RoadJourney, WhoLosesEverythingIsGivenAFreshStart) {
    Offer("crm");
    Order("change", R"({"Coins": 1000})");
    // The restart follows so that the app takes up the changed balance from the server.
    CloseApp();
    EnterLobby();
    Open();
    for (int steps = 0; steps < 3; ++steps) // to the last coins
        Tap("MoreBet");
    Spin("lose");
    WaitFor("SegmentedBonus");
    Advance(1, Frame);
    Picture("gift");
    Tap("SegmentedBonus/Board/Go/Button");
    WaitUntilGone("SegmentedBonus");
    WaitForTheEnd();
    ExpectServersBalance();
    Spin("lose");
    WaitUntil("a bet is placed", [this] { return IsSpinning(); });
    WaitForTheEnd();
    // Even after the second lost bet this much is left, far more than the 1,000 of the start, so
    // it has to come from the gift.
    EXPECT_GE(CoinsOnScreen(), 49'000);
}
