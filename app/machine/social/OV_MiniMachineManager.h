// Another player's seat beside the reels: picture, name, and what their machine does.
#pragma once

#include "app/net/models/RoomResponses.h"
#include "app/ui/images/IImageDownloadManager.h"
#include "runtime/animation/Animator.h"
#include "runtime/text/Text.h"
#include "runtime/ui/Image.h"

namespace App {

// Only declared here. The constructor and destructor are defined in the .cpp, which includes the
// full type.
class SlotEngineController;

// The names matter: Play uses them for both the clip and its trigger, so a renamed effect no
// longer finds its animation.
NAMED_ENUM(RoomEffect, None, Spin, Win, FreeSpin, BigWin, Bonus, OnFire, Enter, Exit)

class OV_MiniMachineManager : public Component {
public:
    OV_MiniMachineManager();
    ~OV_MiniMachineManager() override;

    void FillMiniMachine(const RoomPlayer& player);
    // Also frees the seat, by setting SFSSeatIndex to 0.
    void ClearMachine(bool withEffect);
    void ShowSpinResult(const RoomSpinResponse& spin);
    void SetRawImage(bool isFromNetwork);

    static std::string ShortName(std::string_view name); // a long one keeps its first word, and initials

    int64_t SFSSeatIndex = 0; // 0: free
    Ref<SceneObject> MessageBubble;

private:
    void ShowPicture(const RoomPlayer& player);
    void ShowComingOrGoing();
    void Play(RoomEffect effect);

    Injected<IImageDownloadManager> _imageDownloadManager;
    Injected<SlotEngineController> _slotEngineController;

    Asset<Sprite> UserDefaultImage, _freeSeat;
    Ref<Image> UserImage, UserRawImage;
    Ref<SceneObject> UserFrame, UserNameObj, VFXSpin;
    Ref<Text> UserNameTxt, BigWinAmount;
    Ref<Animator> Anim;

    // Ended before another picture is shown and when the seat is cleared.
    Owner _pictureLoad;
    // The first hides VFXSpin, the second triggers ClearAnim after a repeating clip.
    TimerHandle _spinEnd, _effectEnd;
};

}
