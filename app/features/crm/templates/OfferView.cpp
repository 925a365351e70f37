/*
 * Writes one benefit of an offer into a tile that has a small and a big look. Each subclass turns
 * its part of the ExtraBenefitData into text in SetBenefit and fills the labels through the
 * setters of the base. ShowSmallLogo chooses the look apart from that, so the two calls don't
 * depend on their order.
 */
#include "app/features/crm/templates/OfferView.h"

#include "app/core/shortcuts/Saturating.h"
#include "app/core/texts/NumberTexts.h"
#include "runtime/data/Format.h"
#include "runtime/templates/UnsetReferences.h"

namespace App {

EXPOSE(OfferView, Component, SmallLogoImage, BigLogoImage, _smallLogoObject, _bigLogoObject, _smallLogoText,
       _bigLogoText)
OPTIONAL_REFERENCES(OfferView, SmallLogoImage, BigLogoImage)

void OfferView::ShowSmallLogo(bool isSmall) {
    // The two looks exclude each other: one goes on as the other goes off.
    _smallLogoObject->SetActive(isSmall);
    _bigLogoObject->SetActive(!isSmall);
}

void OfferView::SetLogoText(std::string_view text) {
    SetSmallLogoText(text);
    SetBigLogoText(text);
}

class OfferCoinsView : public OfferView {
    void SetBenefit(const ExtraBenefitData& benefit) override {
        const std::string amount = FormatNumber(benefit.BenefitValue, "n0");
        SetSmallLogoText(amount + " Coins");
        SetBigLogoText(amount);
    }
};

class OfferVipPointsView : public OfferView {
    void SetBenefit(const ExtraBenefitData& benefit) override {
        using Utils_SeparateThousands::ShortenThousands;
        SetSmallLogoText(ShortenThousands(Saturating::Whole(benefit.BenefitValue), 1e3, 1e6, 1e9, 1e12, 1) +
                         " VIP Points");
        // Blanks the label, so the big look has no number for VIP points.
        SetBigLogoText("");
    }
};

class OfferMiniGameView : public OfferView {
    void SetBenefit(const ExtraBenefitData& benefit) override {
        // 2.5 gives "X2.5" and 2 gives "X2". At 1 or less nothing is written, and the small label
        // is not touched in either case.
        if (benefit.MiniGameMultiplier > 1) SetBigLogoText("X" + FormatNumber(benefit.MiniGameMultiplier, "0.##"));
    }
};

class OfferBlastTurns : public OfferView {
    void SetBenefit(const ExtraBenefitData& benefit) override { SetLogoText("x" + FormatNumber(benefit.BenefitValue)); }
};

class OfferLotteryTicketsView : public OfferView {
    // Reads LotteryTickets and not BenefitValue, unlike the coins and the turns.
    void SetBenefit(const ExtraBenefitData& benefit) override { SetLogoText(std::to_string(benefit.LotteryTickets)); }
};

EXPOSE(OfferCoinsView, OfferView)
EXPOSE(OfferVipPointsView, OfferView)
EXPOSE(OfferMiniGameView, OfferView)
EXPOSE(OfferBlastTurns, OfferView)
EXPOSE(OfferLotteryTicketsView, OfferView)

}
