// Who else sits in the machine's room, and what they say.
#pragma once

#include "app/net/models/RoomResponses.h"
#include "app/net/responses/IResponseService.h"
#include "runtime/streams/Collections.h"
#include "runtime/streams/Command.h"
#include "runtime/streams/Container.h"

namespace App {

struct ISessionSettingsDataManager;

// Made anew from a room status, an entry has -1 again.
struct SocialPlayerData : RoomPlayer {
    int64_t PreviousSeat = -1; // where the player sat before the first change; -1: nowhere else
};

struct ChatMessageModel {
    std::string MessageId;
    int64_t SenderId = 0; // the seat
    // Empty when MessageId is not among ChatTexts.
    std::string TextValue;
};

// Prepared things to say.
struct ChatTextData {
    std::string Id, Value;
};
struct ChatEmojiData {
    std::string Id, Value, AssetUrl;
};

struct ISocialDataManager {
    Property<std::vector<ChatEmojiData>> ChatEmojis;
    // OnChat searches these by Id, and the first match counts.
    Property<std::vector<ChatTextData>> ChatTexts;
    Command<ChatMessageModel> OnResponseReceived;
    // In order of arrival, not of seats: a player who changes seats is removed and added again at
    // the end.
    ObservableList<SocialPlayerData> PlayersData;
};

class SocialDataManager : public ISocialDataManager, public IInitializable, public Owner {
public:
    void Initialize() override;

private:
    // An exit goes by the seat alone. An entry looks for the name first, and only a name not yet
    // listed needs a free seat.
    void OnEnterExit(const EnterExitResponse& response);
    void OnRoomStatus(const RoomStatusResponse& response);
    void OnChat(const ChatResponse& response);

    Injected<IResponseService<EnterExitResponse>> _enterExitResponses;
    Injected<IResponseService<RoomStatusResponse>> _statusResponses;
    Injected<IResponseService<ChatResponse>> _chatResponses;
    // Asked anew for each chat message, so hiding the panel works at once.
    Injected<ISessionSettingsDataManager> _sessionSettings;
};

}
