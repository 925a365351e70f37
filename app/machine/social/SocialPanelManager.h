// The others in the machine's room: their seats, and a quick chat whose messages show as bubbles.
#pragma once

#include "app/core/session/SessionModel.h"
#include "app/lobby/providers/IProvidersManager.h"
#include "app/machine/social/ChatDataModel.h"
#include "app/machine/social/OV_MiniMachineManager.h"
#include "app/net/data/SessionSettingsDataManager.h"
#include "app/net/requests/IRequestService.h"
#include "app/ui/loading/ILoadingManager.h"
#include "runtime/streams/EventBus.h"
#include "runtime/templates/Template.h"
#include "runtime/ui/Button.h"
#include "runtime/ui/CanvasGroup.h"

#include <map>

namespace App {

class SocialPanelManager : public Component {
public:
    // Does nothing until _animationsTime has passed since the last message; otherwise it also
    // closes the chat.
    void SendChatMessage(const ChatDataModel& option);
    void OpenQuickChatPanel();
    void OnExpandClick();
    void CloseChatPanel();
    // SocialButtonsManager follows it to keep its button in step. It turns false when closing
    // begins, not when the panel has slid away.
    const Property<bool>& IsOpen() const { return _isOpen; } // the quick chat

protected:
    void Awake() override;
    void OnEnable() override;
    void Start() override;
    void OnDisable() override;

private:
    struct Bubble {
        std::string messageId;
        // The emoji is the bubble's own copy and is destroyed with it; the text belongs to the
        // seat and is only hidden.
        Ref<SceneObject> emoji, text; // one of them
        TimerHandle end;
    };

    void ShowOrHide();
    void FollowRoom();
    void OnPlayerEntered(const SocialPlayerData& player);
    void OnPlayerLeft(const SocialPlayerData& player);
    void ClearSeats();
    OV_MiniMachineManager* MachineAt(int64_t seat) const; // 0: a free one

    void ShowMessage(const ChatMessageModel& message);
    void FillBubble(Bubble& bubble, SceneObject& place, const ChatMessageModel& message);
    void RemoveBubble(int64_t seat);

    void SetFullyOpen(bool isFullyOpen);
    void MoveTo(const SceneObject& marker);
    Routine Move(Vec2 target);

    Injected<SlotMachineModel> _slotMachineModel;
    Injected<ISocialDataManager> _socialDataManager;
    Injected<ISessionSettingsDataManager> _sessionSettingsDataManager;
    Injected<IResponseService<RoomSpinResponse>> _roomSpinResponses;
    Injected<ILoadingManager> _loadingManager;
    Injected<IProvidersManager> _providersManager;
    Injected<IRequestService> _requestService;

    std::vector<Ref<OV_MiniMachineManager>> _miniMachines;
    std::vector<Ref<ChatDataModel>> _emojis; // hidden; copied into bubbles
    // Where the player's own messages show. A text bubble needs a first child with a Text in or
    // below it, as does the MessageBubble of a machine.
    Ref<SceneObject> _userEmojiBubble, _userTextBubble;
    Ref<Button> _chatButton, _expandChatButton, _closeChatButton;
    Ref<SceneObject> _chatPanelContainer, _expandArrow, _minimizeArrow;
    Ref<SceneObject> _closePosition, _quickPosition, _openPosition;
    Ref<CanvasGroup> _mask;
    // In seconds. _animationsTime is both how long a bubble stays and the least time between two
    // messages of the player, so a new one does not cut off the last.
    float _positionSmoothDampTime = 5, _animationsTime = 4;

    Property<bool> _isOpen;
    // True only while the chat is open: opening and closing both reset it, and OnExpandClick does
    // nothing when closed.
    bool _isChatFullyOpen = false;
    double _nextMessageTime = 0;
    TimerHandle _panelCoolDown;
    RoutineHandle _move;
    std::map<int64_t, Bubble> _bubbles; // by seat; 0: the player's own
    // Holds what OnEnable starts, the wait for loading and the subscriptions to the room's
    // players, until OnDisable.
    Owner _playersData;
};

}
