/*
 * Turns a server reply about promotional popups into models and passes them on once the screen is
 * free. Execute chooses a branch by the keys of the reply; definitions go through
 * PrepareShowPopups into the ShowPopups routine, which waits and then parses them one after
 * another. A reply that has only a trigger ends in OnNothingConfigured, which may queue the store.
 * Branches that end without a popup take the crown loading down themselves.
 */
#include "app/features/crm/ParseGetPopupsCommand.h"

#include "app/core/events/EventsManager.h"
#include "app/core/events/NotificationNames.h"
#include "app/core/start/Services.h"
#include "app/core/texts/NumberExtensions.h"
#include "app/features/crm/CRM_SystemController.h"
#include "app/net/WithoutSecrets.h"
#include "app/ui/screens/ScreenManager.h"

namespace App {

REGISTER_SERVICE(App, ParseGetPopupsCommand)

namespace {

constexpr double PauseAfterGame = 0.5; // seconds
constexpr std::string_view StoreScreen = "StoreScreen";

}

void ParseGetPopupsCommand::Initialize() {
    EventsManager::Instance().MapCommand(
        NotificationNames::c_ParseGetPopups,
        Bound(*this, [this](const ServerClient::Message& reply) { Execute(reply.parameters.Read()); }));
}

// The keys are tried in order: "popup" wins over "popups", and both win over "trigger". An empty
// "popups" list is a full answer, so a trigger beside it is not looked at.
void ParseGetPopupsCommand::Execute(const KeyValueObject& reply) {
    Log::Info("ParseGetPopupsCommand: {}", WithoutSecrets(reply.ToJson().View().Write()));
    if (KeyValueObject popup; reply.Read("popup", popup)) return PrepareShowPopups({std::move(popup)});
    if (KeyValueArray popups; reply.Read("popups", popups)) {
        if (!popups.empty()) return PrepareShowPopups(std::move(popups));
        EventsManager::Instance().Publish(NotificationNames::c_HasPopupConfigured, false);
        Log::Info("No Popups");
        return _loadingManager->RemoveCrownLoading("ParseGetPopupsCommand no popup configured");
    }
    if (std::string trigger; reply.Read("trigger", trigger)) return OnNothingConfigured(trigger);
    _loadingManager->RemoveCrownLoading("ParseGetPopupsCommand nothing found");
}

void ParseGetPopupsCommand::PrepareShowPopups(KeyValueArray definitions) {
    StartRoutine(*this, ShowPopups(std::move(definitions)));
    EventsManager::Instance().Publish(NotificationNames::c_HasPopupConfigured, true);
}

void ParseGetPopupsCommand::OnNothingConfigured(std::string_view trigger) {
    _loadingManager->RemoveCrownLoading("ParseGetPopupsCommand trigger");
    if (trigger == EnumName(CrmTrigger::out_of_coins)) OpenStore();
}

// The last coins may still win, or have brought a level.
void ParseGetPopupsCommand::OpenStore() {
    const auto coins = [this] { return _balanceManager->CurrentBalance().Value() + _balanceManager->CoinsInFlight(); };
    // The sum is taken when the store is queued and compared when its turn comes. With 0 coins at
    // first and 500 by then, the store stays away; with the same sum or less it opens.
    _turns->Show(*this, {.name = std::string(StoreScreen), .kind = TurnKind::Asked}, [this, coins, left = coins()] {
        if (coins() <= left) _screenManager->DisplayOnce(StoreScreen);
    });
}

Routine ParseGetPopupsCommand::ShowPopups(KeyValueArray definitions) {
    while (_ftueManager->IsActive())
        co_await NextFrame();
    // A loop and not a single wait, because another game cover may come up during the pause; the
    // routine goes on only if none is there after it.
    while (_covers->Has({CoverKind::Game})) {
        co_await Until([this] { return !_covers->Has({CoverKind::Game}); });
        co_await Seconds(PauseAfterGame);
    }
    while (_loadingManager->Visible.Value())
        co_await NextFrame();
    for (const KeyValue& element : definitions)
        if (auto* definition = std::get_if<KeyValueObject>(&element.value))
            ParseAndDisplayPopupData(*definition);
        else
            _loadingManager->RemoveCrownLoading("ParseGetPopupsCommand no definition");
}

void ParseGetPopupsCommand::ParseAndDisplayPopupData(const KeyValueObject& definition) {
    Log::Info("popup json: {}", WithoutSecrets(definition.ToJson().View().Write()));
    const CrmPopupModelPtr model = OV_CRMPopupModel::Parse(definition);
    InsertBonus(*model);
    // Comes after InsertBonus so that the tracked copy of the model holds the bonus, and before
    // the scene check so that a popup refused there is still reported.
    _popupEventsManager->CrmPopupRequested(*model);
    const auto mayShow = [this](const std::string& trigger) { return _crmManager->IsCrmPopupCorrectScene(trigger); };
    // One fitting trigger is enough. A model without triggers counts as the wrong scene, since
    // none_of is true for an empty list.
    if (std::none_of(model->Triggers.begin(), model->Triggers.end(), mayShow)) {
        Log::Info("Attempted to display CRM Popup on wrong scene.");
        _loadingManager->RemoveCrownLoading("ParseGetPopupsCommand wrong scene");
    } else if (CRM_SystemController::Instance) {
        CRM_SystemController::PushCRMPopup(model);
    } else {
        _crmManager->EnqueuePopup(model);
    }
}

// Changes the model only if the missed bonus belongs to this popup. A key from the server is kept,
// but the coins and Text3 are overwritten; a missed bonus without a value gives 0 coins.
void ParseGetPopupsCommand::InsertBonus(OV_CRMPopupModel& model) const {
    const auto& missed = _bonusManager->Missed();
    if (!missed || missed->PopupId != model.PopupID) return;
    if (model.BonusGeneratedKey.empty()) model.BonusGeneratedKey = missed->Key; // another may be held when it comes
    model.BonusCoins = missed->Value.value_or(0);
    model.Text3 = NumberExtensions::FormatWithCommas(model.BonusCoins);
}

}
