/*
 * Stores purchases as numbered groups of three settings. Keep, the verdict handler and Replay each
 * start from Load, and the first two write the changed list back whole through Save, so no list is
 * held in memory between calls. Replaying needs both an initialized store and a login, which is
 * why the login subscription is made inside the handler for the store.
 */
#include "app/features/purchases/PurchaseRecovery.h"

#include "app/core/start/Services.h"
#include "runtime/core/Log.h"
#include "runtime/data/Settings.h"

namespace App {

REGISTER_SERVICE(App, PurchaseRecovery)

namespace {

constexpr std::string_view PlayerPrefsKeyReceipt = "PlayerPrefsKeyReceipt",
                           PlayerPrefsKeyGeneratedKey = "PlayerPrefsKeyGeneratedKey",
                           PlayerPrefsKeyProductId = "PlayerPrefsKeyProductId";

using Records = std::vector<PurchaseProcessingEventArgs>;

// The first purchase has the plain names; further ones are numbered.
std::string Item(std::string_view name, std::size_t place) {
    // Place 0 gives "PlayerPrefsKeyReceipt", place 1 gives "PlayerPrefsKeyReceipt.1".
    return place == 0 ? std::string(name) : fmt::format("{}.{}", name, place);
}

Records Load() {
    const Settings& kept = Settings::Protected();
    Records records;
    // The receipt marks a record's presence and the first missing number ends the list, so the
    // numbering must have no gaps.
    for (std::size_t i = 0; kept.Has(Item(PlayerPrefsKeyReceipt, i)); ++i)
        records.push_back({kept.Text(Item(PlayerPrefsKeyProductId, i)), kept.Text(Item(PlayerPrefsKeyReceipt, i)),
                           kept.Text(Item(PlayerPrefsKeyGeneratedKey, i))});
    return records;
}

Records Without(Records records, const std::string& key) {
    std::erase_if(records, [&](auto& record) { return record.Signature == key; });
    return records;
}

void Save(const Records& records) {
    Settings& kept = Settings::Protected();
    // The old names go first: if two records replaced three, a leftover receipt at place 2 would
    // be read as a record again.
    for (std::size_t i = Load().size(); i-- > 0;)
        for (auto name : {PlayerPrefsKeyReceipt, PlayerPrefsKeyGeneratedKey, PlayerPrefsKeyProductId})
            kept.Delete(Item(name, i));
    for (std::size_t i = 0; i < records.size(); ++i) {
        kept.SetText(Item(PlayerPrefsKeyReceipt, i), records[i].StoreReceipt);
        kept.SetText(Item(PlayerPrefsKeyGeneratedKey, i), records[i].Signature);
        kept.SetText(Item(PlayerPrefsKeyProductId, i), records[i].ProductId);
    }
}

}

void PurchaseRecovery::Initialize() {
    _events->OnPurchaseProcessing.Subscribe(*this, &PurchaseRecovery::Keep);
    // The record goes whatever the verdict was; only the signature is read here.
    _events->OnPurchaseVerificationCompleted.Subscribe(
        *this, [](const PurchaseVerificationCompletedEventArgs& verdict) { Save(Without(Load(), verdict.Signature)); });
    _events->OnInitializationSuccess.Subscribe(*this, [this](const PurchaseInitializationSuccessEventArgs& ready) {
        _store = ready.Controller;
        _connectionState->LoginState.WhereEquals(LoginState::LoggedIn).Subscribe(*this, &PurchaseRecovery::Replay);
    });
}

void PurchaseRecovery::Keep(const PurchaseProcessingEventArgs& purchase) {
    // Dropping the same signature first keeps a purchase that is announced again from being stored
    // twice.
    Records records = Without(Load(), purchase.Signature);
    records.push_back(purchase);
    Save(records);
}

void PurchaseRecovery::Replay() {
    // Load returns its own list, so the settings may change during the loop. An incomplete record
    // is passed over but stays stored.
    for (const auto& [productId, receipt, key] : Load())
        if (!productId.empty() && !receipt.empty() && !key.empty()) _events->RestorePurchase(productId, receipt, key);
}

void PurchaseRecovery::RestoreApplePurchases(std::function<void()> callback) {
    if (!_store) return callback();
    _store->Restore().Then(
        *this, [callback](bool) { callback(); },
        [callback](const AsyncError& error) {
            Log::Error("Purchasing: purchase restoration failed: {}", error.what());
            callback();
        });
}

}
