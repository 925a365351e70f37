/*
 * Turns server answers into the properties that the blast views watch. The event's data sets
 * whether it runs and starts the countdown; entering a machine decides whether the event counts
 * there; progress and spent picks then adjust the bar and the picks held. Play and Buy go the
 * other way, from the player to the screen manager and the server. The properties are shared
 * state, so the order in which a handler sets them is what their subscribers see.
 */
#include "app/core/log/InnerLog.h"
#include "app/core/shortcuts/Countdown.h"
#include "app/core/shortcuts/Saturating.h"
#include "app/core/start/Services.h"
#include "app/features/blast/IBlastManager.h"
#include "app/lobby/ILobbyManager.h"
#include "app/lobby/providers/ProviderResponses.h"
#include "app/machine/interrupts/ISlotMachineInterruptService.h"
#include "app/machine/state/IStateManager.h"
#include "app/net/models/ContentResponses.h"
#include "app/net/models/RoomResponses.h"
#include "app/net/models/ZoneLoginResponse.h"
#include "app/net/requests/AnswerWait.h"
#include "app/net/requests/IRequestService.h"
#include "app/net/responses/IResponseService.h"
#include "app/ui/screens/IScreenManager.h"
#include "runtime/data/Settings.h"

namespace App {

namespace {

constexpr std::string_view InfoShowTimeKey = "BlastInfoShowTimeKey", MaxPicksReachedAction = "max_blast_picks_reached";
constexpr std::string_view BoardScreen = "BlastGameScreen";

}

// Follows the server's word on the event, counts its time down, and opens the board.
class BlastManager : public IBlastManager, public IInitializable, public Owner {
public:
    void Initialize() override;
    void Play() override;
    void Buy() override;
    void LogBi(std::string_view action, std::string_view trigger = {},
               TriggerType type = TriggerType::TRIGGER_TYPE_AUTOMATIC) override;
    std::string InfoPopupShowTime() const override { return Settings::OfAccount().Text(InfoShowTimeKey); }
    void SetInfoPopupShowTime(std::string_view time) override { Settings::OfAccount().SetText(InfoShowTimeKey, time); }

private:
    void OnData(const BlastResponse& answer);
    void OnMachineEntered(const IBlastJoinData& join);
    void OnProgress(const BlastProgressResponse& progress);
    void OnPickSpent();

    Injected<IRequestService> _requestService;
    Injected<IResponseService<ZoneLoginResponse>> _logins;
    Injected<IResponseService<BlastResponse>> _dataResponses;
    Injected<IResponseService<JoinRoomResponse>> _joins;
    Injected<IResponseService<ProviderMachineUrlResponse>> _providerJoins;
    Injected<IResponseService<BlastProgressResponse>> _progressResponses;
    Injected<IResponseService<BlastItemCollectResponse>> _pickResponses;
    Injected<IResponseService<PopupsResponse>> _popupResponses;
    Injected<IStateManager> _stateManager;
    Injected<IScreenManager> _screenManager;
    Injected<ISlotMachineInterruptService> _interruptService;
    Injected<ILobbyManager> _lobbyManager;
    Injected<IBIManager> _biManager;

