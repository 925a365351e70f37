// The card's two pages: the one to scratch, and the summary.
#pragma once

#include "app/features/scratchcard/ScratchCardData.h"
#include "app/features/scratchcard/ScratchSquareCell.h"
#include "runtime/animation/Animator.h"
#include "runtime/sound/SoundClip.h"
#include "runtime/streams/Container.h"
#include "runtime/text/Text.h"
#include "runtime/ui/Button.h"

namespace App {

class IAudioManager;
class ISlotMachineManager;

// Holds the whole card on one component: the covered squares, the texts and buttons of both pages,
// and the sounds. The card's data is not kept in a field; it is handed in by reference where it is
// needed.
class ScratchCardUI : public Component {
public:
    void PopulatePopupWithData(const ScratchCardData& card);
    void Enter();
    void StopMusic();
    bool AreAllCellsScratched() const;
    void ScratchAll();
    void ToggleScratchAllButton(bool interactable) { _scratchAllButton->SetInteractable(interactable); }
    void ShowWinningRowsAndStartTransitionToSummary(const ScratchCardData& card);

    Ref<Button> CollectButton;

private:
    void OnScratchScreenEnterAnimationFinished() { ShowSubjects(true); }
    void ShowSubjects(bool shown); // what lies under the covers
    void PlayScratchedSound();
    // Gives a new vector of plain pointers, so use it at once and do not store it: the pointers
    // are good only while the cells exist.
    std::vector<ScratchSquareCellView*> Cells() const;

    Injected<IAudioManager> _audioManager;
    Injected<ISlotMachineManager> _slotMachineManager;
    std::vector<Ref<ScratchSquareCellView>> _scratchSymbolSquares;
    Ref<Text> _winUpToAmountText, _multiplierText, _prizeAmountText, _multiplierAmountText, _totalWinAmountText;
    std::vector<Ref<Text>> _prizeTexts;
    std::vector<Ref<SceneObject>> _winningRowRectangles;
    Ref<Button> _scratchAllButton;
    Ref<Animator> _animator;
    Asset<SoundClip> _scratchCardBgMusicSound, _enterScratchCardSound, _scratchingSound, _scratchAllSound,
        _summarySound;
    // Empty until a time is first stored, so that no special number has to stand for "never".
    std::optional<double> _lastTimeScratched;
    // The void type hides what is held, because only its lifetime counts here: giving up the last
    // share ends it.
    std::shared_ptr<void> _silence; // of the machine below
};

}
