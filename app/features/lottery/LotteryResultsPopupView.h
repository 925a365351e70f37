// The stage of the draw, with a panel for each kind of result.
#pragma once

#include "app/net/models/MiniGameResponses.h"
#include "app/ui/audio/IAudioManager.h"
#include "app/ui/coins/FloatingBalanceManager.h"
#include "app/ui/images/IImageDownloadManager.h"
#include "runtime/animation/Animator.h"
#include "runtime/text/Text.h"
#include "runtime/ui/Button.h"
#include "runtime/ui/Image.h"

namespace App {

// Triggers of the view's animator.
struct LotteryResultsPanelTypeData {
    // The key by which ShowPanel finds its entry; if two entries share a type, the first is used.
    LotteryResultsPopupType Type = LotteryResultsPopupType::NO_PRIZE;
    std::string ShowAnimation, IdleAnimation, HideAnimation;
};

// Expects its calls in order: Init, StartShuffleAnimation, ShowPanel from the shuffle's callback,
// and HidePanel last.
class LotteryResultsPopupView : public Component {
public:
    void Init(const LotteryResultsData& results);
    void StartShuffleAnimation(std::function<void()> onComplete);
    void ShowPanel(LotteryResultsPopupType type);
    void SetCollectButtonInteractable(bool interactable) { _collectButton->SetInteractable(interactable); }
    // Takes the prize by value, so the caller must move it in and gives it up.
    void OnCollectClicked(const LotteryResultsData& results, PendingCoins prize, std::function<void()> onLanded);
    void HidePanel(std::function<void()> onComplete);

private:
    void PopulateLowWinnerPanel(const LotteryWinnerData& winner);
    void PopulateNoPrizePanel(const LotteryWinnerData& winner);
    void PopulateTopWinnerPanel();
    void LoadWinnerImage(const std::string& avatar);
    void SetWinnerRawImage(bool isRaw);
    // The callback is taken by value so that it lives on in the routine across its waits.
    Routine Shuffle(std::function<void()> onComplete);

    Injected<IAudioManager> _audioManager;
    Injected<IImageDownloadManager> _imageDownloadManager;
    Injected<FloatingBalanceManager> _floatingBalanceManager;

    // Needs at least one entry, because the first stands in for a type that has none.
    std::vector<LotteryResultsPanelTypeData> _panelTypeData;
    Ref<Animator> _animator;
    Ref<SceneObject> _avatarImage; // the frame of the shuffle
    // _winnerImage shows a guest face and _winnerRawImage a downloaded picture; both are off
    // during the shuffle.
    Ref<Image> _shuffleUserAvatarImage, _winnerImage, _winnerRawImage;
    std::vector<Ref<SceneObject>> _prizePlaceTextAsImage; // first place first
    Ref<Button> _collectButton;
    Ref<Text> _userWinAmountText, _lowWinnerTopWinnerNameText, _lowWinnerTopWinnerWinAmountText,
        _noPrizeTopWinnerNameText, _noPrizeTopWinnerWinAmountText;
    Asset<SoundClip> _shuffleAudio, _grandPrizeAudio, _topPrizeAudio, _lowWinnerAudio;

    LotteryResultsData _resultsData;
    // Copied by ShowPanel and read by HidePanel, which therefore has to come later.
    LotteryResultsPanelTypeData _currentPanelData;
};

}
