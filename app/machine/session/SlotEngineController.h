// The session at a machine, and the app's only bridge to the slot engine. It takes a seat in the machine's room, has
// the engine build the machine, carries bets to the server and results back, pays the wins, and holds the machine while
// something covers it. One lives in the lobby's scene.
//
// Whatever the server leaves unanswered ends after a while: with a popup, or in the lobby.
#pragma once

#include "app/machine/handlers/AnticipationEffects.h"
#include "app/machine/handlers/CollectionFlights.h"
#include "app/machine/handlers/FeatureHandlers.h"
#include "app/machine/handlers/RandomWildsHandler.h"
#include "app/machine/handlers/XofAKindHandler.h"
#include "app/machine/session/MachineHolds.h"
#include "app/machine/session/MachineSound.h"
#include "app/machine/session/SpinEndModel.h"
#include "app/net/models/LobbyData.h"
#include "app/net/requests/AnswerWait.h"
#include "app/net/responses/IResponseService.h"
#include "engine/core/definition/SlotGameDefinition.h"
#include "engine/core/result/SpinResult.h"
#include "runtime/core/Component.h"
#include "runtime/streams/Command.h"

namespace KVR::SlotEngine::Client::SDF {
struct SpinRequestData;
}

namespace App {

class CamerasManager;
class Covers;
class IBalanceManager;
class IBIManager;
class IMachineDownloadManager;
class IMachineUIController;
class InboxActionStarter;
class IPopupManager;
class IPopupsCamera;
class IRequestService;
class IServerConnection;
class IStateManager;
class MachineUI;
class PreventMachineExitService;
class RoyalChestsManager;
class SpinSessionBaseResponseService;
class TestToolManager;
class Turns;
struct IBetsDataManager;
struct IClientsManager;
struct ISessionSettingsDataManager;
struct IUserSettingsDataManager;
struct JoinRoomResponse;
struct JoinRoomResponse_RecoveryData;
struct SlotMachineModel;
struct SmartfoxConnectionState;
struct SpinSessionResponse;

class SlotEngineController : public Component {
public:
    using Collections = CollectionFlights::Collections;
    struct BetChange {
        int64_t bet;
        int index;
    };
    struct FeatureState {
        SlotEngine::SDF::PrizeData prize;
        bool enable; // the bet qualifies for it
    };

    SlotEngineController();
    ~SlotEngineController() override;

    // --- what the session is at
    Property<bool> IsMachineLoaded;
    Property<bool> IsGamePlaying; // from the bet until the last game of its round
    Property<bool> IsReelSpinning;
    Property<bool> IsAutoSpin;
    Property<bool> IsEndlessFreeSpins;
    Property<bool> IsRecoveryData;    // the seat came with an unfinished round; until that is over
    Property<bool> IsReadyToCollect;  // a win is held until the player collects it
    Property<int64_t> BonusWinAmount; // that win
    Property<std::shared_ptr<const Collections>> CollectionDictionary; // none before the machine has told

    App::RandomWildsHandler RandomWildsHandler;
    App::FreeSpinsHandler FreeSpinsHandler;
    App::RespinHandler RespinHandler;
    App::WheelHandler WheelHandler;
    App::PickemHandler PickemHandler;
    App::JackpotsHandler JackpotsHandler;
    App::ChoicesHandler ChoicesHandler;
    App::XofAKindHandler XofAKindHandler;
    MachineSound Sound;

    SlotEngine::SlotEngineAPI& SlotEngineAPI() const;
    App::MachineUI* MachineUI() const; // none until it is loaded
    bool UIVisible() const;            // the machine is shown, with its overlay
    bool IsWinAnimating() const;
    bool SpinUntilFeature() const { return _spinUntilFeature; }
    bool ShowsTestPopups() const { return _showsTestPopups; } // a tester has asked for one, and no round is played
    const std::string& MachineToLoad() const { return machineToLoad; }
    int GameId() const { return gameId; }
    int64_t GetSelectedBetValue() const { return _selectedBetValue; }

    // --- what happens in it
    Command<SpinEndModel> OnSpinEnd;
    Command<std::shared_ptr<SlotEngine::SDF::SpinResult>> OnSpinEndResult;
    Command<std::shared_ptr<SlotEngine::SDF::GameResult>> OnSingleGameCompleted;
    Command<std::string> OnEnterFreeSpins, OnExitFreeSpins, OnRetriggerFreeSpins; // the mode
    Command<std::string> OnGameWillStart;                                         // the type of bonus
    Command<> DisableStoreButtonForCrmPopupsCommand;                              // an offer of coins is on its way
    Subject<BetChange> OnBetChanged;
    Subject<FeatureState> OnFeatureStateChange;

    // --- holding the machine, beside what covers it. Each call wants its opposite; a change of the game state forgets
    // them all.
    void PauseSpin(bool pause) { _holds.PauseSpin(pause); }
    void EnableMachineUI(bool enable) { _holds.EnableMachineUI(enable); }
    void BlockWinAnimations(bool block);
    // For as long as the player cannot spin, so that the server lets them keep the seat. Not counted.
    void ToggleRoomKeepAlive(bool keepAlive);
    bool RoomKeepAlive() const { return _roomKeepAlive.IsRunning(); }

