/*
 * Takes an e-mail address from an input field, marks the field when the address is refused, and
 * otherwise sends it and swaps the entry panel for the thanks. SetUpTemplate puts both displays in
 * their first state; after that GetMail moves them on through ShowValidity and ShowThanks.
 */
#include "app/features/crm/CrmTexts.h"
#include "app/features/crm/templates/BaseTemplateData.h"
#include "app/net/requests/IRequestService.h"
#include "runtime/ui/TextInput.h"

namespace App {

// Asks for the player's e-mail address.
class Template8_GetMail : public BaseTemplateData {
    void SetUpTemplate(const OV_CRMPopupModel&) override {
        // The field starts in its valid look, so no error shows before a check was made.
        ShowValidity(true);
        ShowThanks(false);
    }

    void GetMail() {
        const bool isValid = CrmTexts::IsMailAddress(_input->Value());
        // Runs on success too, so a corrected address clears the error left by an earlier attempt.
        ShowValidity(isValid);
        if (!isValid) return;
        Log::Info("Got RightMail");
        _requestService->SendUserEmail(_input->Value());
        // The thanks come right after the request is sent; no reply is awaited here.
        ShowThanks(true);
    }

    void ShowValidity(bool isValid) {
        inputFildTitle->SetActive(isValid);
        inputFildTitleInvleid->SetActive(!isValid);
        _fieldImage->SetSprite(isValid ? baseMailFieldSprite : invalidMailFieldSprite);
    }

    void ShowThanks(bool isShown) {
        fillMailPanel->SetActive(!isShown);
        thanksPanel->SetActive(isShown);
    }

    Ref<TextInput> _input;
    Ref<Image> _fieldImage;
    Ref<SceneObject> inputFildTitle, inputFildTitleInvleid, fillMailPanel, thanksPanel;
    Asset<Sprite> baseMailFieldSprite, invalidMailFieldSprite;
    Injected<IRequestService> _requestService;
};

EXPOSE(Template8_GetMail, BaseTemplateData, _input, _fieldImage, inputFildTitle, inputFildTitleInvleid, fillMailPanel,
       thanksPanel, baseMailFieldSprite, invalidMailFieldSprite, GetMail)

}
