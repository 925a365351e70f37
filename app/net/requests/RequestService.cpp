#include "app/net/requests/RequestService.h"

#include "app/core/start/Services.h"
#include "app/core/texts/RichText.h"
#include "app/features/crm/ICrmManager.h"
#include "app/net/WithoutSecrets.h"
#include "app/net/connection/SmartFoxServerConnection.h"
#include "app/net/connection/SmartfoxConnectionState.h"
#include "app/net/data/SessionSettingsDataManager.h"
#include "app/net/models/AccountResponses.h"
#include "app/net/requests/ServerCommands.h"
#include "runtime/core/Log.h"

namespace App {

REGISTER_SERVICE(App, RequestService, IRequestService, RequestService)

namespace {

constexpr std::string_view LogFilters[] = {ServerCommands::BiEvent, ServerCommands::RoomKeepAlive};
constexpr double SignUpTimeout = 15; // seconds, for the answer and for the login after it

// What the player wrote, switched or put away, and would have to do again. Some have no answer.
constexpr std::string_view ByHand[] = {ServerCommands::EditProfile,           ServerCommands::SendUserEmail,
                                       ServerCommands::SendFeedback,          ServerCommands::GetDeepLinkBonus,
                                       ServerCommands::UpdateUserPreferences, ServerCommands::SkipTutorial,
                                       ServerCommands::ViewInboxMessage,      ServerCommands::CloseInboxMessage};

// What the player can collect without a connection: it waits for the next login. Chests, for one, cannot be tapped
// then, and are not listed. It is not sent again if its answer is lost: the server may have paid, and would refuse it.
// Games whose answer is lost ask again themselves.
constexpr std::string_view Collects[] = {
    ServerCommands::CollectStoreBonus,     ServerCommands::ClaimInboxMessages,       ServerCommands::CollectBonus,
    ServerCommands::CollectDailyRush,      ServerCommands::CollectScratchCardsBonus, ServerCommands::WOTCollect,
    ServerCommands::ClaimLeaderboardPrize, ServerCommands::ChallengesCollect,        ServerCommands::DiroCashOut};

bool IsAmong(std::span<const std::string_view> commands, std::string_view command) {
    return std::ranges::find(commands, command) != commands.end();
}

void LogRequest(std::string_view command, const KeyValueObject& parameters) {
    if (IsAmong(LogFilters, command)) return;
    using Utils_StringHexCodes::Color;
    constexpr Runtime::Color yellow{1, 0.92156863f, 0.015686275f};
    Log::Info("{}: {} - {}", Color("Request", {0, 1, 0}), Color(command, {0, 1, 1}),
              Color(WithoutSecrets(parameters.ToJson().View().Write()), yellow));
}

}

void RequestService::Initialize() {
    // Before anybody reads in the answer what the server knew without them.
    _state->OnLoginAnswered.Subscribe(*this, &RequestService::RepeatUnheard);
    _state->LoginState.WhereEquals(LoginState::LoggedIn).Subscribe(*this, &RequestService::Release);
    // Who signs out, or plays elsewhere now, has left a connection that carried it.
    _state->LoginState.WhereEquals(LoginState::NotLoggedIn).Subscribe(*this, [this] {
        if (_state->CurrentConnectionState.Value() != ConnectionState::Disconnected) _unheard.clear();
    });
    _signUpResponses->OnReceived().Subscribe(*this, &RequestService::OnSignUp);
    _connection->OnServerExtensionReceived().Subscribe(
        *this, [this](const ServerClient::Message& news) { ForgetHeard(news.command); });
}

void RequestService::SendExtensionRequest(std::string_view command, KeyValueObject parameters) {
    if (_signingUp.IsRunning() || !_held.empty())
        _held.push_back({std::string(command), std::move(parameters)});
    else
        Send(command, std::move(parameters));
}

void RequestService::SendPublicMessage(std::string_view message) {
    _connection->SendRoomMessage(message);
}

void RequestService::Send(std::string_view command, KeyValueObject parameters) {
    using namespace ServerCommands;
    if (IsAmong(Collects, command) && _connection->UserId() == 0)
        return HoldCollect({std::string(command), std::move(parameters)});
    if (command == GetPopups && _crmManager) _crmManager->IsWaitingForResponse.Set(true);
    if (command == PlayerDump || command == DeletePlayerData)
        parameters.Put("authToken", _sessionSettings->AuthToken.Value());
    LogRequest(command, parameters);
    if (IsAmong(ByHand, command)) KeepUntilHeard(command, parameters);
    _connection->Send(command, std::move(parameters));
    if (command == ProviderSignup) Block();
}

void RequestService::Block() {
    _signingUp.Begin([this] { Release(); }, SignUpTimeout, TimeKind::Real);
}

void RequestService::KeepUntilHeard(std::string_view command, const KeyValueObject& parameters) {
    _unheard.push_back({std::string(command), parameters});
    _hearing.Begin([this] { _hearing.End(); });
}

void RequestService::HoldCollect(Held collect) {
    Log::Info("{} waits for the next login", collect.command);
    if (std::ranges::find(_unheard, collect) == _unheard.end()) _unheard.push_back(std::move(collect));
}

// A connection that still says something after the wait has carried all.
void RequestService::ForgetHeard(std::string_view answered) {
    std::erase_if(_unheard, [&](const Held& request) { return request.command == answered; });
    if (_state->IsLoggedIn() && !_hearing.IsRunning()) _unheard.clear();
}

bool RequestService::IsUnheard(std::string_view command, std::string_view parameter) const {
    auto sets = [&](const Held& request) { return request.command == command && request.parameters.Has(parameter); };
    return std::ranges::any_of(_held, sets) || std::ranges::any_of(_unheard, sets);
}

void RequestService::RepeatUnheard() {
    for (auto& [command, parameters] : std::exchange(_unheard, {}))
        Send(command, std::move(parameters));
}

// A successful one is followed by a new login, which releases what waits.
void RequestService::OnSignUp(const ProviderSignUpResponse& response) {
    using enum ProviderSignupActionType;
    const auto action = response.ActionType;
    if (response.AuthToken.empty() || action == FacebookError || action == AppleError || action == AlreadyAssigned)
        Release();
    else if (_signingUp.IsRunning())
        Block(); // the login takes its time too
}

void RequestService::Release() {
    _signingUp.End();
    while (!_held.empty() && !_signingUp.IsRunning() && _state->IsLoggedIn()) {
        Held next = std::move(_held.front());
        _held.pop_front();
        Send(next.command, std::move(next.parameters));
    }
}

}
