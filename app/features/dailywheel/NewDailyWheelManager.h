// The daily wheel's screen: it shows what can be won, sends the spin, turns the wheels to its result, counts that up
// and pays it. Its animations call the steps in between.
#pragma once

#include "app/features/dailywheel/DailySpinResponses.h"
#include "app/features/dailywheel/NewDS_BarManager.h"
#include "app/features/dailywheel/NewWheelManager.h"
#include "app/net/requests/AnswerWait.h"
#include "app/net/responses/IResponseService.h"
#include "app/ui/coins/PendingCoins.h"
#include "app/ui/screens/ScreenBase.h"
#include "app/ui/widgets/NumberAnimator.h"
#include "runtime/animation/Animator.h"
#include "runtime/core/Clock.h"
#include "runtime/ui/Button.h"

namespace App {

class IAudioManager;
class IBIManager;
struct IDailySpinDataManager;
class ILoadingManager;
class ILobbyManager;
class IRequestService;
struct ZoneLoginResponse;

// Adds nothing to its base, but gives the screen a type of its own, by which LeaveDailyWheel finds
// it with Get and closes it.
class DailySpinScreen : public ScreenBase {};

class NewDailyWheelManager : public Component {
public:
    void FastSpin(); // ends the spin at once

private:
    void Start() override;
    void OnDestroy() override;
    void Fill(std::shared_ptr<const GetHourlyWheelResponse> settings);
    void Tick();
    // Has to run after each change of _isIntroComplete or _isSpinActive that should be seen.
    void ShowAvailability();
    void LockAndShine();

    void OnIntroComplete();
    void OnSpinButton();
    void OnSpinClick();
    void SendSpin(std::string_view occasion);
    void OnResult(std::shared_ptr<const SpinHourlyWheelResponse> result);
    void GiveUpSpin();
    void StartWheels();
    void OnWheelFinished();
    void ShowBox();
    void UpdateGemBar();
    void HideObjects();
    void PlayCoinsShowerMusic();
    void OnCollectClick();
    void LeaveDailyWheel();

    Injected<IDailySpinDataManager> _data;
    // A login while a spin is awaited makes SendSpin repeat its request.
    Injected<IResponseService<ZoneLoginResponse>> _loginResponses;
    Injected<IRequestService> _requestService;
    Injected<FloatingBalanceManager> _floatingBalanceManager;
    Injected<ILoadingManager> _loadingManager;
    Injected<ILobbyManager> _lobbyManager;
    Injected<IAudioManager> _audioManager;
    Injected<IBIManager> _biManager;

    // bigWheel shows the coin prizes and reports the end of the spin if its flip is off;
    // smallWheel shows the gem prizes.
    Ref<NewWheelManager> bigWheel, smallWheel;
    // xpBar takes the coin multipliers, gemBar the gem multipliers and the month's progress.
    Ref<NewDS_BarManager> xpBar, gemBar;
    Ref<Button> spinButton, collectButton;
    Ref<SceneObject> spinShine, collectShine, logo, closeButton, nextBonusPanel, wheelLights, friday13FX,
        CollectCoinPos;
    Ref<Text> totalGems, DaysCounterText, nextBonusText, gemsbonusextra, dailyextra;
    Ref<NumberAnimator> dailyBonusText, gemsBoostText, DayRetentionBonusText, totalWinText;
    Ref<Animator> lockAnimator, shineAnimator;
    // Seconds from the lock's animation to the shine.
    int shineDelay = 1;
    Asset<SoundClip> BgMusic, WinMusic, CollectSound, SpinSound, CoinShower;
    // inactiveObjects are seen just while no spin is to be had; objectsToHide go when HideObjects
    // is called.
    std::vector<Ref<SceneObject>> objectsToHide, inactiveObjects;

    // Replaced by Fill until a spin is under way, then kept for ShowBox and UpdateGemBar.
    std::shared_ptr<const GetHourlyWheelResponse> _settings;
    std::shared_ptr<const SpinHourlyWheelResponse> _result; // from the start of the spin
    // Filled in OnResult with the total win and flown in OnCollectClick.
    PendingCoins _win;
    // _isSpinActive holds what Tick last found: there are prizes, and the time of the next bonus
    // has come.
    bool _isSpinActive = false, _isIntroComplete = false;
    // How often ShowBox has been called.
    int _boxCounter = 0;
    // Moments in seconds, compared with Time::RealNow. At 0 they count as past, so the first
    // request for settings is not held up.
    double _streakEnd = 0, _nextBonusTime = 0, _nextSettingsRequest = 0; // real time
    // Runs from SendSpin to the answer. The subscriptions to the result and to the login belong to
    // it.
    AnswerWait _waitingForSpin;
};

}
