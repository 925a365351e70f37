// What a machine consists of beside its definition: managers for its grid, wins, texts, bonus games and so on. They
// come to life in an order that SlotManager knows, and each is then told of its machine.
#pragma once

#include "runtime/core/ClassInfo.h"
#include "runtime/core/Routine.h"
#include "runtime/core/SceneObject.h"

#include <string>

namespace KVR::SlotEngine::Client {

using namespace Runtime;

class SlotDefinitionFile;

struct Machine {
    Ref<SlotDefinitionFile> sdf;
    std::string assetPath;                        // its game name: the folder and the first label of its assets
    Ref<SceneObject> audioManager, hudRoot, slot; // as far as they are there
};

// A component that a machine has one of.
class MachinePart {
public:
    virtual ~MachinePart() = default;
    // Again for the same machine when it is loaded once more. The load waits until it is done.
    virtual Routine Initialize(Machine machine) = 0;
};

// A component class of the engine by its short name, which the app may use too. None when there is none.
inline const ClassInfo* FindEngineClass(std::string_view name) {
    auto* own = ClassInfo::Find("Engine." + std::string(name));
    return own ? own : ClassInfo::Find(name);
}

}
