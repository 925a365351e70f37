// The list of subscribers behind Subject, Property and Share.
#pragma once

#include "runtime/streams/Operators.h"

namespace Runtime {

// Delivers oldest subscriber first, without allocating. Every subscriber gets every value in the order in which they
// came, also when a subscriber publishes the next one from inside its notification: whoever still waits for the older
// value gets that first. So the last value that arrives is always the newest, and a publication has reached everybody
// when the call returns.
class PublisherBase : public std::enable_shared_from_this<PublisherBase> {
public:
    virtual ~PublisherBase();

    void Fail(std::exception_ptr error) { End(std::move(error)); }
    void Complete() { End(nullptr); }
    // Not by make_shared, which would be compiled for each type of value.
    static std::shared_ptr<PublisherBase> Keep(PublisherBase* publisher);
    void Close() noexcept; // nothing more arrives, the end neither
    bool HasObservers() const;
    void DeliverPending() { DeliverPending(_round); } // what an outer call is still delivering reaches everybody now

protected:
    struct Node : Connection {
        virtual void Next(const void* value) = 0;
        virtual void Fail(const std::exception_ptr& error) = 0;
        virtual void Complete() = 0;
        void End() noexcept override;
        bool IsActive() const override { return !hasEnded && publisher; }

        PublisherBase* publisher = nullptr;
        bool hasEnded = false;
    };

    // Who subscribes inside a notification gets the next one. `first` arrives at once, whether or not more will come.
    Subscription Add(std::shared_ptr<Node> node, const void* first);
    void Publish(const void* value);
    virtual void OnNoObservers() {}

private:
    struct Round {
        const void* value;
        std::size_t next, end;
        Round* outer;
    };

    void DeliverPending(Round* round);
    void Run(Round& round);
    void End(std::exception_ptr error);
    void EndNode(Node& node) noexcept;
    void RemoveEnded() noexcept;

    std::vector<std::shared_ptr<Node>> _nodes;
    Round* _round = nullptr; // the innermost notification under way
    std::exception_ptr _error;
    bool _hasEndedNodes = false, _hasEnded = false, _isSilent = false;
};

template <class T>
class Publisher : public StreamSource<T>, public PublisherBase {
public:
    Subscription Connect(Observer<T> observer) override { return Connect(std::move(observer), nullptr); }
    void Next(const T& value) { Publish(&value); }

    template <class P>
    static std::shared_ptr<StreamSource<T>> Shared(P* publisher) {
        return {Keep(publisher), publisher};
    }

protected:
    Subscription Connect(Observer<T> observer, const T* first) {
        auto node = std::make_shared<ObserverNode>();
        node->out = std::move(observer);
        return Add(std::move(node), first);
    }

private:
    struct ObserverNode final : Node {
        void Next(const void* value) override { out.next(*static_cast<const T*>(value)); }
        void Fail(const std::exception_ptr& error) override { out.Fail(error); }
        void Complete() override { out.Complete(); }
        Observer<T> out;
    };
};

namespace Streams {

// Connected to its source while it has subscribers.
template <class T>
class SharedSource final : public Publisher<T> {
public:
    explicit SharedSource(Observable<T> source) : _source(std::move(source)) {}

    Subscription Connect(Observer<T> observer) override {
        auto subscription = Publisher<T>::Connect(std::move(observer));
        if (_isConnected || !subscription.IsActive()) return subscription;
        _isConnected = true;
        auto self = std::static_pointer_cast<SharedSource>(this->shared_from_this());
        auto connection = _source.Connect({[self](const T& value) { self->Next(value); },
                                           [self](std::exception_ptr error) { self->Fail(std::move(error)); },
                                           [self] { self->Complete(); }});
        if (_isConnected)
            _connection = connection;
        else
            connection.Dispose();
        return subscription;
    }

private:
    void OnNoObservers() override {
        _isConnected = false;
        std::exchange(_connection, {}).Dispose();
    }

    Observable<T> _source;
    Subscription _connection;
    bool _isConnected = false;
};

}

template <class T>
Observable<T> Observable<T>::Share() const {
    return Observable(std::make_shared<Streams::SharedSource<T>>(*this));
}

}
