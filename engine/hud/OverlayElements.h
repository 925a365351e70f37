// The texts of one game mode's HUD. Objects called like a field below fill it, in any case: "BBTopText".
#pragma once

#include "engine/core/Records.h"
#include "runtime/text/Text.h"

namespace KVR::SlotEngine::Client {

class OverlayElements : public Component {
public:
    // Places that this mode does not show are left out. The bottom bar shows either its two lines or its large one.
    void SetText(TextLocationId location, std::string_view text);
    // While it is on, lines of the bottom bar that are empty stay empty.
    void SetRefreshMode(bool on) { refreshMode = on; }
    // Where collected symbols fly to.
    std::optional<CollectionData> GetCollectionLocation(TextLocationId location) const;

protected:
    void Awake() override;

private:
    struct Place {
        std::string_view name;
        Ref<Text> OverlayElements::*text;
        TextLocationId location;
    };
    static const std::vector<Place>& Places();
    const Place* Find(TextLocationId location) const;
    bool SetBottomBarText(const Ref<Text>& line, std::string_view text);

    Ref<Text> bbTopText, bbBottomText, bbLargeText, winAmountText, bbBetAmountText, bbBetLabelText, extendedTopText,
        extendedBottomText, collectionMinorText, collectionMajorText, jackpotMinorText, jackpotMajorText, jackpot1Text,
        jackpot2Text, jackpot3Text, jackpot4Text, jackpot5Text, jackpot6Text, jackpot7Text, jackpot8Text,
        wheelMultiplierText, wheelWinAmountText, wheelLeftSpinsCountText, picksLeftText, picksWinAmountText,
        pickemMultiplierText, respinCounterText;
    bool refreshMode = false;
    std::string noMultiplier; // what a pick'em's multiplier reads until one is found
};

}
