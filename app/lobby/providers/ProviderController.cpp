// One visit to a provider's game, from the question for its address until its view has gone.
#include "app/features/crm/CrmTrigger.h"
#include "app/features/purchases/PurchaseEvents.h"
#include "app/lobby/providers/ProviderView.h"
#include "app/lobby/providers/ProvidersManager.h"
#include "app/machine/overlay/MachineUI.h"
#include "app/net/requests/AnswerWait.h"
#include "app/net/requests/IRequestService.h"
#include "runtime/streams/Installer.h"

namespace App {

namespace {

// The first two limit the wait for the address and then the wait for the page; OffersDelay runs
// from the opening.
constexpr double AddressPatience = 15, PagePatience = 30, OffersDelay = 0.5; // seconds

}

// Settings of one kind of view, bound as an instance by ProviderInstaller.
struct ProviderData : Component {
    bool ShowMachineUI = false, ReloadAfterPurchasing = false;
    float AdditionalLoadingTime = 5; // seconds, for a page that does not say when it is ready
};

// Asks for the game's address, gives it to the view and opens the game once the page shows itself
// ready: by a state other than None, or by its load followed by AdditionalLoadingTime. A wait that
// runs out or a broken view ends in the manager's GiveUp. Subscriptions and timers have this
// object as their Owner, so that Dispose can end them together.
class ProviderController : public IInitializable, public IDisposable, public Owner {
public:
    void Initialize() override;
    void Dispose() override;

private:
    void OnAddress(const ProviderMachineUrlResponse& response);
    void GiveUpAfter(double seconds, std::string_view why);
    void OpenAfter(float seconds);
    void OnOpen();
    void OnBalance(double balance);
    void ShowMachineUI(bool isShown);
    void AskForOffers(CrmTrigger trigger) { _requestService->SendGetPopupsRequest(EnumName(trigger)); }

    Injected<ProvidersManager> _providersManager;
    Injected<ProviderView> _view;
    Injected<ProviderData> _data;
    Injected<IRequestService> _requestService;
    Injected<IResponseService<ProviderMachineUrlResponse>> _addresses;
    Injected<ILoadingManager> _loadingManager;
    Injected<IMachineUIController> _machineUIController;
    Injected<IBalanceManager> _balanceManager;
    Injected<IStateManager> _stateManager;
    Injected<PurchaseEvents> _purchaseEvents;

