// The two tips about the bet: what the max-bet button does, and that there are new bets. They stay until the player
// spins, and make room for the paytable.
#pragma once

#include "runtime/text/Text.h"

namespace KVR::SlotEngine::Client {

using namespace Runtime;

class ToolTips : public Component {
protected:
    void Awake() override;

private:
    using Lines = std::vector<Ref<Text>>;

    template <class S>
    void ShowLineOn(const Ref<Text>& line, const Lines& group);
    static void MatchTextSize(const Lines& group);
    void HideTips();
    void OnPaytableOpened();

    Ref<SceneObject> maxBetToolTipObj, betToolTipObj, betToolTipArrows;
    Ref<Text> maxBetTip1, maxBetTip2, maxBetTip3, betTip1, betTip2;
    Lines _maxBetLines, _betLines;
    Ref<SceneObject> hiddenTip; // while the paytable is open
};

}
