#include "app/core/start/Bindings.h"

#include "app/features/bonuscodes/IBonusManager.h"

namespace App {

namespace {

struct IdleBonusManager final : IBonusManager {
    const std::optional<MissedBonus>& Missed() const override { return none; }
    void SetBonusAvailable(std::string) override {}
    void SetBonus(MissedBonus) override {}
    void ClearMissedBonus() override {}
    void RequestBonus() override {}

    std::optional<MissedBonus> none;
};

}

void BindBonusManager(Container& services) {
    services.Bind<IdleBonusManager>().As<IBonusManager>();
}

}
