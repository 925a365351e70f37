// For `./test views`: every sample, or the one view that VIEW names, as `./play --show` brings it up.
#pragma once

namespace Tests {

void AddViews(); // as tests, once all samples are known; none unless VIEW is set

}
