/*
 * Keeps the player's inbox in step with the server and holds back each message until its pictures
 * have answered. Server responses arrive through the subscriptions made in Initialize; lists and
 * additions pass through Load, which moves an id from the pending set into the shown messages.
 * Views read those messages once AllAssetsReady is true. In the other direction, seen ids are
 * collected, sent in batches while the inbox is open, and claims wait by id for their answer.
 */
#include "app/features/inbox/InboxManager.h"

#include "app/core/shortcuts/Saturating.h"
#include "app/core/start/Services.h"
#include "app/net/requests/IRequestService.h"
#include "app/net/requests/ServerCommands.h"
#include "app/ui/images/IImageDownloadManager.h"
#include "runtime/core/Repeat.h"
#include "runtime/core/Routine.h"

namespace App {

REGISTER_SERVICE(App, InboxManager)

namespace {

constexpr double ReportInterval = 2; // seconds

}

InboxManager::InboxManager() = default;
InboxManager::~InboxManager() = default;

void InboxManager::Initialize() {
    _lists->OnReceived().Subscribe(*this, &InboxManager::OnList);
    _additions->OnReceived().Subscribe(*this, [this](const AddInboxMessagesResponse& added) {
        if (added.Message) Load(*added.Message);
        TakeCount(added);
    });
    _removals->OnReceived().Subscribe(*this, [this](const RemoveInboxMessageResponse& removed) {
        Remove(removed.Id);
        TakeCount(removed);
    });
    _viewAnswers->OnReceived().Subscribe(*this, [this](const ViewInboxMessagesResponse& answer) { TakeCount(answer); });
    _claimAnswers->OnReceived().Subscribe(*this, &InboxManager::OnClaimed);
    Repeat(*this, ReportInterval, [this] {
        if (IsOpen.Value()) SendSeenMessagesIfAny();
    });
}

void InboxManager::OpenInbox() {
    if (IsOpen.Value()) return CloseInbox();
    IsOpen.Set(true);
    // Ids registered since the last sending go out now instead of at the next tick.
    SendSeenMessagesIfAny();
    OnInboxOpen.Execute();
}

void InboxManager::CloseInbox() {
    for (auto& [id, message] : _messages)
        if (_seenMessages.contains(id)) message.IsNewURL.clear(); // as the server would tell it from now on
    IsOpen.Set(false);
    OnInboxClose.Execute();
}

void InboxManager::SendSeenMessagesIfAny() {
    std::vector<std::string> ids;
    // Only an id new to the sent set is reported: with a and b seen and a already sent, the
    // request carries b alone. The sent set is never emptied here, so reopening the inbox repeats
    // nothing.
    for (auto& id : _seenMessages)
        if (_seenSentMessages.insert(id).second) ids.push_back(id);
    if (!ids.empty())
        _requestService->SendExtensionRequest(ServerCommands::ViewInboxMessage, KeyValueObject().Put("ids", ids));
}

void InboxManager::ClaimMessage(const std::string& id, std::function<void(bool)> onAnswer) {
    RegisterViewedMessage(id);
    // A second claim of the same id replaces the callback of the first.
    _claims[id] = std::move(onAnswer);
    _requestService->SendExtensionRequest(ServerCommands::ClaimInboxMessages, KeyValueObject().Put("uuid", id));
}

void InboxManager::CloseMonetizationMessage(const std::string& id) {
    _requestService->SendExtensionRequest(ServerCommands::CloseInboxMessage, KeyValueObject().Put("uuid", id));
    Remove(id);
}

// It follows every login: what it lacks has gone meanwhile.
void InboxManager::OnList(const GetInboxMessagesResponse& list) {
    if (list.Error) return;
    _messages.clear();
    _assetsPending.clear();
    // All ids are pending before the first Load. Otherwise a first message without pictures would
    // finish at once, empty the set and announce a list that still lacks the others.
    for (auto& message : list.Messages)
        _assetsPending.insert(message.Id);
    AllAssetsReady.Set(_assetsPending.empty());
    for (auto& message : list.Messages)
        Load(message);
    TakeCount(list);
}

void InboxManager::OnClaimed(const ClaimInboxMessageResponse& answer) {
    // The message goes whether or not the claim was paid; the callback learns which. Extracting
    // the callback before running it lets it run only once.
    Remove(answer.Id);
    if (auto claim = _claims.extract(answer.Id)) claim.mapped()(!answer.Error);
}

void InboxManager::TakeCount(const InboxCountResponse& response) {
    // A failed response keeps the last known count.
    if (!response.Error) NewCount.Set(response.NewMessagesCount);
}

// A picture that fails counts as ready: its message is shown without it.
void InboxManager::Load(InboxMessage message) {
    message.IsMonetizationMessage |= message.IsCloseable;
    if (message.TimerMilis)
        message.ExpirationTime = Saturating::FromNow<std::chrono::milliseconds>(*message.TimerMilis);
    _assetsPending.insert(message.Id);
    AllAssetsReady.Set(false);

    // The extra one belongs to the direct call at the end. With an icon and a new tag the count
    // reaches 3, so pictures that answer at once cannot finish the message inside the loop, and
    // one without pictures still finishes.
    auto waits = std::make_shared<int>(1);
    auto onReady = Bound(*this, [this, waits, message](const std::string&) {
        // An id that is no longer pending was removed while its pictures loaded, so it is not
        // stored.
        if (--*waits > 0 || !_assetsPending.erase(message.Id)) return;
        _messages[message.Id] = message;
        AllAssetsReady.Set(_assetsPending.empty());
    });
    for (auto& url : {message.IconURL, message.BackgroundURL, message.IsNewURL}) {
        if (url.find_first_not_of(" \t\r\n") == std::string::npos) continue;
        ++*waits;
        _imageDownloadManager->LoadImage(url, {}, onReady);
    }
    onReady(std::string());
}

void InboxManager::Remove(const std::string& id) {
    _messages.erase(id);
    _assetsPending.erase(id);
    AllAssetsReady.Set(_assetsPending.empty());
}

}
