// The way to the leaderboards, their screen, and the two that follow the end of a board.
#include "app/features/leaderboards/LeaderboardsWidgets.h"
#include "app/features/profile/IPlayerProfileManager.h"
#include "app/lobby/tophud/HudButton.h"
#include "app/net/connection/SmartfoxConnectionState.h"
#include "app/net/recovery/IConnectionManager.h"
#include "app/net/requests/AnswerWait.h"
#include "app/net/requests/IRequestService.h"
#include "app/net/requests/ServerCommands.h"
#include "app/net/responses/BaseResponseService.h"
#include "app/ui/ViewSample.h"
#include "app/ui/coins/FloatingBalanceManager.h"
#include "app/ui/controls/ManualDoubleClickProtectorView.h"
#include "app/ui/popups/Popup.h"
#include "app/ui/screens/ScreenBase.h"
#include "runtime/animation/Animator.h"

namespace App {

namespace {

const std::string MainScreen = "LeaderboardsMainScreen";
constexpr double PollInterval = 5, OutTime = 2, ChangeDelay = 1; // seconds

void ShowAtNativeSize(Image& image, const Asset<Sprite>& sprite) {
    // The sprite goes first, as the native size is taken from it.
    image.SetSprite(sprite);
    image.SetNativeSize();
}

}

// The button that leads to the leaderboards. A tap does not open the screen at once: it asks for
// the standings, and the first answer opens it. Closing the screen and giving up the attempt end
// in the same clean-up, which makes the button ready again.
class LeaderboardsHudIcon : public HudButton {
public:
    void OpenLeaderboards();

private:
    void Awake() override;
    void UpdateSprite(bool hasNews);
    void ProcessLeaderboardMainScreenClosing();
    void GiveUp();

    Injected<LeaderboardsManager> _leaderboardsManager;
    Injected<IScreenManager> _screenManager;
    Injected<IRequestService> _requestService;
    Injected<IResponseService<GetLeaderboardsDataResponse>> _dataResponses;
    Injected<SmartfoxConnectionState> _connectionState;

    Ref<Image> _icon;
    Ref<SceneObject> _badge;
    Asset<Sprite> noNotification, hasNotification;
    // The subscriptions of one attempt are tied to this and not to the icon, so they belong to
    // that attempt alone.
    AnswerWait _opening;
};
EXPOSE(LeaderboardsHudIcon, HudButton, _icon, _badge, noNotification, hasNotification, OpenLeaderboards)

void LeaderboardsHudIcon::Awake() {
    HudButton::Awake();
    _leaderboardsManager->HasNewContentDaily.Subscribe(*this, &LeaderboardsHudIcon::UpdateSprite);
    _leaderboardsManager->HasNewContentWeekly.Subscribe(*this, &LeaderboardsHudIcon::UpdateSprite);
    _screenManager->ScreenClosed.WhereEquals(MainScreen).Subscribe(*this, [this] {
        ProcessLeaderboardMainScreenClosing();
    });
}

void LeaderboardsHudIcon::UpdateSprite(bool hasNews) {
    // News that arrives while the screen is up is not marked, as the player is already looking at
    // the boards.
    hasNews &= !_screenManager->IsProcessingScreen(MainScreen);
    _icon->SetSprite(hasNews ? hasNotification : noNotification);
    _badge->SetActive(hasNews);
}

void LeaderboardsHudIcon::OpenLeaderboards() {
    Log::Info("Leaderboards: OpenLeaderboards");
    UpdateSprite(false);
    _leaderboardsManager->HasNewContentDaily.Set(false);
    _leaderboardsManager->HasNewContentWeekly.Set(false);
    _opening.Begin([this] { GiveUp(); });
    // Only the first answer counts, because the open screen keeps asking and its answers come
    // through the same stream.
    _dataResponses->OnReceived().Take(1).Subscribe(_opening, [this] { _screenManager->DisplayOnce(MainScreen); });
    // A login answered during the wait ends the attempt, so the player can tap again.
    _connectionState->OnLoginAnswered.Subscribe(_opening, [this] { GiveUp(); });
    // Sent last, when all that listens for the outcome is in place.
    _requestService->SendExtensionRequest(ServerCommands::GetLeaderboardData);
}

void LeaderboardsHudIcon::GiveUp() {
    // Once the screen is there, its closing does the clean-up, and doing it now would be too
    // early.
    if (!_screenManager->IsProcessingScreen(MainScreen)) ProcessLeaderboardMainScreenClosing();
}

void LeaderboardsHudIcon::ProcessLeaderboardMainScreenClosing() {
    _opening.End();
    UpdateSprite(false);
    // Executed after a closed screen as well as after a failed attempt; without it the guard
    // against double taps would not learn that the action is over.
    Get<ManualDoubleClickProtectorView>()->OnActionFinished.Execute();
}

// Begins with the daily board whichever was looked at last, and asks for fresh standings every 5
// seconds. The answers reach the boards through LeaderboardsManager, not through this class.
class LeaderboardsMainScreen : public ScreenBase {
    void Start() override {
        _leaderboardsManager->SwitchBoardType(LeaderboardType::Daily);
        Poll();
    }
    void Poll() { // once only after a pause of the app, however long
        // Each round arms the next, so there is one timer at a time. The first request waits a
        // full interval, since the icon opens the screen with an answer just received.
        After(*this, PollInterval, [this] {
            _requestService->SendExtensionRequest(ServerCommands::GetLeaderboardData);
            Poll();
        });
    }

