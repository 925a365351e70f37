// The templates that announce or sell something: 0, 1, 3 and 5.
#include "app/core/texts/NumberTexts.h"
#include "app/core/texts/RichText.h"
#include "app/features/crm/CrmTexts.h"
#include "app/features/crm/templates/BaseTemplateData.h"

namespace App {

// Announces an offer by texts and a timer. The timer is for show: no onEnd is passed, so the popup
// stays open when the time runs out.
class Template0_RegularOffer : public BaseTemplateData {
    void SetUpTemplate(const OV_CRMPopupModel& model) override {
        m_MainTitleA->SetText(model.Text1);
        m_SubTitleA->SetText(model.Text2);
        m_DescriptionTitleA->SetText(model.Text3);
        m_DescriptionTextA->SetText(model.Text4);
        m_FooterTextA->SetText(model.FooterText);
        m_ButtonTextA->SetText(model.ButtonText);
        LoadImageWithOneFrameDelay(model.BackgroundImgURL, *_backgroundImgA);
        LoadImageWithOneFrameDelay(model.ButtonImgURL, *_buttonImgA);
        // An absent TimeLeft compares as less than 0, so the timer hides. This has to be decided
        // before the countdown starts, since that changes the same model: one second left would
        // already have become 0.
        m_TimerText->Object().SetActive(model.TimeLeft > 0);
        StartCountdown(*m_TimerText);
    }

    void OnEnable() override {
        // May run before SetUp, when there is no popup and so no model to count down. Later it
        // goes on from the time kept in the model.
        if (_crmPopup) StartCountdown(*m_TimerText);
    }
    // The model's time stands still while the template is disabled.
    void OnDisable() override { StopCountdown(); }

    Ref<Text> m_MainTitleA, m_SubTitleA, m_DescriptionTitleA, m_DescriptionTextA, m_FooterTextA, m_ButtonTextA,
        m_TimerText;
    Ref<Image> _backgroundImgA, _buttonImgA;
};
EXPOSE(Template0_RegularOffer, BaseTemplateData, m_MainTitleA, m_SubTitleA, m_DescriptionTitleA, m_DescriptionTextA,
       m_FooterTextA, m_ButtonTextA, m_TimerText, _backgroundImgA, _buttonImgA)

// One of the three offers of template 1.
class CrmOfferCard : public Component {
public:
    // Public because Template1_TripleOffer fills them; the card has no logic of its own.
    Ref<Text> Title, Price, Value, ButtonText;
    Ref<Image> Picture;
};
EXPOSE(CrmOfferCard, Component, Title, Price, Value, ButtonText, Picture)

class Template1_TripleOffer : public BaseTemplateData {
    void SetUpTemplate(const OV_CRMPopupModel& model) override {
        m_MainTitleB->SetText(model.Text1);
        m_SubTitleB->SetText(model.Text2);
        LoadImageWithOneFrameDelay(model.BackgroundImgURL, *_backgroundImgB);
        // Cards beyond the model's offers are hidden, and offers beyond the cards are left out.
        // Both ends need the check, as neither length is tied to the other.
        for (std::size_t i = 0; i < _offers.size(); ++i) {
            _offers[i]->Object().SetActive(i < model.Offers.size());
            if (i < model.Offers.size()) Fill(*_offers[i], model.Offers[i]);
        }
    }

    void Fill(CrmOfferCard& card, const OV_CRMPopupModel::OfferData& offer) {
        card.Title->SetText(offer.Title);
        card.Price->SetText(offer.PriceText);
        card.Value->SetText(offer.ValueText);
        card.ButtonText->SetText(offer.ButtonText);
        // Each card's picture is counted with the background, so one web address among them is
        // enough to hide the template at first.
        LoadImageWithOneFrameDelay(offer.ImgURL, *card.Picture);
    }

