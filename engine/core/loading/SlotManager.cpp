/*
 * Builds the machine for a definition as soon as that is announced, and takes it down again. A new
 * machine is made in a fixed order: pictures, audio, HUD, slot, then configuration by a listener;
 * the machine already loaded keeps its objects and only has its parts initialised again. Each part
 * receives the shared `machine`, which fills up along the way, so later steps can rely on what
 * earlier ones stored there. `work` holds the one routine under way, a load or an unload over
 * frames, and is stopped before another begins. A load that throws is unloaded completely before
 * the failure is announced.
 */
#include "engine/core/loading/SlotManager.h"

#include "engine/core/api/ActivateSlot.h"
#include "engine/core/api/Engine.h"
#include "engine/core/definition/Playable.h"
#include "engine/core/loading/AddressablesManager.h"
#include "engine/core/loading/LocalizationManager.h"
#include "engine/core/loading/SlotDefinitionFile.h"
#include "engine/core/signals/API.h"
#include "engine/core/signals/Localization.h"
#include "engine/core/signals/SDF.h"
#include "engine/core/signals/UI.h"
#include "engine/core/spin/SignalManager.h"
#include "engine/hud/SpriteManager.h"
#include "runtime/core/Log.h"
#include "runtime/sound/SoundClip.h"
#include "runtime/templates/Expose.h"
#include "runtime/templates/Template.h"

