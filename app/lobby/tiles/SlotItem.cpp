/*
 * Moves a tile through its states. Init stores the machine, settles the lock and the download
 * badge from the managers, then subscribes to their events for this machine alone, which carry the
 * later changes. _isLocked gates the download display, so it has to be settled first. LateUpdate
 * hides far tiles and polls the progress while the loading panel is up.
 */
#include "app/lobby/tiles/SlotItem.h"

#include "runtime/templates/Expose.h"

namespace App {

EXPOSE(SlotItem, FadingItem, _components, _image, _button, _refusalSound)

void SlotItem::Init(MachinePtr machine) {
    _data = std::move(machine);
    Object().SetName(_data->ClientName + "Tile");
    _components->ComingSoonPanel->SetActive(_data->IsComingSoon());
    // An announced machine has no lock or download to follow, so it takes no subscriptions.
    if (_data->IsComingSoon()) return;
    SetAvailability(_machineLockManager->IsLocked(_data->Id));
    UpdateDownloadedStatus();
    SubscribeToEvents();
}

// By its id: a tile outlives the data of the login that it was made from.
bool SlotItem::IsFirstMachine() const {
    const MachinePtr first = _machineDataManager->FirstMachine();
    return first && first->Id == _data->Id;
}

void SlotItem::Start() {
    _button->onClick.Add(*this, [this] { OnButtonClick(); });
}

void SlotItem::LateUpdate() {
    // Measured from x = 0 to both sides: with a distance of 12, tiles from -12 to 12 are shown.
    const bool isNear = std::abs(Object().Position().x) <= _view->DistanceTransform->Position().x;
    if (isNear != IsVisible()) _contentObject->SetActive(isNear);
    if (_components->LoadingPanel->IsActive()) ShowProgress();
}

// A machine may have several tiles, and its download reports to one receiver only.
void SlotItem::ShowProgress() {
    _components->LoadingPanel->SetProgress(_machineDownloadManager->DownloadProgress(_data->ClientName));
}

void SlotItem::SubscribeToEvents() {
    const std::string& name = _data->ClientName;
    // The member is virtual, so a subclass's override is what runs here.
    _machineLockManager->OnMachineUnlocked.WhereEquals(_data->Id).Subscribe(*this, &SlotItem::OnUnlocked);
    IMachineDownloadManager& downloads = *_machineDownloadManager;
    downloads.OnStartMachineDownloading.WhereEquals(name).Subscribe(*this, &SlotItem::OnDownloading);
    downloads.OnMachineDownloaded.WhereEquals(name).Subscribe(*this, [this] { OnDownloadEnded(true); });
    downloads.OnMachineDownloadFailed.WhereEquals(name).Subscribe(*this, [this] { OnDownloadEnded(false); });
}

void SlotItem::SetAvailability(bool locked) {
    _isLocked = locked;
    _components->LockedPanel->SetActive(locked);
    _components->LockedPanel->SetInfo(fmt::format("Level {}", _machineDataManager->GetUnlockLevel(_data->Id)));
    SetColor(locked ? LockedColor : NormalColor);
}

void SlotItem::UpdateDownloadedStatus() {
    const std::string& name = _data->ClientName;
    // These need no download of their own, so they count as downloaded and get no badge.
    if (_machineDownloadManager->IsDownloadComplete(name) || IsFirstMachine() || _data->IsProviderMachine())
        return SetDownloadComponentActive(false);
    // A cached machine has no badge either. If a download is already running, its start event has
    // passed, so the tile catches up by hand.
    SetDownloadComponentActive(!_machineDownloadManager->IsMachineCached(name));
    if (IsDownloading()) OnDownloading();
}

void SlotItem::SetDownloadComponentActive(bool active) {
    _isDownloaded = !active;
    // The flag is set for a locked tile too; only the badge is held back.
    _components->DownloadImage->Object().SetActive(active && !_isLocked);
}

void SlotItem::OnUnlocked() {
    // The lock must go first: while _isLocked is set, the badge stays hidden and OnDownloading
    // returns at once.
    SetAvailability(false);
    UpdateDownloadedStatus();
}

void SlotItem::OnDownloading() {
    if (_isLocked || IsFirstMachine()) return;
    _components->DownloadImage->Object().SetActive(false);
    // Set before the panel appears, so it does not open with an old figure.
    ShowProgress();
    _components->LoadingPanel->SetActive(true);
    SetColor(DownloadingColor);
}

// After a failure the badge is back, and a tap tries again.
void SlotItem::OnDownloadEnded(bool succeeded) {
    if (_isLocked) return;
    _components->LoadingPanel->SetActive(false);
    SetNormalColor();
    // The first machine counts as downloaded even after a failure.
    SetDownloadComponentActive(!succeeded && !IsFirstMachine());
}

void SlotItem::OnButtonClick() {
    // The click goes out whether or not the machine is downloaded.
    if (!_isLocked && !_data->IsComingSoon()) return void(OnClick.Execute());
    _audioManager->PlayOneShot(_refusalSound);
    (_isLocked ? _components->LockedPanel : _components->ComingSoonPanel)->SetInfoActive(true);
}

}
