// A message to the player, and what the server says about the inbox.
#pragma once

#include "app/net/models/BaseResponse.h"
#include "runtime/core/Clock.h"
#include "runtime/data/NamedEnum.h"

#include <vector>

namespace App {

// CLAIM is settled with the server by InboxMessageItem, NONE hides the item's button, and the rest
// go to InboxActionStarter.
NAMED_ENUM(InboxMessageActionType, GO_SPIN, PLAY, CLAIM, POPUP, DEEP_LINK, NONE)
NAMED_ENUM(InboxMessageActionMiniGameType, DIRO, SCRATCH, FUNFAIR)

struct InboxMessageReward {
    // None means no coins are shown flying; a zero still counts as a reward.
    std::optional<int64_t> Coins;
};

struct InboxMessageDeepLink {
    int32_t PopupId = 0;
    int64_t BonusValue = 0;
    std::string BonusId;
};

struct InboxMessageAction {
    InboxMessageActionType ActionType = InboxMessageActionType::NONE;
    InboxMessageReward Reward;
    InboxMessageActionMiniGameType MiniGameType = InboxMessageActionMiniGameType::DIRO;
    std::optional<std::string> GameId, MachineId; // none: the message's id
    // Read for POPUP; a deep link carries its own popup id.
    int32_t PopupId = 0;
    // Read only for DEEP_LINK.
    std::optional<InboxMessageDeepLink> DeeplinkBonus;
};

struct InboxMessage {
    std::string Id, Title, Text;
    // Milliseconds left on arrival. Its presence alone makes the item show its timer field.
    std::optional<int64_t> TimerMilis;
    std::string IsNewURL, IconURL, BackgroundURL; // empty: none
    // InboxManager sets the first whenever the second is set, so a closeable message also gets the
    // monetization template.
    bool IsMonetizationMessage = false, IsCloseable = false;
    InboxMessageAction Action;
    std::optional<Utc> ExpirationTime; // from the timer, as it arrives
};

// The common base lets one method take the count from different responses.
struct InboxCountResponse : BaseResponse {
    int32_t NewMessagesCount = 0;
};
struct GetInboxMessagesResponse : InboxCountResponse {
    std::vector<InboxMessage> Messages;
};
struct AddInboxMessagesResponse : InboxCountResponse {
    // When it is absent, only the count is taken.
    std::optional<InboxMessage> Message;
};
struct RemoveInboxMessageResponse : InboxCountResponse {
    std::string Id;
};
struct ViewInboxMessagesResponse : InboxCountResponse {};
struct ClaimInboxMessageResponse : BaseResponse {
    std::string Id;
};
struct CloseInboxMessagesResponse : BaseResponse {
    std::string Id;
};

}
