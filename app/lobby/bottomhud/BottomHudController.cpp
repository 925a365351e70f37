/*
 * Builds the bottom bar from one of two templates and ties it to the features behind its buttons.
 * BottomHudHasRoyalChests picks the template, LoadView fetches it, and MakeView replaces the old
 * view and publishes the new one before wiring it, since the wiring reads it through View().
 * Whatever feeds a view belongs to _whileViewed, which is ended before that view is destroyed, so
 * no callback is left holding a reference to it.
 */
#include "app/lobby/bottomhud/BottomHudController.h"

#include "app/core/config/ConfigsManager.h"
#include "app/core/start/Services.h"
#include "app/core/texts/NumberTexts.h"
#include "app/features/blast/BlastUtils.h"
#include "app/features/blast/IBlastManager.h"
#include "app/features/dailyrush/IDailyRushDataManager.h"
#include "app/features/dailywheel/DailySpinResponses.h"
#include "app/features/dailywheel/IDailySpinDataManager.h"
#include "app/features/ftue/IFtueManager.h"
#include "app/features/lottery/ILotteryController.h"
#include "app/features/profile/IPlayerProfileManager.h"
#include "app/features/royalchests/RoyalChestsManager.h"
#include "app/lobby/bottomhud/BottomHudView.h"
#include "app/lobby/machines/ILobbyMachinesController.h"
#include "app/lobby/providers/IProvidersManager.h"
#include "app/lobby/scene/LobbyConfig.h"
#include "app/machine/state/IStateManager.h"
#include "app/net/analytics/BiCommands.h"
#include "app/net/requests/IRequestService.h"
#include "app/ui/assets/IAddressablesManager.h"
#include "app/ui/audio/IAudioManager.h"
#include "app/ui/loading/ILoadingManager.h"
#include "app/ui/screens/IScreenManager.h"

