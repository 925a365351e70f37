// What the views of a mission share.
#pragma once

#include "app/net/models/MissionResponses.h"
#include "app/net/requests/IRequestService.h"
#include "app/ui/images/IImageDownloadManager.h"
#include "app/ui/widgets/BaseTimer.h"
#include "runtime/streams/Container.h"
#include "runtime/text/Text.h"
#include "runtime/ui/Image.h"

namespace App {

namespace MissionTexts {

std::string Coins(double coins);
std::string SpinsLeft(int64_t spins);
std::string TimeLeft(int64_t seconds);
std::string MinBet(double bet);
std::string Percent(float progress, float target); // what is not done does not read as done

}

// A bar that slides in behind a mask, and its text.
class MissionProgressView : public Component {
public:
    void DisplayCurrentProgress(float progress, float target);

protected:
    virtual std::string ProgressText(float progress, float target) const; // "3/15"
    virtual void OnProgressReached(float /* progress */, float /* target */) {}
    virtual void OnProgressSettled() {} // a frame later

    void MoveProgressTo(float progress, float target);
    void StopProgress() { _progressAnimation.Stop(); }
    void SetInstruction(Text& text, const DailyRushMissionData& mission);
    void LoadLogo(Image& logo, const DailyRushMissionData& mission); // it shows once it is there
    // The bonus mission's time. At its end the server says what has become of the mission.
    void SetupTimeCondition(BaseTimer& timer, Text& text, int64_t seconds);

    Injected<IRequestService> _requestService;
    Ref<SceneObject> _progressBarTransform;
    Ref<Text> _progressDisplay;

private:
    Routine AnimateProgress(float progress, float target);

    Injected<IImageDownloadManager> _imageDownloadManager;
    float _progressIndicatorUpdateTime = 0.25f;
    Vec2 _barEndPositionRange{-311, 0}; // its x when empty and when full
    float _currentProgress = 0;
    RoutineHandle _progressAnimation;
    std::string _logoAddress;
};

}
