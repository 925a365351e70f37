// Chests that are won in machines and open over time: the tray as the server has told it, and the news about it.
#pragma once

#include "app/features/royalchests/RoyalChestData.h"
#include "runtime/assets/Assets.h"
#include "runtime/core/SceneObject.h"
#include "runtime/streams/Collections.h"
#include "runtime/streams/Command.h"
#include "runtime/streams/Container.h"

namespace App {

class IAddressablesManager;
class IRequestService;
class RoyalChestsWinPopup;
struct RoyalChestsAnimationConfig;
struct RoyalChestsGeneralConfig;
struct RoyalChestsSoundConfig;
struct RoyalChestsTypeConfig;

// Keeps the tray's chests and the four configs in one place and sends the news out as commands.
// Trays and popups send their requests through the request service but take the answers from the
// commands here.
class RoyalChestsManager : public IInitializable, public IRecoverDataService, public Owner {
public:
    void Initialize() override;
    // Returning from here does not mean that the assets have come: a caller that needs them waits
    // for IsConfigured afterwards, as the popup samples do.
    void LoadConfigs();

    // Once IsConfigured.
    const App::RoyalChestsGeneralConfig& GeneralConfig() const { return *RoyalChestsGeneralConfig.Value(); }
    const App::RoyalChestsAnimationConfig& AnimationConfig() const { return *RoyalChestsAnimationConfig.Value(); }
    const App::RoyalChestsSoundConfig& SoundConfig() const { return *RoyalChestsSoundConfig.Value(); }
    const App::RoyalChestsTypeConfig& TypeConfig() const { return *RoyalChestsTypeConfig.Value(); }

    SharedChest FindChest(const std::function<bool(const RoyalChestData&)>& isIt) const; // the first, or none
    // Searched anew at each call, so no separate record of the running chest has to be kept in
    // step.
    SharedChest ActiveChest() const { return FindChest(&RoyalChestData::IsCountingDown); }
    bool ActiveChestExists() const { return ActiveChest() != nullptr; }
    SharedChest GetDataById(const std::string& id) const;
    // Expect none for an empty slot, and also a chest that is still NOT_ACCEPTED, which the tray
    // treats as empty.
    SharedChest GetDataBySlotIndex(int slot) const;
    std::optional<int> GetIndexByData(const RoyalChestData& chest) const;
    bool HasNotAcceptedChest(const std::string& id) const;
    SceneObject* AcceptableChestParentTransform() const;

    void UpdateIsCollectableChestAvailable();
    // The tray passes the seconds that are left, not a moment in time: 90 means a minute and a
    // half to go, and 0 means finished.
    void UpdateChestEndTime(RoyalChestData& chest, int64_t seconds);
    // The open popup reads a missing id as a sign that there is nothing left to collect, so
    // removing a chest also ends its repeated requests.
    void RemoveChest(const std::string& id);

    ISpecificResponseService& RecoveryResponseService() override;
    void SetSavedData(const std::string&) override {}

    // The entries are shared: a running slot timer holds on to its chest and writes the time left
    // through that pointer.
    ObservableList<SharedChest> RoyalChestsData; // by slot
    Property<bool> IsCollectableChestAvailable, BottomHudHasRoyalChests;
    Property<int> UnlockLevel;
    Property<Asset<App::RoyalChestsTypeConfig>> RoyalChestsTypeConfig;
    Property<Asset<App::RoyalChestsGeneralConfig>> RoyalChestsGeneralConfig;
    Property<Asset<App::RoyalChestsAnimationConfig>> RoyalChestsAnimationConfig;
    Property<Asset<App::RoyalChestsSoundConfig>> RoyalChestsSoundConfig;
    Property<bool> IsConfigured; // all four are there
    int AcceptableChestSlotIndex = 0;
    std::vector<Ref<SceneObject>> MachineChestParentTransforms;

    Command<std::optional<SpinSessionResponseChestData>> OnWinChestResponse; // at every spin's end, with or without
    Command<SharedChest> OnAcceptChestReceived, OnActivateChestReceived, OnGetChestByType;
    Command<SharedChest> OnTimerFinish; // with none when a tray has counted to the end
    Command<RoyalChestsSkipChestResponse> OnSkipChestReceived;
    // Answers for all chests come through here, so a listener has to compare the id with that of
    // its own chest.
    Command<RoyalChestsOpenChestResponse> OnOpenChestReceived;
    Command<RoyalChestsCollectChestResponse> OnCollectChestReceived;
    Command<RoyalChestsWinPopup*> OnChestWinPopupShown;
    Command<> OnChestsDataReceived, OnChestWinPopupHidden, OnTrayFullMessageReceived, OnMachineWinAreaClick;

private:
    template <class Service, class Handler>
    void Listen(Handler handler);
    template <class T>
    void LoadConfig(const std::string& key, Property<Asset<T>>& config);
    void OnTray(const RoyalChestsGetResponse& tray);
    void Rebuild(const std::vector<RoyalChestData>& chests);
    void OnActivated(const RoyalChestData& chest);
    void OnAccepted(const RoyalChestData& chest);
    void Store(const RoyalChestData& chest, Command<SharedChest>& news);

    Injected<Container> _container;
    Injected<IAddressablesManager> _addressablesManager;
    Injected<IRecoveryManager> _recoveryManager;
    Injected<IRequestService> _requestService;
    SerialSubscription _heldTray;
};

}
