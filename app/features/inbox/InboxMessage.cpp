/*
 * Maps the inbox's JSON to the structs of the header and ties each response type to its server
 * command. An incoming list is read from the outside in: the response's messages, each message's
 * action, then the action's reward or missed bonus. The derived responses name the base whose
 * fields they add to, so the count of new messages is described once and shared by the list,
 * addition and removal responses. InboxManager subscribes to the services declared at the end.
 */
#include "app/features/inbox/InboxMessage.h"

#include "app/net/requests/ServerCommands.h"
#include "app/net/responses/BaseResponseService.h"

namespace App {

// JSON keys often differ from member names, so renaming a member is harmless while changing a key
// breaks the exchange with the server: image_url fills IconURL, new_tag_url fills IsNewURL, timer
// fills TimerMilis and missed_popup fills DeeplinkBonus. ExpirationTime has no key, because
// InboxManager works it out on arrival. The view response names BaseResponse as its base and
// therefore lists the count itself.
JSON_FIELDS(InboxMessageReward, Optional("coins", &InboxMessageReward::Coins))
JSON_FIELDS(InboxMessageDeepLink, Optional("popup_id", &InboxMessageDeepLink::PopupId),
            Optional("bonus", &InboxMessageDeepLink::BonusValue), Optional("bonus_id", &InboxMessageDeepLink::BonusId))
JSON_FIELDS(InboxMessageAction, Optional("type", &InboxMessageAction::ActionType),
            Optional("reward", &InboxMessageAction::Reward), Optional("mini_game", &InboxMessageAction::MiniGameType),
            Optional("game_id", &InboxMessageAction::GameId), Optional("machine_id", &InboxMessageAction::MachineId),
            Optional("popup_id", &InboxMessageAction::PopupId),
            Optional("missed_popup", &InboxMessageAction::DeeplinkBonus))
JSON_FIELDS(InboxMessage, Optional("uuid", &InboxMessage::Id), Optional("title", &InboxMessage::Title),
            Optional("text", &InboxMessage::Text), Optional("timer", &InboxMessage::TimerMilis),
            Optional("new_tag_url", &InboxMessage::IsNewURL),
            Optional("is_monetization", &InboxMessage::IsMonetizationMessage),
            Optional("is_closable", &InboxMessage::IsCloseable), Optional("image_url", &InboxMessage::IconURL),
            Optional("background_url", &InboxMessage::BackgroundURL), Optional("action", &InboxMessage::Action))

JSON_FIELDS_DERIVED(InboxCountResponse, BaseResponse,
                    Optional("new_messages_count", &InboxCountResponse::NewMessagesCount))
JSON_FIELDS_DERIVED(GetInboxMessagesResponse, InboxCountResponse,
                    Optional("messages", &GetInboxMessagesResponse::Messages))
JSON_FIELDS_DERIVED(AddInboxMessagesResponse, InboxCountResponse,
                    Optional("message", &AddInboxMessagesResponse::Message))
JSON_FIELDS_DERIVED(RemoveInboxMessageResponse, InboxCountResponse, Optional("uuid", &RemoveInboxMessageResponse::Id))
JSON_FIELDS_DERIVED(ViewInboxMessagesResponse, BaseResponse,
                    Optional("new_messages_count", &InboxCountResponse::NewMessagesCount))
JSON_FIELDS_DERIVED(ClaimInboxMessageResponse, BaseResponse, Optional("uuid", &ClaimInboxMessageResponse::Id))
JSON_FIELDS_DERIVED(CloseInboxMessagesResponse, BaseResponse, Optional("uuid", &CloseInboxMessagesResponse::Id))

RESPONSE_SERVICE(GetInboxMessagesResponseService, GetInboxMessagesResponse, ServerCommands::GetInboxMessages)
RESPONSE_SERVICE(AddInboxMessagesResponseService, AddInboxMessagesResponse, ServerCommands::AddInboxMessage)
RESPONSE_SERVICE(RemoveInboxMessageResponseService, RemoveInboxMessageResponse, ServerCommands::RemoveInboxMessage)
RESPONSE_SERVICE(ViewInboxMessagesResponseService, ViewInboxMessagesResponse, ServerCommands::ViewInboxMessage)
RESPONSE_SERVICE(ClaimInboxMessageResponseService, ClaimInboxMessageResponse, ServerCommands::ClaimInboxMessages)
RESPONSE_SERVICE(CloseInboxMessagesResponseService, CloseInboxMessagesResponse, ServerCommands::CloseInboxMessage)

}