    Injected<LeaderboardsManager> _leaderboardsManager;
    Injected<IRequestService> _requestService;
};
EXPOSE(LeaderboardsMainScreen, ScreenBase)

// It gives way when the connection is lost: the server tells the result again after the next login.
class LeaderboardsResultScreen : public ScreenWith<GetLeaderboardSummaryResponse> {
protected:
    void Start() override {
        // The sign of a lost connection is a reconnection popup becoming the active one.
        When(
            *this, [this] { return IsReconnectionPopup(_activePopup->ActivePopup()); },
            [this] {
                // The condition may come true when the screen is already on its way out, and then
                // there is nothing left to close.
                if (IsDestroying())
                    return Log::Warning("{}: Attempted to close a screen that's been destroyed", Class().Name());
                Log::Info("{}: Closing screen because connection was lost, screen is not null", Class().Name());
                // As long as the result is noted, the manager takes the same one for a repeat and
                // ignores it, so it is forgotten before the screen goes.
                _leaderboardsManager->ForgetResult(ScreenParameter);
                CloseScreen();
            });
    }
    // The caller gives both names of the board type, because the commands spell them differently:
    // "DAILY" for a claim, "DAILY_LEADERBOARD_KEY" for playing on.
    void Send(std::string_view command, std::string daily, std::string weekly) {
        const bool isDaily = ScreenParameter.LeaderboardType == LeaderboardType::Daily;
        _requestService->SendExtensionRequest(command, KeyValueObject().Put("type", isDaily ? daily : weekly));
    }

private:
    Injected<IRequestService> _requestService;
    Injected<LeaderboardsManager> _leaderboardsManager;
    Injected<IActivePopup> _activePopup;
};

class LeaderboardsSummaryScreen : public LeaderboardsResultScreen {
public:
    void AnimateOut() {
        // Further taps during the way out are ignored, so the command is sent once.
        if (std::exchange(_isLeaving, true)) return;
        Get<Animator>()->SetTrigger("out");
        // Gives the animation 2 seconds before the server is told and the screen closes.
        After(*this, OutTime, [this] {
            Send(ServerCommands::LeaderboardKeepPlaying, "DAILY_LEADERBOARD_KEY", "WEEKLY_LEADERBOARD_KEY");
            CloseScreen();
        });
    }

private:
    void Start() override {
        // The base starts the watch for a lost connection, so it must not be left out.
        LeaderboardsResultScreen::Start();
        // The same test by which the manager adds the collection screen, so the celebration and
        // that screen go together.
        _celebration->SetActive(LeaderboardsManager::HasPrize(ScreenParameter));
    }

