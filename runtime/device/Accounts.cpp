/*
 * Plays an account provider's part out of PlatformScript: each request is answered after the
 * script's delay, or with the fault set for that call. Being signed in is one entry per provider
 * in the plain settings, holding the account's id; SignIn writes it and SignOut deletes it.
 * Readiness is kept apart from that, in Started, and Current needs both.
 */
#include "runtime/device/Accounts.h"

#include "runtime/data/Settings.h"
#include "runtime/device/PlatformScript.h"

namespace Runtime::Accounts {

namespace {

std::string SettingOf(AccountProvider provider) {
    return "Accounts." + std::string(EnumName(provider));
}

class Started : public FrameSystem {
public:
    // A provider that was never started gets a false entry here; Start writes through the returned
    // reference.
    static bool& Of(AccountProvider provider) { return World::Get().System<Started>()._providers[provider]; }
    void OnStep(FrameStep) override {}

private:
    std::map<AccountProvider, bool> _providers;
};

}

void SelectApp(AccountProvider provider, int index) {
    PlatformScript::Get().selectedApps[provider] = index;
}

Async<bool> Start(AccountProvider provider) {
    return PlatformScript::Get().Answer(PlatformCall::StartAccounts,
                                        [provider] { return Started::Of(provider) = true; });
}

bool IsReady(AccountProvider provider) {
    return Started::Of(provider);
}

std::optional<Account> Current(AccountProvider provider) {
    // An entry left by an earlier run does not count until Start has been answered.
    if (!IsReady(provider) || !Settings::Plain().Has(SettingOf(provider))) return std::nullopt;
    return PlatformScript::Get().accounts[provider];
}

Async<Account> SignIn(AccountProvider provider) {
    return PlatformScript::Get().Answer(PlatformCall::SignIn, [provider] {
        const Account& account = PlatformScript::Get().accounts[provider];
        // Only the id is stored; name, email and token come from the script each time.
        Settings::Plain().SetText(SettingOf(provider), account.id);
        return account;
    });
}

void SignOut(AccountProvider provider) {
    Settings::Plain().Delete(SettingOf(provider));
}

Async<bool> IsSignedIn(AccountProvider provider, std::string accountId) {
    return PlatformScript::Get().Answer(PlatformCall::CheckAccount, [provider, accountId = std::move(accountId)] {
        return Settings::Plain().Text(SettingOf(provider)) == accountId;
    });
}

}
