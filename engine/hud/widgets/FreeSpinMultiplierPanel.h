// Shows by how much the wins of a free spin are multiplied, while that is more than once.
#pragma once

#include "runtime/text/Text.h"

namespace KVR::SlotEngine::Client {

using namespace Runtime;

class FreeSpinMultiplierPanel : public Component {
protected:
    void Awake() override;

private:
    Ref<Text> _multiplierText;
};

}
