/*
 * Fills an offer popup from its model: the background, a line of large benefit tiles, a line of
 * small ones and the caption of the buy button. Both lines empty their container and then build
 * their tiles through AddTile, so the template can be set up again. A top line that holds nothing
 * but one coins benefit gets a layout of its own, without tiles.
 */
#include "app/core/shortcuts/Views.h"
#include "app/features/crm/templates/BaseTemplateData.h"
#include "app/features/crm/templates/OfferView.h"
#include "runtime/data/Format.h"

namespace App {

// An offer of several benefits, in a large line and a small one.
class Template9_MiniGame : public BaseTemplateData {
    using Line = std::vector<ExtraBenefitData>;

    void SetUpTemplate(const OV_CRMPopupModel& model) override {
        LoadImageWithOneFrameDelay(model.BackgroundImgURL, *_backgroundRawImage);
        SetUpTopLine(model.ExtraBenefitsTop);
        SetUpBottomLine(model.ExtraBenefitsBottom);
        // This sign joins the two lines, so it shows only when both have something.
        _singleOfferPlusSign->SetActive(!model.ExtraBenefitsTop.empty() && !model.ExtraBenefitsBottom.empty());
        _buyNowButtonAmountText->SetText(CaptionOrDefault(model));
    }

    void SetUpTopLine(const Line& line) {
        // One coins benefit gives the single layout. One benefit of another type, two benefits, or
        // an empty line give the multi layout.
        const bool isCoinsAlone = line.size() == 1 && line[0].ExtraBenefitType == eExtraBenefitType::Coins;
        _topSingleOffer->SetActive(isCoinsAlone);
        _topMultiOffer->SetActive(!isCoinsAlone);
        // Comes before the early return, so that tiles of an earlier offer do not outlive a change
        // to the single layout.
        Utils_GameObjects::KillAllChildren(*_topBenefitsContainer);
        if (isCoinsAlone) return _topSingleOfferCoinsAmountText->SetText(FormatNumber(line[0].BenefitValue, "n0"));
        for (const ExtraBenefitData& benefit : line) {
            // Compares addresses, not values, so a benefit equal to the first still gets its sign.
            // Three benefits get two signs, each placed before its tile.
            if (&benefit != &line.front()) Instantiate(*_plusSign, *_topBenefitsContainer);
            AddTile(benefit, *_topBenefitsContainer, false);
        }
    }

    void SetUpBottomLine(const Line& line) {
        _purchaseBenefitsLine->SetActive(!line.empty());
        Utils_GameObjects::KillAllChildren(*_bottomBenefitsContainer);
        for (const ExtraBenefitData& benefit : line)
            AddTile(benefit, *_bottomBenefitsContainer, true);
    }

    void AddTile(const ExtraBenefitData& benefit, SceneObject& grid, bool isSmall) {
        using enum eExtraBenefitType;
        // The position in this list is the index into _benefits, so both must keep the same order:
        // LotteryTickets stands at 3 and takes _benefits.at(3).
        constexpr eExtraBenefitType Tiles[] = {Coins, VipPoints, MiniGame, LotteryTickets, BlastPicks};
        const auto kind = std::find(std::begin(Tiles), std::end(Tiles), benefit.ExtraBenefitType);
        // A type that is not in the list gets no tile.
        if (kind == std::end(Tiles)) return;
        OfferView& tile = Instantiate(*_benefits.at(kind - Tiles), {&grid});
        tile.SetBenefit(benefit);
        tile.ShowSmallLogo(isSmall);
        if (const Ref<Image>& icon = isSmall ? tile.SmallLogoImage : tile.BigLogoImage)
            LoadImageWithOneFrameDelay(benefit.BenefitIconUrl, *icon);
    }

    Ref<Image> _backgroundRawImage;
    Ref<SceneObject> _topSingleOffer, _topMultiOffer, _topBenefitsContainer, _plusSign, _singleOfferPlusSign,
        _purchaseBenefitsLine, _bottomBenefitsContainer;
    Ref<Text> _topSingleOfferCoinsAmountText, _buyNowButtonAmountText;
    std::vector<Ref<OfferView>> _benefits;
};

EXPOSE(Template9_MiniGame, BaseTemplateData, _backgroundRawImage, _topSingleOffer, _topMultiOffer,
       _topBenefitsContainer, _plusSign, _singleOfferPlusSign, _purchaseBenefitsLine, _bottomBenefitsContainer,
       _topSingleOfferCoinsAmountText, _buyNowButtonAmountText, _benefits)

}
