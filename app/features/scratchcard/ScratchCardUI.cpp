/*
 * Shows the card's texts and symbols, plays its sounds and moves it between the scratch and
 * summary screens. PopulatePopupWithData must come before Enter, so that the animation opens on a
 * filled card. Enter silences the machine and starts the music, and StopMusic undoes both. The
 * cells keep their own scratch progress, which is read from them when needed.
 */
#include "app/features/scratchcard/ScratchCardUI.h"

#include "app/core/events/EventsManager.h"
#include "app/core/events/NotificationNames.h"
#include "app/core/texts/NumberExtensions.h"
#include "app/machine/ISlotMachineManager.h"
#include "app/ui/audio/IAudioManager.h"
#include "runtime/data/Format.h"

namespace App {

EXPOSE(ScratchCardUI, Component, CollectButton, _scratchSymbolSquares, _winUpToAmountText, _multiplierText,
       _prizeAmountText, _multiplierAmountText, _totalWinAmountText, _prizeTexts, _winningRowRectangles,
       _scratchAllButton, _animator, _scratchCardBgMusicSound, _enterScratchCardSound, _scratchingSound,
       _scratchAllSound, _summarySound, OnScratchScreenEnterAnimationFinished)

namespace {

using NumberExtensions::FormatWithThousandsSuffix;

// In seconds. The winning rows have this long to play before the summary covers them.
constexpr float ScratchAllTime = 1, WinningRowsTime = 3;
constexpr double SoundOverlap = 0.8; // of the scratching sound's length, before it is played again

std::string MultiplierText(const ScratchCardData& card) {
    // Rounded to two decimals, and the format drops trailing zeros: 1.256 shows as 1.26, and 2.0
    // as 2.
    return fmt::format("{:g}", std::round(card.BonusMultiplier * 100) / 100);
}

}

void ScratchCardUI::PopulatePopupWithData(const ScratchCardData& card) {
    _winUpToAmountText->SetText(FormatText("WIN UP TO {0:n0} COINS!", card.MaxWin));
    _multiplierText->SetText(MultiplierText(card));
    for (int row = 0; row < card.Rows; ++row)
        _prizeTexts[row]->SetText(FormatWithThousandsSuffix(card.PrizeList[row]));
    // Squares must be listed row by row, as the codes are, and there must be no more of them than
    // codes.
    for (int cell = 0; auto& square : _scratchSymbolSquares)
        square->SetSymbol(card.Symbol(cell++));
    // Hidden while the card comes in; ScratchAll shows them again before it reveals the cells.
    ShowSubjects(false);
    EventsManager::Instance().Subscribe(NotificationNames::c_OnScratchCardPlayScratchedSound, *this,
                                        [this] { PlayScratchedSound(); });
}

void ScratchCardUI::Enter() {
    // The machine stays silent for as long as this handle is held, so it is kept as a member.
    _silence = _slotMachineManager->HoldSilence();
    _audioManager->PlayAudioEffectMusic(1, _scratchCardBgMusicSound, true, false, true);
    _audioManager->PlayAudioEffectSFX(1, _enterScratchCardSound);
    _animator->SetTrigger("TransitionToScratchScreen");
}

void ScratchCardUI::StopMusic() {
    _audioManager->StopMusicSource();
    // Dropping the handle gives the machine its sound back.
    _silence.reset();
}

std::vector<ScratchSquareCellView*> ScratchCardUI::Cells() const {
    return Object().GetAllInChildren<ScratchSquareCellView>(true);
}

void ScratchCardUI::ShowSubjects(bool shown) {
    for (ScratchSquareCellView* cell : Cells())
        cell->Object().Find("Subject")->SetActive(shown);
}

void ScratchCardUI::PlayScratchedSound() {
    // Scratching asks for the sound again and again. With a clip of 2 seconds, requests within 1.6
    // seconds of the last play are ignored, so at most the final fifth overlaps. The real clock is
    // used, so game time does not matter.
    if (_lastTimeScratched && Time::RealNow() - *_lastTimeScratched <= SoundOverlap * _scratchingSound->Length())
        return;
    _lastTimeScratched = Time::RealNow();
    _audioManager->PlayAudioEffectSFX(1, _scratchingSound);
}

bool ScratchCardUI::AreAllCellsScratched() const {
    const auto cells = Cells();
    // The models are asked directly, so no count of finished cells has to be kept in step.
    return std::all_of(cells.begin(), cells.end(),
                       [](auto* cell) { return cell->template Get<ScratchSquareCellModel>()->IsFullyScratched(); });
}

void ScratchCardUI::ScratchAll() {
    _audioManager->PlayAudioEffectSFX(1, _scratchAllSound);
    ShowSubjects(true);
    for (ScratchSquareCellView* cell : Cells()) {
        // The cell stops following the player's finger first, or that would compete with the
        // reveal.
        cell->Get<ScratchSquareCellModel>()->StopFollowing();
        cell->Reveal(ScratchAllTime);
    }
}

void ScratchCardUI::ShowWinningRowsAndStartTransitionToSummary(const ScratchCardData& card) {
    // The summary shows the sum: prizes of 40,000, a multiplier of 2 and a total of 80,000. The
    // total is the server's figure, not computed here.
    _prizeAmountText->SetText(FormatWithThousandsSuffix(card.SelectedPrizes()));
    _multiplierAmountText->SetText(MultiplierText(card));
    _totalWinAmountText->SetText(FormatWithThousandsSuffix(card.TotalReward));
    for (int row = 0; row < card.Rows; ++row) {
        if (!card.SelectedPrizeList[row]) continue;
        // Cells are stored row by row, so row 2 and column 1 give square 2 * 3 + 1 = 7.
        for (int column = 0; column < card.Columns; ++column)
            _scratchSymbolSquares[row * card.Columns + column]->PlaySymbol();
        _winningRowRectangles[row]->SetActive(true);
    }
    // The delay leaves the winning symbols and frames in view. The texts are already set, so the
    // callback does not need the card.
    After(*this, WinningRowsTime, [this] {
        _audioManager->PlayAudioEffectSFX(1, _summarySound);
        _animator->SetTrigger("TransitionToSummaryScreen");
    });
}

}
