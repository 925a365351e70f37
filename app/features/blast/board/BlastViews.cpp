/*
 * Draws the screen's backdrop, the pickable rocks and the top bar, and turns button clicks into
 * commands; it decides no game rule itself. A tap passes from an item's OnClick through the game
 * view's OnItemPick, and what to show comes back as calls to SetPicked and one of the reveals. A
 * rock's random look, chosen when it is enabled, ties its sprite to its idle and opening
 * animations, so these must use the same number.
 */
#include "app/features/blast/board/BlastViews.h"

#include "app/core/shortcuts/Saturating.h"
#include "app/core/texts/NumberExtensions.h"
#include "runtime/core/Random.h"

namespace App {

namespace {

constexpr std::string_view Idle = "idle_", Open = "Disappear_";
constexpr int Looks = 3;
constexpr double PauseAfterTap = 1, SoundDelay = 1.3;

void SetShown(Image& image, bool shown) {
    image.SetColor(image.GetColor().WithAlpha(shown ? 1 : 0));
}

}

EXPOSE(BlastGameScreen, ScreenBase, _backgrounds)
EXPOSE(BlastPickItem, Component, _group, _face, _coin, _gem, _amountText, _button, _animator, _blastClip, _coinClip,
       _gemClip, _emptyClip, _sprites)
ANIMATION_NEEDS(BlastPickItem, "_animator", Trigger("idle_1"), Trigger("idle_2"), Trigger("idle_3"),
                Trigger("Disappear_1"), Trigger("Disappear_2"), Trigger("Disappear_3"), Parameter("coin"),
                Parameter("gem"))
EXPOSE(BlastGameView, Component, _items)
EXPOSE(BlastTopHudView, Component, _boardNumberText, _extraTurnsText, _prizeText, _infoButton, _closeButton)

void BlastGameScreen::Start() {
    _blastManager->ActiveBoard.Subscribe(*this, &BlastGameScreen::SetBackground);
}

void BlastGameScreen::SetBackground(int64_t board) {
    // Boards count from 1 and backgrounds from 0. With three backgrounds, board 2 shows index 1
    // and board 4 falls back to index 0.
    const int64_t shown = board > std::ssize(_backgrounds) ? 0 : Saturating::Difference(board, 1);
    for (int64_t i = 0; i < std::ssize(_backgrounds); ++i)
        _backgrounds[i]->Object().SetActive(i == shown);
}

// --- a place

void BlastPickItem::Awake() {
    _button->onClick.Add(*this, [this] {
        _button->SetInteractable(false);
        // The button comes back after a second only if the place is still closed, so a pick that
        // was given up can be tapped again and an opened one cannot.
        After(*this, PauseAfterTap, [this] { _button->SetInteractable(!_isPicked); });
        OnClick.Execute();
    });
}

void BlastPickItem::OnEnable() {
    _look = int(Random::Shared().Whole(1, Looks));
    _face->SetSprite(_sprites.at(_look - 1));
    _animator->SetTrigger(fmt::format("{}{}", Idle, _look));
}

void BlastPickItem::Init() {
    _animator->Rebind();
    SetPicked(false);
    if (IsActiveAndEnabled()) _animator->SetTrigger(fmt::format("{}{}", Idle, _look));
}

void BlastPickItem::SetPicked(bool picked) {
    _isPicked = picked;
    _group->SetAlpha(picked ? 0 : 1);
    _button->SetInteractable(!picked);
    SetShown(*_face, !picked);
    SetShown(*_coin, false);
    SetShown(*_gem, false);
}

void BlastPickItem::ShowCoinWin(double coins) {
    _amountText->SetText(NumberExtensions::FormatWithCommas(coins));
    Reveal(_coin.Get(), _coinClip);
}

// Called after SetPicked(true) has made the place invisible, so the group and the rock are shown
// again for the blast while the button stays off. A null found means an empty place: both flags
// are false and neither picture is shown.
void BlastPickItem::Reveal(Image* found, const Asset<SoundClip>& sound) {
    Object().SetAsLastSibling(); // its blast covers its neighbours
    _group->SetAlpha(1);
    SetShown(*_face, true);
    if (found) SetShown(*found, true);
    _animator->SetBool("coin", found == _coin.Get());
    _animator->SetBool("gem", found == _gem.Get());
    _animator->SetTrigger(fmt::format("{}{}", Open, _look));
    _audioManager->PlayOneShot(_blastClip);
    After(*this, SoundDelay, [this, sound] { _audioManager->PlayOneShot(sound); });
}

// --- the board

void BlastGameView::Start() {
    for (const Ref<BlastPickItem>& item : _items)
        item->OnClick.Subscribe(*this, [this, item] { OnItemPick.Execute(item.Get()); });
}

void BlastGameView::Init(const BlastData& data) {
    for (const Ref<BlastPickItem>& item : _items)
        item->SetActive(false);
    for (const BoardItem& place : data.BoardItems) {
        if (place.PlaceId < 1 || place.PlaceId > std::ssize(_items)) {
            Log::Warning("Blast: the board has no place {}", place.PlaceId);
            continue;
        }
        BlastPickItem& item = *_items[place.PlaceId - 1];
        // The item is still inactive here, so Init starts no animation; SetActive(true) then lets
        // OnEnable pick a look and start it. SetPicked comes after that and hides the places
        // already opened.
        item.Init();
        item.SetActive(true);
        item.SetPicked(place.IsPicked);
        item.Id = place.PlaceId;
    }
}

// --- its top bar

void BlastTopHudView::Start() {
    _infoButton->onClick.Add(*this, [this] { OnInfoClick.Execute(); });
    _closeButton->onClick.Add(*this, [this] { OnCloseClick.Execute(); });
}

void BlastTopHudView::SetBoardNumberText(int64_t current, int64_t max) {
    _boardNumberText->SetText(fmt::format("{}/{}", current, max));
}

void BlastTopHudView::SetExtraTurns(int64_t turns) {
    _extraTurnsText->SetText(std::to_string(turns));
}

void BlastTopHudView::SetPrize(double prize) {
    _prizeText->SetText(NumberExtensions::FormatWithCommas(prize));
}

}
