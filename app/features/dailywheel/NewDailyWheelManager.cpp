/*
 * Runs the daily wheel from the server's settings to the paid prize. Fill stores the settings and
 * Tick keeps the countdowns and the right to spin up to date until a result is accepted. A tap
 * goes through OnSpinButton, OnSpinClick and SendSpin to OnResult, which checks the answer before
 * it starts the wheels. After OnWheelFinished the result banner comes up, ShowBox counts up the
 * winnings, and OnCollectClick sends the coins off and leaves. From the start of the spin
 * _settings and _result stay fixed, because the later steps read both.
 */
#include "app/features/dailywheel/NewDailyWheelManager.h"

#include "app/core/events/EventsManager.h"
#include "app/core/events/NotificationNames.h"
#include "app/core/shortcuts/Saturating.h"
#include "app/core/texts/NumberTexts.h"
#include "app/features/dailywheel/IDailySpinDataManager.h"
#include "app/lobby/ILobbyManager.h"
#include "app/net/analytics/BiCommands.h"
#include "app/net/analytics/IBIManager.h"
#include "app/net/requests/IRequestService.h"
#include "app/net/requests/ServerCommands.h"
#include "app/ui/audio/IAudioManager.h"
#include "app/ui/coins/FloatingBalanceManager.h"
#include "app/ui/loading/ILoadingManager.h"

