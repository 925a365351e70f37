/*
 * Builds the objects of all game modes when a machine is set up, shows and hides them as the mode
 * changes, and keeps the flags with their remaining spins. Initialize fills maps keyed by mode
 * name, and switching, scaling and anchoring work from these. A request to switch runs from
 * OnManageSpinMode to SetSpinMode, which announces the mode, switches the objects and then fits
 * the background to the screen. Flags run beside this: a result fills the pending lists,
 * OnDisplayFlagsOnWin switches flags on, and OnDecrementFlags switches them off and counts the
 * rest down.
 */
#include "engine/reels/SpinModeManager.h"

#include "engine/core/ModeData.h"
#include "engine/core/api/Engine.h"
#include "engine/core/loading/AddressablesManager.h"
#include "engine/core/loading/SlotDefinitionFile.h"
#include "engine/core/signals/API.h"
#include "engine/core/signals/Audio.h"
#include "engine/core/signals/SpinModeManager.h"
#include "engine/core/signals/UI.h"
#include "engine/core/spin/SignalManager.h"
#include "engine/hud/FlagDependentObject.h"
#include "engine/reels/Reel.h"
#include "engine/reels/stage/DeviceScaler.h"
#include "engine/reels/stage/GameCamera.h"
#include "engine/reels/stage/SafeAreaFit.h"
#include "runtime/core/Log.h"
#include "runtime/draw/SpriteRenderer.h"
#include "runtime/templates/Expose.h"
#include "runtime/templates/Template.h"

#include <set>

