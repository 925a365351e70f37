/*
 * Follows the active scene and leads the player back to the lobby. Initialize sets up the
 * subscriptions: the scene's name sets IsLobbyScene, its first true value sends the one-time
 * requests, and regained focus renews the wheel settings. PrepareAndGoToLobby asks for the profile
 * and waits in _wayBack for the answer or the timeout; GoToLobby then closes the machine or waits
 * for the lobby's scene.
 */
#include "app/lobby/LobbyManager.h"

#include "app/core/log/InnerLog.h"
#include "app/core/start/Services.h"
#include "runtime/assets/Scenes.h"
#include "runtime/device/Device.h"

namespace App {

REGISTER_SERVICE(App, LobbyManager, ILobbyManager)

namespace {

constexpr double ProfilePatience = 3; // seconds; leaving asks for the profile again

bool Contains(std::string_view name, std::string_view part) {
    return name.find(part) != std::string_view::npos;
}

bool IsMainLobbyActive() {
    return Contains(Scenes::ActiveName(), "MainLobby");
}

void UnloadMachineScenes() {
    // A lone scene is kept, whatever its name.
    if (Scenes::LoadedCount() <= 1) return;
    for (const std::string& scene : Scenes::LoadedNames())
        if (Contains(scene, "Machine")) Scenes::Unload(scene);
}

}

void LobbyManager::Initialize() {
    // Only the first profile leads to the lobby by itself, and only if neither a loading view nor
    // a machine is up.
    _profileDataResponseService->OnReceived().Take(1).Subscribe(*this, [this] {
        if (!_loadingManager->Visible.Value() && !_slotMachineManager->IsInMachine().Value()) GoToLobby();
    });
    // The way back from one machine does not lead out of the next.
    _slotMachineManager->IsInMachine().WhereEquals(true).Subscribe(*this, [this] { _wayBack.End(); });
    IsLobbyScene.FirstEquals(true).DelayFrames().Subscribe(*this, &LobbyManager::OnFirstLobby);
    Device::OnFocus().WhereEquals(true).DelayFrames().Subscribe(*this, &LobbyManager::RefreshDailyWheel);
    Scenes::OnActiveChanged().Subscribe(*this, &LobbyManager::OnSceneChanged);
}

void LobbyManager::PrepareAndGoToLobby(bool leaveRoom) {
    Log::Info("GoToLobby - leave room: {} ", leaveRoom);
    if (_providersManager->IsOpen.Value()) _providersManager->Close();
    // Already in the lobby with no machine open, so no room is left and no profile is asked for,
    // even if leaveRoom is true.
    if (IsMainLobbyActive() && !_slotMachineManager->IsInMachine().Value()) return;
    if (leaveRoom) _requestService->LeaveRoom();
    const auto go = [this] {
        _wayBack.End();
        // The loading view of a machine that could not be joined goes with that machine.
        if (!_loadingManager->Visible.Value() || _slotMachineManager->IsInMachine().Value()) GoToLobby();
    };
    // The answer and the timeout both run go, which ends the wait first so that the other can't
    // run it again. The subscription precedes the request, so the answer can't be missed.
    _wayBack.Begin(go, ProfilePatience);
    _profileDataResponseService->OnReceived().Subscribe(_wayBack, go);
    _requestService->GetProfileData();
}

void LobbyManager::OnSceneChanged(const std::string& name) {
    InnerLog(*this, "scene change ------ {}", name);
    // A wider test than IsMainLobbyActive, which needs "MainLobby" in the name.
    IsLobbyScene.Set(Contains(name, "Lobby"));
}

void LobbyManager::OnFirstLobby() {
    _audioManager->SetLobbyReady();
    _sessionModel->IsMerging = false;
    _requestService->GetDailyWheelSettings();
    _requestService->SendGetPopupsRequest("app_open_lobby");
    if (_sessionSettingsDataManager->ShowSoftUpdate.Value()) _popupManager->ShowPopup("SoftUpdatePopup");
    _bonusManager->RequestBonus();
}

void LobbyManager::RefreshDailyWheel() {
    // Nothing is sent directly on focus. One request goes with the next zone login and one with
    // the connected state; a further focus replaces both waits instead of adding to them.
    const auto request = [this] { _requestService->GetDailyWheelSettings(); };
    _wheelAtLogin = _zoneLoginResponse->OnReceived().Take(1).Subscribe(*this, request);
    _wheelAtConnection =
        _connectionState->CurrentConnectionState.FirstEquals(ConnectionState::Connected).Subscribe(*this, request);
}

void LobbyManager::GoToLobby() {
    Log::Info("goToLobby 01");
    // With the main lobby active, a machine only has to be closed. Otherwise the loader stays
    // until IsLobbyScene turns true.
    if (IsMainLobbyActive())
        _slotMachineManager->CloseMachine().Execute();
    else
        WaitForLobbyAndHideLoader();
    Log::Info("_slotMachineModel.Clear()");
    _slotMachineModel->Clear();
    Log::Info("RemovePreloader");
    UnloadMachineScenes();
    Log::Info("After SceneManager.sceneCount loop");
}

void LobbyManager::WaitForLobbyAndHideLoader() {
    Log::Info("Move user to lobby...");
    IsLobbyScene.FirstEquals(true).Subscribe(*this, [this] {
        Log::Info("LobbyLoaded = true");
        _loadingManager->RemoveCrownLoading("LobbyManager WaitForLobbyAndHideLoader");
    });
}

}
