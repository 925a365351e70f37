/*
 * Loads a machine's popup models and answers the signals that ask for one. Awake registers the
 * listeners, Initialize fills a dictionary by game mode and object name, and GetPopupModel looks
 * there, fills the model it finds with the game's data and sends it out as a PopupModelSignal. A
 * request for a mode that is not in the dictionary counts as not found.
 */
#include "engine/hud/popups/PopupModelManager.h"

#include "engine/core/loading/AddressablesManager.h"
#include "engine/core/loading/SlotDefinitionFile.h"
#include "engine/core/signals/API.h"
#include "engine/core/spin/SignalManager.h"
#include "runtime/templates/Expose.h"
#include "runtime/templates/Template.h"

namespace KVR::SlotEngine::Client {

EXPOSE(PopupModelManager, Component, popupModelPathName)

void PopupModelManager::Awake() {
    using Failed = std::function<void()>;
    auto& hub = SignalHub::Global();
    // A request without a fallback passes its name twice, so the second lookup changes nothing.
    hub.AddListener<Project::API::GetPopupModelSignal>(
        *this, [this](int gameId, const std::string& name, const Failed& onFail) {
            GetPopupModel(gameId, SignalManager::Get().GetCurrentGameMode(gameId), name, name, onFail);
        });
    hub.AddListener<Project::API::GetPopupModelWithFallbackSignal>(
        *this, [this](int gameId, const std::string& name, const std::string& fallback, const Failed& onFail) {
            GetPopupModel(gameId, SignalManager::Get().GetCurrentGameMode(gameId), name, fallback, onFail);
        });
    hub.AddListener<Project::API::GetPopupModelByModeSignal>(
        *this, [this](int gameId, const std::string& mode, const std::string& name, const Failed& onFail) {
            GetPopupModel(gameId, mode, name, name, onFail);
        });
}

Routine PopupModelManager::Initialize(Machine machine) {
    auto& assets = AddressablesManager::Instance();
    auto add = [](Models& models, const Asset<Template>& prefab) {
        // The key is the name of the prefab's root object, not its path; a later prefab with the
        // same root name replaces the earlier one.
        auto* model = prefab ? prefab->Root().Get<PopupModel>() : nullptr;
        if (model) models[prefab->Root().Name()] = model;
    };
    Models global;
    for (auto& name : popupModelPathName)
        add(global, co_await assets.FindAddressable<Template>(machine.assetPath + "/Prefabs/" + name + ".prefab"));
    modeToPopupModelDict.clear();
    for (auto& [key, gameMode] : machine.sdf->root->game_modes) {
        auto mode = AddressablesManager::NormalizeModeName(key);
        auto prefabs = co_await assets.FindAddressables<Template>({machine.assetPath, mode, "Popups"});
        auto& models = modeToPopupModelDict[mode];
        for (auto& prefab : prefabs)
            add(models, prefab);
        // A mode with at least one prefab of its own gets none of the shared models, not even for
        // names that it lacks.
        if (prefabs.empty()) models = global;
    }
}

void PopupModelManager::GetPopupModel(int gameId, const std::string& mode, const std::string& name,
                                      const std::string& fallback, const std::function<void()>& onFail) {
    PopupModel* model = nullptr;
    if (auto models = modeToPopupModelDict.find(mode); models != modeToPopupModelDict.end())
        for (auto& candidate : {name, fallback})
            if (auto found = models->second.find(candidate); !model && found != models->second.end())
                model = found->second.Get();
    if (model)
        model->SetData(gameId);
    else if (onFail)
        onFail();
    // Sent in both cases, with null when nothing was found. SetData has run by now, so receivers
    // get a filled model.
    SignalHub::Global().Dispatch<Project::API::PopupModelSignal>(model);
}

}
