/*
 * Subscribes the top bar to the game state, profile, balance and store streams once in Initialize,
 * and from then on only reacts. Values flow from the data managers into the view's panels; most
 * clicks run through Click, which adds the sound and closes the menu. The store and What's Hot
 * buttons come later, as loaded assets, so code outside their load callbacks has to check that the
 * store button exists. While _ftueManager is active, OnGameState blocks input and hides the bar in
 * the lobby.
 */
#include "app/lobby/tophud/TopHudController.h"

#include "app/core/events/EventsManager.h"
#include "app/core/events/NotificationNames.h"
#include "app/core/start/Services.h"
#include "app/lobby/tophud/BalancePanel.h"
#include "app/lobby/tophud/LevelPanel.h"
#include "app/lobby/tophud/MenuPanel.h"
#include "app/lobby/tophud/ProfilePhoto.h"
#include "app/lobby/tophud/StoreButton.h"
#include "app/ui/coins/FloatingBalanceView.h"
#include "app/ui/dialogs/RateUsPopupSettings.h"
#include "runtime/streams/Streams.h"
#include "runtime/templates/Template.h"

namespace App {

REGISTER_SERVICE(Lobby, TopHudController, ITopHudController)

namespace {

// Each name serves both the check for a popup or screen in progress and the call that opens it. If
// the two differed, the guard against a second tap would stop working.
constexpr std::string_view PlayerInfoPopup = "PlayerInfoPopup", RateUsPopup = "RateUsPopup",
                           StoreScreen = "StoreScreen";
constexpr auto ByUser = IBIManager::TriggerType::TRIGGER_TYPE_USER;

}

void TopHudController::Initialize() {
    LoadCenterButtonsWithLobby();
    // The first value of the stream is dropped, so OnGameState first runs on a later state, or
    // when _ftueManager completes.
    _stateManager->GameCurrentState().Skip(1).Subscribe(*this, &TopHudController::OnGameState);
    _stateController->OpenProfile.Subscribe(*this, &TopHudController::OpenProfile); // by buttons with their own sound
    _stateController->OpenStore.Subscribe(*this, &TopHudController::OpenStore);
    _stateController->HideMenu.Subscribe(*this, [this] { _view->MenuPanel->Hide(); });
    WireButtons();
    WireMenu();
    _slotEngineController->DisableStoreButtonForCrmPopupsCommand.Subscribe(*this, &TopHudController::LockStoreButton);
    // The floating view may not exist yet at this point, so the panel is handed over once View is
    // set.
    When(
        *this, [this] { return bool(_floatingBalanceManager->View); },
        [this] { _floatingBalanceManager->View->BalancePanel = _view->BalancePanel; });
    // The game state need not change when _ftueManager completes, yet OnGameState also depends on
    // IsActive. Applying the current state again brings the flags up to date.
    _ftueManager->Completed.Subscribe(*this, [this] { OnGameState(_stateManager->GameCurrentState().Value()); });
    FollowPlayer();
    if (_ftueManager->IsActive()) _view->SetActive(false);
}

void TopHudController::LoadCenterButtonsWithLobby() {
    if (_sessionModel->IsLobbyLoaded) {
        Log::Info("Top HUD: _sessionModel.IsLobbyLoaded WAS true");
        return LoadCenterButtons();
    }
    When(
        *this, [this] { return _sessionModel->IsLobbyLoaded; },
        [this] {
            Log::Info("Top HUD: WAITED for _sessionModel.IsLobbyLoaded to become true");
            LoadCenterButtons();
        });
}

void TopHudController::LoadCenterButtons() {
    // SetStoreButton has to come first: it fills _view->StoreButton with a fresh copy, and the
    // click belongs to that copy, not to the loaded template.
    LoadButton("StoreButton", [this](const SceneObject& button) {
        _view->SetStoreButton(button);
        _view->StoreButton->OnClick.Subscribe(*this, &TopHudController::OnStoreClick);
    });
    LoadButton("WhatsHotButton", [this](const SceneObject& button) {
        _view->SetWhatsHotButton(button);
        _view->WhatsHotButton->OnClick.Subscribe(*this, &TopHudController::OnWhatsHotClick);
    });
}

// The load ends after this call has returned, so place is moved into the callback. On failure it
// is never called: the error is logged and the bar goes on without that button.
void TopHudController::LoadButton(std::string_view name, std::function<void(const SceneObject&)> place) {
    _addressablesManager->GetViewAsset(name).Then(
        *this, [place = std::move(place)](const Asset<Template>& button) { place(button->Root()); },
        [](const AsyncError& error) { Log::Error("Top HUD: Couldn't load addressable - {}", error.what()); });
}

void TopHudController::WireButtons() {
    _view->ProfilePhoto->OnClick.Subscribe(*this, &TopHudController::OnProfileClick);
    _view->HomeButton->OnClick.Subscribe(*this, &TopHudController::OnHomeClick);
    _view->MenuButton->OnClick.Subscribe(*this, [this] {
        _audioManager->PlayGenericClickOnShot();
        _view->MenuPanel->Toggle();
    });
}

void TopHudController::WireMenu() {
    MenuPanel& menu = *_view->MenuPanel;
    WireSwitch(*menu.SoundToggle, _userSettingsDataManager->EffectsEnabled);
    WireSwitch(*menu.MusicToggle, _userSettingsDataManager->MusicEnabled);
    WireEntry(*menu.PaytableButton, [] { EventsManager::Instance().Publish(NotificationNames::ShowPaytable); });
    WirePopupEntry(*menu.SettingsButton, "SettingsPopup");
    WirePopupEntry(*menu.AboutButton, "AboutPopup");
    WirePopupEntry(*menu.HelpButton, "HelpPopup");
    WireEntry(*menu.RateUsButton, [this] { ShowRateUs(); });
    // Not wired through WireEntry, because OnHomeClick already goes through Click and the sound
    // would play twice.
    menu.BackToLobbyButton->onClick.Add(*this, [this] { OnHomeClick(); });
}

// Binds both ways: the setting's value moves the toggle through SetOnQuietly, and a change on the
// toggle clicks and writes the setting. Both lambdas keep references, so toggle and setting must
// live as long as these subscriptions.
void TopHudController::WireSwitch(Toggle& toggle, Property<bool>& setting) {
    setting.Subscribe(*this, [&toggle](bool on) { toggle.SetOnQuietly(on); });
    toggle.onValueChanged.Add(*this, [this, &setting](bool on) {
        _audioManager->PlayGenericClickOnShot();
        setting.Set(on);
    });
}

void TopHudController::WireEntry(Button& entry, std::function<void()> action) {
    entry.onClick.Add(*this, [this, action = std::move(action)] { Click(action); });
}

// The lambda keeps only the view, not the characters. Pass a literal, or a string that outlives
// the button.
void TopHudController::WirePopupEntry(Button& entry, std::string_view popup) {
    WireEntry(entry, [this, popup] { _popupManager->ShowOnce(popup); });
}

void TopHudController::FollowPlayer() {
    // The photo depends on both values, so either one redraws it; FBImage may arrive after the
    // avatar number.
    _playerProfileManager->Avatar.Subscribe(*this, &TopHudController::RefreshProfile);
    _playerProfileManager->FBImage.Subscribe(*this, &TopHudController::RefreshProfile);
    _playerProfileManager->Level.Subscribe(*this, [this](int64_t level) { _view->LevelPanel->SetLevel(level); });
    _playerProfileManager->XPPercentage.Subscribe(*this, [this](float xp) { _view->LevelPanel->UpdateXp(xp); });
    _balanceManager->CurrentBalance().Subscribe(*this,
                                                [this](double coins) { _view->BalancePanel->UpdateCoins(coins); });
    _storeDataManager->StoreBonusTimeLeft.Subscribe(*this, &TopHudController::RefreshStoreBonus);
}

// In the lobby with _ftueManager active, the bar is invisible, takes no input and has no home
// button. In VelmoraMachine without it, the paytable entry, the way back to the lobby and the home
// button all show.
void TopHudController::OnGameState(GameState state) {
    const bool isLobby = state == GameState::Lobby, isGuided = _ftueManager->IsActive();
    _view->MenuPanel->PaytableButton->Object().SetActive(state == GameState::VelmoraMachine);
    _view->MenuPanel->BackToLobbyButton->Object().SetActive(!isLobby);
    _view->HomeButton->SetActive(!isLobby && !isGuided);
    _view->SetInteractable(!isGuided);
    _view->SetVisible(!(isLobby && isGuided));
}

void TopHudController::RefreshProfile() {
    RefreshStoreBonus();
    const int avatar = _playerProfileManager->Avatar.Value();
    // One reserved avatar number stands for the Facebook picture. Any other is passed on as text,
    // so 7 becomes "7" unless 7 is that reserved number.
    _view->ProfilePhoto->Init(avatar == IPlayerProfileManager::FacebookAvatar ? _playerProfileManager->FBImage.Value()
                                                                              : std::to_string(avatar));
}

void TopHudController::RefreshStoreBonus() {
    // Before the button has loaded, the update is dropped; the next change of the bonus time, the
    // avatar or FBImage supplies it.
    if (_view->StoreButton) _view->StoreButton->UpdateBonusState(_storeDataManager->StoreBonusTimeLeft.Value());
}

void TopHudController::LockStoreButton() {
    if (!_view->StoreButton) return;
    _view->StoreButton->SetInteractable(false);
    Log::Info("TopHudController: Set store button non interactable before CRM out of coins popup");
    // Whichever comes first ends the lock, the popups response or the timer, and Take(1) ignores
    // the other. The timer keeps the button from staying locked when no response comes.
    _storeButtonRelease =
        _parser->GetPopupsResponseReceived()
            .Merge(Streams::Timer(_view->StoreButtonNotInteractableDuration))
            .Take(1)
            .Subscribe(*this, [this] {
                // The end of the lock does not simply enable the button: it stays off while the
                // machine may not be left.
                _view->StoreButton->SetInteractable(_preventMachineExitService->CanExitMachine.Value());
            });
}

void TopHudController::Click(const std::function<void()>& action) {
    _audioManager->PlayGenericClickOnShot();
    action();
    _view->MenuPanel->Hide();
}

void TopHudController::OnProfileClick() {
    // Checked before Click, so that a repeated tap makes no sound and leaves the menu alone.
    // OpenProfile checks again because the state controller's stream calls it directly.
    if (!_popupManager->IsProcessingPopup(PlayerInfoPopup)) Click([this] { OpenProfile(); });
}

void TopHudController::OpenProfile() {
    if (_popupManager->IsProcessingPopup(PlayerInfoPopup)) return; // a second tap
    _biManager->SendUserEvent(BiCommands::ProfileOpen);
    _popupManager->ShowOnce(PlayerInfoPopup);
    _view->MenuPanel->Hide();
}

void TopHudController::OnStoreClick() {
    if (!_screenManager->IsProcessingScreen(StoreScreen)) Click([this] { OpenStore(); });
}

void TopHudController::OpenStore() {
    if (_screenManager->IsProcessingScreen(StoreScreen)) return; // a second tap
    _biManager->SendUserEvent(BiCommands::OpenStore);
    _screenManager->DisplayScreen(StoreScreen);
    _view->MenuPanel->Hide();
}

void TopHudController::OnHomeClick() {
    Click([this] { _stateController->GoToHome(); });
}

void TopHudController::OnWhatsHotClick() {
    Click([this] {
        // Goes up before the request is sent, so that it covers the wait for the answer.
        _loadingManager->DisplayCrownLoading("TopHudController OnWhatsHotClick");
        _requestService->SendGetPopupsRequest("whats_hot");
    });
}

void TopHudController::ShowRateUs() {
    auto settings = std::make_shared<RateUsPopupSettings>();
    settings->TriggerType = ByUser;
    // Read at the click rather than when the menu is wired, so a bonus that arrived in between
    // counts.
    settings->Amount = _sessionSettingsDataManager->RateUsBonus.Value();
    _popupManager->ShowOnce(RateUsPopup, std::move(settings));
}

}
