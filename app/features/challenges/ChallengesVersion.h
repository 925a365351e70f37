// The versions of challenges share their commands, so one of them runs: the one that the first login names.
#pragma once

#include "app/net/responses/BaseResponseService.h"

namespace App {

// The second version has two faces: slots of its own, or one feature indicator.
enum class ChallengesVersion { First = 1, Slots = 2, Indicator = 3 };

struct ChallengesSetting {
    ChallengesVersion Version = ChallengesVersion::First;
};

// Answers its command while the first (1) or the second version (2) runs.
template <class Response, const std::string_view& Command, int Generation>
class ChallengesServiceOf final : public BaseResponseService<Response> {
public:
    ChallengesServiceOf() : BaseResponseService<Response>(Command) {}
    bool MatchName(std::string_view command) override {
        return command == Command && Generation == (_setting->Version == ChallengesVersion::First ? 1 : 2);
    }

private:
    Injected<ChallengesSetting> _setting;
};

}
