// One benefit of an offer as a tile, in a large or a small look.
#pragma once

#include "app/features/purchases/PurchaseSuccessSettings.h"
#include "runtime/text/Text.h"
#include "runtime/ui/Image.h"

namespace App {

class OfferView : public Component {
public:
    virtual void SetBenefit(const ExtraBenefitData& benefit) = 0;
    void ShowSmallLogo(bool isSmall);

    Ref<Image> SmallLogoImage, BigLogoImage; // of those whose icon may come from the server

protected:
    void SetSmallLogoText(std::string_view text) { _smallLogoText->SetText(text); }
    void SetBigLogoText(std::string_view text) { _bigLogoText->SetText(text); }
    void SetLogoText(std::string_view text);

private:
    Ref<SceneObject> _smallLogoObject, _bigLogoObject;
    Ref<Text> _smallLogoText, _bigLogoText;
};

}