    // --- playing it from outside
    void SpinClck(); // as a tap on its button does, if it stands still and nothing covers it
    void CancelAutoSpin();
    void EnableButtonsState(bool enable);
    void SetBetIndex(int index);
    void LowerToValidBet(); // to the highest below the balance, if that is less than the bet
    void TurboMode(float speed);
    void SetUsualSpeed(); // as the player has set it
    void ShowPaytable();
    void PreloadMachine(const std::string& machine, std::function<void(float)> onProgress); // 0 to 100

protected:
    void Start() override;
    void LateUpdate() override { _holds.Update(); }
    void OnDestroy() override;

private:
    using SpinResultPtr = std::shared_ptr<SlotEngine::SDF::SpinResult>;
    using AdditionalData = OrderedMap<std::string, std::string>;
    enum class Visit { None, Staying, Leaving };
    struct SpinRequest {
        std::string machine, spinType;
        int64_t bet;
        std::optional<int> choice; // from 1
    };

    static constexpr const char *SelectedLocale = "en", *SfsResultKey = "SmartfoxResult";
    static constexpr double AnswerPatience = 20; // seconds, for a seat or a result

    std::array<BaseSlotHandler*, 7> Handlers();
    void ListenToServer();
    void ListenToApp();
    template <class Response>
    const Observable<Response>& Answers() const {
        return _diContainer->Resolve<IResponseService<Response>>().OnReceived();
    }
    void ShowRefreshPopup();

    // --- the room (SessionRoom.cpp)
    void LoadMachine(const MachinePtr& machine);
    void OnSeatTaken(const JoinRoomResponse& room);
    void Configure(const std::optional<JoinRoomResponse_RecoveryData>& recovery, std::function<void()> goOn);
    void Recover(const JoinRoomResponse_RecoveryData& recovery, std::function<void()> goOn);
    void ShowMachine();
    void OnLoadMachineFailed();
    void OnGameStateChanged();
    void LeaveRoom();
    void OnRoomLeft(bool isOk);
    void CloseMachine();
    void TakeDownMachine();

    // --- spins (SessionSpins.cpp)
    void ListenToSpins();
    bool CanPay(int64_t bet);
    bool VerifyBet(int64_t bet);
    Routine Process(SlotEngine::SDF::SpinRequestData data, bool isPressed);
    void SendSpinRequest();
    void OnSpinResponse(const SpinSessionResponse& response);
    void CancelSpin();
    void OnAllGamesComplete(const SpinResultPtr& result, const AdditionalData& additionalData);
    void PayOrHold(const SlotEngine::SDF::SpinResult& result);
    void HoldWin(int64_t coins);
    void CollectSpinBonus();
    void OnInsufficientFunds(int64_t bet);
    bool IsOutOfCoins() const;
    void OfferCoinsIfAllAreLost();
    void RequestOutOfCoinsOffers();
    void SetGamePlaying(bool isPlaying);
    void SetReelSpinning(bool isSpinning);
    void UpdateEngineBalance();

    // --- control, and what the engine reports (SessionControl.cpp)
    void ListenToEngine();
    void ListenToTester();
    void OnAutoSpinSelected(bool enabled, int count);
    std::vector<int64_t> BetSteps() const;
    void RereadBet();
    void NewBetSteps(bool isNewMaxBet);

    Ref<SlotEngine::SlotEngineAPI> EngineAPI;
    Asset<Template> AnticipationPrefab;

    Injected<Container> _diContainer;
    Injected<IMachineUIController> _machineUIController;
    Injected<IClientsManager> _clientsManager;
    Injected<SlotMachineModel> _slotMachineModel;
    Injected<Covers> _covers;
    Injected<IPopupManager> _popupManager;
    Injected<IPopupsCamera> _popupsCamera;
    Injected<Turns> _turns;
    Injected<SmartfoxConnectionState> _connectionState;
    Injected<IServerConnection> _connection;
    Injected<CamerasManager> _camerasManager;
    Injected<ISlotMachineManager> _slotMachineManager;
    Injected<IMachineDownloadManager> _machineDownloadManager;
    Injected<IRequestService> _requestService;
    Injected<IStateManager> _stateManager;
    Injected<ISessionSettingsDataManager> _sessionSettingsDataManager;
    Injected<IUserSettingsDataManager> _userSettingsDataManager;
    Injected<IBalanceManager> _balanceManager;
    Injected<IBetsDataManager> _betsDataManager;
    Injected<SpinSessionBaseResponseService> _spinSessionResponseService;
    Injected<RoyalChestsManager> _royalChestsManager;
    Injected<PreventMachineExitService> _preventMachineExitService;
    Injected<IBIManager> _biManager;
    Injected<TestToolManager> _testToolManager;
    Injected<InboxActionStarter> _inboxActionStarter;

    std::string machineToLoad;
    int64_t machineId = 0;
    std::vector<std::string> predefinedSpinNames;
    double loadStartTime = 0;
    Visit _visit = Visit::None;
    Owner _whileStaying;
    AnswerWait _answer; // for a seat, a result, or that the seat is left
    int _awaitedLeaveAnswers = 0;
    TimerHandle _doubtfulSeat;
    bool _hasLocalization = false;

    int gameId = 0;
    int64_t _selectedBetValue = 0;
    bool _isVerifyingBet = false;
    std::optional<SpinRequest> _unanswered;
    std::optional<SlotEngine::WinTypes> _winTypeOverride;
    Command<int64_t> _throttleLowCoinsCalls;

    MachineHolds _holds{*this};
    AnticipationEffects _anticipation;
    CollectionFlights _collections{*this};
    bool _spinUntilFeature = false, _showsTestPopups = false;
    TimerHandle _roomKeepAlive, _betTip;
    RoutineHandle _coinsOffer;
};

}