    Ref<SceneObject> _celebration;
    bool _isLeaving = false;
};
EXPOSE(LeaderboardsSummaryScreen, ScreenBase, _celebration, AnimateOut)
ANIMATION_NEEDS(LeaderboardsSummaryScreen, "", Trigger("out"))

class LeaderboardsCollectionScreen : public LeaderboardsResultScreen {
public:
    void SendClaim() {
        // The flag is not reset, so one screen sends at most one claim.
        if (std::exchange(_hasClaimed, true)) return;
        // Begin gets a way out that closes the screen without coins. The subscription follows
        // before the claim is sent, so the answer finds a listener.
        _claiming.Begin([this] { CloseScreen(); });
        _claimResponses->OnReceived().Subscribe(_claiming, [this](const auto& claim) { OnClaimed(claim); });
        Send(ServerCommands::ClaimLeaderboardPrize, "DAILY", "WEEKLY");
    }
    void UnloadScreen(bool forceClose) override {
        // The currencies are brought up to date with or without a claim, before the base unloads
        // the screen.
        _playerProfileManager->UpdateCurrencies();
        ScreenBase::UnloadScreen(forceClose);
    }

private:
    void Awake() override {
        After(*this, ChangeDelay, [this] { Get<Animator>()->SetTrigger("Change"); });
    }
    void OnClaimed(const ClaimLeaderboardPrizeResponse& claim) {
        // Ends the wait first, so that its way out cannot close the screen while the coins are
        // still flying.
        _claiming.End();
        if (!claim.IsSuccess || claim.Error) return CloseScreen();
        // The answer says only whether the claim succeeded, so the amount comes from the summary:
        // position 2 pays SecondPrize. The screen stays until the coins report back.
        _floatingBalance->GiveCoins({0, -1, 0}, ScreenParameter.PrizeFor(ScreenParameter.OwnPosition()))
            .WithCoinsPanel()
            .WithLogTag("LEADERBOARD PRIZE")
            .WithCallback(*this, [this] { CloseScreen(); })
            .Show();
    }

    Injected<FloatingBalanceManager> _floatingBalance;
    Injected<IPlayerProfileManager> _playerProfileManager;
    Injected<IResponseService<ClaimLeaderboardPrizeResponse>> _claimResponses;
    bool _hasClaimed = false;
    AnswerWait _claiming;
};
EXPOSE(LeaderboardsCollectionScreen, ScreenBase, SendClaim)
ANIMATION_NEEDS(LeaderboardsCollectionScreen, "", Trigger("Change"))

class LeaderboardsCollectionTenPlaces : public Component {
    void Start() override {
        const Asset<Sprite> badges[] = {place1, place2, place3, place4, place5,
                                        place6, place7, place8, place9, place10};
        const int64_t position = SummaryAround(Object()).OwnPosition();
        // Position 3 takes badges[2]. An absent player, with position 0, a rank beyond 10 or a
        // badge without a sprite hides the object instead.
        if (position < 1 || position > std::ssize(badges) || !badges[position - 1]) return Object().SetActive(false);
        ShowAtNativeSize(*Get<Image>(), badges[position - 1]);
    }

    Asset<Sprite> place1, place2, place3, place4, place5, place6, place7, place8, place9, place10;
};
EXPOSE(LeaderboardsCollectionTenPlaces, Component, place1, place2, place3, place4, place5, place6, place7, place8,
       place9, place10)

class LeaderboardsResultsImage : public Component {
    void Start() override {
        // Anything but weekly gets the daily picture, and daily is also the default of the
        // summary.
        const bool isWeekly = SummaryAround(Object()).LeaderboardType == LeaderboardType::Weekly;
        ShowAtNativeSize(*Get<Image>(), isWeekly ? _weeklySprite : _dailySprite);
    }

    Asset<Sprite> _dailySprite, _weeklySprite;
};
EXPOSE(LeaderboardsResultsImage, Component, _dailySprite, _weeklySprite)

namespace {

void ShowSampleResult(Container& services, std::string_view screen) {
    services.Resolve<IScreenManager>().DisplayScreen(screen, {}, [](ScreenBase& made) {
        auto& summary = dynamic_cast<LeaderboardsResultScreen&>(made).ScreenParameter;
        // Guest is the current user at position 2, so the sample counts as prized: the celebration
        // shows, and a claim would pay out 250,000. The board type keeps its default, daily.
        summary.Entries = {{1, "", 2, "Marisol", 1840}, {2, "", 1, "Guest", 1525, true}, {3, "", 5, "Big Hank", 1210}};
        summary.FirstPrize = 500'000, summary.SecondPrize = 250'000, summary.ThirdPrize = 150'000;
    });
}

const ViewSample samples[] = {
    {"LeaderboardsMainScreen",
     [](Container& services) {
         // Unlike the icon, the sample opens the screen without waiting for the answer, so the
         // boards may fill in later.
         services.Resolve<IRequestService>().SendExtensionRequest(ServerCommands::GetLeaderboardData);
         services.Resolve<IScreenManager>().DisplayScreen(MainScreen);
     }},
    {"LeaderboardsSummaryScreen", [](Container& services) { ShowSampleResult(services, "LeaderboardsSummaryScreen"); }},
    {"LeaderboardsCollectionScreen",
     [](Container& services) { ShowSampleResult(services, "LeaderboardsCollectionScreen"); }}};

}

}
