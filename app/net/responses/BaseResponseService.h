// The services that turn answers into models, one a command.
//
// A new command needs a model and one line in a source file:
//
//     RESPONSE_SERVICE(ParseXpBaseResponseService, ParseXpResponse, ServerCommands::ParseXP)
//
// A service that does more derives from BaseResponseService and registers with REGISTER_RESPONSE_SERVICE.
#pragma once

#include "app/core/start/Services.h"
#include "app/net/responses/IResponseService.h"
#include "runtime/data/JsonFields.h"
#include "runtime/net/ServerClient.h"
#include "runtime/streams/Subject.h"

namespace App {

// What the dispatch needs of every service.
class ISpecificResponseService {
public:
    virtual ~ISpecificResponseService() = default;
    // Each published model, before its typed stream.
    virtual const Observable<std::shared_ptr<BaseResponse>>& BaseResponseTrigger() const = 0;
    virtual bool MatchName(std::string_view command) = 0;
    virtual void Deserialize(const ServerClient::Message& message) = 0;
    virtual void Deserialize(std::string json) = 0; // for testers: as if the server had said it
};

class ResponseServiceBase : public ISpecificResponseService, public Owner {
public:
    const Observable<std::shared_ptr<BaseResponse>>& BaseResponseTrigger() const override { return _trigger; }
    bool MatchName(std::string_view command) override { return command == _command; }
    void Deserialize(const ServerClient::Message& message) override;
    void Deserialize(std::string json) override;

protected:
    using ReadModel = std::shared_ptr<BaseResponse> (*)(JsonView payload);
    ResponseServiceBase(std::string_view command, std::string_view propertyName, ReadModel read)
        : _command(command), _propertyName(propertyName), _read(read) {}

    void Trigger(const std::shared_ptr<BaseResponse>& model) { _trigger.OnNext(model); }

private:
    friend class Answer;
    virtual void DeserializationDone(const std::shared_ptr<BaseResponse>& model) = 0;
    virtual void OnUnreadable() {} // the log has the reason

    std::string_view _command, _propertyName;
    ReadModel _read;
    Subject<std::shared_ptr<BaseResponse>> _trigger;
};

template <class T>
class BaseResponseService : public ResponseServiceBase, public IResponseService<T> {
public:
    using Model = T;
    const Observable<T>& OnReceived() const override { return _received; }

    // Delivers at once what came inside another answer.
    void ForceMessage(const std::shared_ptr<T>& model) { DeserializationDone(model); }

protected:
    // With a property name, the model finds the whole payload under that key.
    explicit BaseResponseService(std::string_view command, std::string_view propertyName = {})
        : ResponseServiceBase(command, propertyName, [](JsonView payload) -> std::shared_ptr<BaseResponse> {
              auto model = std::make_shared<T>();
              ReadJson(*model, payload);
              return model;
          }) {}
    template <std::size_t N>
    explicit BaseResponseService(const char (&)[N], std::string_view = {}) = delete; // use its constant

    virtual void ModifyNotification(T&) {}
    virtual bool InterruptNotification(const T&) { return false; } // true: nobody hears of it
    virtual void OnBeforeNotification(const T&) {}
    virtual void OnAfterNotification(const T&) {}

private:
    void DeserializationDone(const std::shared_ptr<BaseResponse>& response) final {
        auto& model = static_cast<T&>(*response);
        ModifyNotification(model);
        if (InterruptNotification(model)) return;
        OnBeforeNotification(model);
        Trigger(response);
        _received.OnNext(model);
        OnAfterNotification(model);
    }

    Subject<T> _received;
};

// For answers that no service wants: the log has them all the same.
void LogAnswer(const ServerClient::Message& message);

}

// Under its class, its typed stream, and for the dispatch.
#define REGISTER_RESPONSE_SERVICE(Service)                                                                             \
    REGISTER_SERVICE(Responses, Service, Service, ::App::IResponseService<Service::Model>,                             \
                     ::App::ISpecificResponseService)
#define RESPONSE_SERVICE(Service, Response, ...)                                                                       \
    struct Service final : ::App::BaseResponseService<Response> {                                                      \
        Service() : BaseResponseService(__VA_ARGS__) {}                                                                \
    };                                                                                                                 \
    REGISTER_RESPONSE_SERVICE(Service)
