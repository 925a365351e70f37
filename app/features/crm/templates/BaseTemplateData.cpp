/*
 * Runs one showing of a template, from SetUp to CleanUp. SetUp lets the derived class fill its
 * labels and ask for pictures, then hides the template briefly if there are any to load. Routines
 * and the countdown belong to _showing, and _textureStore remembers what each picture slot looked
 * like, so CleanUp can stop the work and put the template back for its next use.
 */
#include "app/features/crm/templates/BaseTemplateData.h"

#include "app/core/texts/Utils_Strings.h"
#include "app/features/crm/CrmPopup.h"
#include "app/features/crm/CrmTexts.h"
#include "app/ui/images/ImageDownloadManager.h"

namespace App {

EXPOSE(BaseTemplateData, Component, OnButtonClick, ClosePopup)

void BaseTemplateData::SetUp(CrmPopup& popup) {
    _crmPopup = &popup;
    ImagesToReady = 0;
    SetUpTemplate(*popup.PopupModel);
    if (ImagesToReady > 0) Runtime::StartRoutine(_showing, HideWhileImagesLoad());
}

void BaseTemplateData::CleanUp() {
    // Must come first: a picture still loading could otherwise land in a slot that has just been
    // restored.
    _showing.EndOwned();
    for (const auto& [slot, saved] : std::exchange(_textureStore, {})) {
        if (!slot) continue;
        slot->SetSprite(saved.Sprite);
        slot->Object().SetRect(saved.Rect);
        // The loading routine may have been ended during the frame in which it keeps the slot
        // disabled. The same goes for the hidden template below.
        slot->SetEnabled(true);
    }
    Object().SetActive(true);
}

void BaseTemplateData::OnButtonClick(int32_t buttonIndex) {
    _crmPopup->OnButtonClick(buttonIndex);
}

void BaseTemplateData::ClosePopup() {
    _crmPopup->ClosePopup();
}

void BaseTemplateData::LoadImageWithOneFrameDelay(const std::string& url, Image& slot) {
    // Anything but a web address leaves the template's own picture and doesn't cause the template
    // to hide.
    if (!Utils_Strings::IsWebAddress(url)) return;
    ++ImagesToReady;
    _textureStore.push_back({&slot, {slot.Object().Rect(), slot.GetSprite()}});
    Runtime::StartRoutine(_showing, LoadImage(url, &slot));
}

void BaseTemplateData::StartCountdown(Text& label, std::function<void()> onEnd) {
    const CrmPopupModelPtr model = _crmPopup->PopupModel;
    StopCountdown();
    if (model->TimeLeft.value_or(0) <= 0) return onEnd ? onEnd() : void();
    _countdown.Start(_showing, *model->TimeLeft, [model, &label, onEnd = std::move(onEnd)](int64_t left) {
        // Written to the shared model, so a restarted countdown goes on from there. From 10, the
        // first call stores and shows 9; the call with 1 stores 0, and the one with 0 keeps 0 and
        // runs onEnd.
        model->TimeLeft = std::max<int64_t>(left, 1) - 1;
        label.SetText(CrmTexts::TimeLeft(*model->TimeLeft));
        if (left == 0 && onEnd) onEnd();
    });
}

void BaseTemplateData::ShowText(Text& label, std::string_view text, bool isShown) {
    label.SetText(text);
    label.Object().SetActive(isShown);
}

// The view may point into the model's own text, so it must not outlive the model.
std::string_view BaseTemplateData::CaptionOrDefault(const OV_CRMPopupModel& model) {
    return model.ButtonText.empty() ? std::string_view("Go Play") : model.ButtonText;
}

Routine BaseTemplateData::LoadImage(std::string url, Ref<Image> slot) {
    slot->SetEnabled(false);
    co_await NextFrame();
    slot->SetEnabled(true);
    const Async<Asset<Texture>>::Source loaded;
    _imageDownloadManager->LoadTexture(url, [loaded](Asset<Texture> texture) { loaded.Succeed(std::move(texture)); });
    const Asset<Texture> texture = co_await loaded.Result();
    // After a failed download the slot shows the template's own sprite.
    if (!texture) co_return;
    slot->SetTexture(texture);
    PreserveAspect(*slot);
    if (auto* setter = slot->Object().GetComponent(*ClassInfo::Find("PointerStateRawImageTextureSetter")))
        setter->SetEnabled(false);
}

// Waits two frames and not for the downloads: LoadImage asks for its texture after the first, so
// one that is quickly at hand can be in place when the template appears.
Routine BaseTemplateData::HideWhileImagesLoad() {
    Object().SetActive(false);
    co_await NextFrame();
    co_await NextFrame();
    Object().SetActive(true);
}

}
