/*
 * Shows one message as a list item and carries out its buttons. Init copies the message and fills
 * pictures, texts and buttons; Update then runs the countdown and drops the item when time is up.
 * A claim waits for the server's answer before the item goes, while other actions start at once
 * and close the inbox. The tracker on the same object reports the message as viewed to
 * InboxManager, which sends the ids on.
 */
#include "app/features/inbox/InboxMessageItem.h"

#include "runtime/templates/Expose.h"
#include "runtime/templates/UnsetReferences.h"
#include "runtime/ui/ScrollView.h"

namespace App {

JSON_FIELDS(InboxMessageButtonTextMappingItem,
            JSON_KEYS(InboxMessageButtonTextMappingItem, InboxMessageActionType, ButtonText))
EXPOSE(InboxMessageItem, Component, _actionTypeButtonTextMap, _titleLabel, _textLabel, _timerLabel, _ctaText,
       _timerField, _closeButton, _ctaButton, _icon, _background, _newTag, Claim, Close)
OPTIONAL_REFERENCES(InboxMessageItem, _closeButton, _ctaButton, _ctaText, _icon, _background)
EXPOSE(InboxMessageViewTracker, Component)

void InboxMessageItem::Init(const InboxMessage& message) {
    // Stored first, since the calls below read the copy and not the parameter.
    _message = message;
    ShowPictures();
    _titleLabel->SetText(message.Title);
    _textLabel->SetText(message.Text);
    _timerField->SetActive(message.TimerMilis.has_value());
    ShowButtons();
    // Fills in the countdown at once, or drops a message that has already expired.
    Update();
}

// The template's own icon and background stand until the message's have come, or in their place.
void InboxMessageItem::ShowPictures() {
    if (_icon) _icon->Object().SetActive(!_message.IconURL.empty());
    if (_icon && !_message.IconURL.empty()) _imageDownloadManager->LoadImage(_message.IconURL, _icon);
    if (_background && !_message.BackgroundURL.empty())
        _imageDownloadManager->LoadImage(_message.BackgroundURL, _background);
    // The tag stays hidden until its picture is there; an empty name in the callback leaves it
    // hidden.
    _newTag->Object().SetActive(false);
    if (_message.IsNewURL.empty()) return;
    _imageDownloadManager->LoadImage(_message.IsNewURL, _newTag, Bound(*this, [this](const std::string& loaded) {
                                         if (loaded.empty()) return;
                                         _newTag->SetNativeSize();
                                         _newTag->Object().SetActive(true);
                                     }));
}

void InboxMessageItem::ShowButtons() {
    if (_closeButton) _closeButton->SetActive(_message.IsMonetizationMessage && _message.IsCloseable);
    if (!_ctaButton) return;
    _ctaButton->SetActive(_message.Action.ActionType != InboxMessageActionType::NONE);
    for (auto& [type, caption] : _actionTypeButtonTextMap)
        if (type == _message.Action.ActionType) return _ctaText->SetText(caption);
}

void InboxMessageItem::Update() {
    if (!_message.ExpirationTime) return;
    const auto left = *_message.ExpirationTime - Time::UtcNow();
    if (left.count() <= 0) return Drop();
    const int64_t seconds = std::chrono::floor<std::chrono::seconds>(left).count();
    // The text is rebuilt only when the whole second changes; the initial -1 never matches, as the
    // time left is positive here. 3725 seconds read 1:02:05.
    if (std::exchange(_secondsShown, seconds) != seconds)
        _timerLabel->SetText(fmt::format("{}:{:02}:{:02}", seconds / 3600, seconds / 60 % 60, seconds % 60));
}

void InboxMessageItem::Claim() {
    if (_message.Action.ActionType == InboxMessageActionType::CLAIM) {
        // The coins are paid also when the list was built anew meanwhile.
        auto onAnswer = [starter = _inboxActionStarter.Get(), action = _message.Action, origin = Object().Position(),
                         item = Ref<InboxMessageItem>(this)](bool isPaid) {
            if (isPaid) starter->StartClaim(action, origin);
            if (item) item->Drop();
        };
        return _inboxManager->ClaimMessage(_message.Id, onAnswer);
    }
    // The view is registered and sent before the action starts, and CloseInbox comes last so that
    // it already finds this id among the seen ones and clears its new tag.
    _inboxManager->RegisterViewedMessage(_message.Id);
    _inboxManager->SendSeenMessagesIfAny();
    _inboxActionStarter->StartAction(_message);
    _inboxManager->CloseInbox();
}

bool InboxMessageItem::HearsEveryTap() const {
    return _message.Action.ActionType == InboxMessageActionType::CLAIM && !_message.IsCloseable;
}

void InboxMessageItem::Close() {
    _inboxManager->CloseMonetizationMessage(_message.Id);
    Drop();
}

void InboxMessageItem::Drop() {
    // Listeners hear of the removal after the object is marked for destruction; InboxView puts off
    // its recount for that reason.
    Object().Destroy();
    _inboxManager->OnMessageRemovedByUser.Execute();
}

void InboxMessageViewTracker::Init(const InboxMessage& message) {
    _messageId = message.Id;
    // Without a scroll view above it the tracker has no list and never reports.
    if (auto* list = Object().GetInParents<ScrollView>()) _list = &list->Object();
}

void InboxMessageViewTracker::Update() {
    if (!_list) return;
    const Box item = Object().WorldRect(), list = _list->WorldRect();
    // Touching an edge is not yet inside: in a list from 0 to 600, an item from 450 to 600 does
    // not count, one from 440 to 590 does.
    if (item.max.y >= list.max.y || item.min.y <= list.min.y) return;
    _inboxManager->RegisterViewedMessage(_messageId);
    // One report is enough, so the per-frame check ends here.
    SetEnabled(false);
}

}
