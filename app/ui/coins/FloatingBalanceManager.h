// How every reward outside a spin reaches the balance. The coins count exactly once, whatever profile arrives meanwhile
// and however their view ends; features neither register them with the balance manager nor add them.
//
// The server has just answered that it paid:
//
//     _floatingBalance->GiveCoins(_button->Position(), answer.Coins).WithCoinsPanel().WithLogTag("LEVEL UP").Show();
//
// It has paid, and the player collects later, or never:
//
//     _prize = _floatingBalance->Expect(answer.Coins, "SCRATCH CARD"); // `PendingCoins _prize;`, a member of the view
//     _prize.Fly(_button->Position()).WithCoinsPanel().WithTint().WithCallback(*this, [this] { ClosePopup(); }).Show();
#pragma once

#include "app/lobby/ILobbyManager.h"
#include "app/net/data/BalanceManager.h"
#include "app/ui/assets/IAddressablesManager.h"
#include "app/ui/coins/FloatingBalanceBuilder.h"
#include "app/ui/coins/FloatingBalanceView.h"
#include "app/ui/stage/CamerasManager.h"
#include "app/ui/stage/LastingView.h"

namespace App {

class FloatingBalanceManager : public IInitializable, public Owner {
public:
    void Initialize() override;

    // `isTotalAmount`: the amount is the balance to reach.
    FloatingBalanceBuilder GiveCoins(Vec3 origin, double amount, bool isTotalAmount = false);
    // From the moment that the server is known to have booked them, and not before.
    [[nodiscard]] PendingCoins Expect(double amount, std::string logTag);
    // A prize that the balance holds already, as one that came with the login: it flies, and nothing is added.
    FloatingBalanceBuilder ShowCoins(Vec3 origin, double amount);

    // None before the first lobby; until then coins arrive at once.
    LastingView<FloatingBalanceView> View;

private:
    friend class PendingCoins;
    void LoadView();

    Injected<IBalanceManager> _balanceManager;
    Injected<IAddressablesManager> _addressablesManager;
    Injected<ILobbyManager> _lobbyManager;
    Injected<CamerasManager> _camerasManager;
};

}
