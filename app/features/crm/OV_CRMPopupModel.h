// A promotional popup as the server defines it. All who handle it share one object.
#pragma once

#include "app/features/crm/CrmTrigger.h"
#include "app/features/purchases/PurchaseSuccessSettings.h"
#include "runtime/data/KeyValueObject.h"

namespace App {

// What a popup's button does. They travel by number.
enum class eButtonLinks : int32_t {
    None,
    GoToStore,
    GoToLobby,
    GoToMachine, // Data1: its name, Data2: its id
    OpenBrowser, // Data1: the address
    FireSpin,
    FacebookConnect,
    RateUs,
    ShowPopup, // Data1: ids with commas between them
    CollectBonus,
    Purchase,
    GoToDiro,
    OpenDailyRush,
    OpenLottery,
    WatchAd,
    UpdateNotificationStatus
};

// Some of the templates. They travel by number too.
enum class eTemplates : int64_t {
    RegularOfferTemplate0,
    CollectBonusTemplate2 = 2,
    RegularOfferTemplate3,
    CollectBonusTemplate4,
    SingleOfferTemplate5,
    ChallengeTemplate6,
    MailPopUpTemplate8 = 8,
    MiniGameTemplate9
};

struct OV_CRMPopupModel {
    struct OfferData {
        std::string Signature, Title;
        double Price = 0;
        std::string ProductID;
        double PriceWas = 0;
        std::string PriceText;
        double Value = 0, ValueWas = 0; // coins
        std::string ValueText;
        int64_t VipPoints = 0;
        std::string ButtonText, ImgURL;
    };

    // A key of the wrong kind is logged and keeps its default.
    static std::shared_ptr<OV_CRMPopupModel> Parse(const KeyValueObject& definition);

    bool HasTrigger(CrmTrigger trigger) const;
    std::vector<ExtraBenefitData> AllBenefits() const; // the top line first

    int64_t PopupID = 0;
    std::string PopupName;
    int64_t TemplateID = 0;
    std::string BackgroundImgURL, SecondaryImgURL;
    std::string Text1, Text2, Text3, Text4, Text5, FooterText;
    std::string ButtonImgURL, ButtonText;
    eButtonLinks ButtonLink = eButtonLinks::None;
    bool HasCloseButton = true;
    std::string CloseButtonImgURL;
    std::string Data1, Data2;
    std::optional<int64_t> TimeLeft; // seconds; templates count it down
    double BonusCoins = 0;
    std::string BonusGeneratedKey;
    std::vector<std::string> Triggers;
    std::vector<OfferData> Offers;
    std::vector<ExtraBenefitData> ExtraBenefitsTop, ExtraBenefitsBottom;
    std::optional<std::string> VideoURL, PlayOption, CoverImage;
};

using CrmPopupModelPtr = std::shared_ptr<OV_CRMPopupModel>;

}
