// The popups over the pick board. BlastGameController says what their buttons do.
#pragma once

#include "app/features/blast/IBlastManager.h"
#include "app/ui/audio/IAudioManager.h"
#include "app/ui/coins/FloatingBalanceManager.h"
#include "app/ui/popups/Popup.h"
#include "runtime/text/Text.h"
#include "runtime/ui/Button.h"

namespace App {

class BlastInfoPopup : public Popup {
public:
    static constexpr std::string_view Key = "BlastInfoPopup";
    struct Settings : PopupSettings {
        bool AutoHide = false;
    };
    void Init(std::shared_ptr<PopupSettings> settings) override;
};

// There are no picks: the player may buy some, or go and spin for them.
class BlastNoPicksPopup : public Popup {
public:
    Command<> OnBuy, OnPlay;

private:
    void Start() override;

    Ref<Button> _buyButton, _playButton;
};

struct BlastFillToPlayPopup : BlastNoPicksPopup {
    static constexpr std::string_view Key = "BlastFillToPlayPopup";
};
struct BlastOutOfTurnsPopup : BlastNoPicksPopup {
    static constexpr std::string_view Key = "BlastOutOfTurnsPopup";
};

// Pays a board's prize, and stays until the board hides it.
class BlastRewardPopup : public Popup {
public:
    static constexpr std::string_view Key = "BlastRewardPopup";
    struct Settings : PopupSettings {
        double Amount = 0;
        std::shared_ptr<PendingCoins> Coins = std::make_shared<PendingCoins>(); // shared with one that comes again
        bool UltimateReward = false;                                            // of the last board
        std::function<void()> OnCollect;                                        // the coins have landed
    };
    void Init(std::shared_ptr<PopupSettings> settings) override;
    void SetAmount(double amount);
    void Collect();

private:
    void Start() override;

    Injected<IBlastManager> _blastManager;
    Injected<IAudioManager> _audioManager;
    std::vector<Ref<SceneObject>> _onlyStandardRewardObject, _onlyUltimateRewardObject;
    Ref<Text> _amountText;
    Ref<Button> _collectButton;
    Asset<SoundClip> _audioClip;
    std::shared_ptr<Settings> _reward; // none once it is collected
};

}
