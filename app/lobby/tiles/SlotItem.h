// A machine's tile by its state: announced, locked, to be downloaded, downloading, or ready.
#pragma once

#include "app/lobby/machines/LobbyMachinesView.h"
#include "app/lobby/tiles/FadingItem.h"
#include "app/lobby/tiles/TilePanels.h"
#include "app/machine/access/IMachineDownloadManager.h"
#include "app/machine/access/IMachineLockManager.h"
#include "app/net/data/MachineDataManager.h"
#include "app/ui/audio/IAudioManager.h"
#include "runtime/ui/Button.h"

namespace App {

// Common base of the machine tiles. Init binds the machine, and the two flags keep the last
// answers of the lock and download managers, brought up to date by their events. Subclasses change
// the look through SetColor and add to Init and OnUnlocked.
class SlotItem : public FadingItem {
public:
    static constexpr Color NormalColor = Color::White();
    static constexpr Color LockedColor{0.6f, 0.6f, 0.6f, 1};
    static constexpr Color DownloadingColor{0.4f, 0.4f, 0.4f, 1};

    // Data() is null until this has run, and most other methods read it.
    virtual void Init(MachinePtr machine);
    const MachinePtr& Data() const { return _data; }
    SlotItemComponents& Components() const { return *_components; }
    bool IsLocked() const { return _isLocked; }
    // True also for a cached machine, the first machine and a provider's, which show no badge.
    bool IsDownloaded() const { return _isDownloaded; }
    // Read from the content object itself, so there is no second flag to keep in step.
    bool IsVisible() const { return _contentObject->IsActive(); } // near the screen
    bool IsFirstMachine() const;

    // State changes tint the tile through this call, so an override also receives the locked and
    // downloading colours.
    virtual void SetColor(Color color) { _image->SetColor(color); }
    void SetNormalColor() { SetColor(NormalColor); }

    Command<> OnClick; // only while it can be played

protected:
    void Start() override;
    void LateUpdate() override;
    // This body clears the lock and brings the badge back; an override that leaves it out keeps
    // the tile locked.
    virtual void OnUnlocked();
    bool IsDownloading() const { return _machineDownloadManager->IsDownloading(_data->ClientName); }

    Ref<Image> _image; // the still icon; its colour is the tile's

private:
    void SubscribeToEvents();
    void SetAvailability(bool locked);
    void UpdateDownloadedStatus();
    void SetDownloadComponentActive(bool active);
    void OnDownloading();
    void ShowProgress();
    void OnDownloadEnded(bool succeeded);
    void OnButtonClick();

    Injected<IMachineDataManager> _machineDataManager;
    Injected<IMachineLockManager> _machineLockManager;
    Injected<IMachineDownloadManager> _machineDownloadManager;
    Injected<IAudioManager> _audioManager;
    Injected<LobbyMachinesView> _view;

    Ref<SlotItemComponents> _components;
    Ref<Button> _button;
    Asset<SoundClip> _refusalSound;
    MachinePtr _data;
    // An announced tile leaves both false: it is neither locked nor ready.
    bool _isLocked = false, _isDownloaded = false;
};

}
