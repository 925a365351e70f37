// Something runs around each reel that anticipates, until it stops.
#pragma once

#include "app/Runtime.h"
#include "runtime/assets/Assets.h"
#include "runtime/core/Component.h"

#include <map>

namespace KVR::SlotEngine::Client {
class SlotEngineAPI;
}

namespace App {

class AnticipationEffects { // of a session, and ends with it
public:
    void Listen(KVR::SlotEngine::Client::SlotEngineAPI& engine, const Asset<Template>& effect, Component& session);
    void CleanUp(); // the machine is left

private:
    void StartAnticipation(int reel, const Box& bounds);
    void EndAnticipation(int reel);

    Asset<Template> _effect;
    Ref<SceneObject> _parent;
    std::map<int, Ref<SceneObject>> anticipationReels;
};

}
