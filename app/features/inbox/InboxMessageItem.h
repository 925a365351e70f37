// One message in the inbox's list.
#pragma once

#include "app/features/inbox/InboxActionStarter.h"
#include "app/features/inbox/InboxManager.h"
#include "app/ui/images/IImageDownloadManager.h"
#include "runtime/input/LateTaps.h"
#include "runtime/text/Text.h"
#include "runtime/ui/Image.h"

namespace App {

struct InboxMessageButtonTextMappingItem {
    App::InboxMessageActionType InboxMessageActionType = InboxMessageActionType::NONE;
    std::string ButtonText;
};

class InboxMessageItem : public Component, public EveryTapHandler {
public:
    void Init(const InboxMessage& message);
    void Claim();
    void Close();
    bool HearsEveryTap() const override; // a gift costs nothing; not where a cross stands beside it

private:
    void Update() override;
    void ShowPictures();
    void ShowButtons();
    void Drop();

    std::vector<InboxMessageButtonTextMappingItem> _actionTypeButtonTextMap; // a type without one keeps the template's
    Ref<Text> _titleLabel, _textLabel, _timerLabel, _ctaText;
    Ref<SceneObject> _timerField, _closeButton, _ctaButton;
    Ref<Image> _icon, _background, _newTag;

    Injected<IImageDownloadManager> _imageDownloadManager;
    Injected<InboxActionStarter> _inboxActionStarter;
    Injected<InboxManager> _inboxManager;
    InboxMessage _message;
    int64_t _secondsShown = -1;
};

// A message counts as seen once its item is wholly inside the list.
class InboxMessageViewTracker : public Component {
public:
    void Init(const InboxMessage& message);

private:
    void Update() override;

    Injected<InboxManager> _inboxManager;
    std::string _messageId;
    Ref<SceneObject> _list;
};

}
