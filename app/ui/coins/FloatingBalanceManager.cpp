/*
 * Creates the coins' view at the first lobby and turns rewards into builders. GiveCoins goes
 * through Expect and PendingCoins::Fly, so its coins are booked before the builder exists;
 * ShowCoins books nothing.
 */
#include "app/ui/coins/FloatingBalanceManager.h"

#include "app/core/start/Services.h"

namespace App {

REGISTER_SERVICE(App, FloatingBalanceManager)

namespace {

// Logged for GiveCoins unless the chain sets a tag of its own.
constexpr std::string_view UnknownSource = "FLOATING COIN ANIMATION, UNKNOWN SOURCE";

}

void FloatingBalanceManager::Initialize() {
    _lobbyManager->IsLobbyScene.WhereEquals(true).Take(1).Subscribe(*this, [this] { LoadView(); });
}

void FloatingBalanceManager::LoadView() {
    auto create = [this](const Asset<Template>& original) {
        View.Create(*this, *original).Canvas->SetCamera(_camerasManager->View->HighestOrderCamera.Get());
    };
    // After a failure View stays empty, and FloatingBalanceBuilder::Show credits without a flight.
    _addressablesManager->GetViewAsset("FloatingBalanceView").Then(*this, create, [](const AsyncError& error) {
        Log::Error("FloatingBalanceManager: Couldn't load addressable view {}", error.what());
    });
}

FloatingBalanceBuilder FloatingBalanceManager::GiveCoins(Vec3 origin, double amount, bool isTotalAmount) {
    // With a balance of 1000 and a total of 1500, 500 fly. The balance is read before Expect
    // registers the difference.
    if (isTotalAmount) amount -= _balanceManager->CurrentBalance().Value();
    return Expect(amount, std::string(UnknownSource)).Fly(origin);
}

PendingCoins FloatingBalanceManager::Expect(double amount, std::string logTag) {
    return PendingCoins(*this, amount, std::move(logTag));
}

FloatingBalanceBuilder FloatingBalanceManager::ShowCoins(Vec3 origin, double amount) {
    // Empty PendingCoins make the later Credit do nothing.
    return FloatingBalanceBuilder(this, origin, amount, {});
}

}
