/*
 * Ties the keys of themes, promo boxes and popups to their records.
 */
#include "app/net/models/ContentResponses.h"

#include "runtime/data/JsonFields.h"

namespace App {

// The key is "data" here and "Data" for promo boxes.
JSON_FIELDS_DERIVED(FeaturesThemesResponse, BaseResponse, Optional("data", &FeaturesThemesResponse::Data))
JSON_FIELDS_DERIVED(PromoBoxesResponse, BaseResponse, Optional("Data", &PromoBoxesResponse::Data))
JSON_FIELDS_DERIVED(PopupsResponse, BaseResponse, Optional("popups", &PopupsResponse::Popups),
                    Optional("trigger", &PopupsResponse::Trigger))

}
