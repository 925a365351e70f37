// The templates that give coins, 2 and 4, and those that say how to earn some, 6 and 7. Two of a kind differ in their
// looks alone.
#include "app/core/texts/NumberTexts.h"
#include "app/features/crm/CrmTexts.h"
#include "app/features/crm/templates/BaseTemplateData.h"
#include "runtime/data/NumberText.h"

namespace App {

// Shows a reward from the model's texts and doesn't read BonusCoins. Text3 is the amount as text;
// for a missed bonus, ParseGetPopupsCommand::InsertBonus has already written the formatted coins
// into it.
class BonusTemplate : public BaseTemplateData {
    void SetUpTemplate(const OV_CRMPopupModel& model) override {
        _mainTitle->SetText(model.Text1);
        _subTitle->SetText(model.Text2);
        _rewardAmount->SetText(model.Text3);
        _buttonText->SetText(model.ButtonText);
        // Without a web address in the model, the background and the button keep the pictures of
        // the template.
        LoadImageWithOneFrameDelay(model.BackgroundImgURL, *_backgroundImg);
        LoadImageWithOneFrameDelay(model.ButtonImgURL, *_buttonImg);
    }

    Ref<Text> _mainTitle, _subTitle, _rewardAmount, _buttonText;
    Ref<Image> _backgroundImg, _buttonImg;
};
EXPOSE(BonusTemplate, BaseTemplateData, _mainTitle, _subTitle, _rewardAmount, _buttonText, _backgroundImg, _buttonImg)

class Template2_DeeplinkAndCsvBonus : public BonusTemplate {};
class Template4_SegmentedBonus : public BonusTemplate {};
EXPOSE(Template2_DeeplinkAndCsvBonus, BonusTemplate)
EXPOSE(Template4_SegmentedBonus, BonusTemplate)

// A goal and what it pays.
class CrmChallengeRow : public Component {
public:
    // The offer's fields serve another purpose here: PriceText holds the goal and ButtonText the
    // reward.
    void Show(const OV_CRMPopupModel::OfferData& offer) {
        ShowNumber(*_challengeText, offer.PriceText);
        ShowNumber(*_rewardAmount, offer.ButtonText);
    }

private:
    // Groups the digits only if the whole conversion yields a number; other wording is shown as
    // the server sent it.
    static void ShowNumber(Text& label, const std::string& text) {
        const auto number = TextToNumber(text);
        label.SetText(number ? Utils_SeparateThousands::SeparateThousands(*number) : text);
    }

    Ref<Text> _challengeText, _rewardAmount;
};
EXPOSE(CrmChallengeRow, Component, _challengeText, _rewardAmount)

class ChallengesTemplate : public BaseTemplateData {
    void SetUpTemplate(const OV_CRMPopupModel& model) override {
        _subtitleText->SetText(model.Text1);
        // The rows of the template set the limit. With three rows and two offers the third row is
        // hidden, and a fourth offer would not be shown. Rows are switched on as well as off,
        // because an earlier showing may have hidden them.
        for (std::size_t i = 0; i < _rows.size(); ++i) {
            _rows[i]->Object().SetActive(i < model.Offers.size());
            // The check keeps the index within Offers, which may be shorter than the rows or
            // empty.
            if (i < model.Offers.size()) _rows[i]->Show(model.Offers[i]);
        }
        _buttonText->SetText(model.ButtonText);
        _footerText->SetText(CrmTexts::Footer(model.FooterText));
        LoadImageWithOneFrameDelay(model.BackgroundImgURL, *_backgroundImg);
        LoadImageWithOneFrameDelay(model.SecondaryImgURL, *_secondaryImg);
    }

    Ref<Text> _subtitleText, _buttonText, _footerText;
    // Their order is that of the model's offers.
    std::vector<Ref<CrmChallengeRow>> _rows;
    Ref<Image> _backgroundImg, _secondaryImg;
};
EXPOSE(ChallengesTemplate, BaseTemplateData, _subtitleText, _buttonText, _footerText, _rows, _backgroundImg,
       _secondaryImg)

class Template6_Challenges : public ChallengesTemplate {};
class Template7_Challenges2 : public ChallengesTemplate {};
EXPOSE(Template6_Challenges, ChallengesTemplate)
EXPOSE(Template7_Challenges2, ChallengesTemplate)

}