    // Copied in Initialize, because the manager clears SelectedProviderId by a timer once the
    // visit is over, while Dispose still has to name the provider it leaves.
    std::string _provider;
    AnswerWait _answer;
    SerialSubscription _lowCoins;
    bool _hasOpened = false;
};

void ProviderController::Initialize() {
    ProvidersManager& manager = *_providersManager;
    _provider = manager.SelectedProviderId;
    _view->Broken.Subscribe(*this, [this](const std::string& why) { _providersManager->GiveUp(why); });
    // Just the first answer counts: another one would make the view subscribe and load a second
    // time.
    _addresses->OnReceived().First().Subscribe(*this, &ProviderController::OnAddress);
    _requestService->SendGetProviderUrlRequest(
        _provider, manager.SelectedProviderData ? manager.SelectedProviderData->ProviderMachineId : "");
    GiveUpAfter(AddressPatience, "its address does not come");
    _loadingManager->FillToMaxProgress(0.7f, 3);

    _balanceManager->CurrentBalance().Subscribe(*this, &ProviderController::OnBalance);
    manager.MachineState.WhereNotEquals(ProviderMachineState::None).Subscribe(*this, [this] { OpenAfter(0.2f); });
    manager.UpdateBalance.Subscribe(*this, [this](double balance) { _view->UpdateBalance(balance); });
    if (_data->ShowMachineUI) _requestService->GetChallenges();
    // Whatever is added below this line applies only to views that reload after a purchase.
    if (!_data->ReloadAfterPurchasing) return;
    _purchaseEvents->OnPurchaseVerificationCompleted.Subscribe(
        *this, [this](const PurchaseVerificationCompletedEventArgs& verdict) {
            if (!verdict.Success) return;
            Log::Info("Successful purchase, reloading!");
            _view->Reload();
        });
}

void ProviderController::OnAddress(const ProviderMachineUrlResponse& response) {
    // The address has come, so the same wait now runs for the page, with 30 seconds in place of
    // 15.
    GiveUpAfter(PagePatience, "its page takes too long");
    // The view calls this after each load, so also after Reload; by then _hasOpened makes
    // OpenAfter return at once.
    _view->Init(response.Url, Bound(*this, [this] { OpenAfter(_data->AdditionalLoadingTime); }));
}

void ProviderController::GiveUpAfter(double seconds, std::string_view why) {
    _answer.Begin([this, why] { _providersManager->GiveUp(why); }, seconds);
}

// _hasOpened is set in OnOpen, not here, so a second sign of readiness during the fill passes the
// check and asks for another fill with its own duration.
void ProviderController::OpenAfter(float seconds) {
    if (_hasOpened || _view->IsDestroying()) return;
    _answer.End();
    _loadingManager->FillToMaxProgress(1, seconds, Bound(*this, [this] { OnOpen(); }));
}

void ProviderController::OnOpen() {
    _hasOpened = true;
    _providersManager->OnOpen.Execute();
    _stateManager->SetGameState(GameState::ProviderMachine);
    _loadingManager->HideLoading();
    _view->SetVisible(true);
    ShowMachineUI(_data->ShowMachineUI);
    if (_data->ShowMachineUI) {
        _requestService->GetDailyAndGoldRush();
        _requestService->GetChaserBonus();
        _requestService->GetChallenges();
    }
    After(*this, OffersDelay, [this] { AskForOffers(CrmTrigger::enter_slot_machine); });
}

// A balance under the bet only starts a wait for Idle, and the decision falls there on the balance
// of that moment. With a bet of 10,000,000, a drop to 4,000,000 starts the wait; at Idle
// 12,000,000 asks for nothing, 4,000,000 for low_balance and 0.5 for out_of_coins. A balance that
// recovers earlier does not end the wait, which is why the comparison is repeated inside.
void ProviderController::OnBalance(double balance) {
    if (balance >= _providersManager->Bet.Value()) return;
    // One offer a round, however often the balance has changed in it.
    _lowCoins = _providersManager->MachineState.FirstEquals(ProviderMachineState::Idle).Subscribe(*this, [this] {
        const double now = _balanceManager->CurrentBalance().Value();
        if (now >= _providersManager->Bet.Value()) return; // the round has paid
        Log::Info("{}", now < 1 ? "Out of coins triggered" : "Low balance triggered");
        AskForOffers(now < 1 ? CrmTrigger::out_of_coins : CrmTrigger::low_balance);
    });
}

void ProviderController::ShowMachineUI(bool isShown) {
    // Both the controller and its overlay may be absent, and then there is nothing to switch.
    MachineUI* overlay = _machineUIController ? _machineUIController->UI() : nullptr;
    if (overlay) overlay->Object().SetActive(isShown);
}

void ProviderController::Dispose() {
    // Comes first, so that nothing subscribed here reacts to the closing below.
    EndOwned();
    if (!_providersManager) return; // the app ends
    ShowMachineUI(false);
    // The manager sets IsOpen to false on this.
    _providersManager->OnClose.Execute();
    _requestService->RequestProviderExit(_provider);
    const bool isMachineNext = _loadingManager->Visible.Value(); // the lobby's offers would take the place of its own
    if (!isMachineNext) AskForOffers(CrmTrigger::enter_lobby_exit_slot);
    _requestService->GetProfileData(); // a round may have been left half played
}

class ProviderInstaller : public Installer {
    void InstallBindings(Container& container) override {
        // Bound as ProviderView whatever the subclass, so the other classes reach a provider's own
        // behaviour through the virtual methods.
        container.BindInstance(*Get<ProviderView>());
        container.BindInstance(*Get<ProviderData>());
        container.Bind<ProviderViewVisibilityHandler>();
        container.Bind<ProviderInteractionHandler>();
        container.Bind<ProviderController>();
        container.Bind<ProviderEventsHandler>();
    }
};

EXPOSE(ProviderData, Component, ShowMachineUI, ReloadAfterPurchasing, AdditionalLoadingTime)
EXPOSE(ProviderInstaller, Installer)

}
