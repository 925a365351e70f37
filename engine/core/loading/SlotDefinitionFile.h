// The machine that is being played: loads its definition, and keeps the state that the server remembers of it.
//
// The app hands over a definition with its settings, or only its name; then both are downloaded. A definition that was
// read is announced with SDF::DefinitionLoadedSignal, a failure with API::LoadMachineFailedSignal.
#pragma once

#include "engine/core/definition/SlotDefinition.h"
#include "engine/core/requests/SpinRequest.h"
#include "engine/core/result/GameState.h"
#include "engine/core/signals/Types.h"
#include "runtime/core/Async.h"
#include "runtime/core/Component.h"

namespace KVR::SlotEngine::Client {

class SlotDefinitionFile : public Component {
public:
    std::shared_ptr<SDF::Root> root; // made anew by every load
    std::string sdfFileName;         // of the latest load, without ".json"

    // A definition from the game's own files, with the settings it names. Throws JsonError.
    static std::shared_ptr<SDF::Root> LoadFromResources(const std::string& key);

    // How the app is asked for spin results. Without data the engine asks a spin server itself.
    bool UsesAppSpinRequests() const { return _spinRequestData != nullptr; }
    const SpinRequestAction& GetSpinRequestAction() const { return _spinRequestAction; }
    const std::shared_ptr<SDF::SpinRequestData>& GetSpinRequestData() const { return _spinRequestData; }
    SDF::ServerProperties GetServerProperties() const;

    // What goes to the server with the next request; none at first.
    const std::shared_ptr<const SDF::GameState>& LastGameState() const { return _lastGameState; }
    void SetLastGameState(std::shared_ptr<const SDF::GameState> state) { _lastGameState = std::move(state); }

protected:
    void Awake() override;

private:
    void OnInitialize(const SpinRequestAction& action, const std::shared_ptr<SDF::SpinRequestData>& data);
    void OnLoadFromServer(const std::string& fileName);
    void OnSetLevelData(const std::string& fileName, const std::string& definition,
                        const std::vector<std::string>& settings);
    void OnSetGameState(const std::string& updatePacket);
    void OnSpinResult(int gameId, const SpinResultPtr& result);
    void ApplyGameState();
    void OnLevelExited();

    // The latest load ends those before it.
    void StartLoading(const std::string& fileName, Routine steps);
    Routine ReportFailure(Routine steps);
    Routine LoadFromServer();
    Routine SetLevelData(std::string definition, std::vector<std::string> settings);
    Async<std::string> Request(const std::string& file);
    Routine DownloadSettings(std::vector<SDF::SettingsFile> files, std::vector<Json>& settings);
    void Finish(std::shared_ptr<SDF::Root> loaded);

    std::string serverName = "VELMORA";
    std::vector<SDF::ServerProperties> serverPropertiesList = SDF::ServerProperties::BuiltIn();
    SpinRequestAction _spinRequestAction;
    std::shared_ptr<SDF::SpinRequestData> _spinRequestData;
    RoutineHandle _loading;

    std::shared_ptr<const SDF::GameState> _lastGameState;
    std::optional<SDF::UpdatePacket> _updatePacket; // until the machine is left
};

}
