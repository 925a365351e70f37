// The inbox's button in the top bar, and the panel that it opens.
#include "app/features/inbox/InboxMessageItem.h"
#include "app/lobby/tophud/HudButton.h"
#include "app/ui/ViewSample.h"
#include "app/ui/assets/IAddressablesManager.h"
#include "runtime/templates/Expose.h"
#include "runtime/templates/Template.h"
#include "runtime/ui/Layout.h"
#include "runtime/ui/ScrollView.h"

namespace App {

// The top bar's button. It follows NewCount for its picture, label and badge, and leaves opening
// or closing to InboxManager, so a tap while the inbox is open closes it.
class InboxHudButton : public HudButton {
public:
    void OpenInbox() { _inboxManager->OpenInbox(); }

private:
    void Awake() override {
        HudButton::Awake();
        _inboxManager->NewCount.Subscribe(*this, &InboxHudButton::ShowCount);
    }
    void ShowCount(int count) {
        // Anything below 1 counts as nothing new: regular picture, empty label, no badge.
        _imageTarget->SetSprite(count < 1 ? _regularImage : _notifiedImage);
        _notificationCountLabel->SetText(count < 1 ? "" : std::to_string(count));
        _badge->SetActive(count >= 1);
    }

    Ref<Image> _imageTarget;
    Asset<Sprite> _regularImage, _notifiedImage;
    Ref<Text> _notificationCountLabel;
    Ref<SceneObject> _badge;
    Injected<InboxManager> _inboxManager;
};
EXPOSE(InboxHudButton, HudButton, _imageTarget, _regularImage, _notifiedImage, _notificationCountLabel, _badge,
       OpenInbox)

class InboxView : public Component {
public:
    void CloseInbox() { _inboxManager->CloseInbox(); }

private:
    // Compared with the container's child count, in which the header is one: two messages fit, a
    // third makes the list scroll.
    static constexpr int RowsThatFit = 3; // with the header

    void Awake() override;
    void Open();
    void ShowMessages();
    void RefreshScrolling();
    void ShowPanel(const SceneObject& shown);

    Asset<Template> _headerPrefab, _regularMessagePrefab, _monetizationMessagePrefab;
    float _autoScrollDuration = 0.3f;
    Ref<SceneObject> _activeToggle, _messagesContainer, _loadingPanel, _noMessagesPanel, _messagesPanel;
    Ref<ScrollView> _scrollRect;

    Injected<InboxManager> _inboxManager;
    Injected<Container> _container;
    // Owns the wait for the pictures, for one opening at a time.
    Owner _opening;
    TweenHandle _autoScroll;
};
EXPOSE(InboxView, Component, _headerPrefab, _regularMessagePrefab, _monetizationMessagePrefab, _autoScrollDuration,
       _activeToggle, _messagesContainer, _loadingPanel, _noMessagesPanel, _messagesPanel, _scrollRect, CloseInbox)

void InboxView::Awake() {
    _activeToggle->SetActive(false);
    _inboxManager->OnInboxOpen.Subscribe(*this, [this] { Open(); });
    _inboxManager->OnInboxClose.Subscribe(*this, [this] {
        // Closing during loading ends the wait; otherwise the list would be built behind a closed
        // panel.
        _opening.EndOwned();
        _activeToggle->SetActive(false);
    });
    // The recount is put off because the destroyed item may still be among the container's
    // children when the command runs.
    _inboxManager->OnMessageRemovedByUser.Subscribe(*this, [this] { After(*this, 0, [this] { RefreshScrolling(); }); });
    // The view is loaded asynchronously, so the inbox may have been opened before it could
    // subscribe.
    if (_inboxManager->IsOpen.Value()) Open();
}

void InboxView::Open() {
    _activeToggle->SetActive(true);
    ShowPanel(*_loadingPanel);
    // The loading panel stands until no message waits for its pictures.
    _inboxManager->AllAssetsReady.FirstEquals(true).Subscribe(_opening, [this] { ShowMessages(); });
}

void InboxView::ShowPanel(const SceneObject& shown) {
    // Panels are compared by address, so exactly the one passed in is active and the other two are
    // hidden.
    for (auto& panel : {_loadingPanel, _noMessagesPanel, _messagesPanel})
        panel->SetActive(panel.Get() == &shown);
}

void InboxView::ShowMessages() {
    ShowPanel(_inboxManager->InboxMessages().empty() ? *_noMessagesPanel : *_messagesPanel);
    // The loop ends only because DestroyNow takes the child out immediately; a deferred Destroy
    // would leave the count unchanged.
    while (_messagesContainer->ChildCount() > 0)
        _messagesContainer->Child(0).DestroyNow();
    const Placement inList{.parent = _messagesContainer.Get(), .container = _container.Get()};
    // The header is always the first child, even with no messages, and RefreshScrolling counts on
    // it.
    Instantiate(*_headerPrefab, inList);
    for (auto& [id, message] : _inboxManager->InboxMessages()) {
        SceneObject& item =
            Instantiate(message.IsMonetizationMessage ? *_monetizationMessagePrefab : *_regularMessagePrefab, inList);
        item.SetName(id);
        // Both components need their Init: the item to show the message, the tracker to know which
        // id to report.
        item.Get<InboxMessageItem>()->Init(message);
        item.Get<InboxMessageViewTracker>()->Init(message);
    }
    Layout::Now(*_messagesContainer); // before an item is taken for seen where it does not stand
    _scrollRect->SetVerticalPosition(1);
    After(*this, 0, [this] { RefreshScrolling(); });
}

void InboxView::RefreshScrolling() {
    // A tween still running from an earlier removal would switch scrolling off when it completes,
    // so it is stopped before anything is decided.
    _autoScroll.Stop();
    if (_messagesContainer->ChildCount() > RowsThatFit) return _scrollRect->SetEnabled(true);
    // A single child is the header alone: the last message has gone.
    if (_messagesContainer->ChildCount() == 1) ShowPanel(*_noMessagesPanel);
    // The remaining rows fit, so the content glides back to 0 first and scrolling is disabled only
    // on arrival. Header and two messages make 3 children and come here; with three messages there
    // are 4 and the list stays scrollable.
    _autoScroll = Tween::Value(*this, _scrollRect->ContentPosition().y, 0, _autoScrollDuration,
                               [this](float y) {
                                   _scrollRect->SetContentPosition({_scrollRect->ContentPosition().x, y});
                               })
                      .SetEase(Ease::InOutCubic)
                      .OnComplete([this] { _scrollRect->SetEnabled(false); });
}

// Puts the inbox view under its own object once the addressable asset has loaded; a failure is
// logged and leaves the inbox without a panel.
class InboxLoader : public Component {
private:
    void Start() override {
        auto create = [this](const Asset<Template>& view) {
            Instantiate(*view, {.parent = &Object(), .container = _container.Get()});
        };
        _addressablesManager->GetViewAsset("InboxView").Then(*this, create, [](const AsyncError& error) {
            Log::Error("InboxView: Couldn't load addressable view {}", error.what());
        });
    }

    Injected<IAddressablesManager> _addressablesManager;
    Injected<Container> _container;
};
EXPOSE(InboxLoader, Component)

namespace {

// Opens the inbox through the manager, the same way as the button does.
const ViewSample sample("InboxView", [](Container& services) { services.Resolve<InboxManager>().OpenInbox(); },
                        {"inbox"});

}

}
