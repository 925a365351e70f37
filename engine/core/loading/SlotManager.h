// Turns a definition that was read into a machine that can be played, and takes it down again. Sits on the engine's
// root object, beside SlotDefinitionFile, AddressablesManager and LocalizationManager.
//
// A machine is an audio manager, a HUD and a slot, made from templates under its game name. Their managers are
// MachineParts, found by their class names.
#pragma once

#include "engine/core/MachinePart.h"
#include "runtime/core/Component.h"

#include <vector>

namespace KVR::SlotEngine::Client {

class SlotManager : public Component {
public:
    // Of a component's machine, by the root of its object tree; 0 for others. It selects the component's signal hub.
    static int GetGameId(const SceneObject& root);

    // The same machine again is set up anew, another one takes its place. Ends in API::MachineLoadedSignal or
    // API::LoadMachineFailedSignal.
    void LoadSlot(SlotDefinitionFile& definition);

protected:
    void Awake() override;
    void OnDestroy() override;

private:
    void OnUnloadAllMachines();
    void OnUnloadAllMachinesAsync();

    Routine ReportFailure(Routine steps);
    Routine LoadLevel();
    void LoadAhead();
    Routine LoadAudioManager();
    Routine LoadHud();
    Routine LoadMachineSlot();
    Routine RecreateLevel();
    Routine ConfigureAndReport();
    Routine UnloadOverFrames();

    Async<Asset<Template>> FindTemplate(const std::string& key);
    Routine InitializeParts(SceneObject* object, std::vector<std::string_view> parts, std::string log);
    Routine InitializeAutoSpinText();
    void InterruptWork();
    void DestroyMachine();
    void CleanUp();

    Machine machine;
    bool isLoaded = false;
    bool isUnloading = false;
    RoutineHandle work; // the load or unload under way
};

}
