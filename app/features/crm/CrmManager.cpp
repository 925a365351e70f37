/*
 * Keeps a queue of promotional popups and shows them one after another. EnqueuePopup refuses
 * repeats and popups that cannot be shown, starts their downloads and registers a wait with Turns,
 * which calls Display once Obstacle names nothing; closing the popup frees the place. The view is
 * loaded on demand, so popups may queue before it exists and are checked against its templates
 * when it arrives. Pictures load popup by popup in a queue of their own, and a popup waits for
 * them only up to a limit.
 */
#include "app/features/crm/CrmManager.h"

#include "app/core/start/Services.h"
#include "app/core/texts/Utils_Strings.h"
#include "app/features/crm/CrmPopup.h"
#include "app/features/crm/CrmTexts.h"
#include "app/net/requests/IRequestService.h"
#include "app/ui/ViewSample.h"
#include "runtime/core/Clock.h"
#include "runtime/device/Files.h"
#include "runtime/net/Http.h"

namespace App {

REGISTER_SERVICE(App, CrmManager, ICrmManager)

namespace {

const ViewSample sample("CrmView", [](Container& services) {
    constexpr int32_t FlashSale = 6;
    services.Resolve<IRequestService>().SendGetPopupsRequest(FlashSale);
});

constexpr double LobbyDelay = 2, ResponseTimeout = 3, ImagesTimeout = 10; // seconds
// Obstacle returns this text and WaitForTurn compares with it, so both have to use the one
// constant.
constexpr std::string_view Pictures = "its pictures";
// 200 * 1,048,576, which is 209,715,200.
constexpr int64_t LargestVideo = 200 << 20; // bytes

}

EXPOSE(CrmView, Component, Popups, DimmerImage)

void CrmManager::Initialize() {
    _lobbyManager->IsLobbyScene.FirstEquals(true).Subscribe(*this, [this] {
        // No popup comes before this delay is over; the view is loaded in the meantime.
        After(*this, LobbyDelay, [this] { _isLobbyDelayReached = true; });
        LoadView();
    });
    HandleWaitingForResponse();
}

bool CrmManager::IsCrmPopupCorrectScene(std::string_view trigger) const {
    // A second loaded scene means that one is being exchanged for another. isInGame is then false,
    // so a trigger such as low_balance is refused while a machine loads.
    const bool isInTransition = Scenes::LoadedCount() > 1 || _slotMachineManager->IsMachineLoading;
    Log::Info("IsCRMCorrectScene() - currentScene: {}, trigger: {}, isInTransition: {}", Scenes::ActiveName(), trigger,
              isInTransition);
    const auto known = EnumFromName<CrmTrigger>(trigger);
    if (!known) {
        Log::Warning("Unhandled CRM Trigger, should not be here!!! - failed try parse the trigger: {}", trigger);
        return false;
    }
    const bool isInGame =
        !isInTransition && (_slotMachineManager->IsInMachine().Value() || _providersManager->IsOpen.Value());
    const bool isInLobby = Scenes::ActiveName().find("MainLobby") != std::string::npos;
    switch (*known) {
    case CrmTrigger::app_open_lobby:
    case CrmTrigger::enter_lobby_exit_slot:
    case CrmTrigger::realtime_lobby:
        // An open provider screen counts as a game, so lobby popups are refused there even if the
        // lobby is the active scene.
        return isInLobby && !isInGame;
    case CrmTrigger::low_balance:
    case CrmTrigger::out_of_coins:
    case CrmTrigger::realtime_machines:
    case CrmTrigger::enter_slot_machine:
        return isInGame;
    case CrmTrigger::realtime_lobby_machines:
        return isInGame || isInLobby;
    case CrmTrigger::run_diro_bonus:
    case CrmTrigger::open_daily_rush:
    case CrmTrigger::open_buy_page:
        return false;
    default:
        return true;
    }
}

// What the player waits for does not wait behind what may come later, nor for its pictures.
void CrmManager::EnqueuePopup(CrmPopupModelPtr popup) {
    const bool isUnasked = ComesByItself(*popup);
    // An unasked twin in the queue gives way to the popup that was asked for. This has to come
    // before the next check, which would otherwise refuse the new one as a repeat.
    if (!isUnasked)
        std::erase_if(_pendingPopups, [&](auto& other) { return other->IsUnasked && IsSame(*other->Model, *popup); });
    // Each refusal also takes the crown away, since no popup will come to end the player's wait.
    if (IsTold(*popup)) return _loadingManager->RemoveCrownLoading("CrmManager popup told twice");
    // Without the view the templates are not known yet; OnViewLoaded makes up for this check.
    if (_crmView && !CanShow(*popup)) return _loadingManager->RemoveCrownLoading("CrmManager popup dropped");
    // Asked-for popups keep their order among themselves: with A1, A2, U1 waiting, a new A3 goes
    // between A2 and U1.
    const auto place = isUnasked ? _pendingPopups.end()
                                 : std::ranges::find_if(_pendingPopups, [](auto& other) { return other->IsUnasked; });
    const auto pending = MakeOwner<Pending>();
    pending->Model = popup;
    // The popup that will be first gets its pictures first; in an empty queue begin and end are
    // the same, so this holds there too.
    pending->Images = DownloadImages(*popup, place == _pendingPopups.begin());
    pending->ImagesLimit = Time::Now() + ImagesTimeout;
    pending->IsUnasked = isUnasked;
    // Has to be in the queue before WaitForTurn, because Obstacle looks at the front entry.
    _pendingPopups.insert(place, pending);
    LoadView();
    WaitForTurn(*pending);
}

void CrmManager::WaitForTurn(Pending& pending) {
    const Turn turn{.name = "The promotion " + pending.Model->PopupName,
                    .kind = pending.IsUnasked ? TurnKind::Offer : TurnKind::Asked,
                    .ownObstacle = [this, &pending] { return Obstacle(pending); }};
    // The wait belongs to the pending entry and ends with it, which is why the obstacle may refer
    // to that entry. The model is captured by value, as Display erases the entry that holds it.
    _turns->Show(pending, turn, [this, model = pending.Model] { Display(model); });
    if (pending.IsUnasked) return;
    // The crown lies on what the player looks at, and takes every touch, also those that would close it.
    const auto hasToWait = [this, turn] {
        const std::string_view bar = _turns->WhatBars(turn);
        // A popup that lacks only its pictures keeps the crown, as it comes when they arrive or
        // their time is up.
        return !bar.empty() && bar != Pictures;
    };
    When(pending, hasToWait, [this] { _loadingManager->RemoveCrownLoading("CrmManager waiting"); });
}

// A bonus has a key of its own, and is one gift in whatever popup it comes.
bool CrmManager::IsSame(const OV_CRMPopupModel& one, const OV_CRMPopupModel& other) {
    const auto looks = [](const OV_CRMPopupModel& model) {
        return std::tie(model.PopupID, model.BackgroundImgURL, model.Text1);
    };
    const std::string &key = one.BonusGeneratedKey, &otherKey = other.BonusGeneratedKey;
    // Equal keys make one gift, however different the popups look. Without any key the id, the
    // background and the first text decide; a popup with a key never equals one without.
    return key == otherKey && (!key.empty() || looks(one) == looks(other));
}

bool CrmManager::IsTold(const OV_CRMPopupModel& popup) const {
    return (_current && IsSame(*_current, popup)) ||
           std::ranges::any_of(_pendingPopups, [&](auto& other) { return IsSame(*other->Model, popup); });
}

// One that was asked for comes under the crown, which also stands while a screen loads.
bool CrmManager::ComesByItself(const OV_CRMPopupModel& popup) const {
    constexpr CrmTrigger Occasions[] = {
        CrmTrigger::app_open_lobby,    CrmTrigger::enter_lobby_exit_slot,     CrmTrigger::enter_slot_machine,
        CrmTrigger::purchase_success,  CrmTrigger::exit_buy_page_no_purchase, CrmTrigger::realtime_lobby,
        CrmTrigger::realtime_machines, CrmTrigger::realtime_lobby_machines,   CrmTrigger::realtime_anywhere};
    // A crown with no loading screen or game under it stands for something the player asked for.
    if (_covers->Has({CoverKind::Crown}) && !_covers->Has({CoverKind::Screen, CoverKind::Game})) return false;
    const auto& missed = _bonusManager->Missed();
    // A missed bonus with this popup's id knows itself whether it was asked for, and that
    // outweighs the triggers.
    if (missed && missed->PopupId == popup.PopupID) return !missed->IsAskedFor;
    return std::ranges::any_of(Occasions, [&popup](CrmTrigger occasion) { return popup.HasTrigger(occasion); });
}

// A gift stays: it would be told again only at the next login.
void CrmManager::ClearPopupsQueue() {
    // Erasing an entry ends its wait. The popup on screen is not in this queue and stays.
    std::erase_if(_pendingPopups, [](auto& one) { return one->Model->ButtonLink != eButtonLinks::CollectBonus; });
}

// One that could not be loaded is asked for again with the next popup.
void CrmManager::LoadView() {
    // Tests and sets the flag in one step, so popups that arrive during a load do not start a
    // second one.
    if (_crmView || std::exchange(_isLoadingView, true)) return;
    _addressablesManager->GetViewAsset("CrmView").Then(
        *this, [this](const Asset<Template>& original) { OnViewLoaded(*original); },
        [this](const AsyncError& error) {
            Log::Warning("CrmManager: the view cannot be loaded: {}", error.what());
            _isLoadingView = false;
            // Asked before the queue is cleared, as afterwards nothing would seem to be waiting.
            if (IsPendingPopup()) _loadingManager->RemoveCrownLoading("CrmManager no view");
            _pendingPopups.clear();
        });
}

void CrmManager::OnViewLoaded(const Template& original) {
    for (const Ref<CrmPopup>& popup : _crmView.Create(*this, original).Popups)
        popup->OnClose.Subscribe(*this, [this] { OnClosed(); });
    // These were queued while there was no view to check them against.
    std::erase_if(_pendingPopups, [this](auto& one) { return !CanShow(*one->Model); });
}

void CrmManager::HandleWaitingForResponse() {
    // Setting the flag to false, here or after the timeout, also ends the timer through the
    // subscription below.
    _parser->GetPopupsResponseReceived().Subscribe(*this, [this] { IsWaitingForResponse.Set(false); });
    IsWaitingForResponse.Subscribe(*this, [this](bool isWaiting) {
        if (!isWaiting) return _checkForNonReceivingPopups.End();
        _checkForNonReceivingPopups.Begin(
            [this] {
                IsWaitingForResponse.Set(false);
                _loadingManager->RemoveCrownLoading("CrmManager no reply");
            },
            ResponseTimeout);
    });
}

std::string_view CrmManager::Obstacle(const Pending& one) const {
    if (!_crmView) return "its view";
    // Only the first entry may be shown, so one that still waits for its pictures also holds up
    // those behind it.
    if (&one != _pendingPopups.front().get()) return "the one before it";
    if (!_isLobbyDelayReached) return "the lobby to be looked at";
    if (_providersManager->IsInteracting.Value()) return "the player to play"; // also for one that was asked for
    // Pictures are named last, so this answer means that nothing else here stands in the way;
    // WaitForTurn relies on that order.
    return one.HasImages() ? "" : Pictures;
}

bool CrmManager::Pending::HasImages() const {
    return Images->AreAssetsReady() || Time::Now() >= ImagesLimit;
}

bool CrmManager::CanShow(const OV_CRMPopupModel& model) const {
    // Display uses the id as an index into Popups, so one outside the range must not get through.
    // With three popups, 0 to 2 are valid.
    if (model.TemplateID < 0 || model.TemplateID >= std::ssize(_crmView->Popups)) {
        Log::Warning("Popup does not exist!");
        return false;
    }
    if (model.ButtonLink == eButtonLinks::WatchAd && !_adsManager->IsAdAvailableOnSDK.Value()) {
        Log::Info("ad popup but no ads available, continuing");
        return false;
    }
    return true;
}

void CrmManager::Display(CrmPopupModelPtr model) {
    // Moves the popup from the queue to _current, so that IsTold still recognises it while it is
    // shown.
    std::erase_if(_pendingPopups, [&](auto& one) { return one->Model == model; });
    _current = std::move(model);
    ShowCRMDimmer();
    IsProcessingPopups.Set(true);
    CrmPopup& popup = *_crmView->Popups[_current->TemplateID];
    popup.Init(_current);
    popup.Show();
}

void CrmManager::OnClosed() {
    _current = nullptr;
    HideCRMDimmer();
    // Stays true while others are queued, so it does not drop between two popups.
    IsProcessingPopups.Set(IsPendingPopup());
}

void CrmManager::SetDimmer(bool active) {
    if (_crmView) _crmView->DimmerImage->SetActive(active);
}

std::shared_ptr<AssetAwaiter> CrmManager::DownloadImages(const OV_CRMPopupModel& model, bool isNext) {
    DownloadSettings settings{std::make_shared<AssetAwaiter>(),
                              model.VideoURL.value_or(""),
                              {model.BackgroundImgURL, model.ButtonImgURL, model.SecondaryImgURL,
                               model.CloseButtonImgURL, model.CoverImage.value_or("")}};
    for (const auto& offer : model.Offers)
        settings.ImageUrls.push_back(offer.ImgURL);
    for (const auto& benefit : model.AllBenefits())
        settings.ImageUrls.push_back(benefit.BenefitIconUrl);
    // Empty and local addresses have to go before the awaiter is filled, or it would wait for
    // pictures that are never requested.
    std::erase_if(settings.ImageUrls, [](const std::string& url) { return !Utils_Strings::IsWebAddress(url); });
    for (const std::string& url : settings.ImageUrls)
        settings.Awaiter->AddAsset(url);
    _downloadQueue.insert(isNext ? _downloadQueue.begin() : _downloadQueue.end(), settings);
    // The first popup does not wait for the batch that is loading; that one goes on beside it.
    if (isNext) _downloading = false;
    Download();
    return settings.Awaiter;
}

// The pictures of one popup together, popup after popup.
void CrmManager::Download() {
    // A popup without pictures leaves _downloading false, and the loop goes straight on to the
    // next. One with pictures stops it, until its last picture calls Download again.
    while (!_downloading && !_downloadQueue.empty()) {
        const DownloadSettings settings = std::move(_downloadQueue.front());
        _downloadQueue.pop_front();
        _downloading = !settings.ImageUrls.empty();
        // The awaiter knows nothing of the video, so the popup does not wait for it.
        StartDownloadingBinary(settings.VideoUrl);
        for (const std::string& url : settings.ImageUrls) {
            const auto onDone = [this, url, awaiter = settings.Awaiter](const std::string&) {
                if (awaiter->AreAssetsReady()) return; // an address that stood there twice
                awaiter->MarkAsReady(url);
                _downloading = !awaiter->AreAssetsReady();
                Download();
            };
            _imageDownloadManager->LoadImage(url, nullptr, Bound(*this, onDone), true);
        }
    }
}

void CrmManager::StartDownloadingBinary(const std::string& url) {
    const std::string file = CrmTexts::VideoPath(url);
    // Nothing to do without a path, with the file on disk, or while another popup's download is
    // writing it; the insert both tests and marks the last case.
    if (file.empty() || Files::Exists(file) || !_downloadingFiles.insert(file).second) return;
    Log::Info("Binary file download started:{}", url);
    const auto onWritten = [this, url](const std::string& file) {
        _downloadingFiles.erase(file);
        Log::Info("Binary file downloaded:{}", url);
    };
    Http::Download(*this, url, file, {.largest = LargestVideo})
        .Then(*this, onWritten, [this, file](const AsyncError& error) {
            // Taken out on failure too, so that a later popup with this video can try again.
            _downloadingFiles.erase(file);
            Log::Warning("Download binary file exception: {}", error.what());
        });
}

}
