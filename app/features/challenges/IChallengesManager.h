// The player's challenges, as the server last listed them.
#pragma once

#include "app/features/challenges/ChallengeData.h"
#include "runtime/streams/Property.h"

namespace App {

struct IChallengesManager {
    Property<std::optional<std::vector<ChallengeData>>> Challenges; // none before the first list
};

}
