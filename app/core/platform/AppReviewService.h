// The store's own form for rating the game. It takes a while to prepare, so whoever will need it asks early.
#pragma once

#include "app/Runtime.h"
#include "runtime/core/Routine.h"
#include "runtime/device/Reviews.h"

namespace App {

class AppReviewService : public Owner {
public:
    void PrepareReview();
    void DisplayReviewForm(); // once it is prepared. A later call of either takes the place of this one.

private:
    Routine ShowWhenPrepared();

    Reviews::Form _form; // serves once
    RoutineHandle _waiting;
};

}
