// The player's messages: those that are ready to show, how many are new, and what the server is told about them.
#pragma once

#include "app/features/inbox/InboxMessage.h"
#include "app/net/responses/IResponseService.h"
#include "runtime/data/OrderedMap.h"
#include "runtime/streams/Command.h"
#include "runtime/streams/Container.h"

#include <map>
#include <set>

namespace App {

class IImageDownloadManager;
class IRequestService;

class InboxManager : public IInitializable, public Owner {
public:
    InboxManager();
    ~InboxManager() override;
    void Initialize() override;

    const OrderedMap<std::string, InboxMessage>& InboxMessages() const { return _messages; }

    void OpenInbox(); // or closes it, when it is open
    void CloseInbox();
    void RegisterViewedMessage(const std::string& id) { _seenMessages.insert(id); }
    void SendSeenMessagesIfAny();
    // `onAnswer` runs once, however often it was asked; the server pays a message once, and refuses what it has no
    // more.
    void ClaimMessage(const std::string& id, std::function<void(bool isPaid)> onAnswer);
    void CloseMonetizationMessage(const std::string& id);

    Property<int> NewCount;
    Property<bool> IsOpen;
    Property<bool> AllAssetsReady{true}; // no message waits for its pictures
    Command<> OnInboxOpen, OnInboxClose, OnMessageRemovedByUser;

private:
    void OnList(const GetInboxMessagesResponse& list);
    void OnClaimed(const ClaimInboxMessageResponse& answer);
    void TakeCount(const InboxCountResponse& response);
    void Load(InboxMessage message);
    void Remove(const std::string& id);

    OrderedMap<std::string, InboxMessage> _messages;
    std::set<std::string> _assetsPending, _seenMessages, _seenSentMessages;
    std::map<std::string, std::function<void(bool)>> _claims;

    Injected<IResponseService<GetInboxMessagesResponse>> _lists;
    Injected<IResponseService<AddInboxMessagesResponse>> _additions;
    Injected<IResponseService<RemoveInboxMessageResponse>> _removals;
    Injected<IResponseService<ViewInboxMessagesResponse>> _viewAnswers;
    Injected<IResponseService<ClaimInboxMessageResponse>> _claimAnswers;
    Injected<IRequestService> _requestService;
    Injected<IImageDownloadManager> _imageDownloadManager;
};

}
