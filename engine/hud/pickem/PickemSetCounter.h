// Shows how many prizes of one set the player has found.
#pragma once

#include "runtime/text/Text.h"

namespace KVR::SlotEngine::Client {

using namespace Runtime;

class PickemSetCounter : public Component {
public:
    struct ProgressInfo {
        int itemCount = 0;
        std::vector<Ref<SceneObject>> objects; // shown at that count
    };

    void Reset(int maximum);
    void Increment();

    std::string setName;

private:
    void Show();

    bool cumulativeDisplay = false; // the objects of lower counts stay
    Ref<Text> textCounter;          // may be absent
    std::vector<ProgressInfo> progression;
    int currentValue = 0, maximumValue = 0;
};

}