namespace App {

EXPOSE(DailySpinScreen, ScreenBase)
EXPOSE(NewDailyWheelManager, Component, bigWheel, smallWheel, xpBar, gemBar, spinButton, collectButton, spinShine,
       collectShine, logo, closeButton, nextBonusPanel, wheelLights, friday13FX, CollectCoinPos, totalGems,
       DaysCounterText, nextBonusText, gemsbonusextra, dailyextra, dailyBonusText, gemsBoostText, DayRetentionBonusText,
       totalWinText, lockAnimator, shineAnimator, shineDelay, BgMusic, WinMusic, CollectSound, SpinSound, CoinShower,
       objectsToHide, inactiveObjects, OnIntroComplete, OnSpinButton, ShowBox, UpdateGemBar, HideObjects,
       PlayCoinsShowerMusic, OnCollectClick, LeaveDailyWheel, FastSpin)

namespace {

constexpr double SettingsRequestPause = 5, TickTime = 0.25;
constexpr float LeavesAt = 0.75f; // of the coins' flight

// Rounds up, so that a started second still counts: 12.3 seconds left are passed on as 13.
std::string CountdownText(double end) {
    return Utils_TimeFormatting::ToHours(Saturating::Whole(std::ceil(end - Time::RealNow())));
}

std::string GemsText(int64_t gems) {
    return fmt::format("{}\n{}", gems, gems == 1 ? "Gem" : "Gems");
}

void PlayClick() {
    EventsManager::Instance().Publish(AudioConstants::PlayGenericClick, true);
}

}

// The wheel's end arrives as an event, and so does the wish to spin, which OnSpinButton publishes
// instead of calling OnSpinClick.
void NewDailyWheelManager::Start() {
    EventsManager& events = EventsManager::Instance();
    events.Subscribe(NotificationNames::DailySpinClick, *this, [this](const std::string&) { OnSpinClick(); });
    events.Subscribe(NotificationNames::WheelSpinFinised, *this, [this](const std::string&) { OnWheelFinished(); });
    _biManager->SendUserEvent(BiCommands::OpenDailyWheel);
    _data->WheelSettings.Subscribe(*this, &NewDailyWheelManager::Fill);
    Every(*this, TickTime, [this] { Tick(); });
    Get<Animator>()->SetTrigger("dataLoadDone");
    _loadingManager->RemoveCrownLoading("NewDailyWheelManager Start");
    _audioManager->PlayAudioEffectMusic(1, BgMusic, true, false, true);
}

void NewDailyWheelManager::OnDestroy() {
    // Leaves no old result behind in the shared data. OnResult ignores the null that this may
    // send.
    _data->WheelResult.Set(nullptr);
}

// Once it spins, the screen stays with what the spin was made with.
void NewDailyWheelManager::Fill(std::shared_ptr<const GetHourlyWheelResponse> settings) {
    // New settings during a request or a spin could move the prizes under the result, since
    // ShowBox looks the coin prize up in _settings.
    if (_result || _waitingForSpin.IsRunning()) return;
    // Null becomes an empty response, which IsEmpty reports as not playable, so the code below
    // needs no null check.
    _settings = settings ? std::move(settings) : std::make_shared<GetHourlyWheelResponse>();
    totalGems->SetText(GemsText(_settings->MonthlyGemsCollected));
    bigWheel->PopulateData(_settings->CoinSlots);
    smallWheel->PopulateData(_settings->GemSlots);
    xpBar->PopulateData(_settings->CoinMultipliers, _settings->UserCoinMultiplierIndex);
    gemBar->PopulateData(_settings->GemMultipliers, _settings->UserGemMultiplierIndex);
    gemBar->SetGems(_settings->MonthlyGemsCollected, _settings->MonthlyGemsTarget);
    // Turns remaining milliseconds into a moment on the real clock: 90000 left means 90 seconds
    // from now. A missing TimeToNextBonus counts as 0, so the wheel is open at once.
    _streakEnd = Time::RealNow() + double(_settings->TimeLeftMilis) / 1000;
    _nextBonusTime = Time::RealNow() + double(_settings->TimeToNextBonus.value_or(0)) / 1000;
    Tick();
    // Tick refreshes the view just when the right to spin changes, so a first fill that leaves it
    // false needs this call.
    ShowAvailability();
}

void NewDailyWheelManager::Tick() {
    if (_result) return;
    const double now = Time::RealNow();
    DaysCounterText->SetText(CountdownText(_streakEnd));
    nextBonusText->SetText(CountdownText(_nextBonusTime));
    nextBonusPanel->SetActive(now < _nextBonusTime);
    // Once the streak has run out, new settings are asked for every 5 seconds at most, until Fill
    // moves _streakEnd on. Without the pause each quarter-second tick would send a request.
    if (now >= _streakEnd && now >= _nextSettingsRequest) {
        _nextSettingsRequest = now + SettingsRequestPause;
        _requestService->GetDailyWheelSettings();
    }
    const bool isActive = !_settings->IsEmpty() && now >= _nextBonusTime;
    // The new value is stored before ShowAvailability reads it.
    if (std::exchange(_isSpinActive, isActive) != isActive) ShowAvailability();
}

// Brings the buttons and the logo in line with _isIntroComplete and _isSpinActive. It also serves
// as the way back after a spin that got no usable answer.
void NewDailyWheelManager::ShowAvailability() {
    for (auto& object : inactiveObjects)
        object->SetActive(!_isSpinActive);
    logo->SetActive(!_isIntroComplete);
    spinButton->Object().SetActive(_isIntroComplete);
    // Stays tappable even when there is no spin to be had, because OnSpinButton then answers with
    // the lock's animation.
    spinButton->SetInteractable(true);
    spinShine->SetActive(_isSpinActive);
}

void NewDailyWheelManager::LockAndShine() {
    lockAnimator->SetTrigger("Lock");
    After(*this, shineDelay, [this] { shineAnimator->SetTrigger("Shine"); });
}

// Until now the ladders' markers have stood still and the logo has been in place of the spin
// button.
void NewDailyWheelManager::OnIntroComplete() {
    _isIntroComplete = true;
    xpBar->initalize();
    gemBar->initalize();
    ShowAvailability();
    if (!_isSpinActive) LockAndShine();
}

void NewDailyWheelManager::OnSpinButton() {
    if (_isSpinActive) return EventsManager::Instance().Publish(NotificationNames::DailySpinClick, std::string());
    PlayClick();
    LockAndShine();
}

void NewDailyWheelManager::OnSpinClick() {
    // The event can be published more than once. This lets one request through, and none before
    // the intro is over or after a result.
    if (!_isIntroComplete || _result || _waitingForSpin.IsRunning()) return;
    _biManager->SendUserEvent(BiCommands::SpinDailyWheel);
    PlayClick();
    spinShine->SetActive(false);
    spinButton->SetInteractable(false);
    SendSpin({});
}

// The server answers a repeated one with the result that it has stored.
void NewDailyWheelManager::SendSpin(std::string_view occasion) {
    // The wait also holds back Fill and further clicks. Begin comes first because both
    // subscriptions below are tied to it.
    _waitingForSpin.Begin([this] { ShowAvailability(); }); // it may be tapped again
    // Skips the value that the property holds already, so that an earlier result is not taken for
    // this answer.
    _data->WheelResult.Skip(1).Subscribe(_waitingForSpin, [this](const auto& result) { OnResult(result); });
    // A new login during the wait sends the request again; the occasion goes into the log and
    // nowhere else.
    _loginResponses->OnReceived().Subscribe(_waitingForSpin, [this] { SendSpin(" - after reconnection zone login"); });
    _requestService->SendExtensionRequest(ServerCommands::SpinHourlyWheel);
    Log::Info("DailyWheel: Sent SpinHourlyWheel request{}", occasion);
}

void NewDailyWheelManager::OnResult(std::shared_ptr<const SpinHourlyWheelResponse> result) {
    if (!result) return;
    // Ends the wait before the checks, or Fill would turn away the settings that GiveUpSpin asks
    // for.
    _waitingForSpin.End();
    // The slots must exist on the wheels, and the coin slot in the list of prizes too, since
    // ShowBox uses it as an index. With 12 sections but 10 prizes, slot 10 passes HasSlice and is
    // still refused.
    if (result->Error || !bigWheel->HasSlice(result->CashWinningSlotIndex) ||
        !smallWheel->HasSlice(result->GemWinningSlotIndex) || _settings->IsEmpty() ||
        result->CashWinningSlotIndex >= std::ssize(_settings->CoinSlots))
        return GiveUpSpin();
    Log::Info("DailyWheel: StartSpin");
    // From here on Tick and Fill return at once. StartWheels reads the slots from _result, so this
    // has to come before it.
    _result = std::move(result);
    _win = _floatingBalanceManager->Expect(_result->TotalWin, "DAILY SPIN");
    StartWheels();
    _audioManager->PlayAudioEffectMusic(1, WinMusic, false, false, true);
    _audioManager->PlayAudioEffectSFX(1, SpinSound);
}

// Gives the button back and fetches settings, as the ones at hand may no longer fit the server's.
void NewDailyWheelManager::GiveUpSpin() {
    ShowAvailability();
    _requestService->GetDailyWheelSettings();
}

void NewDailyWheelManager::StartWheels() {
    gemsbonusextra->SetText({});
    dailyextra->SetText({});
    // Its being active also marks a running spin for FastSpin.
    friday13FX->SetActive(true);
    wheelLights->SetActive(true);
    closeButton->SetActive(false);
    spinButton->Object().SetActive(false);
    logo->SetActive(true);
    Get<Animator>()->SetTrigger("headerFade");
    // The big wheel alone may end by running too far and coming back.
    bigWheel->StartSpin(_result->CashWinningSlotIndex, true);
    smallWheel->StartSpin(_result->GemWinningSlotIndex, false);
}

// EmergancyStop does not report an end, so OnWheelFinished is called here by hand. That switches
// friday13FX off, which makes a second call do nothing.
void NewDailyWheelManager::FastSpin() {
    if (!_result || !friday13FX->IsActive()) return;
    bigWheel->EmergancyStop();
    smallWheel->EmergancyStop();
    OnWheelFinished();
}

void NewDailyWheelManager::OnWheelFinished() {
    friday13FX->SetActive(false);
    wheelLights->SetActive(false);
    Get<Animator>()->SetTrigger("resultBannerUp");
}

// Called once for each box, and needs _result. The first three calls count up the coin prize, the
// gems and the streak's bonus, and the sixth the total. The calls in between and after just move
// the counter, which is not set back, so the sequence runs once in this object's life.
void NewDailyWheelManager::ShowBox() {
    switch (_boxCounter++) {
    case 0:
        return dailyBonusText->AnimateTo(0, _settings->CoinSlots[_result->CashWinningSlotIndex], true);
    case 1:
        return gemsBoostText->AnimateTo(0, double(_result->GemsReward), true);
    case 2:
        return DayRetentionBonusText->AnimateTo(0, double(_result->DailyBonus), true);
    case 5:
        totalWinText->Object().SetActive(true);
        return totalWinText->AnimateTo(0, _result->TotalWin, true);
    }
}

// The multipliers come from the settings, as the result brings just the new index. PopulateData
// goes first because SetGems needs that index to decide on MAX, and it also restarts the markers'
// glide.
void NewDailyWheelManager::UpdateGemBar() {
    gemBar->PopulateData(_settings->GemMultipliers, _result->NewUserGemMultiplierIndex);
    gemBar->SetGems(_result->NewMonthlyGemsCollected, _result->NewMonthlyGemsTarget);
    totalGems->SetText(GemsText(_result->NewMonthlyGemsCollected));
}

void NewDailyWheelManager::HideObjects() {
    for (auto& object : objectsToHide)
        object->SetActive(false);
}

void NewDailyWheelManager::PlayCoinsShowerMusic() {
    _audioManager->PlayAudioEffectMusic(1, CoinShower, true);
}

// Sends off the coins that OnResult set aside in _win. The button is switched off first, so that
// it takes no second tap during the flight.
void NewDailyWheelManager::OnCollectClick() {
    _biManager->SendUserEvent(BiCommands::CollectDailyWheel);
    PlayClick();
    wheelLights->SetActive(true);
    collectShine->SetActive(false);
    collectButton->SetInteractable(false);
    _win.Fly(CollectCoinPos->Position())
        .WithTint()
        .WithCoinsPanel()
        .WithSound(CollectSound)
        .WithCallback(
            *this, [this] { LeaveDailyWheel(); }, LeavesAt)
        .Show();
}

// Reached from the coins' flight at three quarters of its way, and exposed for the scene to call
// as well.
void NewDailyWheelManager::LeaveDailyWheel() {
    _biManager->SendUserEvent(BiCommands::CloseDailyWheel);
    _lobbyManager->PlayMusic.Execute();
    Get<DailySpinScreen>()->CloseScreen();
}

}
