/*
 * Turns templates into running scenes and keeps the list of those activated, in that order. Each
 * load gets a routine that waits for the template, then for permission, then for the next frame;
 * only then is the template copied asleep, its container made current and its objects woken. The
 * list's order also decides which container is current and which scene becomes active after an
 * unload.
 */
#include "runtime/assets/Scenes.h"

#include "runtime/core/World.h"
#include "runtime/streams/Installer.h"
#include "runtime/streams/Subject.h"
#include "runtime/templates/Template.h"

#include <algorithm>

namespace Runtime {

// Shared by the handles and the routine, which holds its own share: Activate sets mayActivate here
// and Run sees it in a later frame.
struct SceneLoad::State {
    std::string key, name;
    SceneMode mode;
    bool mayActivate;
    Async<Asset<Template>> scene;
    Async<std::string>::Source done;
};

float SceneLoad::Progress() const {
    return _state ? _state->scene.Progress() : 0;
}
bool SceneLoad::IsLoaded() const {
    return _state && _state->scene.HasValue();
}
void SceneLoad::Activate() const {
    if (_state) _state->mayActivate = true;
}
// Needs a valid load: a default-made one has no state to ask.
Async<std::string> SceneLoad::Done() const {
    return _state->done.Result();
}

class SceneSystem : public FrameSystem {
public:
    static SceneSystem& Get() { return World::Get().System<SceneSystem>(); }
    void OnStep(FrameStep) override {}
    void OnWorldEnd() override { _work.EndOwned(); }

    SceneLoad Load(std::string_view key, SceneMode mode, bool activate) {
        SceneLoad load;
        std::string inFolder = fmt::format("scenes/{}", key);
        std::string known(Assets::Exists(inFolder, AssetType<Template>::Name) ? inFolder : key);
        // The name is what follows the last slash: "scenes/Cave" gives "Cave". Without a slash,
        // npos + 1 is 0 and the whole key is the name.
        load._state = std::make_shared<SceneLoad::State>(SceneLoad::State{
            known, known.substr(known.rfind('/') + 1), mode, activate, Assets::Load<Template>(known), {}});
        StartRoutine(_work, Run(load._state));
        return load;
    }

    void Unload(std::string_view name) {
        auto scene = std::find_if(_scenes.begin(), _scenes.end(), [&](auto& one) { return one.name == name; });
        if (scene == _scenes.end()) return;
        // Off the list before its objects end, so that the choice of container and of the next
        // active scene passes over it.
        Loaded gone = std::move(*scene);
        _scenes.erase(scene);
        gone.End();
        UseNewestContainer();
        if (_active == gone.name) SetActive(_scenes.empty() ? "" : _scenes.back().name);
    }

    const std::string& Active() const { return _active; }
    std::string ActiveKey() const {
        for (auto& scene : _scenes)
            if (scene.name == _active) return scene.key;
        return {};
    }
    std::vector<std::string> Names() const {
        std::vector<std::string> names;
        for (auto& scene : _scenes)
            names.push_back(scene.name);
        return names;
    }
    Observable<std::string> ActiveChanged() const { return _activeChanged; }

private:
    struct Loaded {
        std::string key, name;
        Ref<SceneObject> root;               // keeps the scene's services
        std::vector<Ref<SceneObject>> parts; // its children once

        // The root goes last, as its services may still be needed while the other parts end. Parts
        // destroyed earlier are empty Refs and are skipped.
        void End() {
            parts.push_back(root);
            for (auto& part : parts)
                if (SceneObject* object = part.Get()) object->DestroyNow();
        }
    };

    Routine Run(std::shared_ptr<SceneLoad::State> load) {
        try {
            Asset<Template> scene = co_await load->scene;
            if (!load->mayActivate) co_await Until([load] { return load->mayActivate; });
            co_await NextFrame(); // never in the call that loads it
            Activate(*load, *scene);
            load->done.Succeed(load->name);
        } catch (...) {
            load->done.Fail(std::current_exception());
        }
    }

    void Activate(const SceneLoad::State& load, const Template& original) {
        std::erase_if(_scenes, [](const Loaded& scene) { return !scene.root; }); // they went with their app
        // Taken only while no scene is loaded; later the current container may be a scene's own.
        if (_scenes.empty()) _project = Container::Current();
        if (load.mode == SceneMode::Single) {
            _scenes.clear();
            Scene::Clear();
            UseNewestContainer();
        }
        // Listed before it wakes, so that its container is already current for whatever its
        // objects create on waking.
        _scenes.push_back({load.key, load.name, Copy(original), {}});
        UseNewestContainer();
        Wake(_scenes.back());
        if (load.mode == SceneMode::Single || _active.empty()) SetActive(load.name);
    }

    // Injected, but asleep.
    SceneObject* Copy(const Template& original) {
        SceneObject& root = original.Root();
        bool wasActive = root.IsActive();
        // The copy takes over the original's inactive state and so wakes nothing yet. The
        // template's own flag is put back for later copies.
        root.SetActive(false);
        Placement placement;
        placement.container = _project;
        SceneObject& copy = Instantiate(root, placement);
        root.SetActive(wasActive);
        return &copy;
    }

    // The objects, each in its final place; then the services, which find their views awake.
    static void Wake(Loaded& scene) {
        std::vector<Ref<SceneObject>> shown;
        // A copy of the list, because SetParent takes each child out of the root's own.
        std::vector<SceneObject*> children(scene.root->Children().begin(), scene.root->Children().end());
        for (SceneObject* child : children) {
            if (child->IsActive()) shown.push_back(child);
            // Off before it leaves the sleeping root, or an active child would wake while its
            // siblings are still being moved.
            child->SetActive(false);
            child->SetParent(nullptr);
            scene.parts.push_back(child);
        }
        scene.root->SetActive(true);
        for (auto& child : shown)
            if (child) child->SetActive(true);
        // Asked again, since waking the children may have destroyed the root.
        if (auto* installer = scene.root ? scene.root->Get<Installer>() : nullptr) installer->GetContainer().Start();
    }

    // The last scene with an installer wins: if A has one and the later B has none, A's container
    // stays current. Without any it is the project's.
    void UseNewestContainer() {
        Container* newest = _project;
        for (auto& scene : _scenes)
            if (scene.root)
                if (auto* installer = scene.root->Get<Installer>()) newest = &installer->GetContainer();
        Container::SetCurrent(newest);
    }

    void SetActive(const std::string& name) {
        // Set before the news goes out, so that a subscriber asking for the active name gets the
        // new one.
        _active = name;
        _activeChanged.OnNext(name);
    }

    std::vector<Loaded> _scenes;
    std::string _active;
    Subject<std::string> _activeChanged;
    Container* _project = nullptr; // what scenes build on
    Owner _work;
};

namespace Scenes {

SceneLoad Load(std::string_view key, SceneMode mode, bool activate) {
    return SceneSystem::Get().Load(key, mode, activate);
}
void Reload() {
    // The key is the one Load settled on, so "scenes/Cave" is tried as "scenes/scenes/Cave" first
    // and then used as it stands.
    if (std::string key = SceneSystem::Get().ActiveKey(); !key.empty()) Load(key);
}
void Unload(std::string_view name) {
    SceneSystem::Get().Unload(name);
}
std::string ActiveName() {
    return SceneSystem::Get().Active();
}
std::vector<std::string> LoadedNames() {
    return SceneSystem::Get().Names();
}
int LoadedCount() {
    return int(LoadedNames().size());
}
Observable<std::string> OnActiveChanged() {
    return SceneSystem::Get().ActiveChanged();
}

}

}
