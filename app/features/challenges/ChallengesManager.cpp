/*
 * Takes the running version of challenges from the first login that succeeds, and publishes the
 * list of challenges that the server sends. The version goes into the shared ChallengesSetting,
 * which ChallengesServiceOf reads at each match of a command, so the choice works without
 * registering services anew.
 */
#include "app/core/start/Services.h"

#include "app/features/challenges/ChallengesVersion.h"
#include "app/features/challenges/IChallengesManager.h"
#include "app/net/models/ZoneLoginResponse.h"

namespace App {

namespace {

class ChallengesManager : public IChallengesManager, public IInitializable, public Owner {
public:
    void Initialize() override {
        _loginResponses->OnReceived()
            .First([](const ZoneLoginResponse& login) { return !login.Error; })
            .Subscribe(*this, [this](const ZoneLoginResponse& login) {
                // A number outside 1 to 3, such as 0 or 4, leaves the setting at its default,
                // First.
                const bool isKnown = login.ChallengesVersion >= int(ChallengesVersion::First) &&
                                     login.ChallengesVersion <= int(ChallengesVersion::Indicator);
                if (isKnown) _setting->Version = ChallengesVersion(login.ChallengesVersion);
            });
        _responses->OnReceived().Subscribe(*this, [this](const ChallengesResponse& list) {
            // A failed answer keeps the last good list.
            if (!list.Error) Challenges.SetAndNotify(list.Challenges);
        });
    }

private:
    Injected<IResponseService<ZoneLoginResponse>> _loginResponses;
    Injected<IResponseService<ChallengesResponse>> _responses;
    Injected<ChallengesSetting> _setting;
};

}

REGISTER_SERVICE(App, ChallengesSetting)
REGISTER_SERVICE(App, ChallengesManager, IChallengesManager)

}