namespace KVR::SlotEngine::Client {

EXPOSE(SlotManager, Component)

namespace {

// The slots of loaded machines. Objects made later, below the SlotManager, find no entry: only one machine is loaded at
// a time, and its game id is 0.
std::vector<std::pair<Ref<SceneObject>, int>>& SlotToId() {
    static std::vector<std::pair<Ref<SceneObject>, int>> slots;
    return slots;
}

// Logs how long each step of a load takes.
class Stopwatch {
public:
    // Starts the next step as well: each time logged counts from the previous EndStep, or from
    // construction.
    void EndStep(std::string_view step) {
        Log::Info("{} {:.1f} ms", step, Milliseconds());
        _start = Clock::now();
    }
    double Milliseconds() const { return std::chrono::duration<double, std::milli>(Clock::now() - _start).count(); }

private:
    using Clock = std::chrono::steady_clock;
    Clock::time_point _start = Clock::now();
};

// Gives nullptr when no class has that name, when the object lacks the component, or when the
// component is no MachinePart. InitializeParts relies on this to pass over absent parts.
MachinePart* FindPart(SceneObject& object, std::string_view name) {
    auto* type = FindEngineClass(name);
    return type ? dynamic_cast<MachinePart*>(object.GetComponent(*type)) : nullptr;
}

}

// An object without an entry also gets 0, so the answer does not tell whether the object is a
// known slot.
int SlotManager::GetGameId(const SceneObject& root) {
    for (auto& [slot, id] : SlotToId())
        if (slot == &root) return id;
    return 0;
}

void SlotManager::Awake() {
    auto& hub = SignalHub::Global();
    hub.AddListener<Project::SDF::DefinitionLoadedSignal>(*this, &SlotManager::LoadSlot);
    hub.AddListener<Project::API::UnloadAllMachinesAsyncSignal>(*this, &SlotManager::OnUnloadAllMachinesAsync);
    hub.AddListener<Project::API::UnloadAllMachinesSignal>(*this, &SlotManager::OnUnloadAllMachines);
}

// A player who signs out in a machine takes its scene away unloaded.
void SlotManager::OnDestroy() {
    Engine::Get().Dispose();
}

void SlotManager::LoadSlot(SlotDefinitionFile& definition) {
    // Has to come first: if it completes an unload, it also clears isLoaded and the asset path,
    // and the comparison below then rightly leads to a full load.
    InterruptWork();
    auto& name = definition.root->global_definitions.game_name;
    Engine::Get().Initialize(0, name);
    machine.sdf = &definition;
    // isLoaded is set only at the end of a load. A first load that was cut off is therefore torn
    // down and built anew, even for the same name.
    bool isSameMachine = isLoaded && machine.assetPath == name;
    if (!machine.assetPath.empty()) SignalManager::Get().CleanUp();
    if (!isSameMachine && !machine.assetPath.empty()) {
        Stopwatch time;
        DestroyMachine();
        CleanUp();
        Log::Info("Time to UnLoadLevel {}", time.Milliseconds() / 1000);
    }
    // Set only now because CleanUp empties it.
    machine.assetPath = name;
    auto loading = StartRoutine(ReportFailure(isSameMachine ? RecreateLevel() : LoadLevel()));
    // A routine that is already over must not be stored: its failure signal may have led to
    // another load, whose handle is in `work` by now.
    if (loading.IsRunning()) work = loading;
}

void SlotManager::InterruptWork() {
    work.Stop();
    // An unload that was spread over frames is completed here in one go, and its closing signal is
    // still sent for those who wait for it.
    if (!std::exchange(isUnloading, false)) return;
    DestroyMachine();
    CleanUp();
    SignalHub::Global().Dispatch<Project::API::AllMachinesUnloadedSignal>();
}

// --- loading

Routine SlotManager::ReportFailure(Routine steps) {
    try {
        // Checked inside the try block and before the first step, so a definition that fails here
        // is reported like any other failure and nothing of the new machine has been built.
        SDF::CheckPlayable(*machine.sdf->root);
        co_await std::move(steps);
        co_return;
    } catch (const std::exception& error) {
        Log::Error("The machine {} cannot be loaded: {}", machine.assetPath, error.what());
    }
    // `work` may refer to this very routine. Without letting go of it, OnUnloadAllMachines would
    // stop the routine before it has sent the failure signal.
    work = {};
    OnUnloadAllMachines();
    SignalHub::Global().Dispatch<Project::API::LoadMachineFailedSignal>();
}

// The steps wait for each other. LoadMachineSlot uses machine.hudRoot without a test, which holds
// because LoadHud has either set it or thrown.
Routine SlotManager::LoadLevel() {
    Stopwatch total, time;
    auto& assets = AddressablesManager::Instance();
    assets.GetTimeSpentLoading();
    LoadAhead();
    co_await LocalizationManager::Instance().Initialize(machine.assetPath);
    time.EndStep("LocalizationManager Total");
    co_await LoadAudioManager();
    time.EndStep("AudioManager Total");
    co_await LoadHud();
    time.EndStep("Hud Total");
    co_await LoadMachineSlot();
    time.EndStep("Slot Total");
    co_await ConfigureAndReport();
    const auto [loading, checking] = assets.GetTimeSpentLoading();
    // Logic is what remains of the total after loading, held at 0: a total of 900 ms with 1000 ms
    // of loading is logged as 0.0.
    Log::Info("{:.1f} ms were spent on loading assets, {:.1f} ms on checking their keys, {:.1f} ms on logic",
              loading.count(), checking.count(), std::max(total.Milliseconds() - loading.count(), 0.0));
    total.EndStep("LoadLevelAsync Total time");
}

// The managers ask for one thing after the other, and each answer takes a frame or more. Asked for together, all is
// decoded side by side, and most of it is there when its turn comes.
void SlotManager::LoadAhead() {
    auto& assets = AddressablesManager::Instance();
    for (auto shared : {"Prefabs/AudioManager", "Prefabs/Symbol", "Prefabs/SymbolMask", "Prefabs/Line"})
        FindTemplate(shared);
    assets.FindAddressables<Template>({machine.assetPath});
    assets.FindAddressables<SoundClip>({machine.assetPath});
    assets.FindAddressables<Sprite>({machine.assetPath});
}

// Adds the extension, so keys are passed without it: "Prefabs/Line" asks for
// "Prefabs/Line.prefab".
Async<Asset<Template>> SlotManager::FindTemplate(const std::string& key) {
    return AddressablesManager::Instance().FindAddressable<Template>(key + ".prefab");
}

// A machine may be silent.
Routine SlotManager::LoadAudioManager() {
    Stopwatch time;
    auto found = co_await FindTemplate("Prefabs/AudioManager");
    time.EndStep("Load AudioManager");
    // machine.audioManager then stays empty, which RecreateLevel and the unloading methods test
    // for.
    if (!found) co_return;
    machine.audioManager = &Instantiate(*found, {&Object()});
    time.EndStep("Instantiate AudioManager");
    co_await InitializeParts(machine.audioManager.Get(), {"AudioManager"}, "Initialize ");
}

Routine SlotManager::LoadHud() {
    Stopwatch time;
    // The name occurs twice in the key: a machine "Abc" has its HUD at "Abc/Prefabs/AbcHUD". The
    // slot's key is built the same way.
    auto key = machine.assetPath + "/Prefabs/" + machine.assetPath + "HUD";
    auto found = co_await FindTemplate(key);
    time.EndStep("HUD: Load");
    if (!found) throw std::runtime_error(key + " is missing");
    machine.hudRoot = &Instantiate(*found, {&Object()});
    time.EndStep("HUD: Instantiation");
    AddMissingComponents(*machine.hudRoot, {"HudManager", "TextManager", "SpinButtonManager", "FreeSpinButtonManager",
                                            "PaytableManager", "SlotMenuManager", "PopupModelManager", "SpriteManager",
                                            "AnimationEventManager", "VisibilityToggler"});
    time.EndStep("HUD: Getting Components");
    // This list sets the order of initialising. Some of the components ensured above, such as
    // TextManager, are not in it.
    co_await InitializeParts(machine.hudRoot.Get(),
                             {"HudManager", "SpriteManager", "SpinButtonManager", "PaytableManager",
                              "PopupModelManager", "AnimationEventManager"},
                             "HUD: Initialize ");
}

Routine SlotManager::LoadMachineSlot() {
    Stopwatch time;
    auto key = machine.assetPath + "/Prefabs/" + machine.assetPath + "Slot";
    auto found = co_await FindTemplate(key);
    time.EndStep("Load Slot");
    if (!found) throw std::runtime_error(key + " is missing");
    // It has no parent and a game id when its managers wake, so that they find their signal hub.
    auto& slot = Instantiate(*found);
    // Stored before anything below can throw, so that ReportFailure finds the slot and destroys
    // it.
    machine.slot = &slot;
    auto& slots = SlotToId();
    // The list is static and outlives the SlotManager, and OnDestroy does not clear it. A dead
    // entry left here would give the new slot id 1 instead of 0.
    std::erase_if(slots, [](auto& entry) { return !entry.first; }); // of an engine that has gone
    slots.emplace_back(&slot, int(slots.size()));
    time.EndStep("Instantiating Slot");
    // Activation must follow the entry in SlotToId, because the managers look up their game id
    // when they wake.
    auto* activation = slot.Get<ActivateSlot>();
    auto* managers = activation ? activation->SetSlotActive(true) : nullptr;
    if (!managers) throw std::runtime_error(key + " has no managers");
    AddMissingComponents(*managers, {"SpinModeManager", "LineManager", "AnimateManager", "GridManager", "WheelManager",
                                     "WinManager", "PickemMatchManager", "MysterySymbolManager", "ExpandingReelManager",
                                     "ReelAnticipation"});
    slot.SetParent(&Object());
    time.EndStep("Getting Slot Components");
    co_await InitializeParts(managers,
                             {"SpinModeManager", "GridManager", "WheelManager", "PickemMatchManager", "LineManager",
                              "AnimateManager", "WinManager", "MysterySymbolManager", "ExpandingReelManager",
                              "ReelAnticipation"},
                             "Initialize ");
    time = {}; // the parts have logged theirs
    co_await InitializeAutoSpinText();
    time.EndStep("Initialize AutoSpinTextToSprite");
    if (auto* sprites = machine.hudRoot->Get<SpriteManager>())
        SignalHub::Global().Dispatch<Project::Localization::SpritesChangedSignal>(sprites->GetSprites());
    time.EndStep("Updating Localization");
}

// The names are only views and must outlive the routine, which the literals passed by the callers
// do. Parts are initialised strictly one after the other, in the order given.
Routine SlotManager::InitializeParts(SceneObject* object, std::vector<std::string_view> parts, std::string log) {
    Stopwatch time;
    for (auto name : parts) {
        auto* part = FindPart(*object, name);
        if (!part) continue;
        co_await part->Initialize(machine);
        time.EndStep(log + std::string(name));
    }
}

// Only the first object found with this component is initialised. Without a HUD or without the
// class nothing happens.
Routine SlotManager::InitializeAutoSpinText() {
    auto* type = machine.hudRoot ? FindEngineClass("AutoSpinTextToSprite") : nullptr;
    if (!type) co_return;
    auto objects = machine.hudRoot->FindAll([&](SceneObject& object) { return object.GetComponent(*type); });
    if (!objects.empty()) co_await FindPart(*objects.front(), "AutoSpinTextToSprite")->Initialize(machine);
}

// The objects stay, and what only depends on the machine's assets.
Routine SlotManager::RecreateLevel() {
    // HUD and slot are used untested: this routine runs only when isLoaded was set, and that takes
    // a complete LoadLevel.
    co_await InitializeParts(machine.hudRoot.Get(), {"HudManager", "SpinButtonManager", "WheelSpinButtonManager"}, "");
    if (machine.audioManager) co_await InitializeParts(machine.audioManager.Get(), {"AudioManager"}, "");
    co_await InitializeParts(machine.slot->Get<ActivateSlot>()->SetSlotActive(true),
                             {"SpinModeManager", "GridManager", "WheelManager", "PickemMatchManager", "LineManager",
                              "AnimateManager", "WinManager", "MysterySymbolManager"},
                             "");
    co_await InitializeAutoSpinText();
    SignalHub::Global().Dispatch<Project::Localization::ChangedSignal>();
    co_await ConfigureAndReport();
}

Routine SlotManager::ConfigureAndReport() {
    auto& hub = SignalHub::Global();
    // The flag is shared with the callback, which may be called after this routine was stopped and
    // its locals are gone.
    auto isConfigured = std::make_shared<bool>(false);
    hub.Dispatch<Project::API::ConfigureMachineSignal>([isConfigured] { *isConfigured = true; });
    // A listener that answers during the dispatch costs no wait. Otherwise the routine stays here
    // until the callback is called or `work` is stopped.
    if (!*isConfigured) co_await Until([isConfigured] { return *isConfigured; });
    isLoaded = true;
    hub.Dispatch<Project::UI::LevelLoadedSignal>();
    // Comes last, because SlotDefinitionFile answers it by sending the game state to the HUD and
    // the reels.
    hub.Dispatch<Project::API::MachineLoadedSignal>(*machine.sdf);
}

// --- unloading

void SlotManager::OnUnloadAllMachines() {
    isUnloading = false;
    work.Stop();
    Engine::Get().Dispose();
    // Sent while the objects still exist. SlotDefinitionFile uses it to stop its load and to
    // forget packet and state.
    SignalHub::Global().Dispatch<Project::API::LevelExitedSignal>();
    DestroyMachine();
    CleanUp();
}

void SlotManager::OnUnloadAllMachinesAsync() {
    if (isUnloading) return;
    work.Stop();
    Engine::Get().Dispose();
    // Must be set before the routine starts: with nothing to destroy it runs to its end at once
    // and clears the flag itself.
    isUnloading = true;
    work = StartRoutine(UnloadOverFrames());
}

Routine SlotManager::UnloadOverFrames() {
    auto& hub = SignalHub::Global();
    hub.Dispatch<Project::API::LevelExitedSignal>();
    Log::Info("{}", machine.slot || machine.hudRoot ? "Deleting all games" : "Slot is already deleted");
    // The array holds copies of the references, and each object found is destroyed in a frame of
    // its own. If the routine is stopped in between, InterruptWork destroys those that are left.
    for (auto root : std::array{machine.slot, machine.hudRoot, machine.audioManager}) {
        if (!root) continue;
        root->Destroy();
        co_await NextFrame();
    }
    CleanUp();
    // Cleared before the signal, so that a listener that loads the next machine does not make
    // InterruptWork send the signal a second time.
    isUnloading = false;
    hub.Dispatch<Project::API::AllMachinesUnloadedSignal>();
}

void SlotManager::DestroyMachine() {
    for (auto& root : {machine.slot, machine.hudRoot, machine.audioManager})
        if (root) root->DestroyNow();
}

// Needs `work` stopped, since LocalizationManager keeps its pictures while its Initialize is
// running. It must also follow the destruction of the objects, because the references to them are
// dropped here.
void SlotManager::CleanUp() {
    AddressablesManager::Instance().CleanUp();
    LocalizationManager::Instance().CleanUp();
    SlotToId().clear();
    // The definition is kept: LoadSlot stores the new one before it clears away the old machine.
    // The empty asset path means that no machine is there.
    machine = {machine.sdf, "", {}, {}, {}};
    isLoaded = false;
}

}
