// Scenes by key: templates whose root's children become the scene's roots. What the root's installers bind is there
// for the whole scene, and until another one is loaded also for what is copied later.
//
//     SceneLoad lobby = Scenes::Load("MainLobby", SceneMode::Single, false);
//     ... lobby.Progress() ...
//     lobby.Activate();
#pragma once

#include "runtime/core/Async.h"
#include "runtime/streams/Observable.h"

#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace Runtime {

enum class SceneMode {
    Single,   // the other scenes end when this one is activated; objects that survive scenes stay
    Additive, // on top of the loaded ones; the active scene stays the active one
};

// A scene that is loading. Copies share it; letting go of it stops nothing.
class SceneLoad {
public:
    SceneLoad() = default; // invalid, until one is assigned

    bool IsValid() const { return _state != nullptr; }
    float Progress() const;          // 0 to 1; 1 once it is loaded
    bool IsLoaded() const;           // and waits for Activate, if it was told to
    void Activate() const;           // in a later frame; before it is loaded: as soon as it is
    Async<std::string> Done() const; // its name once it is active, or why it cannot be loaded

private:
    friend class SceneSystem;
    struct State;
    std::shared_ptr<State> _state;
};

namespace Scenes {
// "MainLobby" is the template of that key, or "scenes/MainLobby".
SceneLoad Load(std::string_view key, SceneMode mode = SceneMode::Single, bool activate = true);
void Reload(); // the active scene, anew from its template
void Unload(std::string_view name);

std::string ActiveName();               // the last part of its key; "" before the first scene
std::vector<std::string> LoadedNames(); // in the order they were activated
int LoadedCount();
Observable<std::string> OnActiveChanged(); // the new name, once the scene's objects are awake
}

}
