// The lobby's banners. A page is told only to players who can follow it.
#include "runtime/data/NumberText.h"
#include "server/core/Offers.h"
#include "server/features/accounts/Accounts.h"
#include "server/slots/Machines.h"

namespace Server {

namespace {

constexpr int GoToMachine = 3;

// A page has to pass every test. A machine page is dropped if its machine cannot be found, with
// text that is no number looked up as 0. A page for guests is hidden from players who had the
// sign-up bonus, and one without a feature depends on the level alone.
bool Suits(Request& request, JsonView page) {
    const std::string_view feature = page["feature"].Text();
    if (page["action"].Integer() == GoToMachine &&
        !FindMachine(request.game, TextToInteger(page["value"].Text()).value_or(0)))
        return false;
    if (page["guests"].Bool() && HadSignUpBonus(request.player)) return false;
    return request.player.Level >= page["level"].Integer() && (feature.empty() || Offers(request.game, feature));
}

KeyValueObject Boxes(Request& request) {
    Json boxes = Json::Object();
    // While the feature is not offered the result is empty, though TellAtLogin still puts the key
    // into the login.
    if (!Offers(request.game, "promoboxes")) return {};
    for (auto& [position, given] : request.game.Facts("promoboxes")["boxes"].Entries()) {
        Json pages = Json::Array();
        for (auto& [number, page] : given.Entries()) {
            if (!Suits(request, page)) continue;
            Json told = Json::Object();
            told.Set("bg", Json::Of(fmt::format("{}/boxes/{}", request.game.address, page["picture"].Text())));
            told.Set("action", Json(page["action"]));
            told.Set("action_value", Json::Of(page["value"].Text()));
            pages.Add(std::move(told));
        }
        // Positions are numbered anew, counting only boxes that have pages left: if the second of
        // three has none, the third is told as "2", without a gap.
        if (pages.View().Count() > 0) boxes.Set(std::to_string(boxes.View().Count() + 1), std::move(pages));
    }
    return KeyValueObject::FromJson(boxes);
}

void TellAtLogin(Request& request, KeyValueObject& login) {
    login.Put("promo_boxes", Boxes(request));
}

void TellBoxes(Request& request) {
    request.Answer(Boxes(request));
}

const LoginPart login{TellAtLogin};
const Commands commands{{"GET_PROMO_BOXES", TellBoxes}};

}

}