    bool _isBoardOpen = false; // or waits for the end of a spin
    Countdown _countdown;
    AnswerWait _buying;
};

REGISTER_SERVICE(Lobby, BlastManager, IBlastManager)

void BlastManager::Initialize() {
    _requestService->GetBlastData();
    // Asked again after each login, so that the state follows the account that is now in.
    _logins->OnReceived().Subscribe(*this, [this] { _requestService->GetBlastData(); });
    _dataResponses->OnReceived().Subscribe(*this, &BlastManager::OnData);
    _joins->OnReceived().Subscribe(*this, &BlastManager::OnMachineEntered);
    _providerJoins->OnReceived().Subscribe(*this, &BlastManager::OnMachineEntered);
    _progressResponses->OnReceived().Subscribe(*this, &BlastManager::OnProgress);
    _pickResponses->OnReceived().Subscribe(*this, &BlastManager::OnPickSpent);
}

void BlastManager::OnData(const BlastResponse& answer) {
    // A failed answer says nothing about the event, so the last known state stays.
    if (answer.Error) return;
    const auto& data = answer.Data;
    // Without data, or with no time left, the event is off. The handler then stops below, and
    // BlastData keeps its last value.
    IsActive.Set(data && data->TimeLeft > 0);
    // An answer can also come while a machine is open, so the flag is worked out here as well as
    // on entering.
    IsActiveInSlotMachine.Set(IsActive.Value() && _stateManager->GameCurrentState().Value() != GameState::Lobby);
    if (!IsActive.Value()) return;
    _countdown.Start(*this, data->TimeLeft, [this](int64_t left) {
        Timer.Set(left);
        // At zero the machine's flag goes down here; IsActive changes with the server's next
        // answer.
        if (left == 0) IsActiveInSlotMachine.Set(false);
    });
    // Set before ActiveBoard, because IsLastBoard compares that with the total in this data. A
    // subscriber to ActiveBoard thus finds the new total.
    BlastData.Set(data);
    ExtraTurns.Set(data->AvailablePicks);
    ActiveBoard.Set(data->ActiveBoard);
    BoardPrize.Set(data->BoardPrize);
    IsEnergyProgressBlocked.Set(data->IsEnergyProgressBlocked);
}

void BlastManager::OnMachineEntered(const IBlastJoinData& join) {
    // A machine takes part if its join answer carries a bar value. The return below depends on
    // this too: past it, EnergyProgress is known to hold a value and can be read directly.
    IsActiveInSlotMachine.Set(IsActive.Value() && join.EnergyProgress.has_value());
    if (!IsActiveInSlotMachine.Value()) return;
    // A join without a minimum bet sets 0, so that the one of the machine before does not linger.
    MinBet.Set(join.MinBlastBet.value_or(0));
    EnergyProgress.Set(*join.EnergyProgress);
    IsEnergyProgressBlocked.Set(join.IsEnergyProgressBlocked);
}

void BlastManager::OnProgress(const BlastProgressResponse& progress) {
    // Unlike on entering, a missing minimum here means no change.
    if (progress.MinBlastBet) MinBet.Set(*progress.MinBlastBet);
    EnergyProgress.Set(progress.EnergyProgress);
    IsEnergyProgressBlocked.Set(progress.IsEnergyProgressBlocked);
    // The answer tells the picks just won, not the total, so they are added; the sum stops at the
    // limit of the type instead of overflowing.
    ExtraTurns.Set(Saturating::Sum(ExtraTurns.Value(), progress.WonPicks));
    // Logged just for the win that comes with a blocked bar; later progress on a blocked bar
    // without new picks is not logged again.
    if (progress.WonPicks > 0 && progress.IsEnergyProgressBlocked) LogBi(MaxPicksReachedAction);
}

// Also for one that was refused: the board asks for the true count then.
void BlastManager::OnPickSpent() {
    // A spent pick makes room for another, so the bar may fill again.
    IsEnergyProgressBlocked.Set(false);
    // Raised to at least 1 before the subtraction, so the count never goes below zero: 3 becomes
    // 2, and 0 stays 0.
    ExtraTurns.Set(std::max<int64_t>(ExtraTurns.Value(), 1) - 1);
}

void BlastManager::Play() {
    // Sets the flag and reads its old value in one step, so a second press while the board waits
    // or is open does nothing.
    if (std::exchange(_isBoardOpen, true)) return;
    auto open = [this] {
        // Asked again here, since the event may have ended while the board waited for the machine
        // to rest.
        if (IsActive.Value()) _screenManager->DisplayScreen(BoardScreen);
    };
    // Not by its closing: one that fails to load never closes.
    auto isOver = [this] {
        // Also clears the flag, which is what lets Play open the board another time.
        _isBoardOpen = _screenManager->IsProcessingScreen(BoardScreen);
        return !_isBoardOpen;
    };
    _interruptService->RunEventWhenSlotEngineIdle(std::string(BoardScreen), Bound(*this, open), Bound(*this, isOver));
}

void BlastManager::Buy() {
    // The offer's id comes from the event's data, so before the first running event there is
    // nothing to ask for.
    if (!BlastData.Value()) return;
    _requestService->GetPopupsByIds(std::array{int32_t(BlastData.Value()->PopupOfferId)});
    _buying.Begin([this] { _buying.End(); });
    // Owned by the wait, so the subscription does not outlast it.
    _popupResponses->OnReceived().Take(1).Subscribe(_buying, [this](const PopupsResponse& answer) {
        const JsonView popups = answer.Popups;
        // With no popups in the answer the store opens instead. An empty list does exist and is
        // not null, so it does not lead there. The lobby's controller may be absent, hence the
        // check.
        if ((!popups.Exists() || popups.IsNull()) && _lobbyManager->StateController)
            _lobbyManager->StateController->OpenStore.Execute();
    });
}

void BlastManager::LogBi(std::string_view action, std::string_view trigger, TriggerType type) {
    // The log line names any type other than the user's as automatic; the event itself is sent
    // with the type unchanged.
    InnerLog(*this, "BI Event Log: Action - {}, Trigger - {}, Type = {}", action, trigger,
             type == TriggerType::TRIGGER_TYPE_USER ? "TRIGGER_TYPE_USER" : "TRIGGER_TYPE_AUTOMATIC");
    _biManager->SendBIEvent(action, trigger, type);
}

}
