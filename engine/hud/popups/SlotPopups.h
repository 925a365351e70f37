// The popups inside a machine. The app tells them apart by their classes.
#pragma once

#include "engine/core/result/SpinResult.h"
#include "engine/hud/PaytableManager.h"
#include "engine/hud/popups/Popup.h"
#include "engine/wins/FlyingObjectAnimation.h"
#include "runtime/animation/Animator.h"
#include "runtime/ui/Layout.h"

namespace KVR::SlotEngine::Client::Popups {

// With the model's pictures and one button that closes it.
class AnnouncementPopup : public Popup {
public:
    void Init(PopupManager& manager, std::shared_ptr<PopupSettings> settings) override;

protected:
    Ref<Image> _backgroundImg;
    Ref<Button> _button;
};

class FreeSpinsEnterPopup : public AnnouncementPopup {
public:
    void Init(PopupManager& manager, std::shared_ptr<PopupSettings> settings) override;

private:
    Ref<Text> _spinsAmount, _multiplierText, _scatterWonText;
};

// Further free spins. It goes by itself, while its number flies to the counter.
class FreeSpinsExtraPopup : public AnnouncementPopup {
public:
    void Init(PopupManager& manager, std::shared_ptr<PopupSettings> settings) override;

private:
    Ref<Text> _spinsAmount;
    Ref<SceneObject> _target;
    Ref<FlyingObjectAnimation> _flyingEffect;
    float _timeToClosePopup = 3; // seconds
};

class FreeSpinsNoWinExitPopup : public AnnouncementPopup {};

class BaseRespinsPopup : public AnnouncementPopup {
public:
    struct Settings : PopupSettings {
        int64_t Amount = 0;
    };
    void Init(PopupManager& manager, std::shared_ptr<PopupSettings> settings) override;

private:
    Ref<Text> _text;
};
class RespinsEnterPopup : public BaseRespinsPopup {};
class RespinsSummaryPopup : public BaseRespinsPopup {};

class PickemEnterPopup : public AnnouncementPopup {};

class WheelEnterPopup : public AnnouncementPopup {
public:
    void Init(PopupManager& manager, std::shared_ptr<PopupSettings> settings) override;

private:
    Ref<Text> _spinsCountText;
};

// --- summaries

// One layout of a summary. Only the one that the model asks for is shown.
class SummaryPopupContainer : public Component {
public:
    ModeExitPopupType Type = ModeExitPopupType::WinAndSpinsNumber;
    Ref<Image> BackgroundImg;
    Ref<Button> CollectButton;
    Ref<Text> SpinsAmount, CoinsAndMultiplierAmount, TotalAmount; // as far as it has them
};

class SummaryPopup : public Popup {
public:
    void Init(PopupManager& manager, std::shared_ptr<PopupSettings> settings) override;

private:
    std::vector<Ref<SummaryPopupContainer>> _containers;
};
class FreeSpinsWinSummaryPopup : public SummaryPopup {};
class PickemSummaryPopup : public SummaryPopup {};
class WheelSummaryPopup : public SummaryPopup {};

// --- others

// The player chooses how a bonus is played.
class ChoicesPopup : public Popup {
public:
    struct Settings : PopupSettings {
        std::vector<SDF::SubGameChoice> Choices;
        std::function<void(int)> SelectionCallback; // from 0
    };
    void Init(PopupManager& manager, std::shared_ptr<PopupSettings> settings) override;

private:
    void AddChoice(int index, const ChoicesPopupModel& model);
    void Select(int index);

    Ref<Image> _backgroundImg;
    Ref<Button> _selectionPrefab;
    Ref<SceneObject> _selectionContainer;
};

// Celebrates in the way that the machine has something for: an animation of this popup, one of the machine, or
// pictures.
class JackpotPopup : public Popup {
public:
    struct Settings : PopupSettings {
        int64_t Reward = 0; // jackpots won together may share a model
    };
    void Show() override;
    void AnimationCompleted() { Hide(); } // by the end of the popup's own animation

private:
    void ShowOnly(const Ref<SceneObject>& container);
    void InitAnimator(const JackpotPopupModel& model);
    void InitSpine(const JackpotPopupModel& model);
    void InitImages(const JackpotPopupModel* model);

    Ref<SceneObject> _animatorContainer, _spineContainer, _animContainer, _imageContainer;
    Ref<Animator> _animator;
    Ref<Text> _amountText, _winAmount, _imageWinAmount;
    Ref<Image> _backgroundImg;
    Ref<Button> _button;
    Ref<SceneObject> _winAnimation; // of the machine
    std::optional<Vec3> _amountScale;
    TimerHandle _closing;
};

class PaytablePopup : public Popup {
public:
    struct Settings : PopupSettings {
        Ref<PaytablePopupModel> Paytable;
    };
    void Init(PopupManager& manager, std::shared_ptr<PopupSettings> settings) override;
    void MovePageForward() { ShowPage(_currentPage + 1); }
    void MovePageBack() { ShowPage(_currentPage - 1); }

private:
    void ShowPage(int page); // counts around

    Ref<Button> _returnButton, _arrowLeft, _arrowRight;
    Ref<Image> _panel, _pageTemplate, _dotTemplate;
    Ref<HorizontalLayout> _dotsLayoutGroup;
    std::vector<Ref<Image>> _pages, _dots;
    PaytablePages _pictures;
    Asset<Sprite> _dot, _dotEmpty;
    int _currentPage = 0;
};

// Any message with one button.
class MessagePopup : public Popup {
public:
    struct Settings : PopupSettings {
        std::string Title, Message, ButtonText = "OK";
        bool HasCloseButton = true;
        std::function<void()> OnButtonClick; // before it closes
    };
    void Init(PopupManager& manager, std::shared_ptr<PopupSettings> settings) override;

private:
    Ref<Text> _title, _message, _buttonText;
    Ref<Button> _closeButton, _button;
};

}