namespace KVR::SlotEngine::Client {

EXPOSE(SpinModeManager, Component)

void SpinModeManager::Awake() {
    signalHub = &GameHubOf(*this);
    signalHub->AddListener<Project::SpinModeManager::ManageSpinModeSignal>(*this, &SpinModeManager::OnManageSpinMode);
    auto& global = SignalHub::Global();
    global.AddListener<Project::DeviceManager::ResolutionChangedSignal>(
        *this, [this](float width, float height, const Project::DeviceManager::ResolutionChangedCallBack& callback) {
            OnUpdateDeviceType({width, height}, callback);
        });
    global.AddListener<Project::DeviceManager::HudScaledSignal>(*this, &SpinModeManager::OnHudScaled);
    global.AddListener<Project::UI::LevelExitedSignal>(*this, &SpinModeManager::OnLevelExited);
    global.AddListener<Project::UI::SpinResultSignal>(*this, &SpinModeManager::OnSpinResult);
    global.AddListener<Project::UI::LoadFlagsSignal>(*this, &SpinModeManager::OnLoadFlagsFromUpdatePacket);
    global.AddListener<Project::UI::SetUpdatedFlagsSignal>(*this, &SpinModeManager::OnSetUpdatedFlags);
    global.AddListener<Project::UI::DisplayFlagsOnWinSignal>(*this, &SpinModeManager::OnDisplayFlagsOnWin);
    global.AddListener<Project::UI::DecrementFlagsSignal>(*this, &SpinModeManager::OnDecrementFlags);
}

// --- loading

Routine SpinModeManager::Initialize(Machine machine) {
    FindElements(machine);
    auto definition = machine.sdf->root;
    // CleanUp walks the map that is cleared below, so it has to finish first.
    if (!spinModeToObjectsDict.empty()) co_await CleanUp();
    currentFlagValues = {};
    pendingFlagsToEnable.clear();
    pendingFlagsToDisable.clear();
    spinModeToObjectsDict.clear();
    spinModeToReelFrames.clear();
    spinModeToBackgrounds.clear();

    OrderedMap<std::string, SDF::GameType> types;
    for (auto& [mode, gameMode] : definition->game_modes) {
        types[mode] = gameMode.type;
        // The reference stays good across the await, as a std::map does not move its entries when
        // modes are added.
        auto& objects = spinModeToObjectsDict[mode];
        objects.popup = gameMode.popup;
        objects.type = gameMode.type;
        co_await MakeModeObjects(machine.assetPath, mode, objects);
    }
    // The frame and what is anchored to its overlay can be in different objects of a mode, so all
    // of them are made first.
    for (auto& [mode, objects] : spinModeToObjectsDict)
        FindReelFrameOverlayAnchors(mode, objects);
    backgroundAspectRatios.Initialize(spinModeToBackgrounds);
    // Those for other shapes of the screen need not reach the graphics card.
    if (auto* camera = GameCamera::GetCamera()) ShowClosestBackground(DeviceScaler::SizeOf(*camera), "main");
    SignalManager::Get().SetModeToGameTypes(types);
    signalHub->Dispatch<Project::SpinModeManager::SetGameTypeSignal>(SDF::GameType::SLOT);
    Announce("main");
}

void SpinModeManager::FindElements(const Machine& machine) {
    for (auto& element : elementObjects) // hidden when the machine was left
        if (element) element->SetActive(true);
    elementObjects.clear();
    for (auto& root : {machine.slot, machine.hudRoot})
        if (root)
            for (auto* element : root->FindAllByTag("Elements"))
                elementObjects.push_back(element);
}

Routine SpinModeManager::MakeModeObjects(std::string assetPath, std::string mode, SpinModeObjects& objects) {
    auto& assets = AddressablesManager::Instance();
    auto modePath = AddressablesManager::NormalizeModeName(mode);
    for (auto& element : elementObjects) {
        auto keyIn = [&](const std::string& folder) {
            return assetPath + "/" + folder + "/Prefabs/" + element->Name() + ".prefab";
        };
        // A popup gives an empty second key, so main's template cannot stand in. A placeholder for
        // which no template is found stays empty in this mode.
        auto prefab = co_await assets.FindAddressable<Template>(keyIn(modePath), objects.popup ? "" : keyIn("main"));
        if (!prefab) continue;
        // Set on the template before the copy is made, so that the copy has its mode from the
        // start. A template of main that serves several modes is marked anew each time.
        prefab->Root().GetOrAdd<ModeData>().mode = mode;
        auto& modeObject = Instantiate(*prefab);
        modeObject.SetParent(element.Get(), false);
        objects.modeObjects.push_back(&modeObject);
        if (mode != "main") modeObject.SetActive(false);
        FindFrames(mode, modeObject);
        FindBackgrounds(mode, modeObject);
        for (auto* display : modeObject.GetAllInChildren<FlagDependentObject>(true)) {
            // Off is the state that matches the empty currentFlagValues, and -1 is the count that
            // SyncFlagDependentObjects gives a flag that is off.
            display->currentState = false;
            display->currentSpins = -1;
            objects.flagDependentObjects.push_back(display);
        }
    }
}

void SpinModeManager::FindFrames(const std::string& mode, SceneObject& modeObject) {
    auto* frame = modeObject.FindByTag("ReelFrame");
    if (!frame) return;
    auto* overlay = modeObject.FindByTag("ReelFrameOverlay");
    spinModeToReelFrames[mode] = {frame, overlay ? overlay : frame, {}};
}

void SpinModeManager::FindBackgrounds(const std::string& mode, SceneObject& modeObject) {
    auto backgrounds = modeObject.FindAllByTag("Background", true);
    if (backgrounds.empty()) return;
    // Names are the keys because FindClosestBackground answers with one. If several objects of a
    // mode have backgrounds, the last set replaces the others.
    auto& byName = spinModeToBackgrounds[mode] = {};
    for (auto* background : backgrounds)
        byName[background->Name()] = background;
}

void SpinModeManager::FindReelFrameOverlayAnchors(const std::string& mode, const SpinModeObjects& objects) {
    auto frames = spinModeToReelFrames.find(mode);
    if (frames == spinModeToReelFrames.end()) return;
    for (auto& modeObject : objects.modeObjects)
        for (auto* anchored : modeObject->FindAllByTag("AnchorReelFrameOverlay"))
            frames->second.anchoredObjToDefaultParent[anchored] = anchored->Parent();
}

// Before the same machine is set up again.
Routine SpinModeManager::CleanUp() {
    Announce("main");
    for (auto& [mode, objects] : spinModeToObjectsDict)
        for (auto& modeObject : objects.modeObjects)
            if (modeObject) {
                // One object a frame spreads the work. The Ref is checked just before, as an
                // object can go during the wait.
                modeObject->Destroy();
                co_await NextFrame();
            }
}

void SpinModeManager::OnDestroy() {
    // The mode is kept in Engine and not here, so it would otherwise stay behind when this
    // component goes.
    Engine::Get().SpinMode = "main";
}

void SpinModeManager::OnLevelExited() {
    awaitedPictures.clear();
    for (auto& element : elementObjects)
        if (element) element->SetActive(false);
}

// --- switching

// The reels still turn. Frames that show another mode, there and back, have no time to make its large pictures ready.
void SpinModeManager::OnSpinResult(const std::map<int, SpinResultPtr>& results) {
    awaitedPictures.clear();
    for (auto& [gameId, result] : results)
        if (const auto modes = result->GetAllGameModes(); modes.size() > 1)
            for (auto& mode : modes)
                AwaitPictures(mode);
}

void SpinModeManager::AwaitPictures(const std::string& mode) {
    const auto objects = spinModeToObjectsDict.find(mode);
    if (objects == spinModeToObjectsDict.end()) return;
    // Chooses the background for this screen before the walk below gathers pictures. The shown
    // mode is left out, since the call also resets the scale of its backgrounds.
    if (mode != ShownMode()) ShowClosestBackground(DeviceScaler::ScreenSize(), mode);
    // Answers false for each object, because FindAll is used here to visit them and not to
    // collect.
    auto await = [this](const SceneObject& object) {
        auto* renderer = object.Get<SpriteRenderer>();
        if (renderer && renderer->GetSprite()) awaitedPictures.emplace_back(renderer->GetSprite()->texture);
        return false;
    };
    for (auto& modeObject : objects->second.modeObjects)
        if (modeObject) modeObject->FindAll(await); // as far as it will be active
}

// Whoever hears of it finds everybody in the new mode.
void SpinModeManager::Announce(const std::string& mode) {
    Engine::Get().SpinMode = mode;
    signalHub->Dispatch<Project::SpinModeManager::SetSpinModeSignal>(mode);
    auto& global = SignalHub::Global();
    global.Dispatch<Project::Audio::SetSpinModeSignal>(mode);
    global.Dispatch<Project::UI::SetSpinModeSignal>(mode);
    global.Dispatch<Project::API::SetSpinModeSignal>(mode);
}

void SpinModeManager::OnManageSpinMode(const std::string& newMode) {
    if (newMode == ShownMode()) return;
    try {
        if (spinModeToObjectsDict.contains(newMode))
            SetSpinMode(newMode);
        else
            Log::Warning("ERROR: Attempted to switch to mode {} this mode doesn't exist in SDF.", newMode);
    } catch (const std::exception& error) { // the spin goes on
        Log::Error("SetSpinMode Failed: {}", error.what());
        Log::Error("SetSpinMode Failed with spinMode: {} spinModeToObjectsDict.Count {}", ShownMode(),
                   spinModeToObjectsDict.size());
        for (auto& [mode, objects] : spinModeToObjectsDict)
            Log::Error("{}", mode);
    }
    // Also sent after an unknown mode or a failed switch, so it says that the request was handled,
    // not that the mode changed. A request for the shown mode returns early and sends nothing.
    SignalHub::Global().Dispatch<Project::UI::SpinModeChangedSignal>();
}

void SpinModeManager::SetSpinMode(const std::string& newMode) {
    auto& objects = spinModeToObjectsDict.at(newMode);
    // Popup state and game type go out before the mode, so they are already known when listeners
    // hear of the new mode.
    signalHub->Dispatch<Project::SpinModeManager::SetPopupModeSignal>(objects.popup);
    signalHub->Dispatch<Project::SpinModeManager::SetGameTypeSignal>(objects.type);
    Announce(newMode);
    if (objects.modeObjects.empty())
        Log::Warning("Mode {} doesn't have any objects, probably mode name mismatch", newMode);

    auto setActive = [](const SpinModeObjects& mode, bool active) {
        for (auto& modeObject : mode.modeObjects)
            if (modeObject) modeObject->SetActive(active);
    };
    // A popup hides nothing. On the way back from it to main, main is still active and the loop
    // below hides the popup.
    setActive(objects, true);
    auto& global = SignalHub::Global();
    if (objects.popup) { // what is below stays, but cannot be touched
        global.Dispatch<Project::UI::DisableButtonColliderSignal>();
    } else {
        for (auto& [mode, others] : spinModeToObjectsDict)
            if (mode != newMode) setActive(others, false);
        global.Dispatch<Project::UI::EnableButtonColliderSignal>();
    }
    // Treats the present screen as if it had just changed, to choose the new mode's background and
    // place the anchors. Without a callback UpdatedScaleSignal goes out.
    OnUpdateDeviceType(DeviceScaler::ScreenSize(), nullptr);
}

std::string SpinModeManager::ModeOfBackground() const {
    // Popups take nothing from main and can lack backgrounds; main's are used then.
    return spinModeToBackgrounds.contains(ShownMode()) ? ShownMode() : "main";
}

void SpinModeManager::OnUpdateDeviceType(Vec2 screen,
                                         const Project::DeviceManager::ResolutionChangedCallBack& callback) {
    // A width of 0 means that no background was chosen, and a callback is then not called. The
    // anchors follow last, after the new width was passed on.
    const float width = ShowClosestBackground(screen, ModeOfBackground());
    if (!callback)
        SignalHub::Global().Dispatch<Project::DeviceManager::UpdatedScaleSignal>();
    else if (width > 0)
        callback(width);
    UpdateAnchors();
}

float SpinModeManager::ShowClosestBackground(Vec2 screen, const std::string& mode) {
    float width = 0;
    if (auto chosen = backgroundAspectRatios.FindClosestBackground(screen, mode); !chosen.empty())
        for (auto& [name, background] : spinModeToBackgrounds[mode]) {
            if (!background) continue;
            background->SetActive(name == chosen);
            // Takes back the factor of OnHudScaled before the width is read.
            background->SetLocalScale(1);
            if (name == chosen) width = PictureSize(*background).x;
        }
    return width;
}

// The machine cannot be fitted yet: until then its background covers the new screen.
void SpinModeManager::OnHudScaled() {
    UpdateAnchors();
    const Vec2 screen = DeviceScaler::SizeOf(*GameCamera::GetCamera());
    // The larger ratio covers the screen both ways: a picture of 16 by 9 on a screen of 20 by 10
    // has 1.25 and 1.11, and 1.25 makes it 20 by 11.25. Pictures without a size are skipped, as it
    // is divided by.
    for (auto& [name, background] : spinModeToBackgrounds[ModeOfBackground()])
        if (Vec2 size = background ? PictureSize(*background) : Vec2{}; size.x > 0 && size.y > 0)
            background->SetLocalScale(background->LocalScale().x * std::max(screen.x / size.x, screen.y / size.y));
}

void SpinModeManager::UpdateAnchors() {
    for (auto& [mode, objects] : spinModeToObjectsDict)
        for (auto [edge, tag] : {std::pair{ScreenEdge::Bottom, "AnchorBottom"},
                                 {ScreenEdge::Top, "AnchorTop"},
                                 {ScreenEdge::Left, "AnchorLeft"},
                                 {ScreenEdge::Right, "AnchorRight"}}) {
            // Followers are gathered from all objects of the mode, while the last root found
            // counts: for the top edge the tags are AnchorTop and AnchorTopRoot. Without a root
            // the followers are left as they are.
            std::vector<SceneObject*> followers;
            SceneObject* root = nullptr;
            for (auto& modeObject : objects.modeObjects) {
                if (!modeObject) continue;
                auto tagged = modeObject->FindAllByTag(tag);
                followers.insert(followers.end(), tagged.begin(), tagged.end());
                if (auto* found = modeObject->FindByTag(std::string(tag) + "Root")) root = found;
            }
            if (root) AnchorTo(edge, *root, followers);
        }
}

// --- flags

void SpinModeManager::OnLoadFlagsFromUpdatePacket(const OrderedMap<std::string, int>& flags) {
    // Replaces all flags, without the sounds and API signals that OnDisplayFlagsOnWin sends.
    currentFlagValues = flags;
    SyncFlagDependentObjects();
}

void SpinModeManager::OnSetUpdatedFlags(const std::vector<SDF::EnableFlagInfo>& enable,
                                        const std::vector<std::string>& disable) {
    OnDisplayFlagsOnWin(); // what the game before did not come to show
    pendingFlagsToEnable = enable;
    pendingFlagsToDisable = disable;
    // Works out which flags will be on once both lists are applied, without changing
    // currentFlagValues. With A on, B to enable and A to disable, B is left and the bet is locked.
    // With only A to disable it is unlocked, though A stays in currentFlagValues until
    // OnDecrementFlags.
    std::set<std::string> on; // as soon as that is known, the bet is locked
    for (auto& [flag, spins] : currentFlagValues)
        on.insert(flag);
    for (auto& flag : enable)
        on.insert(flag.flag_name);
    for (auto& flag : disable)
        on.erase(flag);
    SignalManager::Get().SetBetLockedByFlags(!on.empty());
}

void SpinModeManager::OnDisplayFlagsOnWin() {
    if (pendingFlagsToEnable.empty()) return;
    auto& global = SignalHub::Global();
    for (auto& [flag, rounds] : std::exchange(pendingFlagsToEnable, {})) {
        std::optional<int> before;
        // A flag that is already on gets no sound, but its old count goes out with the signal. The
        // new count replaces that and is not added: 3 left and 10 rounds give 10.
        if (auto found = currentFlagValues.find(flag); found != currentFlagValues.end()) before = found->second;
        if (!before) global.Dispatch<Project::Audio::FlagEnabledSoundSignal>(flag);
        global.Dispatch<Project::API::FlagEnabledSignal>(flag, rounds, before);
        currentFlagValues[flag] = rounds;
    }
    SyncFlagDependentObjects();
}

void SpinModeManager::OnDecrementFlags() {
    auto& global = SignalHub::Global();
    // Flags that end are removed before the count, so they are missing from
    // FlagsDecrementedSignal. The API hears only of those that were on.
    for (auto& flag : std::exchange(pendingFlagsToDisable, {}))
        if (currentFlagValues.erase(flag) > 0) global.Dispatch<Project::API::FlagDisabledSignal>(flag);
    // A flag does not end at 0: the count goes on to -1 and below while the flag is in the map.
    // The bound keeps the int from overflowing.
    for (auto& [flag, spins] : currentFlagValues)
        if (spins > std::numeric_limits<int>::min()) --spins;
    if (!currentFlagValues.empty()) global.Dispatch<Project::API::FlagsDecrementedSignal>(currentFlagValues);
    SyncFlagDependentObjects();
}

void SpinModeManager::SyncFlagDependentObjects() {
    // Hidden modes are included, so SetSpinMode needs no sync of its own.
    for (auto& [mode, objects] : spinModeToObjectsDict)
        for (auto& display : objects.flagDependentObjects) {
            if (!display) continue;
            auto flag = currentFlagValues.find(display->flagName);
            // This, not the count, tells whether a flag is on: one that ran from 1 to 0 to -1 is
            // still on, with the same count as a flag that is off.
            display->currentState = flag != currentFlagValues.end();
            display->currentSpins = display->currentState ? flag->second : -1;
        }
}

}
