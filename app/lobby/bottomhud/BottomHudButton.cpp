/*
 * Shows on a button what its owner sets: icon, selected image, moving graphic and countdown.
 * SetTimer stores the end and calls Update at once, so the panel doesn't open with an old text;
 * from then on Update rewrites the label only when the whole second changes.
 */
#include "app/lobby/bottomhud/BottomHudButton.h"

#include "app/core/texts/NumberTexts.h"
#include "runtime/animation/AnimationPlayer.h"
#include "runtime/templates/UnsetReferences.h"

namespace App {

EXPOSE(BottomHudButtonBadge, Component, _numberText)
EXPOSE(BottomHudButton, HudButton, Badge, _text, _image, _selectedImage, _graphic, _timerPanel, _timerLabel)
OPTIONAL_REFERENCES(BottomHudButton, Badge, _selectedImage, _graphic)

void BottomHudButton::SetImagePositionY(float y) {
    _image->Object().SetAnchoredPosition({_image->Object().AnchoredPosition().x, y});
}

void BottomHudButton::SetTimer(std::optional<Utc> end) {
    _timerEnd = end;
    _timerPanel->SetActive(end.has_value());
    Update();
}

void BottomHudButton::SetGraphicActiveState(bool active) {
    const Color color = active ? Color::White() : Color{0.5f, 0.5f, 0.5f, 1};
    _image->SetColor(color);
    if (!_graphic) return;
    _graphic->SetColor(color);
    _graphic->Get<AnimationPlayer>()->SetEnabled(active);
}

void BottomHudButton::SetSelectedSprite(bool selected) {
    // A button without a selected image keeps its normal one; otherwise the two take turns.
    if (!_selectedImage) return;
    _selectedImage->Object().SetActive(selected);
    SetImageActive(!selected);
}

void BottomHudButton::Update() {
    using namespace std::chrono;
    if (!_timerEnd) return;
    // Rounded down and never below zero: 1.9 seconds left count as 1, and a passed end as 0. The
    // initial -1 in _shownSeconds therefore makes the first text appear.
    const int64_t left = std::max(floor<seconds>(*_timerEnd - Time::UtcNow()), seconds(0)).count();
    if (std::exchange(_shownSeconds, left) != left) _timerLabel->SetText(Utils_TimeFormatting::ToDaytime(double(left)));
}

}
