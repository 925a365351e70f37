// What lives beside a provider's view, for as long as it does.
#pragma once

#include "app/lobby/providers/IProvidersManager.h"
#include "app/ui/stage/Covers.h"

namespace App {

class ProviderView;

namespace ProviderEvents {
inline constexpr std::string_view LoadingStarted = "Tavrens_Game_Provider_LoadingStarted",
                                  GameStarted = "Tavrens_Game_Provider_GameStarted",
                                  BetsClosed = "Tavrens_Game_Provider_BetClosed",
                                  BetsOpened = "Tavrens_Game_Provider_BetOpened",
                                  Results = "Tavrens_Game_Provider_Results",
                                  LeftTheGame = "Tavrens_Game_Provider_LeftTheGame",
                                  MusicOn = "Tavrens_Game_Provider_MusicOn",
                                  MusicOff = "Tavrens_Game_Provider_MusicOff",
                                  SoundOn = "Tavrens_Game_Provider_SoundOn",
                                  SoundOff = "Tavrens_Game_Provider_SoundOff";
}

// Turns the page's messages into the state of the round.
class ProviderEventsHandler : public IDisposable {
public:
    bool Handle(std::string_view message); // false: it names no event
    void Dispose() override;

private:
    Injected<IProvidersManager> _providersManager;
};

// Whether nothing of the app lies over the game: a web view that the system draws has to make way.
class ProviderViewVisibilityHandler : public IInitializable, public Owner {
public:
    void Initialize() override;

    Property<bool> Visible;

private:
    Injected<Covers> _covers;
};

// Tells when the player has just touched the game, so that offers wait.
class ProviderInteractionHandler : public IInitializable, public IDisposable, public Owner {
public:
    void Initialize() override;
    void Dispose() override;

private:
    void OnTouch();

    Injected<ProviderView> _view;
    Injected<IProvidersManager> _providersManager;
    TimerHandle _interactingTimer;
};

}
