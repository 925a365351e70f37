#include "app/net/responses/BaseResponseService.h"

#include "app/net/WithoutSecrets.h"
#include "runtime/core/Async.h"
#include "runtime/core/Log.h"

namespace App {

namespace {

std::vector<void (*)(Container&)>& Registered() {
    static std::vector<void (*)(Container&)> services;
    return services;
}

void LogUnreadable(const std::exception& error, JsonView payload) {
    Log::Error("{}",
               WithoutSecrets(fmt::format("Response deserialization error: {} \n {}", error.what(), payload.Write())));
}

constexpr std::array<std::string_view, 3> QuietCommands = {"ROOM_KEEP_ALIVE", "GET_GLOBAL_JACKPOT", "GET_JACKPOTS"};

// Opens the payload and writes the log line of the answer.
void Open(const ServerClient::Message& message, Json& payload) {
    payload = message.parameters->ToJson();
    if (std::find(QuietCommands.begin(), QuietCommands.end(), message.command) != QuietCommands.end()) return;
    const bool isEmpty = message.parameters->IsEmpty();
    Log::Info("<Color=#FF00FFFF>Response</Color>: <Color=#00FFFFFF>{}</Color> - <Color=#{}>{}</Color>", message.command,
              isEmpty ? "FF0000FF" : "FFEB04FF", isEmpty ? "EMPTY JSON!" : WithoutSecrets(payload.View().Write()));
}

// All that the server says is read here, so that a newer answer never overtakes an older one.
WorkerLane& Lane() {
    static WorkerLane lane;
    return lane;
}

}

void LogAnswer(const ServerClient::Message& message) {
    auto log = [message] {
        Json payload;
        Open(message, payload);
    };
    Lane().Run("an answer of the game server", log, [](const std::exception_ptr&) {});
}

void ResponseServiceBase::Deserialize(const ServerClient::Message& message) {
    Read([message](Json& payload) { Open(message, payload); });
}

void ResponseServiceBase::Deserialize(std::string json) {
    Read([json = std::move(json)](Json& payload) {
        payload = Json::Of(json); // what the log shows if it is none
        payload = Json::Parse(json);
    });
}

void ResponseServiceBase::Read(std::function<void(Json&)> open) {
    auto model = std::make_shared<std::shared_ptr<BaseResponse>>();
    auto read = [model, open = std::move(open), read = _read, property = _propertyName] {
        Json payload;
        try {
            open(payload);
            if (!property.empty()) {
                Json whole;
                whole.Set(property, std::exchange(payload, Json()));
                payload = std::move(whole);
                Log::Info("{}", WithoutSecrets(payload.View().Write()));
            }
            *model = read(payload);
        } catch (const std::exception& error) {
            LogUnreadable(error, payload);
        }
    };
    Lane().Run("an answer of the game server", std::move(read), Bound(*this, [this, model](const std::exception_ptr&) {
                   if (*model)
                       DeserializationDone(*model);
                   else
                       OnUnreadable();
               }));
}

ResponseServiceRegistration::ResponseServiceRegistration(void (*bind)(Container&)) {
    Registered().push_back(bind);
}

void BindResponseServices(Container& container) {
    for (auto bind : Registered())
        bind(container);
}

}
