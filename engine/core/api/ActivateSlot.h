// On the root of a machine's slot template. Keeps the slot switched off while it is made, so that its managers can wake
// first, in a fixed order, and adds the managers that the template lacks.
#pragma once

#include "runtime/core/Component.h"

#include <string_view>
#include <vector>

namespace KVR::SlotEngine::Client {

using namespace Runtime;

class ActivateSlot : public Component {
public:
    // The managers, then everything else. Gives the managers' object; none when the template could not be prepared.
    SceneObject* SetSlotActive(bool active);
    SceneObject* GetSlotManagers() const { return slotManagers.Get(); }

protected:
    void Awake() override;

private:
    Ref<SceneObject> slotManagers;
    std::vector<Ref<SceneObject>> slotGameObjects;
};

// Adds the components of these classes that the object lacks. Classes that do not exist are left out.
void AddMissingComponents(SceneObject& object, std::initializer_list<std::string_view> classes);

}
