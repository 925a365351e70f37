/*
 * Maps two server answers from JSON to their structs and ties each to the command that it answers.
 */
#include "app/features/purchases/PurchaseResponses.h"

#include "app/net/requests/ServerCommands.h"
#include "app/net/responses/BaseResponseService.h"

namespace App {

JSON_FIELDS_DERIVED(GetInAppProductsResponse, BaseResponse, Optional("products", &GetInAppProductsResponse::Products))

using Verdict = VerifyPurchasingResponse;
// Two keys differ from their members: Signature is read from "generatedKey" and Seller from
// "feature".
JSON_FIELDS_DERIVED(Verdict, BaseResponse, Optional("success", &Verdict::IsSuccess),
                    Optional("productId", &Verdict::ProductId), Optional("generatedKey", &Verdict::Signature),
                    Optional("feature", &Verdict::Seller))

RESPONSE_SERVICE(GetInAppProductsResponseService, GetInAppProductsResponse, ServerCommands::GetInAppProducts)
RESPONSE_SERVICE(VerifyPurchasingResponseService, VerifyPurchasingResponse, ServerCommands::VerifyPurchasing)

}
