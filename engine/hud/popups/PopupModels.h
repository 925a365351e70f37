// What the machine's popups show. Machines author these; the popups take pictures and text styles from them.
#pragma once

#include "engine/hud/PopupModel.h"
#include "engine/hud/popups/TextConfigurator.h"
#include "runtime/data/NamedEnum.h"
#include "runtime/text/Text.h"

#include <string>
#include <vector>

namespace KVR::SlotEngine::Client {

// The names under which models are asked for.
NAMED_ENUM(FreeSpinsPopupModelId, FreeSpinIntroPopupModel, FreeSpinWinPopupModel, FreeSpinLosePopupModel,
           FreeSpinExtraPopupModel)
NAMED_ENUM(RespinPopupId, RespinEnterPopupModel, RespinExtraPopupModel, RespinExitPopupModel)
NAMED_ENUM(WheelPopupModelId, WheelEnterPopupModel, WheelExitPopupModel)
NAMED_ENUM(PickemPopupModelId, PickemEnterPopupModel, PickemExitPopupModel)

// One text of a popup, and how the machine wants it to look.
struct SmartTextModel {
    std::string fontMaterial, font; // a text style, and a font; "": the popup's own
    Color color = Color::Clear();   // clear: the popup's own
    int fontSize = 0;               // 0: the popup's own

    std::string textData;
    int64_t numericValue = 0;

    void SetNumber(int64_t value);              // with its text
    void ApplyTo(const Ref<Text>& label) const; // which may be absent
};

std::string LocalizedNumber(int64_t value);

// Free spins are won, first or again.
class FreeSpinAmountPopupModel : public PopupModel {
public:
    void SetData(int gameId) override;

    SmartTextModel freeSpinAmount, multiplierAmount, scatterWonAmount;
    bool IsInfiniteFreeSpins = false;
    Ref<Text> AmountText, MultiplierText, ScatterWonText; // labels of its own, if any
};

// How a bonus's summary is laid out.
NAMED_ENUM(ModeExitPopupType, WithMultiplier, OnlyWin, WinAndSpinsNumber)

// What a bonus has won.
class SummaryPopupModel : public PopupModel {
public:
    ModeExitPopupType PopupType = ModeExitPopupType::WinAndSpinsNumber;
    SmartTextModel spinsAmount, multiplierAmount, totalWinAmount;
    SmartTextModel coinAmount;                     // before the multiplier
    SmartTextModel coinAndMultiplierAmount;        // "1000 x3 = "
    std::vector<Ref<SummaryPopupModel>> Submodels; // other styles of the same, on objects below
    Ref<Text> CoinsEarnedText, AmountText, MultiplierText, CoinAndMultiplierAmountText; // labels of its own, if any
    std::vector<PopupTextData> Texts;

    // With a multiplier, the submodel that is made for one.
    const SummaryPopupModel& Chosen() const;

protected:
    void Fill(int64_t spins, int64_t multiplier, int64_t coins, const std::string& coinsText, int64_t totalWin);
};

class FreeSpinWinLosePopupModel : public SummaryPopupModel {
public:
    void SetData(int gameId) override;
};

class WheelExitPopupModel : public SummaryPopupModel {
public:
    void SetData(int gameId) override;

    SmartTextModel FreespinsWonAmount; // for an app that shows the summary itself
};

// Shows the multiplier whenever there is one.
class PickemCompletePopupModel : public SummaryPopupModel {
public:
    void SetData(int gameId) override;
};

class PickemPopupModel : public PopupModel {
public:
    SmartTextModel AmountText, MultiplierText; // for an app that shows the popup itself
};

class WheelIntroPopupModel : public PopupModel {
public:
    void SetData(int gameId) override;

    SmartTextModel SpinCount;
};

class RespinPopupModel : public PopupModel {
public:
    SmartTextModel TextModel;
};

class ChoicesPopupModel : public PopupModel {
public:
    std::vector<Asset<Sprite>> CoicesImages;                             // of choice 1, 2...
    std::vector<Asset<Sprite>> CoicesSelectedImages, CoicesMissedImages; // for an app that offers them itself
    std::vector<std::string> Captions; // with one, the picture stands on the shared card; without, it is the card
};

class JackpotPopupModel : public PopupModel {
public:
    Ref<SceneObject> WinningPrefab; // an animation that is shown for its time; it needs no button
    SmartTextModel amountText;
    float SpineWinAmountShowTime = 0.7f; // seconds until the amount appears over it; 0: it is there
    float SpineWinAmountShowDuration = 0.25f;
    std::string AnimatorTrigger; // of the popup's own celebration
};

}
