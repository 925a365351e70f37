/*
 * Maps the error that derived answers share to its key.
 */
#include "app/net/models/BaseResponse.h"

#include "runtime/data/JsonFields.h"

namespace App {

JSON_FIELDS(BaseResponse, Optional("error", &BaseResponse::Error))
JSON_FIELDS_DERIVED(EmptyResponse, BaseResponse)

}
