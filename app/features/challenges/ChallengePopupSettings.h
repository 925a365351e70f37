// What "ChallengesFinalRewardPopup", "ChallengeMilestonePopup" and "ChallengeInfoPopup" are shown with.
#pragma once

#include "app/features/challenges/ChallengeData.h"
#include "app/ui/popups/IPopupManager.h"

namespace App {

struct ChallengePopupSettings : PopupSettings {
    explicit ChallengePopupSettings(ChallengeData data) : Data(std::move(data)) {}

    ChallengeData Data;
    std::function<void()> OnCollectRequested; // whoever waits for the answer hides the popup
};

ChallengeData SampleChallenge(); // for looking at views

}