    Ref<Text> m_MainTitleB, m_SubTitleB;
    Ref<Image> _backgroundImgB;
    std::vector<Ref<CrmOfferCard>> _offers;
};
EXPOSE(Template1_TripleOffer, BaseTemplateData, m_MainTitleB, m_SubTitleB, _backgroundImgB, _offers)

class Template3_RegularOfferNew : public BaseTemplateData {
    void SetUpTemplate(const OV_CRMPopupModel& model) override {
        // Without offers an empty one stands in: the value and the button's caption are blank, and
        // 0 points hide the VIP label.
        const auto offer = model.Offers.empty() ? OV_CRMPopupModel::OfferData() : model.Offers.front();
        ShowText(*m_VipPointsTextD, fmt::format("{}\n+ VIP Points", offer.VipPoints), offer.VipPoints > 0);
        m_TotalValueD->SetText(offer.ValueText);
        // The button carries the price; the model's and the offer's ButtonText are not used here.
        m_ButtonTextD->SetText(offer.PriceText);
        LoadImageWithOneFrameDelay(model.BackgroundImgURL, *_backgroundImgD);
        LoadImageWithOneFrameDelay(model.ButtonImgURL, *_buttonImgD);
    }

    Ref<Text> m_VipPointsTextD, m_TotalValueD, m_ButtonTextD;
    Ref<Image> _backgroundImgD, _buttonImgD;
};
EXPOSE(Template3_RegularOfferNew, BaseTemplateData, m_VipPointsTextD, m_TotalValueD, m_ButtonTextD, _backgroundImgD,
       _buttonImgD)

// It closes when its time is over.
class Template5_SingleOffer : public BaseTemplateData {
    void SetUpTemplate(const OV_CRMPopupModel& model) override {
        if (model.Offers.empty()) Log::Error("The Configuration is wrong. It must contain at least one Offer.");
        // Leaves before front() is called on an empty list. A negative time closes the popup at
        // once, while 0 or no time at all means an offer without a limit.
        if (model.Offers.empty() || model.TimeLeft.value_or(0) < 0) return ClosePopup();
        const auto& offer = model.Offers.front();
        m_RewardAmount_5->SetText(offer.ValueText);
        m_CollectButtonText_5->SetText(model.ButtonText);
        // Text3 decides whether the tag is seen, even though its label starts with Text2.
        m_Tag_5->SetActive(!model.Text3.empty());
        m_TagText_5->SetText(model.Text2 + "\n" + model.Text3);
        ShowVipPoints(offer.VipPoints);
        m_FooterText_5->SetText(CrmTexts::Footer(model.FooterText));
        LoadImageWithOneFrameDelay(model.BackgroundImgURL, *_backgroundImg5);

        // Kept in a constant because the countdown below lowers the model's TimeLeft.
        const bool isTimed = model.TimeLeft > 0;
        m_ExpiresInText_5->SetActive(isTimed);
        m_TimerText_5->Object().SetActive(isTimed);
        // From 3 seconds the label shows 2, 1 and 0, and the popup closes on the call after that,
        // when 0 is left. An untimed offer must not get here, since StartCountdown would run the
        // closing at once.
        if (isTimed) StartCountdown(*m_TimerText_5, [this] { ClosePopup(); });
    }

    void ShowVipPoints(int64_t points) {
        // The number alone is set one size above the label's own font; the plus sign and the words
        // keep the normal size.
        const std::string number = Utils_StringHexCodes::FontSize(
            Utils_SeparateThousands::SeparateThousands(double(points)), m_VIP_Text_5->FontSize() + 1);
        ShowText(*m_VIP_Text_5, "+" + number + " VIP Points", points > 0);
    }

    Ref<Text> m_RewardAmount_5, m_TimerText_5, m_CollectButtonText_5, m_TagText_5, m_VIP_Text_5, m_FooterText_5;
    Ref<SceneObject> m_ExpiresInText_5, m_Tag_5;
    Ref<Image> _backgroundImg5;
};
EXPOSE(Template5_SingleOffer, BaseTemplateData, m_RewardAmount_5, m_TimerText_5, m_CollectButtonText_5, m_TagText_5,
       m_VIP_Text_5, m_FooterText_5, m_ExpiresInText_5, m_Tag_5, _backgroundImg5)

}
