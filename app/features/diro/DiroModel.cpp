/*
 * Maps the server's JSON to the structs of the pot game and declares a response service for each
 * of its three commands: fetch the game, break a pot, cash out. The score fields are listed once,
 * and the answers to the first two commands build on them; the cash-out answer builds on
 * BaseResponse alone and adds just the sum. DiroManager takes the answers from these services and
 * keeps the resulting DiroModel for the views.
 */
#include "app/features/diro/DiroModel.h"

#include "app/net/requests/ServerCommands.h"
#include "app/net/responses/BaseResponseService.h"

namespace App {

// The keys are optional: the sample game sends a pot as pos 21 and type 0 with nothing else, so
// its step, multiplier and coins stay at the zeros of DiroPotModel. A pot without a type would
// read as a strike, the default there.
JSON_FIELDS(DiroPotModel, Optional("step", &DiroPotModel::Step), Optional("pos", &DiroPotModel::Pos),
            Optional("type", &DiroPotModel::Type), Optional("m", &DiroPotModel::Multiplier),
            Optional("coins", &DiroPotModel::Coins), Optional("coins_m", &DiroPotModel::CoinsMultiplied))
JSON_FIELDS(DiroGetResponse_OfferDetails, Optional("generatedKey", &DiroGetResponse_OfferDetails::GeneratedKey),
            Optional("productId", &DiroGetResponse_OfferDetails::ProductId))
JSON_FIELDS(DiroGetResponse_PurchaseOffer, Optional("price", &DiroGetResponse_PurchaseOffer::Price),
            Optional("offer", &DiroGetResponse_PurchaseOffer::Offer))

JSON_FIELDS_DERIVED(DiroScoreResponse, BaseResponse, Optional("sum_collected", &DiroScoreResponse::SumCollected),
                    Optional("current_strikes", &DiroScoreResponse::CurrentStrikes),
                    Optional("current_multiplier", &DiroScoreResponse::CurrentMultiplier),
                    Optional("current_step", &DiroScoreResponse::CurrentStep),
                    Optional("collected", &DiroScoreResponse::Collected),
                    Optional("purchaseOffer", &DiroScoreResponse::PurchaseOffer))
JSON_FIELDS_DERIVED(DiroGetResponse, DiroScoreResponse, Optional("diroId", &DiroGetResponse::DiroId),
                    Optional("max_strikes", &DiroGetResponse::MaxStrikes), Optional("theme", &DiroGetResponse::Theme),
                    Optional("strikes_penalty", &DiroGetResponse::StrikesPenalty),
                    Optional("multiplier_list", &DiroGetResponse::MultiplierList),
                    Optional("uncollected", &DiroGetResponse::Uncollected))
JSON_FIELDS_DERIVED(DiroCollectResponse, DiroScoreResponse, Optional("item", &DiroCollectResponse::Item))
JSON_FIELDS_DERIVED(DiroCashOutResponse, BaseResponse, Optional("sum_collected", &DiroCashOutResponse::SumCollected))

RESPONSE_SERVICE(DiroGetResponseService, DiroGetResponse, ServerCommands::DiroGet)
RESPONSE_SERVICE(DiroCollectResponseService, DiroCollectResponse, ServerCommands::DiroCollect)
RESPONSE_SERVICE(DiroCashOutResponseService, DiroCashOutResponse, ServerCommands::DiroCashOut)

}
