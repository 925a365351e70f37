// Scenes by key: a template whose root's children become the scene's roots. Each scene has a container of its own.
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

class Container;
class SceneObject;

enum class SceneMode {
    Single,   // the other scenes end when this one is activated; objects that survive scenes stay
    Additive, // on top of the loaded ones; the active scene stays the active one
};

// A scene that is loading. Copies share it; letting go of it stops nothing.
class SceneLoad {
public:
    SceneLoad() = default; // invalid, until one is assigned

    bool IsValid() const { return _state != nullptr; }
    bool IsReady() const; // loaded: Activate takes effect in the next frame's start
    bool IsDone() const;  // active
    bool HasFailed() const;
    float Progress() const;          // 0 to 1; 1 once it is ready
    void Activate() const;           // also before it is ready: then as soon as it is
    Async<std::string> Done() const; // its name once it is active

private:
    friend class SceneSystem;
    struct State;
    std::shared_ptr<State> _state;
};

// A component of a scene that adds to the scene's container, before anything in the scene is injected.
class SceneInstaller {
public:
    virtual ~SceneInstaller() = default;
    virtual void InstallBindings(Container& container) = 0;
};

namespace Scenes {
SceneLoad Load(std::string_view key, SceneMode mode = SceneMode::Single, bool activate = true);
void Reload(); // the active scene, anew from its template
void Unload(std::string_view name);

const std::string& ActiveName(); // "" before the first scene
std::vector<std::string> LoadedNames();
int LoadedCount();
Observable<std::string> OnActiveChanged(); // the new name, after the scene's objects are awake
Container& CurrentContainer();             // of the scene loaded last; the project's before the first
}

}
