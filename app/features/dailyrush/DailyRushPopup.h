// The day's missions beside the gold rush's board. It collects what is ready by itself, one mission after the other.
#pragma once

#include "app/features/dailyrush/DailyRushAudioConfig.h"
#include "app/net/models/MissionResponses.h"
#include "app/net/requests/AnswerWait.h"
#include "app/net/responses/IResponseService.h"
#include "app/ui/popups/Popup.h"
#include "runtime/animation/Animator.h"
#include "runtime/streams/Container.h"
#include "runtime/text/Text.h"
#include "runtime/ui/Button.h"

#include <set>

namespace App {

class BaseTimer;
class ChaserBonusMissionPanel;
class DailyMissionTimerDisplay;
class DailyRushMissionsContent;
class FloatingBalanceManager;
class GoldRushView;
class IAudioManager;
class IBalanceManager;
class IGoldRushController;
class ILoadingManager;
class IRequestService;
class ISlotMachineManager;
class ITutorialsManager;
class MissionGames;
class Turns;
struct IDailyRushDataManager;

class DailyRushPopup : public Popup {
public:
    static constexpr std::string_view Key = "DailyRushPopup";
    static void Open(IPopupManager& popups); // unless it is on its way or there
    // During a round, the missions would tell how it ends.
    static RoutineHandle OpenInTurn(Owner& asker, Turns& turns, IPopupManager& popups);

    DailyRushPopup();
    ~DailyRushPopup() override;
    void Show(std::function<void()> onComplete = nullptr) override;
    void ClosePopup() override; // with its animation; after a collect that is under way

    void OnMissionClaimClick(MissionPtr mission); // before the first data, it is the first to be collected

    // --- for the gold rush
    void EnableRaycaster(bool enable) { _graphicRaycaster->SetBlocksTouches(enable); }
    void SetCloseButtonInteractable(bool on) { _closeButton->SetInteractable(on); }
    void SetInfoButtonInteractable(bool on) { _infoButton->SetInteractable(on); }
    Vec3 DynamiteRewardsPosition() const;
    void OnFinishCollectingGoldRush();

private:
    using Data = std::shared_ptr<DailyAndGoldRushData>;
    enum class Stage {
        Waiting, // for its turn
        Loading,
        Open,
        Collecting,        // until all that a mission gave has been shown
        CollectingTheLast, // since the player has closed it meanwhile
        Closing
    };
    bool IsCollecting() const { return _stage == Stage::Collecting || _stage == Stage::CollectingTheLast; }

    void Awake() override;
    void Start() override;
    void Update() override;
    void OnGone();
    void OnCloseAnimCompleted(int32_t) { Hide(); }
    void ShowInfoPopup();

    void ShowWhatIsKnown(); // when the server refuses to tell
    void InitDailyRushData(const Data& data);
    void OnMissionsCompleted(bool areDone);

    void CollectNext();
    void OnMissionCollected(const DailyRushCollectResponse& reply);
    void GiveUpCollecting();
    void FinishCollecting();

    Injected<IGoldRushController> _goldRushController;
    Injected<IRequestService> _requestService;
    Injected<IResponseService<DailyAndGoldRushResponse>> _infoResponses;
    Injected<IResponseService<DailyRushCollectResponse>> _collectResponses;
    Injected<IResponseService<ChaserBonusCollectResponse>> _chaserCollectResponses;
    Injected<DailyRushAudioConfig> _audioConfig;
    Injected<IAudioManager> _audioManager;
    Injected<IDailyRushDataManager> _dailyRushDataManager;
    Injected<MissionGames> _missionGames;
    Injected<ISlotMachineManager> _slotMachineManager;
    Injected<ILoadingManager> _loadingManager;
    Injected<FloatingBalanceManager> _floatingBalance;
    Injected<IBalanceManager> _balanceManager;
    Injected<IPopupManager> _popupManager;
    Injected<ITutorialsManager> _tutorialsManager;

    Ref<CanvasGroup> _graphicRaycaster;
    Ref<BaseTimer> _timerCounter;
    Ref<DailyMissionTimerDisplay> _timerDisplay;
    Ref<Animator> _animator;
    Ref<DailyRushMissionsContent> _missionsContent;
    Ref<SceneObject> _completedOverlay, _goldRushComingSoonImage;
    Ref<GoldRushView> _goldRushView;
    Ref<ChaserBonusMissionPanel> _chaserBonusMissionPanel; // it keeps the look that the template gives it
    Ref<Button> _closeButton, _infoButton;
    Ref<Text> _newMissionsTimeLabel;

    Stage _stage = Stage::Waiting;
    std::shared_ptr<void> _silence; // of the machine below
    bool _hasCrown = false;
    Utc _newMissionsTime;
    int64_t _shownSeconds = -1;
    AnswerWait _answer;

    Data _freshData; // none from a collect until the data that follows it
    MissionPtr _firstClaim;
    SerialSubscription _afterTutorial;
    int64_t _lastClaimedMissionId = 0;
    bool _isUnanswered = false;           // also beyond the patience
    std::set<int64_t> _claimedMissionIds; // none is collected unasked a second time
    std::string _wonMiniGame;
};

}
