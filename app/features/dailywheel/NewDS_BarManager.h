// A ladder beside the wheels: of the streak's percentages, or of the multipliers that the month's gems have reached.
#pragma once

#include "app/Runtime.h"
#include "runtime/text/Text.h"

namespace App {

class NewDS_BarManager : public Component {
public:
    void PopulateData(const std::vector<double>& values, int64_t step);
    void SetGems(int64_t collected, int64_t target);
    void initalize() { initalized = true; } // its markers begin to move

private:
    void Update() override;
    void Approach(SceneObject& marker, float height) const;
    void Highlight();

    Ref<SceneObject> Box, edge;  // the player's step, and its upper end
    Ref<SceneObject> BoxCounter; // the gems on their way to the last step
    Ref<Text> monthlyGemsText;
    std::vector<Ref<Text>> texts;
    std::vector<Ref<SceneObject>> stopPositions;
    Ref<SceneObject> StartPosition;
    bool xpbar = false; // the streak's

    int index = 0;
    float _gemsProgress = 0;
    bool initalized = false;
    float totaltime = 0;
};

}
