/*
 * Turns the results of a spin into the numbers and texts that popups show. SetData reads them from
 * SignalManager and stores them in SmartTextModels, which go two ways: CopyText puts the bare text
 * on the model's own labels, and ApplyTo puts text and style on a popup's label. Summaries share
 * Fill, which passes the same numbers down to the submodels, and Chosen, which picks one of them.
 * SetData has to run before a popup reads its model.
 */
#include "engine/hud/popups/PopupModels.h"

#include "engine/core/loading/LocalizationManager.h"
#include "engine/core/spin/SignalManager.h"
#include "runtime/data/JsonFields.h"
#include "runtime/templates/Expose.h"
#include "runtime/templates/UnsetReferences.h"

namespace KVR::SlotEngine::Client {

// A field that is absent keeps its default, which stands for the popup's own look. The text and
// its number are not read from here; they are set at run time.
JSON_FIELDS(SmartTextModel, Optional("fontMaterial", &SmartTextModel::fontMaterial),
            Optional("font", &SmartTextModel::font), Optional("color", &SmartTextModel::color),
            Optional("fontSize", &SmartTextModel::fontSize))
JSON_FIELDS(PopupTextData, JSON_KEYS(PopupTextData, ObjectName, Color, Font, FontMaterial))

EXPOSE(PopupModel, Component, backgroundImg, buttonImg, buttonPressedImg, Sound, winningSound, MuteSlotAudio,
       OverrideTemplate, ExternalAnimation)
OPTIONAL_REFERENCES(PopupModel, ExternalAnimation)
EXPOSE(FreeSpinAmountPopupModel, PopupModel, freeSpinAmount, multiplierAmount, scatterWonAmount, AmountText,
       MultiplierText, ScatterWonText)
OPTIONAL_REFERENCES(FreeSpinAmountPopupModel, AmountText, MultiplierText, ScatterWonText)
EXPOSE(SummaryPopupModel, PopupModel, PopupType, spinsAmount, multiplierAmount, totalWinAmount, coinAmount,
       coinAndMultiplierAmount, Submodels, CoinsEarnedText, AmountText, MultiplierText, CoinAndMultiplierAmountText,
       Texts)
OPTIONAL_REFERENCES(SummaryPopupModel, CoinsEarnedText, AmountText, MultiplierText, CoinAndMultiplierAmountText)
EXPOSE(FreeSpinWinLosePopupModel, SummaryPopupModel)
EXPOSE(WheelExitPopupModel, SummaryPopupModel, FreespinsWonAmount)
EXPOSE(PickemCompletePopupModel, SummaryPopupModel)
EXPOSE(PickemPopupModel, PopupModel, AmountText, MultiplierText)
EXPOSE(WheelIntroPopupModel, PopupModel, SpinCount)
EXPOSE(RespinPopupModel, PopupModel, TextModel)
EXPOSE(ChoicesPopupModel, PopupModel, CoicesImages, CoicesSelectedImages, CoicesMissedImages, Captions)
EXPOSE(JackpotPopupModel, PopupModel, WinningPrefab, amountText, SpineWinAmountShowTime, SpineWinAmountShowDuration,
       AnimatorTrigger)
OPTIONAL_REFERENCES(JackpotPopupModel, WinningPrefab)

namespace {

// Sets no style, unlike ApplyTo: these labels belong to the model, which has styled them already.
void CopyText(const SmartTextModel& text, const Ref<Text>& label) {
    if (label) label->SetText(text.textData);
}

}

std::string LocalizedNumber(int64_t value) {
    return LocalizationManager::Instance().GetLocalizedString("GENERIC_NUMBER", {value});
}

// Sets both forms together, since Chosen compares the number while labels show the text. Writing
// textData alone leaves the number as it was.
void SmartTextModel::SetNumber(int64_t value) {
    numericValue = value;
    textData = LocalizedNumber(value);
}

void SmartTextModel::ApplyTo(const Ref<Text>& label) const {
    if (!label) return;
    // The text is set even when it is empty, so no sample text of the template stays; the style
    // fields below count only when set.
    label->SetText(textData);
    if (!fontMaterial.empty()) label->SetStyle(fontMaterial);
    if (!font.empty()) label->SetFont(font);
    if (color != Color::Clear()) label->SetColor(color);
    if (fontSize > 0) label->SetFontSize(float(fontSize));
}

void FreeSpinAmountPopupModel::SetData(int gameId) {
    auto& results = SignalManager::Get();
    // A first win goes before a retrigger. With neither, both amounts keep what they held. A win
    // without a multiplier is stored as 0.
    if (auto won = results.MaybeWonFreeSpins(gameId)) {
        freeSpinAmount.SetNumber(won->rounds);
        multiplierAmount.SetNumber(won->multiplier.value_or(0));
        IsInfiniteFreeSpins = won->is_infinity_free_spins;
    } else if (auto again = results.MaybeWonRetriggerFreeSpins(gameId)) {
        freeSpinAmount.SetNumber(again->retrigger_rounds);
        multiplierAmount.SetNumber(again->multiplier.value_or(0));
    }
    scatterWonAmount.SetNumber(results.MaybeScatterWon(gameId).value_or(0));
    // Reached with empty texts when there was no win to read, so that the labels show a number and
    // not a gap.
    for (auto* text : {&freeSpinAmount, &multiplierAmount})
        if (text->textData.empty()) text->textData = "0";
    CopyText(freeSpinAmount, AmountText);
    CopyText(multiplierAmount, MultiplierText);
    CopyText(scatterWonAmount, ScatterWonText);
}

// --- summaries

void SummaryPopupModel::Fill(int64_t spins, int64_t multiplier, int64_t coins, const std::string& coinsText,
                             int64_t totalWin) {
    spinsAmount.SetNumber(spins);
    multiplierAmount.SetNumber(multiplier);
    totalWinAmount.SetNumber(totalWin);
    coinAmount.SetNumber(coins);
    // Takes the multiplier's text, so it must come after SetNumber above. With coins "1000" and
    // multiplier 3 it gives "1000 x3 = ", and the total stands in a label of its own.
    coinAndMultiplierAmount.textData = coinsText + " x" + multiplierAmount.textData + " = ";
    CopyText(totalWinAmount, CoinsEarnedText);
    CopyText(spinsAmount, AmountText);
    CopyText(multiplierAmount, MultiplierText);
    CopyText(coinAndMultiplierAmount, CoinAndMultiplierAmountText);
    // Submodels get the same numbers, down through their own submodels, so whichever one Chosen
    // returns is filled. A model must not be found among its own submodels, or this would not end.
    for (auto& submodel : Submodels)
        if (submodel) submodel->Fill(spins, multiplier, coins, coinsText, totalWin);
}

const SummaryPopupModel& SummaryPopupModel::Chosen() const {
    // Multipliers 0 and 1 change nothing worth showing and leave the choice at this model. From 2
    // on the first fitting submodel is taken, or this model if there is none.
    if (multiplierAmount.numericValue >= 2)
        for (auto& submodel : Submodels)
            if (submodel && submodel->PopupType == ModeExitPopupType::WithMultiplier) return *submodel;
    return *this;
}

void FreeSpinWinLosePopupModel::SetData(int gameId) {
    auto totals = SignalManager::Get().GetFreeSpinsCompletedData(gameId);
    // The coins go in as plain digits here; the other numbers get their text from LocalizedNumber
    // inside Fill.
    Fill(totals.rounds, totals.multiplier, totals.coinAmount, std::to_string(totals.coinAmount), totals.totalCoins);
}

void WheelExitPopupModel::SetData(int gameId) {
    auto totals = SignalManager::Get().GetWheelCompletedData(gameId);
    Fill(totals.spinsCount, totals.multiplier, totals.coinAmount, LocalizedNumber(totals.coinAmount), totals.totalWin);
    FreespinsWonAmount.SetNumber(totals.freeSpinRoundsWon);
    // Fill belongs to the base class and does not know this amount, so the submodels that have one
    // are given it separately.
    for (auto& submodel : Submodels)
        if (auto* wheel = dynamic_cast<WheelExitPopupModel*>(submodel.Get()))
            wheel->FreespinsWonAmount.SetNumber(totals.freeSpinRoundsWon);
}

void PickemCompletePopupModel::SetData(int gameId) {
    auto& results = SignalManager::Get();
    // At least 1, which also keeps the division below from dividing by zero.
    int64_t multiplier = std::max(1, results.GetPickemMultiplier(gameId));
    auto coins = results.GetPickemAllRoundsWinAmount(gameId, false);
    auto paid = results.GetPickemAllRoundsWinAmount(gameId, true);
    // Levels with different multipliers make no sum that could be shown.
    bool isMultiplied = multiplier > 1 && paid % multiplier == 0 && paid / multiplier == coins;
    // Coins 1000, multiplier 3 and 3000 paid: 3000 / 3 is 1000, so "1000 x3 = " holds and is
    // shown. With 3500 paid, 3500 % 3 is 2, and the type becomes OnlyWin.
    PopupType = isMultiplied ? ModeExitPopupType::WithMultiplier : ModeExitPopupType::OnlyWin;
    Fill(0, multiplier, coins, LocalizedNumber(coins), paid);
}

void WheelIntroPopupModel::SetData(int gameId) {
    SpinCount.SetNumber(SignalManager::Get().GetWonWheelSpinsCount(gameId));
}

}
