/*
 * Builds a popup's model from the server's key-value object. Parse runs its steps in a fixed
 * order, because later ones use what earlier ones stored: texts may hold tags such as <price> that
 * are filled from the offers and the bonus, and the benefit lines take their coins and points from
 * there too. Missing keys leave the model's defaults. The field tables further down describe the
 * same types for JSON, with offers and benefits as ready lists, and the two small queries at the
 * end serve the popup code.
 */
#include "app/features/crm/OV_CRMPopupModel.h"

#include "app/core/texts/NumberExtensions.h"
#include "app/core/texts/Utils_Strings.h"
#include "app/features/crm/CrmTexts.h"
#include "runtime/data/Format.h"

namespace App {

namespace {

using Model = OV_CRMPopupModel;
using Offer = Model::OfferData;
using Benefit = ExtraBenefitData;
constexpr bool Mandatory = true;

// The bonus tag works without any offer; the others need one at the given position. An unknown
// name or a missing offer gives an empty text, which removes the tag from the sentence.
std::string GetValueByTag(std::string_view tag, const Model& model, std::size_t position) {
    using NumberExtensions::FormatWithCommas;
    if (tag == "bonus") return FormatWithCommas(model.BonusCoins);
    if (position >= model.Offers.size()) return {};
    const Offer& offer = model.Offers[position];
    if (tag == "price") return FormatNumber(offer.Price);
    if (tag == "was_price") return FormatNumber(offer.PriceWas);
    if (tag == "value") return FormatWithCommas(offer.Value);
    if (tag == "was_value") return FormatWithCommas(offer.ValueWas);
    return {};
}

// Only the first tag's name counts, wherever it stands. It sees what was read before it.
void ReadWithTags(const KeyValueObject& from, std::string_view key, std::string& text, const Model& model,
                  std::size_t position = 0) {
    // A missing key leaves the target text as it was.
    if (!from.Read(key, text)) return;
    const std::size_t open = text.find('<');
    if (open == text.npos) return;
    // In "Get <value> now" the bracket is at 4 and the next one at 10, so five letters from 5 on
    // are taken: "value". If no bracket follows, substr takes the rest; the tag built from it is
    // not in the text, which then stays unchanged.
    const std::string name = text.substr(open + 1, text.find_first_of("<>", open + 1) - open - 1);
    const std::string tag = "<" + name + ">", value = GetValueByTag(name, model, position);
    // Each occurrence of this one tag is replaced. Stepping over the inserted value keeps it from
    // being searched itself; an empty value needs no step, since the text has become shorter. In
    // "<value> for <price>" the second tag remains as it is.
    for (std::size_t at = 0; (at = text.find(tag, at)) != text.npos; at += value.size())
        text.replace(at, tag.size(), value);
}

// The target stays empty when the key cannot be read, so users of the model can tell a missing
// value from a zero.
template <class T>
void ReadOptional(const KeyValueObject& from, std::string_view key, std::optional<T>& target) {
    if (T value{}; from.Read(key, value)) target = std::move(value);
}

void ParseOffersData(const KeyValueObject& definition, Model& model) {
    for (std::string_view key : {"offer_1", "offer_2", "offer_3"}) {
        KeyValueObject from;
        // Missing offers leave no gap: with offer_1 and offer_3 alone, the latter gets position 1.
        // CrmPopup::Purchase uses its button index as this position.
        if (!definition.Read(key, from)) continue;
        const std::size_t position = model.Offers.size();
        // The reference holds until the next emplace_back, so it must not be kept beyond this
        // pass.
        Offer& offer = model.Offers.emplace_back();
        from.Read("genKey", offer.Signature);
        from.Read("price", offer.Price);
        from.Read("product_id", offer.ProductID);
        from.Read("was_price", offer.PriceWas);
        from.Read("total_value", offer.Value);
        from.Read("was_value", offer.ValueWas);
        from.Read("vip", offer.VipPoints);
        // The texts come after the numbers because their tags are looked up in this same offer
        // through its position; read earlier, a price tag would show the default amount.
        ReadWithTags(from, "title", offer.Title, model, position);
        ReadWithTags(from, "price_txt", offer.PriceText, model, position);
        ReadWithTags(from, "value_txt", offer.ValueText, model, position);
        ReadWithTags(from, "btn_txt", offer.ButtonText, model, position);
        from.Read("url", offer.ImgURL);
    }
}

// The bonus coins read here are needed by the tags in ParseTextsData and ParseButtonsData and by
// the "coins" benefit, so this step goes before them.
void ParseBasicData(const KeyValueObject& from, Model& model) {
    from.Read("b_coins", model.BonusCoins);
    from.Read("buid", model.BonusGeneratedKey);
    from.Read("triggers", model.Triggers);
    from.Read("popup_id", model.PopupID);
    from.Read("popup_name", model.PopupName);
    from.Read("template_id", model.TemplateID);
    from.Read("bg_img", model.BackgroundImgURL);
    from.Read("second_img", model.SecondaryImgURL);
    from.Read("data_1", model.Data1);
    from.Read("data_2", model.Data2);
    ReadOptional(from, "timer", model.TimeLeft);
}

void ParseTextsData(const KeyValueObject& from, Model& model) {
    int number = 0;
    // The counter rises before it is used, so the keys run from txt_1 to txt_5 in the order of the
    // list. No position is given, so offer tags in these texts refer to the first offer.
    for (std::string* text : {&model.Text1, &model.Text2, &model.Text3, &model.Text4, &model.Text5})
        ReadWithTags(from, fmt::format("txt_{}", ++number), *text, model);
    ReadWithTags(from, "footer_txt", model.FooterText, model);
}

void ParseButtonsData(const KeyValueObject& from, Model& model) {
    from.Read("btn_img", model.ButtonImgURL);
    ReadWithTags(from, "btn_caption", model.ButtonText, model);
    // The number is cast without a check against the known links; one that no case handles reaches
    // the default branch of CrmPopup::FollowLink. Without the key the model keeps its default
    // link.
    if (int64_t link = 0; from.Read("btn_lnk", link)) model.ButtonLink = eButtonLinks(int32_t(link));
    from.Read("has_close_btn", model.HasCloseButton);
    from.Read("cbtn_img", model.CloseButtonImgURL);
}

void ParseVideoData(const KeyValueObject& from, Model& model) {
    ReadOptional(from, "play_option", model.PlayOption);
    ReadOptional(from, "video_url", model.VideoURL);
    ReadOptional(from, "cover_image", model.CoverImage);
}

template <class T>
T ExtraBenefit(const KeyValueObject& definition, std::string_view key) {
    T value{};
    // Amounts lie in the nested "extra_benefits" object, not beside the names. If the object or
    // the key is missing, the value stays zero or an empty array, which the callers treat as no
    // benefit.
    if (KeyValueObject extras; definition.Read("extra_benefits", extras, Mandatory)) extras.Read(key, value, Mandatory);
    return value;
}

Benefit ParseMiniGame(const KeyValueObject& from) {
    Benefit game{.ExtraBenefitType = eExtraBenefitType::MiniGame};
    // The id comes as a number but is kept as text, so 7 becomes "7". A game without an id is
    // still returned.
    if (int32_t id = 0; from.Read("game_id", id, Mandatory)) game.MiniGameId = std::to_string(id);
    from.Read("multiplier", game.MiniGameMultiplier, Mandatory);
    from.Read("icon", game.BenefitIconUrl, Mandatory);
    return game;
}

// Turns one name from a benefit line into entries at the end of that line. One name may add
// several, as with mini games, or none if it is unknown or its amount is not above zero.
void ParseBenefit(std::string_view name, const KeyValueObject& from, const Model& model, std::vector<Benefit>& line) {
    const auto add = [&](eExtraBenefitType type, double value) {
        if (value > 0) line.push_back({.ExtraBenefitType = type, .BenefitValue = value});
    };
    // With offers present the first one supplies coins and points, even when the bonus is set: an
    // offer of 5000 and a bonus of 200 give 5000. "vips" without an offer adds nothing.
    const Offer* offer = model.Offers.empty() ? nullptr : &model.Offers.front();
    if (name == "coins") {
        add(eExtraBenefitType::Coins, offer ? offer->Value : model.BonusCoins);
    } else if (name == "vips" && offer) {
        add(eExtraBenefitType::VipPoints, double(offer->VipPoints));
    } else if (name == "blast_picks") {
        add(eExtraBenefitType::BlastPicks, double(ExtraBenefit<int64_t>(from, "blast_extra_picks")));
    } else if (name == "lottery_tickets") {
        // Tickets have a field of their own, so they do not go through add, but the rule of
        // dropping zero and negative amounts is the same.
        if (const auto tickets = ExtraBenefit<int64_t>(from, "lottery_tickets"); tickets > 0)
            line.push_back({.ExtraBenefitType = eExtraBenefitType::LotteryTickets, .LotteryTickets = tickets});
    } else if (name == "mini_games") {
        // Elements that are not objects are passed over.
        for (const KeyValue& element : ExtraBenefit<KeyValueArray>(from, "mini_games"))
            if (auto* game = std::get_if<KeyValueObject>(&element.value)) line.push_back(ParseMiniGame(*game));
    }
}

// Keeps the order in which the server names the benefits. Entries that are no strings are skipped,
// and blanks around a name are cut off, since ParseBenefit compares exactly. A missing key gives
// an empty line.
std::vector<Benefit> ParseExtraBenefitsData(const KeyValueObject& from, std::string_view key, const Model& model) {
    KeyValueArray names;
    from.Read(key, names);
    std::vector<Benefit> line;
    for (const KeyValue& element : names)
        if (auto* name = std::get_if<std::string>(&element.value))
            ParseBenefit(Utils_Strings::Trimmed(*name), from, model, line);
    return line;
}

}

// Here "offers" is one list and "first_line" and "second_line" hold whole benefits, whereas Parse
// reads offer_1 to offer_3 and lists of names. A new field that is needed both ways has to be
// added in both places.
JSON_FIELDS(Offer, Optional("genKey", &Offer::Signature), Optional("title", &Offer::Title),
            Optional("price", &Offer::Price), Optional("product_id", &Offer::ProductID),
            Optional("was_price", &Offer::PriceWas), Optional("price_txt", &Offer::PriceText),
            Optional("total_value", &Offer::Value), Optional("was_value", &Offer::ValueWas),
            Optional("value_txt", &Offer::ValueText), Optional("vip", &Offer::VipPoints),
            Optional("btn_txt", &Offer::ButtonText), Optional("url", &Offer::ImgURL))
JSON_FIELDS(Benefit, Optional("type", &Benefit::ExtraBenefitType), Optional("icon", &Benefit::BenefitIconUrl),
            Optional("text", &Benefit::BenefitText), Optional("value", &Benefit::BenefitValue),
            Optional("game_id", &Benefit::MiniGameId), Optional("multiplier", &Benefit::MiniGameMultiplier),
            Optional("lottery_tickets", &Benefit::LotteryTickets), Optional("scratchCards", &Benefit::ScratchCard))
JSON_FIELDS(Model, Optional("popup_id", &Model::PopupID), Optional("popup_name", &Model::PopupName),
            Optional("template_id", &Model::TemplateID), Optional("bg_img", &Model::BackgroundImgURL),
            Optional("second_img", &Model::SecondaryImgURL), Optional("txt_1", &Model::Text1),
            Optional("txt_2", &Model::Text2), Optional("txt_3", &Model::Text3), Optional("txt_4", &Model::Text4),
            Optional("txt_5", &Model::Text5), Optional("footer_txt", &Model::FooterText),
            Optional("btn_img", &Model::ButtonImgURL), Optional("btn_caption", &Model::ButtonText),
            Optional("btn_lnk", &Model::ButtonLink), Optional("has_close_btn", &Model::HasCloseButton),
            Optional("cbtn_img", &Model::CloseButtonImgURL), Optional("data_1", &Model::Data1),
            Optional("data_2", &Model::Data2), Optional("timer", &Model::TimeLeft),
            Optional("b_coins", &Model::BonusCoins), Optional("buid", &Model::BonusGeneratedKey),
            Optional("triggers", &Model::Triggers), Optional("offers", &Model::Offers),
            Optional("first_line", &Model::ExtraBenefitsTop), Optional("second_line", &Model::ExtraBenefitsBottom),
            Optional("video_url", &Model::VideoURL), Optional("play_option", &Model::PlayOption),
            Optional("cover_image", &Model::CoverImage))

CrmPopupModelPtr OV_CRMPopupModel::Parse(const KeyValueObject& definition) {
    auto model = std::make_shared<Model>();
    // Offers go first, since nearly all tags read from them.
    ParseOffersData(definition, *model);
    ParseBasicData(definition, *model);
    ParseTextsData(definition, *model);
    ParseButtonsData(definition, *model);
    ParseVideoData(definition, *model);
    // Both lines need the offers and the bonus coins, so they come after those are read.
    model->ExtraBenefitsTop = ParseExtraBenefitsData(definition, "first_line", *model);
    model->ExtraBenefitsBottom = ParseExtraBenefitsData(definition, "second_line", *model);
    return model;
}

bool OV_CRMPopupModel::HasTrigger(CrmTrigger trigger) const {
    // Triggers are kept as the server's texts, so the enum value is compared by its exact name;
    // names the enum does not know simply match nothing.
    return std::find(Triggers.begin(), Triggers.end(), EnumName(trigger)) != Triggers.end();
}

// The top line comes before the bottom one, and a benefit named in both appears twice. The result
// is a copy that the caller may keep or change without touching the model.
std::vector<ExtraBenefitData> OV_CRMPopupModel::AllBenefits() const {
    auto all = ExtraBenefitsTop;
    all.insert(all.end(), ExtraBenefitsBottom.begin(), ExtraBenefitsBottom.end());
    return all;
}

}
