// A button of the bottom bar: an icon that may move, a label, a countdown and a badge.
#pragma once

#include "app/lobby/tophud/HudButton.h"
#include "runtime/core/Clock.h"
#include "runtime/text/Text.h"
#include "runtime/ui/Image.h"

namespace App {

class BottomHudButtonBadge : public Component {
public:
    void SetActive(bool active) { Object().SetActive(active); }
    void SetNumber(int64_t number) { _numberText->SetText(number > 9 ? "9+" : std::to_string(number)); }

private:
    Ref<Text> _numberText;
};

class BottomHudButton : public HudButton {
public:
    void SetText(std::string_view text) { _text->SetText(text); }
    void SetImage(Asset<Sprite> sprite) { _image->SetSprite(std::move(sprite)); }
    void SetImageActive(bool active) { _image->Object().SetActive(active); }
    void SetAnimationActive(bool active) { _graphic->Object().SetActive(active); }
    void SetImageScale(float scale) { _image->Object().SetLocalScale(scale); }
    void SetImagePositionY(float y);
    void SetTimer(std::optional<Utc> end);
    void SetGraphicActiveState(bool active); // grey and still when it is not
    void SetSelectedSprite(bool selected);

    Ref<BottomHudButtonBadge> Badge;

private:
    void Update() override;

    Ref<Text> _text;
    Ref<Image> _image, _selectedImage;
    Ref<Image> _graphic; // the icon that moves
    Ref<SceneObject> _timerPanel;
    Ref<Text> _timerLabel;
    std::optional<Utc> _timerEnd;
    int64_t _shownSeconds = -1;
};

}
