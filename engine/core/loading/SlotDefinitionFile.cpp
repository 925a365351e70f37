/*
 * Loads the definition of a machine and hands out the game state that belongs to it, both driven
 * by signals. A definition is either downloaded by name or passed in as text; both ways run
 * through StartLoading, read the document together with its settings, and end in Finish, which
 * publishes the new root. An exception on the way ends in ReportFailure instead. The game state
 * comes in a packet from the app and is replaced by the state of each later spin result. Leaving
 * the level stops the load and drops packet and state, while root and the request data stay.
 */
#include "engine/core/loading/SlotDefinitionFile.h"

#include "engine/core/definition/DefinitionReader.h"
#include "engine/core/result/SpinResult.h"
#include "engine/core/signals/API.h"
#include "engine/core/signals/SDF.h"
#include "engine/core/signals/UI.h"
#include "runtime/assets/Assets.h"
#include "runtime/core/Log.h"
#include "runtime/data/JsonFields.h"
#include "runtime/net/Http.h"
#include "runtime/templates/Expose.h"

namespace KVR::SlotEngine::Client {

EXPOSE(SlotDefinitionFile, Component, serverName, serverPropertiesList)

void SlotDefinitionFile::Awake() {
    auto& hub = SignalHub::Global();
    hub.AddListener<Project::SDF::InitializeSignal>(*this, &SlotDefinitionFile::OnInitialize);
    hub.AddListener<Project::SDF::LoadLevelSignal>(*this, &SlotDefinitionFile::OnLoadFromServer);
    hub.AddListener<Project::SDF::SetLevelDataSignal>(*this, &SlotDefinitionFile::OnSetLevelData);
    hub.AddListener<Project::SDF::SetGameStateSignal>(*this, &SlotDefinitionFile::OnSetGameState);
    hub.AddListener<Project::API::MachineLoadedSignal>(*this, &SlotDefinitionFile::ApplyGameState);
    hub.AddListener<Project::API::SetSpinResultSignal>(*this, &SlotDefinitionFile::OnSpinResult);
    hub.AddListener<Project::API::LevelExitedSignal>(*this, &SlotDefinitionFile::OnLevelExited);
}

// --- where definitions come from

void SlotDefinitionFile::OnInitialize(const SpinRequestAction& action,
                                      const std::shared_ptr<SDF::SpinRequestData>& data) {
    _spinRequestAction = action;
    _spinRequestData = data;
}

// Falls back in steps: the entry with the configured name, else the first of the list, else the
// first built-in one. The empty list has to be handled first, because front() needs an element.
SDF::ServerProperties SlotDefinitionFile::GetServerProperties() const {
    if (serverPropertiesList.empty()) {
        Log::Warning("Can't select server properties from list, using hardcoded properties");
        return SDF::ServerProperties::BuiltIn().front();
    }
    for (auto& server : serverPropertiesList)
        if (server.serverName == serverName) return server;
    Log::Warning("Couldn't find serverName [{}], using first server properties in list", serverName);
    return serverPropertiesList.front();
}

Async<std::string> SlotDefinitionFile::Request(const std::string& file) {
    // The path that the app supplied comes first. The server list is consulted only when there is
    // no request data or its path is empty.
    std::string path = _spinRequestData ? _spinRequestData->baseResourcePath : "";
    if (path.empty()) path = GetServerProperties().s3Path;
    // The time keeps caches from answering.
    bool isParameter = path.find('?') != path.npos;
    auto time = std::chrono::system_clock::now().time_since_epoch().count();
    // With the path "base/" the file "a.json" becomes "base/a.json?t=" and the time. With
    // "get?file=" the name is part of a query, so it is escaped and the time follows after "&t=".
    auto address = path + (isParameter ? Http::Escape(file) + "&t=" : file + "?t=") + std::to_string(time);
    Log::Info("Requesting: {}", address);
    return Http::Get(*this, address);
}

// --- loading

void SlotDefinitionFile::StartLoading(const std::string& fileName, Routine steps) {
    // The old load is stopped before the name changes, since the steps and ReportFailure read
    // sdfFileName as a member while they run. The name must be set before the new steps start for
    // the same reason.
    _loading.Stop();
    sdfFileName = fileName;
    auto loading = StartRoutine(ReportFailure(std::move(steps)));
    if (loading.IsRunning()) _loading = loading; // otherwise it is over, and may have led to another one
}

// Success leaves through co_return, so the failure signal is reached only after an exception was
// caught.
Routine SlotDefinitionFile::ReportFailure(Routine steps) {
    try {
        co_await std::move(steps);
        co_return;
    } catch (const std::exception& error) {
        Log::Error("The slot definition {} cannot be loaded: {}", sdfFileName, error.what());
    }
    SignalHub::Global().Dispatch<Project::API::LoadMachineFailedSignal>();
}

void SlotDefinitionFile::OnLoadFromServer(const std::string& fileName) {
    StartLoading(fileName, LoadFromServer());
}

void SlotDefinitionFile::OnSetLevelData(const std::string& fileName, const std::string& definition,
                                        const std::vector<std::string>& settings) {
    StartLoading(fileName, SetLevelData(definition, settings));
}

Routine SlotDefinitionFile::LoadFromServer() {
    JsonDocument document(co_await Request(sdfFileName + ".json"));
    if (!document["global_definitions"].IsObject())
        Log::Error("ERROR - global_definitions is empty - using default values");
    std::vector<Json> settings;
    // The document is read twice: here only to learn which settings files it names, then by
    // ReadDefinition together with their contents. `settings` is filled by reference, which holds
    // because this routine waits for the download.
    co_await DownloadSettings(FromJson<SDF::Root>(document).global_definitions.settings_files, settings);
    auto loaded = SDF::ReadDefinition(document, settings);
    // Modes whose definition is not a SlotGameDefinition are passed over. Only the downloaded
    // definition gets this step; SetLevelData publishes what ReadDefinition returns.
    for (auto& [name, mode] : loaded->game_modes)
        if (auto slot = loaded->Definition<SDF::SlotGameDefinition>(name)) SDF::CompleteReelLists(*slot);
    Finish(std::move(loaded));
}

// The texts are taken by value because the routine can outlive the signal whose arguments they
// were.
Routine SlotDefinitionFile::SetLevelData(std::string definition, std::vector<std::string> settingsTexts) {
    JsonDocument document(definition);
    std::vector<Json> settings;
    // Settings that were passed in replace the download entirely. Even a list of nothing but blank
    // texts keeps the files from being requested.
    if (settingsTexts.empty())
        co_await DownloadSettings(FromJson<SDF::Root>(document).global_definitions.settings_files, settings);
    for (auto& text : settingsTexts) {
        Log::Info("Loading settings: {}", text);
        // Blank text is no JSON and is left out. Other text that cannot be parsed ends the whole
        // load, unlike in DownloadSettings, where it costs only that one file.
        if (text.find_first_not_of(" \t\r\n") != text.npos) settings.push_back(Json::Parse(text));
    }
    Finish(SDF::ReadDefinition(document, settings));
}

// Those that do not come or cannot be read are left out.
Routine SlotDefinitionFile::DownloadSettings(std::vector<SDF::SettingsFile> files, std::vector<Json>& settings) {
    // All requests are made before the first is awaited, so they can run side by side. They are
    // awaited in the order of `files`, so the settings keep that order whichever answer comes
    // first.
    std::vector<Async<std::string>> requests;
    for (auto& file : files)
        requests.push_back(Request("settings/" + file.filename));
    for (std::size_t i = 0; i < files.size(); ++i) {
        Log::Info("Loading settings: {}", files[i].filename);
        // The try block is inside the loop so that one failed file does not take the rest with it.
        try {
            settings.push_back(Json::Parse(co_await requests[i]));
        } catch (const std::exception& error) {
            Log::Warning("GetRequestWWW {}: {}", files[i].filename, error.what());
        }
    }
}

void SlotDefinitionFile::Finish(std::shared_ptr<SDF::Root> loaded) {
    // Root must be in place before the signal, since listeners such as SlotManager::LoadSlot read
    // it from the object they are given.
    root = std::move(loaded);
    SignalHub::Global().Dispatch<Project::SDF::DefinitionLoadedSignal>(*this);
}

// Works at once and without signals, and leaves the root of any SlotDefinitionFile alone. A
// missing document throws, a missing settings file only logs a warning.
std::shared_ptr<SDF::Root> SlotDefinitionFile::LoadFromResources(const std::string& key) {
    auto document = Assets::LoadNow<Json>(key);
    if (!document) throw JsonError(key + ": missing");
    std::vector<Json> settings;
    for (auto& file : FromJson<SDF::Root>(*document).global_definitions.settings_files)
        if (auto shared = Assets::LoadNow<Json>(file.filename))
            settings.push_back(*shared);
        else
            Log::Warning("Missing settings file: {}", file.filename);
    return SDF::ReadDefinition(*document, settings);
}

// --- the game state

void SlotDefinitionFile::OnSetGameState(const std::string& updatePacket) {
    try {
        // The member is assigned only after the whole packet was read, so a broken one leaves the
        // earlier packet and state in force.
        _updatePacket = FromJson<SDF::UpdatePacket>(JsonDocument(updatePacket));
    } catch (const JsonError& error) {
        Log::Error("Game State didn't deserialize properly: {}", error.what());
        return;
    }
    _lastGameState = _updatePacket->game_state;
    ApplyGameState();
}

void SlotDefinitionFile::OnSpinResult(int, const SpinResultPtr& result) {
    // From here on the state is newer than the packet. A later ApplyGameState therefore sends the
    // packet's texts with the state of the latest spin.
    _lastGameState = result->game_state;
}

// Once when it arrives, and again for the HUD and the reels when they are there.
void SlotDefinitionFile::ApplyGameState() {
    auto& hub = SignalHub::Global();
    if (_updatePacket) {
        // A copy, because a listener may cause the packet to be replaced or dropped while its
        // parts are still being sent.
        auto packet = *_updatePacket;
        hub.Dispatch<Project::UI::DisplayTextSignal>(TextLocationId::SERVER_VERSION, packet.server_version);
        hub.Dispatch<Project::UI::InitializeCollectionTextAndDataSignal>(packet.collection_events);
        hub.Dispatch<Project::UI::SetJackpotTextSignal>(packet.jackpot_events, packet.collection_events);
    }
    // Holds the state alive through the signals below, even if the member is replaced meanwhile.
    // Each part is sent only when the state contains it.
    auto state = _lastGameState;
    if (!state) return;
    if (state->main_stuck_symbols) hub.Dispatch<Project::UI::LoadStickySymbolsSignal>(*state->main_stuck_symbols);
    if (state->flags) hub.Dispatch<Project::UI::LoadFlagsSignal>(*state->flags);
    if (state->locked_bet)
        hub.Dispatch<Project::SDF::LockBetOnGameLoadSignal>(*state->locked_bet, state->HasStuckSymbols(),
                                                            state->HasFlags());
}

// A load under way must not end over the lobby, nor the next machine start with this one's collections and jackpots.
void SlotDefinitionFile::OnLevelExited() {
    _loading.Stop();
    _updatePacket.reset();
    _lastGameState = nullptr;
}

}
