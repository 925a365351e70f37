/*
 * Keeps the list of players in the room and turns incoming chat messages into ones with text. A
 * room status replaces the whole list, while enter and exit messages change single entries of it.
 * Chat messages are looked up in ChatTexts and passed on through OnResponseReceived without being
 * kept.
 */
#include "app/net/data/SocialDataManager.h"

#include "app/core/start/Services.h"
#include "app/net/data/SessionSettingsDataManager.h"
#include "runtime/data/JsonFields.h"

namespace App {

REGISTER_SERVICE(App, SocialDataManager, ISocialDataManager)
JSON_FIELDS(ChatTextData, Required("id", &ChatTextData::Id), Required("chatMessage", &ChatTextData::Value))
JSON_FIELDS(ChatEmojiData, Required("id", &ChatEmojiData::Id), Required("emojiName", &ChatEmojiData::Value),
            Required("emojiUrl", &ChatEmojiData::AssetUrl))

void SocialDataManager::Initialize() {
    _enterExitResponses->OnReceived().Subscribe(*this, &SocialDataManager::OnEnterExit);
    _statusResponses->OnReceived().Subscribe(*this, &SocialDataManager::OnRoomStatus);
    _chatResponses->OnReceived().Subscribe(*this, &SocialDataManager::OnChat);
}

void SocialDataManager::OnEnterExit(const EnterExitResponse& response) {
    // Gives the index of the first match, or Count() if there is none.
    auto find = [this](auto matches) {
        return int(std::find_if(PlayersData.begin(), PlayersData.end(), matches) - PlayersData.begin());
    };
    const int atSeat = find([&](auto& player) { return player.Seat == response.Seat; });
    const bool isFree = atSeat == PlayersData.Count();
    if (response.Action == RoomActionType::Exit) {
        if (!isFree) PlayersData.RemoveAt(atSeat);
        return;
    }

    const int sameName = find([&](auto& player) { return player.Name == response.Player.Name; });
    SocialPlayerData entering{response.Player};
    if (sameName < PlayersData.Count()) { // has changed seats
        const auto& before = PlayersData[sameName];
        // The first seat is kept through further changes: from 2 to 5 gives 2, and from 5 on to 7
        // still gives 2. This must be read before RemoveAt, because "before" refers into the list.
        entering.PreviousSeat = before.PreviousSeat != -1 ? before.PreviousSeat : before.Seat;
        PlayersData.RemoveAt(sameName);
    } else if (!isFree)
        return;
    PlayersData.Add(std::move(entering));
}

void SocialDataManager::OnRoomStatus(const RoomStatusResponse& response) {
    // No list means no news, so the known players stay. An empty list does clear them.
    if (!response.Players) return;
    PlayersData.Clear();
    for (const RoomPlayer& player : *response.Players)
        PlayersData.Add({player});
}

void SocialDataManager::OnChat(const ChatResponse& response) {
    if (_sessionSettings->HideSocialPanel.Value()) return;
    ChatMessageModel message{response.MessageId, response.SenderId, {}};
    const auto& texts = ChatTexts.Value();
    // An unknown id is still passed on, with an empty TextValue.
    auto text = std::find_if(texts.begin(), texts.end(), [&](auto& known) { return known.Id == message.MessageId; });
    if (text != texts.end()) message.TextValue = text->Value;
    OnResponseReceived.Execute(message);
}

}
