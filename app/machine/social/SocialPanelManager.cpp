/*
 * Seats the room's players at the mini machines, shows their spins there, and runs the quick chat.
 * OnEnable waits for loading to end, and FollowRoom then fills the seats and keeps up with
 * arrivals and departures; OnDisable ends that, while the subscriptions of Awake and Start belong
 * to the component itself. Messages that are sent and those that are received meet in ShowMessage,
 * which keeps a bubble for each seat in _bubbles, with a timer that removes it. The chat's _isOpen
 * changes before the panel starts to slide.
 */
#include "app/machine/social/SocialPanelManager.h"

#include "app/core/events/EventsManager.h"
#include "app/core/events/NotificationNames.h"
#include "app/net/requests/ServerCommands.h"
#include "runtime/assets/Config.h"
#include "runtime/core/Clock.h"
#include "runtime/core/Motion.h"
#include "runtime/templates/Expose.h"

namespace App {

// What players can say, unless the server has told other texts.
struct ChatConfig {
    OrderedMap<std::string, std::string> Texts;
};
JSON_FIELDS(ChatConfig, Required("Texts", &ChatConfig::Texts))

}

template <>
struct Runtime::AssetType<App::ChatConfig> : Runtime::ConfigAsset<App::ChatConfig> {};

namespace App {

EXPOSE(SocialPanelManager, Component, _miniMachines, _emojis, _userEmojiBubble, _userTextBubble, _chatButton,
       _expandChatButton, _closeChatButton, _chatPanelContainer, _expandArrow, _minimizeArrow, _closePosition,
       _quickPosition, _openPosition, _mask, _positionSmoothDampTime, _animationsTime)

namespace {

constexpr double PanelCoolDown = 10; // seconds
// The key of the player's own bubble, not their seat in the room, which is UserSeatIndex.
constexpr int64_t OwnSeat = 0;

bool IsEmoji(const ChatMessageModel& message) {
    return message.MessageId.find("Emoji_") != std::string::npos;
}

std::vector<ChatTextData> BuiltInTexts() {
    const auto config = Assets::LoadNow<ChatConfig>("Configs/ChatConfig");
    std::vector<ChatTextData> texts;
    for (auto& [id, value] : config->Texts)
        texts.push_back({id, value});
    return texts;
}

}

void SocialPanelManager::Awake() {
    // Texts that are there already are kept. ChatDataModel::Start looks up its words in this list.
    if (_socialDataManager->ChatTexts.Value().empty()) _socialDataManager->ChatTexts.Set(BuiltInTexts());
    _socialDataManager->OnResponseReceived.Subscribe(*this, &SocialPanelManager::ShowMessage);
    _roomSpinResponses->OnReceived().Subscribe(*this, [this](const RoomSpinResponse& spin) {
        // Free machines carry seat 0 too, so a spin with seat 0 would show at an empty one without
        // this check.
        if (auto* machine = MachineAt(spin.Seat); machine && spin.Seat != 0) machine->ShowSpinResult(spin);
    });
    EventsManager::Instance().Subscribe(NotificationNames::CleanSocialPanel, *this, [this] { ClearSeats(); });
}

void SocialPanelManager::Start() {
    _chatButton->onClick.Add(*this, [this] { _isOpen.Value() ? CloseChatPanel() : OpenQuickChatPanel(); });
    _expandChatButton->onClick.Add(*this, [this] { OnExpandClick(); });
    _closeChatButton->onClick.Add(*this, [this] { CloseChatPanel(); });
    _sessionSettingsDataManager->HideSocialPanel.Subscribe(*this, [this] { ShowOrHide(); });
    _providersManager->IsOpen.Subscribe(*this, [this] { ShowOrHide(); });
}

// A provider's game has no room.
void SocialPanelManager::ShowOrHide() {
    // Hiding makes the panel transparent and deaf to touches but leaves this component enabled, so
    // the seats still follow the room.
    const bool isShown = !_sessionSettingsDataManager->HideSocialPanel.Value() && !_providersManager->IsOpen.Value();
    _mask->SetAlpha(isShown ? 1 : 0);
    _mask->SetBlocksTouches(isShown);
    _chatButton->SetEnabled(isShown);
}

void SocialPanelManager::OnEnable() {
    Log::Info("OnEnable");
    // The wait belongs to _playersData as well, so disabling the panel before loading is over ends
    // it, and each enabling follows the room afresh.
    _loadingManager->Visible.FirstEquals(false).Subscribe(_playersData, [this] { FollowRoom(); });
}

void SocialPanelManager::OnDisable() {
    _playersData.EndOwned();
    // RemoveBubble takes the entry out of the map, so the first one is looked up again each time
    // instead of moving an iterator on.
    while (!_bubbles.empty())
        RemoveBubble(_bubbles.begin()->first);
    if (!IsDestroying()) CloseChatPanel();
}

// --- seats

void SocialPanelManager::FollowRoom() {
    auto& players = _socialDataManager->PlayersData;
    // Players who are already in the room are skipped while the panel is hidden; later arrivals
    // are followed either way.
    if (!_sessionSettingsDataManager->HideSocialPanel.Value())
        for (const SocialPlayerData& player : players)
            OnPlayerEntered(player);
    players.OnAdd().Subscribe(_playersData, [this](const auto& added) { OnPlayerEntered(added.value); });
    players.OnRemove().Subscribe(_playersData, [this](const auto& removed) { OnPlayerLeft(removed.value); });
    players.OnReset().Subscribe(_playersData, [this] { ClearSeats(); });
}

void SocialPanelManager::OnPlayerEntered(const SocialPlayerData& player) {
    if (player.IsMe) {
        // The player gets no mini machine. Only the seat is noted, by which ShowMessage knows the
        // player's own messages.
        int32_t& seat = _slotMachineModel->UserSeatIndex;
        if (seat != player.Seat)
            Log::Info("+++ UserSeatIndex WAS CHANGED !! UserSeatIndex: {}, response.Players[i].Seat: {}", seat,
                      player.Seat);
        seat = int32_t(player.Seat);
        return;
    }
    // A machine that already has this seat is filled again, so that a player told twice does not
    // take two. Otherwise a free one is used, and if none is free, the player is not shown.
    auto* machine = MachineAt(player.Seat);
    if (!machine) machine = MachineAt(0);
    if (machine) machine->FillMiniMachine(player);
}

void SocialPanelManager::OnPlayerLeft(const SocialPlayerData& player) {
    // The bubble would otherwise stay at the freed seat until its timer ran out.
    RemoveBubble(player.Seat);
    if (auto* machine = MachineAt(player.Seat)) machine->ClearMachine(true);
}

void SocialPanelManager::ClearSeats() {
    for (auto& machine : _miniMachines)
        machine->ClearMachine(false);
}

// The first match counts, so free machines are given out in the order of _miniMachines. Null if no
// machine has the seat.
OV_MiniMachineManager* SocialPanelManager::MachineAt(int64_t seat) const {
    for (auto& machine : _miniMachines)
        if (machine->SFSSeatIndex == seat) return machine.Get();
    return nullptr;
}

// --- messages

void SocialPanelManager::SendChatMessage(const ChatDataModel& option) {
    // Too early a message is dropped and the panel stays open: with an _animationsTime of 4, one
    // sent at second 10 blocks others until 14.
    if (Time::Now() < _nextMessageTime) return;
    _requestService->SendExtensionRequest(ServerCommands::ChatResponse,
                                          KeyValueObject().Put("chat_message", option.Id));
    _nextMessageTime = Time::Now() + _animationsTime;
    // Shown at once, without waiting for the server. OwnSeat as the sender leads ShowMessage to
    // the player's own bubble, whatever seat they have in the room.
    ChatMessageModel message{option.Id, OwnSeat, option.Value};
    CloseChatPanel();
    ShowMessage(message);
    EventsManager::Instance().Publish(NotificationNames::ChatMessage, message);
}

// A seat has one bubble. The server's echo of a message that shows already only prolongs it.
void SocialPanelManager::ShowMessage(const ChatMessageModel& message) {
    Log::Info("++ OnChatMessageResponse - MessageId: {}, SenderId: {}, TextValue: {}", message.MessageId,
              message.SenderId, message.TextValue);
    // The echo carries the seat in the room: if UserSeatIndex is 3, sender 3 becomes 0 and meets
    // the bubble shown on sending, while sender 5 stays 5.
    const int64_t seat = message.SenderId == _slotMachineModel->UserSeatIndex ? OwnSeat : message.SenderId;
    const OV_MiniMachineManager* machine = seat == OwnSeat ? nullptr : MachineAt(seat);
    if (!IsActiveAndEnabled() || (seat != OwnSeat && !machine)) return;

    if (_bubbles[seat].messageId != message.MessageId) {
        // For a seat without a bubble, the comparison above has just added an empty entry. It is
        // taken out here, and FillBubble gets a new one.
        RemoveBubble(seat);
        FillBubble(_bubbles[seat],
                   machine            ? *machine->MessageBubble
                   : IsEmoji(message) ? *_userEmojiBubble
                                      : *_userTextBubble,
                   message);
    }
    _bubbles[seat].end.Stop();
    // The timer keeps the seat and not the Bubble, whose entry may be replaced in the meantime.
    _bubbles[seat].end = After(*this, _animationsTime, [this, seat] { RemoveBubble(seat); });
}

// An emoji is a new copy, a text is the first child of the place, which stays there. With an
// unknown emoji or an empty text nothing shows, but the entry still keeps its id and gets its
// timer.
void SocialPanelManager::FillBubble(Bubble& bubble, SceneObject& place, const ChatMessageModel& message) {
    bubble.messageId = message.MessageId;
    if (IsEmoji(message)) {
        const auto emoji =
            std::find_if(_emojis.begin(), _emojis.end(), [&](auto& known) { return known->Id == message.MessageId; });
        if (emoji != _emojis.end()) bubble.emoji = &Instantiate((*emoji)->Object(), place);
    } else if (!message.TextValue.empty()) {
        bubble.text = &place.Child(0);
        bubble.text->GetInChildren<Text>(true)->SetText(message.TextValue);
        bubble.text->SetActive(true);
    }
}

void SocialPanelManager::RemoveBubble(int64_t seat) {
    // Out of the map at once, yet alive in the node until the end of this function. A seat without
    // a bubble is simply skipped.
    auto found = _bubbles.extract(seat);
    if (!found) return;
    Bubble& bubble = found.mapped();
    bubble.end.Stop();
    if (bubble.emoji) bubble.emoji->Destroy();
    if (bubble.text) bubble.text->SetActive(false);
}

// --- the quick chat

void SocialPanelManager::OpenQuickChatPanel() {
    // Must come before _isOpen is set, which it tests. Opening again or expanding does not prolong
    // the 10 seconds.
    if (!_isOpen.Value()) _panelCoolDown = After(*this, PanelCoolDown, [this] { CloseChatPanel(); });
    _isOpen.Set(true);
    _closeChatButton->Object().SetActive(true);
    SetFullyOpen(false);
    MoveTo(*_quickPosition);
}

void SocialPanelManager::OnExpandClick() {
    if (!_isOpen.Value()) return; // it is sliding away
    SetFullyOpen(!_isChatFullyOpen);
    MoveTo(_isChatFullyOpen ? *_openPosition : *_quickPosition);
}

void SocialPanelManager::CloseChatPanel() {
    // The timer, the buttons, a sent message and OnDisable all end up here, so the chat may well
    // be closed already.
    if (!_isOpen.Value()) return;
    _isOpen.Set(false);
    _panelCoolDown.Stop();
    _closeChatButton->Object().SetActive(false);
    SetFullyOpen(false);
    MoveTo(*_closePosition);
}

void SocialPanelManager::SetFullyOpen(bool isFullyOpen) {
    _isChatFullyOpen = isFullyOpen;
    _expandArrow->SetActive(!isFullyOpen);
    _minimizeArrow->SetActive(isFullyOpen);
}

void SocialPanelManager::MoveTo(const SceneObject& marker) {
    // Two slides at once would pull the panel to different places. The new one starts from
    // wherever the old one left it.
    _move.Stop();
    _move = StartRoutine(Move(marker.AnchoredPosition()));
}

Routine SocialPanelManager::Move(Vec2 target) {
    SceneObject& panel = *_chatPanelContainer;
    Vec2 velocity;
    // Ends at the target or once _positionSmoothDampTime has passed; the last line then puts the
    // panel exactly there.
    for (float elapsed = 0; elapsed <= _positionSmoothDampTime && panel.AnchoredPosition() != target;) {
        co_await NextFrame();
        const float delta = Time::Delta();
        elapsed += delta;
        // The velocity carries over from frame to frame. The smoothing time is scaled by the
        // frame's length: 5 at 0.02 seconds gives 0.1.
        panel.SetAnchoredPosition(
            Approach(panel.AnchoredPosition(), target, velocity, _positionSmoothDampTime * delta, delta));
    }
    panel.SetAnchoredPosition(target);
}

}
