// The lobby's music: whenever the lobby is shown, or a feature has finished with its own.
#include "app/core/start/Services.h"
#include "app/features/ftue/IFtueManager.h"
#include "app/lobby/ILobbyManager.h"
#include "app/lobby/scene/LobbyConfig.h"
#include "app/machine/ISlotMachineManager.h"
#include "app/machine/state/IStateManager.h"
#include "app/ui/audio/IAudioManager.h"
#include "app/ui/loading/ILoadingManager.h"

namespace App {

class LobbyAudioController : public IInitializable, public Owner {
public:
    void Initialize() override {
        _lobbyManager->PlayMusic.Subscribe(*this, &LobbyAudioController::PlayLobbyMusic);
        const auto playUnlessTaken = [this] {
            _isPutOff = _isSoundTaken;
            if (!_isPutOff) PlayLobbyMusic();
        };
        _stateManager->GameCurrentState().Subscribe(*this, playUnlessTaken);
        // The loading view has stopped it, and what it hid may not have opened.
        _loadingManager->Visible.Skip(1).WhereEquals(false).DelayFrames().Subscribe(*this, playUnlessTaken);
        _slotMachineManager->ForceMuteAudio().Subscribe(*this, [this](bool isTaken) {
            _isSoundTaken = isTaken || _slotMachineManager->IsSilenceHeld();
            if (_isPutOff && !_isSoundTaken) PlayLobbyMusic();
        });
    }

private:
    void PlayLobbyMusic() {
        _isPutOff = false;
        if (_stateManager->GameCurrentState().Value() != GameState::Lobby || _ftueManager->IsActive()) return;
        if (_loadingManager->Visible.Value()) return;
        _audioManager->PlayAudioEffect({.Clip = _lobbyConfig->Music,
                                        .VolumeMultiplyer = 0.75f,
                                        .Type = AudioRequestPayload::AudioType::Music,
                                        .Loop = true,
                                        .SilenceOthers = true});
    }

    Injected<IAudioManager> _audioManager;
    Injected<ILobbyManager> _lobbyManager;
    Injected<IStateManager> _stateManager;
    Injected<ILoadingManager> _loadingManager;
    Injected<LobbyConfig> _lobbyConfig;
    Injected<IFtueManager> _ftueManager;
    Injected<ISlotMachineManager> _slotMachineManager;

    bool _isSoundTaken = false; // by a game over a machine, which keeps it when the machine closes behind it
    bool _isPutOff = false;
};

REGISTER_SERVICE(Lobby, LobbyAudioController)

}
