// What the pick board is made of. BlastGameController drives it.
#pragma once

#include "app/features/blast/IBlastManager.h"
#include "app/ui/audio/IAudioManager.h"
#include "app/ui/screens/ScreenBase.h"
#include "runtime/animation/Animator.h"
#include "runtime/text/Text.h"
#include "runtime/ui/Button.h"
#include "runtime/ui/CanvasGroup.h"
#include "runtime/ui/Image.h"

namespace App {

class BlastGameScreen : public ScreenBase {
public:
    void SetBackground(int64_t board); // the first one for a board that has none

private:
    void Start() override;

    Injected<IBlastManager> _blastManager;
    std::vector<Ref<Image>> _backgrounds; // by board
};

// One place of the board: a rock in one of three looks, and what it hid once it is blown up.
class BlastPickItem : public Component {
public:
    void Init();
    void SetActive(bool active) { Object().SetActive(active); }
    void SetPicked(bool picked);
    void ShowGemWin() { Reveal(_gem.Get(), _gemClip); }
    void ShowCoinWin(double coins);
    void ShowEmpty() { Reveal(nullptr, _emptyClip); }

    int32_t Id = 0;
    Command<> OnClick;

private:
    void Awake() override;
    void OnEnable() override;
    void Reveal(Image* found, const Asset<SoundClip>& sound);

    Injected<IAudioManager> _audioManager;
    Ref<CanvasGroup> _group;
    Ref<Image> _face, _coin, _gem;
    Ref<Text> _amountText;
    Ref<Button> _button;
    Ref<Animator> _animator;
    Asset<SoundClip> _blastClip, _coinClip, _gemClip, _emptyClip;
    std::vector<Asset<Sprite>> _sprites; // by look
    int _look = 1;
    bool _isPicked = false;
};

class BlastGameView : public Component {
public:
    void Init(const BlastData& data);

    Command<BlastPickItem*> OnItemPick;

private:
    void Start() override;

    std::vector<Ref<BlastPickItem>> _items; // by place
};

class BlastTopHudView : public Component {
public:
    void SetBoardNumberText(int64_t current, int64_t max);
    void SetExtraTurns(int64_t turns);
    void SetPrize(double prize);

    Command<> OnInfoClick, OnCloseClick;

private:
    void Start() override;

    Ref<Text> _boardNumberText, _extraTurnsText, _prizeText;
    Ref<Button> _infoButton, _closeButton;
};

}