namespace App {

REGISTER_SERVICE(Lobby, BottomHudController, IBottomHudController)
EXPOSE(BottomHudViewContainer, Component)

namespace {

constexpr std::string_view BottomHudRoyalChestsAddressableName = "BottomHud_RoyalChests",
                           BottomHudHourlyBonusAddressableName = "BottomHud_HourlyBonus";
constexpr std::string_view DailyRushPopup = "DailyRushPopup", DailySpinScreen = "DailySpinScreen",
                           VIPBenefitsPopup = "VIPBenefitsPopup";
// Both in seconds: the wait before a failed load is tried again, and how long the Blast button
// shows its countdown.
constexpr double RetryPause = 2, BlastTimerStay = 5;
constexpr float RestingWheelScale = 1.5f;

}

void BottomHudController::Initialize() {
    _royalChestsManager->BottomHudHasRoyalChests.Subscribe(*this, &BottomHudController::LoadView);
    _stateController->TypeChange.Subscribe(*this, &BottomHudController::OnLobbyType);
}

void BottomHudController::LoadView(bool hasRoyalChests) {
    // Drops a load or retry still under way, so that a late answer for the former template can't
    // replace the newer choice.
    _loading.EndOwned();
    _addressablesManager
        ->GetViewAsset(hasRoyalChests ? BottomHudRoyalChestsAddressableName : BottomHudHourlyBonusAddressableName)
        .Then(
            _loading, [this](const Asset<Template>& view) { MakeView(view->Root()); },
            [this, hasRoyalChests](const AsyncError&) {
                // Tries again without limit, until a load succeeds or a new choice ends _loading.
                After(_loading, RetryPause, [this, hasRoyalChests] { LoadView(hasRoyalChests); });
            });
}

void BottomHudController::MakeView(const SceneObject& original) {
    // Has to come before Destroy, because the callbacks below keep a plain reference to the view.
    _whileViewed.EndOwned();
    if (View()) View()->Object().Destroy();
    const Placement place{.parent = &_bottomHudViewContainer->Object(), .container = &*_diContainer};
    App::BottomHudView& view = *Instantiate(original, place).Get<App::BottomHudView>();
    BottomHudView.Set(&view);

    _stateManager->GameCurrentState().Subscribe(_whileViewed, [&view](GameState state) {
        view.SetVisible(state != GameState::VelmoraMachine && state != GameState::ProviderMachine);
    });
    WireButtons();
    _dailyRushDataManager->DailyRushData.Subscribe(_whileViewed, [&view](const auto& data) {
        // Missing data and an empty list of missions both turn the button grey and stop it from
        // reacting.
        const bool active = data && !data->DailyRushMissions.empty();
        view.DailyRushButton->SetGraphicActiveState(active);
        view.DailyRushButton->SetInteractable(active);
        view.DailyRushButton->SetButtonEnable(active);
    });
    _playerProfileManager->TierInfo.Subscribe(_whileViewed, [this, &view](const std::shared_ptr<PlayerTier>& tier) {
        const auto& icons = _configsManager->VipTierConfig->Icons;
        // Tiers count from 1 and are held within the icons there are: with 7 icons, tier 0 takes
        // index 0 and tier 9 takes index 6. The list must hold at least one icon.
        if (tier) view.VipButton->SetImage(icons[std::clamp<int64_t>(tier->CurrentTier, 1, std::ssize(icons)) - 1]);
    });
    FollowLottery();
    FollowBlast();
    FollowWheel();

    const bool hasLiveDealer = _lobbyConfig->ProductionLiveDealerLobbyEnabled;
    view.LiveDealerComingSoonObject->SetActive(!hasLiveDealer);
    view.SetButtonActive(*view.LiveDealerButton, hasLiveDealer);
    view.SlotsButton->SetSelectedSprite(hasLiveDealer);
    if (_ftueManager->IsActive()) view.SetActive(false);
}

void BottomHudController::WireButtons() {
    App::BottomHudView& view = *View();
    // Not done through Wire, which plays the click sound first: a tap while the popup is already
    // being processed has to stay silent.
    view.DailyRushButton->OnClick.Subscribe(_whileViewed, [this] {
        if (_popupManager->IsProcessingPopup(DailyRushPopup)) return;
        _audioManager->PlayGenericClickOnShot();
        _popupManager->ShowPopup(DailyRushPopup);
    });
    Wire(*view.DailyWheelButton, [this] {
        if (_screenManager->IsProcessingScreen(DailySpinScreen)) return;
        if (!_screenManager->ActiveScreenDefinition()) // it would lie over the one that comes first
            _loadingManager->DisplayCrownLoading("BottomHudController OnDailyWheelClick");
        _requestService->GetDailyWheelSettings();
        _screenManager->DisplayScreen(DailySpinScreen);
    });
    Wire(*view.BlastButton, [this] { _blastManager->Play(); });
    Wire(*view.LotteryButton, [this] {
        _biManager->SendUserEvent(BiCommands::LotteryLobbyClick);
        _popupManager->ShowOnce("LotteryInfoPopup");
    });
    Wire(*view.VipButton, [this] { _popupManager->ShowOnce(VIPBenefitsPopup); });
    Wire(*view.TournamentsButton, [] {});
    Wire(*view.SlotsButton, [this] { _stateController->TypeChange.Execute(LobbyType::Tavrens); });
    Wire(*view.LiveDealerButton, [this] { _providersManager->OpenLiveDealer(); });
}

// The click sound comes before the action, so it is heard even when the action decides to do
// nothing, as with a wheel screen already under way.
void BottomHudController::Wire(BottomHudButton& button, std::function<void()> action) {
    button.OnClick.Subscribe(_whileViewed, [this, action = std::move(action)] {
        _audioManager->PlayGenericClickOnShot();
        action();
    });
}

void BottomHudController::FollowLottery() {
    App::BottomHudView& view = *View();
    _lotteryController->IsLotteryActive.Subscribe(
        _whileViewed, [&view](bool active) { view.SetButtonActive(*view.LotteryButton, active); });
    auto showCountdown = [this, &view] {
        // The text rests outside the lobby. The subscription to the game state below brings it up
        // to date on return, without waiting for the next second to pass.
        if (_stateManager->GameCurrentState().Value() != GameState::Lobby) return;
        const auto seconds = double(_lotteryController->LeftSeconds.Value());
        view.LotteryButton->SetText(OV_NumberToStringUtils::ParseTimerCountDownToText(seconds, {}, "0.55"));
    };
    _lotteryController->LeftSeconds.Subscribe(_whileViewed, showCountdown);
    _stateManager->GameCurrentState().Subscribe(_whileViewed, showCountdown);
}

void BottomHudController::FollowBlast() {
    App::BottomHudView& view = *View();
    _blastManager->IsActive.Subscribe(_whileViewed,
                                      [&view](bool active) { view.SetButtonActive(*view.BlastButton, active); });
    // The badge is optional and held by its own reference. Zero picks hide it.
    _blastManager->ExtraTurns.Subscribe(_whileViewed, [badge = view.BlastButton->Badge](int64_t picks) {
        if (!badge) return;
        badge->SetActive(picks > 0);
        badge->SetNumber(picks);
    });
    _blastManager->Timer.Subscribe(_whileViewed, [this](int64_t seconds) { OnBlastTimer(seconds); });
}

void BottomHudController::OnBlastTimer(int64_t seconds) {
    // When a showing is due, the countdown takes the place of the name for five seconds. In
    // between, ticks change nothing on the button.
    if (_blastManager->IsActive.Value() && BlastUtils::IsTimeToShowTimer(seconds, _lastTimeBlastTimerShown)) {
        _lastTimeBlastTimerShown = seconds;
        // Without this, the timer of an earlier showing could put the name back too soon.
        _blastTimerShown.Stop();
        _blastTimerShown = After(_whileViewed, BlastTimerStay, [this] { View()->BlastButton->SetText("Blast"); });
    }
    // Also true right after a start above, so the first countdown text appears on the same tick.
    if (_blastTimerShown.IsRunning()) View()->BlastButton->SetText(BlastUtils::GetTimerText(seconds));
}

void BottomHudController::FollowWheel() {
    _dailySpinDataManager->IsActive.Subscribe(_whileViewed, [this](bool active) {
        // Only the inactive case is handled here; the active look waits for the settings, which
        // tell whether a spin is ready.
        if (!active) SetDailyWheelActive(false);
    });
    _dailySpinDataManager->WheelSettings.Subscribe(_whileViewed, [this](const auto& settings) {
        if (!settings || !_dailySpinDataManager->IsActive.Value()) return;
        // A missing time counts as 0, which means that the wheel is ready. The number is copied,
        // so the delayed call doesn't depend on the settings object.
        After(_whileViewed, 0, [this, left = settings->TimeToNextBonus.value_or(0)] { StartWheelCountdown(left); });
    });
}

void BottomHudController::StartWheelCountdown(int64_t milliseconds) {
    // The limit of one year keeps the end time and the timer within range however large the given
    // number is.
    constexpr int64_t Longest = std::chrono::milliseconds(std::chrono::years(1)).count();
    const std::chrono::milliseconds left(std::clamp<int64_t>(milliseconds, 0, Longest));
    // New settings replace the running countdown; otherwise the old one would still send its
    // request.
    _wheelTimer.Stop();
    SetDailyWheelActive(milliseconds <= 0);
    if (milliseconds <= 0) return View()->DailyWheelButton->SetTimer({});
    View()->DailyWheelButton->SetTimer(Time::UtcNow() + left);
    // At the end the settings are asked for again, and their arrival through WheelSettings starts
    // the next round. 90000 milliseconds become a timer of 90 seconds.
    _wheelTimer = After(
        _whileViewed, std::chrono::duration<double>(left).count(), [this] { _requestService->GetDailyWheelSettings(); },
        TimeKind::Real);
}

void BottomHudController::SetDailyWheelActive(bool available) {
    // The wheel button must have its graphic, though that is optional for buttons in general:
    // SetAnimationActive uses it unchecked.
    BottomHudButton& button = *View()->DailyWheelButton;
    button.SetImageActive(!available);
    button.SetAnimationActive(available);
    // The still image is hidden while a spin is ready, so its scale and sprite matter only for the
    // resting wheel.
    if (available) return;
    button.SetImageScale(RestingWheelScale);
    button.SetImage(Assets::LoadNow<Sprite>("Lobby/DailySpin_OFF"));
}

void BottomHudController::OnLobbyType(LobbyType type) {
    // The machines follow the type even when no view is loaded yet; only the marking of the
    // buttons needs one.
    _lobbyMachinesController->OpenLobby(type);
    if (!View() || !_lobbyConfig->ProductionLiveDealerLobbyEnabled) return;
    View()->SlotsButton->SetSelectedSprite(type == LobbyType::Tavrens);
    View()->LiveDealerButton->SetSelectedSprite(type == LobbyType::LiveDealer);
}

}
