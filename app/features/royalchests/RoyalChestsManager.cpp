/*
 * Holds the tray of royal chests, one shared chest or null for each slot, and passes on the
 * server's answers about it. A zone login with the feature on starts both the loading of the
 * configs and the request for the tray; whichever arrives first, Rebuild waits for both. Accept,
 * activate, timer and by-type answers go through Store, which replaces one slot, while open, skip
 * and collect answers are passed on without changing a slot. Changes to the tray are followed by
 * UpdateIsCollectableChestAvailable, which drives the marker beside the machine's win.
 */
#include "app/features/royalchests/RoyalChestsManager.h"

#include "app/core/start/Services.h"
#include "app/features/royalchests/RoyalChestsConfigs.h"
#include "app/net/models/ZoneLoginResponse.h"
#include "app/net/requests/IRequestService.h"
#include "app/net/requests/ServerCommands.h"
#include "app/net/responses/BaseResponseService.h"
#include "app/ui/assets/IAddressablesManager.h"

namespace App {

REGISTER_SERVICE(App, RoyalChestsManager)
RESPONSE_SERVICE(RoyalChestsGetResponseService, RoyalChestsGetResponse, ServerCommands::GetRoyalChestsData)
RESPONSE_SERVICE(RoyalChestsAcceptResponseService, RoyalChestData, ServerCommands::AcceptRoyalChest)
RESPONSE_SERVICE(RoyalChestsSkipResponseService, RoyalChestsSkipChestResponse, ServerCommands::SkipRoyalChest)
RESPONSE_SERVICE(RoyalChestsActivateResponseService, RoyalChestData, ServerCommands::ActivateRoyalChest)
RESPONSE_SERVICE(RoyalChestsOpenResponseService, RoyalChestsOpenChestResponse, ServerCommands::OpenRoyalChest)
RESPONSE_SERVICE(RoyalChestsCollectResponseService, RoyalChestsCollectChestResponse, ServerCommands::CollectRoyalChest)
RESPONSE_SERVICE(RoyalChestsFinishTimerResponseService, RoyalChestData, ServerCommands::FinishTimerRoyalChest)
RESPONSE_SERVICE(RoyalChestsByTypeResponseService, RoyalChestData, ServerCommands::GetRoyalChestByType)

template <class Service, class Handler>
void RoyalChestsManager::Listen(Handler handler) {
    _container->Resolve<Service>().OnReceived().Subscribe(*this, handler);
}

void RoyalChestsManager::Initialize() {
    _recoveryManager->RegisterData(*this);
    IsConfigured.FirstEquals(true).Subscribe(*this, [this] {
        // Empty places give Store an index to replace even before the first tray has come.
        while (RoyalChestsData.Count() < GeneralConfig().TotalSlots)
            RoyalChestsData.Add(nullptr);
    });
    Listen<RoyalChestsGetResponseService>(&RoyalChestsManager::OnTray);
    Listen<RoyalChestsAcceptResponseService>(&RoyalChestsManager::OnAccepted);
    Listen<RoyalChestsActivateResponseService>(&RoyalChestsManager::OnActivated);
    Listen<RoyalChestsFinishTimerResponseService>([this](const RoyalChestData& chest) { Store(chest, OnTimerFinish); });
    Listen<RoyalChestsByTypeResponseService>([this](const RoyalChestData& chest) { Store(chest, OnGetChestByType); });
    Listen<RoyalChestsSkipResponseService>(
        [this](const RoyalChestsSkipChestResponse& answer) { OnSkipChestReceived.Execute(answer); });
    Listen<RoyalChestsCollectResponseService>(
        [this](const RoyalChestsCollectChestResponse& answer) { OnCollectChestReceived.Execute(answer); });
    Listen<RoyalChestsOpenResponseService>([this](const RoyalChestsOpenChestResponse& answer) {
        UpdateIsCollectableChestAvailable();
        // Sent for a refusal too, so listeners must check IsRefusal themselves.
        OnOpenChestReceived.Execute(answer);
        if (IsRefusal(answer)) _requestService->SendRoyalChestsGet();
    });
    Listen<IResponseService<ZoneLoginResponse>>([this](const ZoneLoginResponse& login) {
        BottomHudHasRoyalChests.Set(login.BottomHudHasRoyalChests);
        if (!login.BottomHudHasRoyalChests) return;
        LoadConfigs();
        _requestService->SendRoyalChestsGet();
    });
}

template <class T>
void RoyalChestsManager::LoadConfig(const std::string& key, Property<Asset<T>>& config) {
    // The reference to config outlives the load because LoadConfigs passes only members of this
    // object.
    _addressablesManager->LoadAssetAsync<T>(key).Then(
        *this,
        [this, &config](const Asset<T>& loaded) {
            config.Set(loaded);
            // The four loads may end in any order, so each checks all of them, and on the first
            // login the last one turns this true.
            IsConfigured.Set(RoyalChestsTypeConfig.Value() && RoyalChestsGeneralConfig.Value() &&
                             RoyalChestsAnimationConfig.Value() && RoyalChestsSoundConfig.Value());
        },
        [](const AsyncError&) {}); // the log has it, and the next login tries again
}

void RoyalChestsManager::LoadConfigs() {
    LoadConfig("Configs/RoyalChestsTypeConfig", RoyalChestsTypeConfig);
    LoadConfig("Configs/RoyalChestsGeneralConfig", RoyalChestsGeneralConfig);
    LoadConfig("Configs/RoyalChestsAnimationConfig", RoyalChestsAnimationConfig);
    LoadConfig("Configs/RoyalChestsSoundConfig", RoyalChestsSoundConfig);
}

// The tray answer is itself the IRecoverable, so recovery is given the same service that feeds
// OnTray.
ISpecificResponseService& RoyalChestsManager::RecoveryResponseService() {
    return _container->Resolve<RoyalChestsGetResponseService>();
}

// --- answers

void RoyalChestsManager::OnTray(const RoyalChestsGetResponse& tray) {
    if (IsRefusal(tray)) return;
    UnlockLevel.Set(tray.UnlockLevel);
    // The chests are copied because the answer may be gone by the time the configs arrive, and
    // Rebuild needs TotalSlots from them.
    _heldTray = IsConfigured.FirstEquals(true).Subscribe(*this, [this, chests = tray.Chests] { Rebuild(chests); });
}

void RoyalChestsManager::Rebuild(const std::vector<RoyalChestData>& chests) {
    RoyalChestsData.Clear();
    // Goes by slot, not by the order of the list: with 4 slots, chests told for 2 and 0 give
    // chest, null, chest, null. If a slot is told twice the first counts, and a chest outside the
    // range is dropped.
    for (int slot = 0; slot < GeneralConfig().TotalSlots; ++slot) {
        const auto chest =
            std::find_if(chests.begin(), chests.end(), [slot](auto& told) { return told.SlotIndex == slot; });
        RoyalChestsData.Add(chest == chests.end() ? nullptr : std::make_shared<RoyalChestData>(*chest));
    }
    UpdateIsCollectableChestAvailable();
    // Comes last, so that listeners find the whole tray and the marker up to date.
    OnChestsDataReceived.Execute();
}

void RoyalChestsManager::OnActivated(const RoyalChestData& chest) {
    if (const SharedChest active = ActiveChest())
        return Log::Warning(
            "Royal Chests: Server sent activate response for chest {} while another chest {} is already active",
            chest.Id, active->Id);
    Store(chest, OnActivateChestReceived);
    // Store only logs a refusal and tells no listener, so the whole tray is asked for again.
    if (IsRefusal(chest)) _requestService->SendRoyalChestsGet();
}

void RoyalChestsManager::OnAccepted(const RoyalChestData& chest) {
    Log::Info("Royal Chests: Processing accept chest {}", chest.Id);
    // Set before Store, whose news may lead a listener to ask for AcceptableChestParentTransform.
    AcceptableChestSlotIndex = chest.SlotIndex;
    Store(chest, OnAcceptChestReceived);
}

void RoyalChestsManager::Store(const RoyalChestData& chest, Command<SharedChest>& news) {
    // With 4 slots, 0 to 3 pass and 4 is logged. While the list is still empty, before the
    // configs, no index passes.
    if (IsRefusal(chest) || chest.SlotIndex < 0 || chest.SlotIndex >= RoyalChestsData.Count())
        return Log::Warning("Royal Chests: chest {} has no slot: {}", chest.Id, chest.Error.value_or("out of range"));
    // Listeners get the very object that lies in the tray, so both see a later change of its end
    // time.
    const auto stored = std::make_shared<RoyalChestData>(chest);
    RoyalChestsData.Replace(chest.SlotIndex, stored);
    UpdateIsCollectableChestAvailable();
    news.Execute(stored);
}

// --- the tray

SharedChest RoyalChestsManager::FindChest(const std::function<bool(const RoyalChestData&)>& isIt) const {
    // Empty slots are skipped here, so the conditions can take a chest by reference.
    for (const SharedChest& chest : RoyalChestsData)
        if (chest && isIt(*chest)) return chest;
    return nullptr;
}

SharedChest RoyalChestsManager::GetDataById(const std::string& id) const {
    return FindChest([&id](auto& chest) { return chest.Id == id; });
}

SharedChest RoyalChestsManager::GetDataBySlotIndex(int slot) const {
    // Compares the chest's own SlotIndex, which equals its place because Rebuild and Store put
    // each chest at that index.
    return FindChest([slot](auto& chest) { return chest.SlotIndex == slot; });
}

std::optional<int> RoyalChestsManager::GetIndexByData(const RoyalChestData& chest) const {
    // Looks by id and gives the slot of the held chest, whatever slot the passed copy names.
    const SharedChest held = GetDataById(chest.Id);
    return held ? std::optional(held->SlotIndex) : std::nullopt;
}

bool RoyalChestsManager::HasNotAcceptedChest(const std::string& id) const {
    const SharedChest chest = GetDataById(id);
    return chest && chest->State == RoyalChestState::NOT_ACCEPTED;
}

SceneObject* RoyalChestsManager::AcceptableChestParentTransform() const {
    // A negative index becomes a huge unsigned number, so the one comparison rejects it as well as
    // an index past the end.
    const auto slot = std::size_t(AcceptableChestSlotIndex);
    return slot < MachineChestParentTransforms.size() ? MachineChestParentTransforms[slot].Get() : nullptr;
}

void RoyalChestsManager::UpdateIsCollectableChestAvailable() {
    // Counts only ACTIVE chests whose EndTime is 0 or less; an OPENED one doesn't light the
    // marker.
    IsCollectableChestAvailable.Set(FindChest(&RoyalChestData::IsUnlocked) != nullptr);
}

// Countdowns must come through here: at the step from 1 to 0 the chest becomes unlocked, and
// RoyalChestData::UpdateEndTime alone would leave the marker as it was.
void RoyalChestsManager::UpdateChestEndTime(RoyalChestData& chest, int64_t seconds) {
    chest.UpdateEndTime(seconds);
    UpdateIsCollectableChestAvailable();
}

void RoyalChestsManager::RemoveChest(const std::string& id) {
    // Puts null in the slot instead of erasing it, so the other chests keep their places. An
    // unknown id changes nothing.
    if (const SharedChest chest = GetDataById(id)) RoyalChestsData.Replace(chest->SlotIndex, nullptr);
    UpdateIsCollectableChestAvailable();
}

}
