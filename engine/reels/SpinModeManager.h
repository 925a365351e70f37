// The modes of a machine: the base game "main", free spins, bonus games... Each has a look of its own, made from the
// templates <game name>/<mode>/Prefabs/<placeholder>, one for each object tagged "Elements"; those that a mode lacks
// are taken from "main". A popup mode lies over the one before it, and takes nothing from "main".
//
// It also keeps the game's flags, which results switch on for some spins.
#pragma once

#include "engine/core/MachinePart.h"
#include "engine/core/definition/SlotGameDefinition.h"
#include "engine/core/signals/DeviceManager.h"
#include "engine/reels/ReelFrames.h"
#include "engine/reels/stage/BackgroundAspectRatios.h"
#include "runtime/core/Component.h"
#include "runtime/draw/LoadedPictures.h"

namespace KVR::SlotEngine::Client {

class FlagDependentObject;

class SpinModeManager : public Component, public MachinePart {
public:
    Routine Initialize(Machine machine) override;
    const ModeToReelFrames& SpinModeToReelFrames() const { return spinModeToReelFrames; }

protected:
    void Awake() override;
    void OnDestroy() override;

private:
    struct SpinModeObjects {
        bool popup = false;
        SDF::GameType type = SDF::GameType::UNDEFINED;
        std::vector<Ref<SceneObject>> modeObjects;
        std::vector<Ref<FlagDependentObject>> flagDependentObjects;
    };

    void FindElements(const Machine& machine);
    Routine MakeModeObjects(std::string assetPath, std::string mode, SpinModeObjects& objects);
    void FindFrames(const std::string& mode, SceneObject& modeObject);
    void FindBackgrounds(const std::string& mode, SceneObject& modeObject);
    void FindReelFrameOverlayAnchors(const std::string& mode, const SpinModeObjects& objects);
    Routine CleanUp();

    void OnSpinResult(const std::map<int, SpinResultPtr>& results);
    void AwaitPictures(const std::string& mode);
    void OnManageSpinMode(const std::string& newMode);
    void SetSpinMode(const std::string& newMode);
    void Announce(const std::string& mode);
    std::string ModeOfBackground() const;                              // whose background is seen
    float ShowClosestBackground(Vec2 screen, const std::string& mode); // its width
    void OnUpdateDeviceType(Vec2 screen, const Project::DeviceManager::ResolutionChangedCallBack& callback);
    void OnHudScaled();
    void UpdateAnchors();
    void OnLevelExited();

    void OnLoadFlagsFromUpdatePacket(const OrderedMap<std::string, int>& flags);
    void OnSetUpdatedFlags(const std::vector<SDF::EnableFlagInfo>& enable, const std::vector<std::string>& disable);
    void OnDisplayFlagsOnWin();
    void OnDecrementFlags();
    void SyncFlagDependentObjects();

    std::vector<Ref<SceneObject>> elementObjects;
    std::map<std::string, SpinModeObjects> spinModeToObjectsDict;
    ModeToReelFrames spinModeToReelFrames;
    std::map<std::string, Backgrounds> spinModeToBackgrounds;
    BackgroundAspectRatios backgroundAspectRatios;
    std::vector<AwaitedPicture> awaitedPictures;           // of all modes of the round
    OrderedMap<std::string, int> currentFlagValues;        // flags that are on, with the spins that are left
    std::vector<SDF::EnableFlagInfo> pendingFlagsToEnable; // once the wins were shown
    std::vector<std::string> pendingFlagsToDisable;        // once the next game starts
    SignalHub* signalHub = nullptr;
};

}
