/*
 * Fills the machine's popups with their models' pictures and texts, and ties their buttons to what
 * happens next. The work is done in Init, which calls the base class first and then reads the
 * model and the settings; the jackpot does it in Show instead, because it can be shown more than
 * once. Most data comes ready from the model, while respin amounts, choices, jackpot rewards,
 * paytables and messages come with the settings. When either is absent, the template's own content
 * mostly stays.
 */
#include "engine/hud/popups/SlotPopups.h"

#include "runtime/core/Log.h"
#include "runtime/templates/Expose.h"
#include "runtime/templates/UnsetReferences.h"

namespace KVR::SlotEngine::Client::Popups {

EXPOSE(AnnouncementPopup, Popup, _backgroundImg, _button)
EXPOSE(FreeSpinsEnterPopup, AnnouncementPopup, _spinsAmount, _multiplierText, _scatterWonText)
OPTIONAL_REFERENCES(FreeSpinsEnterPopup, _multiplierText, _scatterWonText)
EXPOSE(FreeSpinsExtraPopup, AnnouncementPopup, _spinsAmount, _target, _flyingEffect, _timeToClosePopup)
OPTIONAL_REFERENCES(FreeSpinsExtraPopup, _button)
EXPOSE(FreeSpinsNoWinExitPopup, AnnouncementPopup)
EXPOSE(BaseRespinsPopup, AnnouncementPopup, _text)
EXPOSE(RespinsEnterPopup, BaseRespinsPopup)
EXPOSE(RespinsSummaryPopup, BaseRespinsPopup)
EXPOSE(PickemEnterPopup, AnnouncementPopup)
EXPOSE(WheelEnterPopup, AnnouncementPopup, _spinsCountText)
EXPOSE(SummaryPopupContainer, Component, Type, BackgroundImg, CollectButton, SpinsAmount, CoinsAndMultiplierAmount,
       TotalAmount)
EXPOSE(SummaryPopup, Popup, _containers)
EXPOSE(FreeSpinsWinSummaryPopup, SummaryPopup)
EXPOSE(PickemSummaryPopup, SummaryPopup)
EXPOSE(WheelSummaryPopup, SummaryPopup)
EXPOSE(ChoicesPopup, Popup, _backgroundImg, _selectionPrefab, _selectionContainer)
EXPOSE(JackpotPopup, Popup, _animatorContainer, _spineContainer, _animContainer, _imageContainer, _animator,
       _amountText, _winAmount, _imageWinAmount, _backgroundImg, _button, AnimationCompleted)
OPTIONAL_REFERENCES(JackpotPopup, _amountText, _animator)
EXPOSE_AS("Engine.PaytablePopup", PaytablePopup, Popup, _panel, _returnButton, _arrowLeft, _arrowRight, _pageTemplate,
          _dotTemplate, _dotsLayoutGroup, _dot, _dotEmpty, MovePageForward, MovePageBack)
EXPOSE(MessagePopup, Popup, _title, _message, _buttonText, _closeButton, _button)

namespace {

constexpr float SkeletalJackpotTime = 3.25f; // seconds that the popup shows a machine's own animation
constexpr float DotSpacing = 80, DotsWidth = 645;

// The machine's own pictures take the place of the template's with its icon.
void SetPictures(const Ref<Button>& button, const Asset<Sprite>& normal, const Asset<Sprite>& pressed) {
    // Without a normal picture the whole button stays as the template has it, even if a pressed
    // one is given.
    if (!button || !normal) return;
    // The icon lies on children of the button and would otherwise stand on top of the machine's
    // picture.
    for (auto* icon : button->Object().Children())
        icon->SetActive(false);
    if (auto* picture = button->Object().Get<Image>()) picture->SetSprite(normal);
    button->SetSprites(pressed, nullptr);
}

// A mode called "choice_2" is choice 2.
int NumberOf(const SDF::SubGameChoice& choice) {
    // Reads the last character of the first sub-game's mode, so numbers go from 1 to 9. An empty
    // list, an empty name or another last character gives 0, which the caller skips.
    if (choice.sub_games.empty() || choice.sub_games.front().game_mode.empty()) return 0;
    char last = choice.sub_games.front().game_mode.back();
    return last >= '0' && last <= '9' ? last - '0' : 0;
}

}

void AnnouncementPopup::Init(PopupManager& manager, std::shared_ptr<PopupSettings> settings) {
    // The settings are passed on as a copy of the pointer, not moved, because the next line still
    // reads them.
    Popup::Init(manager, settings);
    FillUI(settings->Model.Get(), _backgroundImg, _button);
    // Some templates have no button, as the optional reference of FreeSpinsExtraPopup allows; such
    // a popup needs another way to close.
    if (_button) _button->onClick.Add(*this, [this] { OnClick(); });
}

void FreeSpinsEnterPopup::Init(PopupManager& manager, std::shared_ptr<PopupSettings> settings) {
    AnnouncementPopup::Init(manager, settings);
    auto* model = ModelAs<FreeSpinAmountPopupModel>();
    if (!model) return;
    // Endless free spins have no number to show, so the label is turned off, though its text is
    // still set below.
    if (_spinsAmount) _spinsAmount->SetEnabled(!model->IsInfiniteFreeSpins);
    model->freeSpinAmount.ApplyTo(_spinsAmount);
    model->multiplierAmount.ApplyTo(_multiplierText);
    model->scatterWonAmount.ApplyTo(_scatterWonText);
}

void FreeSpinsExtraPopup::Init(PopupManager& manager, std::shared_ptr<PopupSettings> settings) {
    AnnouncementPopup::Init(manager, settings);
    if (auto* model = ModelAs<FreeSpinAmountPopupModel>()) model->freeSpinAmount.ApplyTo(_spinsAmount);
    // The number and the target give the effect its two ends, so without one of them it is not
    // launched. Both ends are set before the launch.
    if (_flyingEffect && _target && _spinsAmount) {
        _flyingEffect->SetOrigin(_spinsAmount->Object().LocalPosition());
        _flyingEffect->SetTarget(*_target);
        _flyingEffect->Launch();
    }
    // Closes by the same path as a tap, so whatever OnClick does happens here as well, with or
    // without a button.
    After(*this, _timeToClosePopup, [this] { OnClick(); });
}

void BaseRespinsPopup::Init(PopupManager& manager, std::shared_ptr<PopupSettings> settings) {
    AnnouncementPopup::Init(manager, settings);
    auto* respins = dynamic_cast<Settings*>(settings.get());
    auto* model = ModelAs<RespinPopupModel>();
    if (!respins || !model) return;
    // The amount comes from whoever opened the popup, not from SignalManager. It is written into
    // the model first so that ApplyTo puts it on the label in the machine's style.
    model->TextModel.SetNumber(respins->Amount);
    model->TextModel.ApplyTo(_text);
}

void WheelEnterPopup::Init(PopupManager& manager, std::shared_ptr<PopupSettings> settings) {
    AnnouncementPopup::Init(manager, settings);
    if (auto* model = ModelAs<WheelIntroPopupModel>()) model->SpinCount.ApplyTo(_spinsCountText);
}

// --- summaries

void SummaryPopup::Init(PopupManager& manager, std::shared_ptr<PopupSettings> settings) {
    Popup::Init(manager, settings);
    auto* own = ModelAs<SummaryPopupModel>();
    // May be a submodel made for multipliers, and that one's type then decides the layout below.
    auto* model = own ? &own->Chosen() : nullptr;
    if (model)
        Log::Info("{}: using model with {} type, multiplier(numeric)={}, multiplier(text)={}", Class().Name(),
                  EnumName(model->PopupType), model->multiplierAmount.numericValue, model->multiplierAmount.textData);
    // Without a model no container fits, and the search ends with the fallback to the first.
    auto fits = [model](auto& container) { return model && container->Type == model->PopupType; };
    auto chosen = std::find_if(_containers.begin(), _containers.end(), fits);
    if (chosen == _containers.end()) chosen = _containers.begin(); // one of them must let the player go on
    // For an empty list, chosen is the end and must not be dereferenced; the loop body does not
    // run then, and the check after it leaves.
    for (auto& container : _containers)
        container->Object().SetActive(container == *chosen);
    if (chosen == _containers.end()) return;

    auto& layout = **chosen;
    MoveOnly(layout.Object());
    FillUI(model, layout.BackgroundImg, layout.CollectButton);
    if (layout.CollectButton) layout.CollectButton->onClick.Add(*this, [this] { OnClick(); });
    // By now the layout is on show and its button works, so even without a model the player can
    // close the popup.
    if (!model) return;
    model->spinsAmount.ApplyTo(layout.SpinsAmount);
    model->coinAndMultiplierAmount.ApplyTo(layout.CoinsAndMultiplierAmount);
    model->totalWinAmount.ApplyTo(layout.TotalAmount);
}

// --- choices

void ChoicesPopup::Init(PopupManager& manager, std::shared_ptr<PopupSettings> settings) {
    Popup::Init(manager, settings);
    auto* choices = dynamic_cast<Settings*>(settings.get());
    auto* model = ModelAs<ChoicesPopupModel>();
    FillUI(model, _backgroundImg, nullptr);
    bool hasChoice = false;
    if (choices && model)
        for (auto& choice : choices->Choices) {
            int number = NumberOf(choice);
            // Both lists limit the number: with three pictures and two choices, "choice_3" is left
            // out, since 3 is more than 2. This keeps AddChoice within the pictures.
            auto count = std::min(model->CoicesImages.size(), choices->Choices.size());
            if (number < 1 || std::size_t(number) > count) continue;
            // From here on the index counts from 0; it picks the picture and the caption, and
            // SelectionCallback gets it too.
            AddChoice(number - 1, *model);
            hasChoice = true;
        }
    // Put off because Init runs before the manager has the popup on its stack and shows it; a Hide
    // right here would come too early.
    if (!hasChoice) After(*this, 0, [this] { Hide(); }); // nobody could close it
}

void ChoicesPopup::AddChoice(int index, const ChoicesPopupModel& model) {
    auto& button = Instantiate(*_selectionPrefab, {_selectionContainer.Get()});
    // A caption for this index and a child named "Card" are both needed for the shared card.
    // Otherwise the picture goes on the button itself, and no caption is set.
    auto* card = std::size_t(index) < model.Captions.size() ? button.Object().Find("Card") : nullptr;
    auto* picture = card ? card->Find("Picture") : &button.Object();
    if (auto* image = picture ? picture->Get<Image>() : nullptr)
        image->SetSprite(model.CoicesImages[std::size_t(index)]);
    if (card) card->SetActive(true);
    if (auto* caption = card ? card->GetInChildren<Text>() : nullptr)
        caption->SetText(model.Captions[std::size_t(index)]);
    // Sets the clone's state in full, so that it can be tapped whatever state the template was
    // left in.
    button.SetEnabled(true);
    button.SetInteractable(true);
    button.onClick.Add(*this, [this, index] { Select(index); });
    button.Object().SetActive(true);
}

void ChoicesPopup::Select(int index) {
    if (!IsVisible()) return; // a second tap
    auto* choices = dynamic_cast<Settings*>(_popupSettings.get());
    // Called before Hide, so the choice is already made when others hear that the popup closes.
    if (choices && choices->SelectionCallback) choices->SelectionCallback(index);
    Hide();
}

// --- jackpot

void JackpotPopup::Show() {
    // The manager calls Show again when a popup above this one closes. All that follows then runs
    // a second time and must cope with its own earlier results.
    Popup::Show();
    auto* model = ModelAs<JackpotPopupModel>();
    auto* jackpot = dynamic_cast<Settings*>(_popupSettings.get());
    if (model && jackpot) model->amountText.SetNumber(jackpot->Reward);
    // The popup's own animator goes first, but it needs both a controller and a trigger from the
    // model. The machine's animation is next, and pictures are the last resort, which also works
    // without a model.
    if (model && _animator && _animator->Controller() && !model->AnimatorTrigger.empty())
        InitAnimator(*model);
    else if (model && model->WinningPrefab)
        InitSpine(*model);
    else
        InitImages(model);
}

// Containers that the template does not have are skipped. If the wanted one is absent too, the
// others are turned off all the same.
void JackpotPopup::ShowOnly(const Ref<SceneObject>& container) {
    for (auto& other : {_animatorContainer, _spineContainer, _imageContainer})
        if (other) other->SetActive(other == container);
}

void JackpotPopup::InitAnimator(const JackpotPopupModel& model) {
    ShowOnly(_animatorContainer);
    _animator->SetTrigger(model.AnimatorTrigger);
    model.amountText.ApplyTo(_amountText);
}

void JackpotPopup::InitSpine(const JackpotPopupModel& model) {
    model.amountText.ApplyTo(_winAmount);
    ShowOnly(_spineContainer);
    // Left from an earlier Show; without this, two animations would lie in the container.
    if (_winAnimation) _winAnimation->Destroy();
    _winAnimation = &Instantiate(*model.WinningPrefab, {_animContainer.Get()});
    if (_winAmount && model.SpineWinAmountShowTime > 0) {
        auto& amount = _winAmount->Object();
        // Kept from the first time: on a later Show the label may be at 0 or half grown, and that
        // size would become the target.
        if (!_amountScale) _amountScale = amount.LocalScale();
        Tween::StopAll(amount);
        amount.SetLocalScale(0);
        // With the defaults the amount starts to grow after 0.7 seconds and is at full size after
        // 0.95, well before the popup closes at 3.25.
        Tween::Scale(amount, *_amountScale, model.SpineWinAmountShowDuration)
            .SetDelay(model.SpineWinAmountShowTime)
            .SetEase(Ease::InOutSine);
    }
    // The timer of an earlier Show would close the popup too soon; stopping it gives the animation
    // its full time again.
    _closing.Stop();
    _closing = After(*this, SkeletalJackpotTime, [this] {
        if (!Object().IsActive()) return; // it waits below another one, and is shown anew
        Log::Info("Close Jackpot Popup");
        Hide();
    });
}

void JackpotPopup::InitImages(const JackpotPopupModel* model) {
    // Without a model the label keeps the template's text, and FillUI gets null for its pictures.
    if (model) model->amountText.ApplyTo(_imageWinAmount);
    ShowOnly(_imageContainer);
    FillUI(model, _backgroundImg, _button);
}

// --- paytable

void PaytablePopup::Init(PopupManager& manager, std::shared_ptr<PopupSettings> settings) {
    Popup::Init(manager, settings);
    auto* given = dynamic_cast<Settings*>(settings.get());
    // No pages are made then, and ShowPage does nothing for a count of 0.
    if (!given || !given->Paytable) return;
    auto& paytable = *given->Paytable;
    for (auto& sprite : paytable.pages) {
        auto& page = Instantiate(*_pageTemplate, {_pageTemplate->Object().Parent()});
        // Each page goes in front of the earlier ones in the list of siblings, so three pages end
        // up in the order 2, 1, 0.
        page.Object().SetAsFirstSibling();
        page.SetSprite(sprite);
        page.Object().SetActive(false);
        _pages.push_back(&page);
        // Pages and dots grow together; ShowPage uses one index for both lists.
        _dots.push_back(&Instantiate(*_dotTemplate, {_dotTemplate->Object().Parent()}));
    }
    _pictures.Open(paytable.pages);
    // Turned off after the cloning: ShowPage activates pages, but nothing here activates dots, so
    // those must be copied while their template is still on.
    _pageTemplate->Object().SetActive(false);
    _dotTemplate->Object().SetActive(false);
    if (paytable.panel) _panel->SetSprite(paytable.panel);
    // The dot pictures must be in place before ShowPage, which hands them to the dots.
    if (paytable.dot) _dot = paytable.dot;
    if (paytable.dotEmpty) _dotEmpty = paytable.dotEmpty;
    SetPictures(_returnButton, paytable.button, paytable.buttonPressed);
    SetPictures(_arrowLeft, paytable.leftArrow, paytable.leftArrowPressed);
    SetPictures(_arrowRight, paytable.rightArrow, paytable.rightArrowPressed);
    // Never above 0: 5 dots give 80 * 5 - 645 = -245, 8 give -5, and from 9 on the spacing is 0.
    if (_dotsLayoutGroup) _dotsLayoutGroup->SetSpacing(std::min(0.0f, DotSpacing * float(_dots.size()) - DotsWidth));
    ShowPage(0);
}

void PaytablePopup::ShowPage(int page) {
    int count = int(_pages.size());
    if (count == 0) return;
    // Wraps around at both ends: of 5 pages, -1 becomes 4 and 5 becomes 0. A page below -count
    // would stay negative and fit no index.
    _currentPage = (page + count) % count;
    for (int i = 0; i < count; ++i)
        _dots[std::size_t(i)]->SetSprite(i == _currentPage ? _dot : _dotEmpty);
    // The dots change at once, the pages in the callback. It reads _currentPage when it runs, so
    // after another turn in the meantime it shows the newer page.
    _pictures.TurnTo(std::size_t(_currentPage), *this, [this] {
        for (std::size_t i = 0; i < _pages.size(); ++i)
            _pages[i]->Object().SetActive(int(i) == _currentPage);
    });
}

// --- message

void MessagePopup::Init(PopupManager& manager, std::shared_ptr<PopupSettings> settings) {
    Popup::Init(manager, settings);
    auto* message = dynamic_cast<Settings*>(settings.get());
    // Without message settings the texts stay as they are and the button gets no action from here.
    if (!message) return;
    _title->SetText(message->Title);
    _message->SetText(message->Message);
    _buttonText->SetText(message->ButtonText);
    _closeButton->Object().SetActive(message->HasCloseButton);
    // The action is copied into the listener, so a click does not have to look at the settings
    // again. It runs before Hide and may be empty, in which case the button just closes the popup.
    _button->onClick.Add(*this, [this, onClick = message->OnButtonClick] {
        if (onClick) onClick();
        Hide();
    });
}

}
