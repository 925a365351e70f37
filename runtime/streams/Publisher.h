// The list of subscribers behind Subject, Property and Share.
#pragma once

#include "runtime/core/World.h"
#include "runtime/streams/Operators.h"

namespace Runtime {

// Delivers oldest subscriber first, without allocating. Every subscriber gets every value in the order in which they
// came, also when a subscriber publishes the next one from inside its notification: whoever still waits for the older
// value gets that first. So the last value that arrives is always the newest, and a publication has reached everybody
// when the call returns.
template <class T>
class Publisher : public StreamSource<T>, public std::enable_shared_from_this<Publisher<T>> {
public:
    ~Publisher() override {
        for (auto& node : _nodes)
            node->publisher = nullptr;
    }

    // Who subscribes inside a notification gets the next one.
    Subscription Connect(Observer<T> observer) override { return Subscription(Add(std::move(observer))); }

    void Next(const T& value) {
        if (_ended) return;
        World::CallScope scope; // a subscriber may end itself
        auto keep = this->shared_from_this();
        DeliverPending();
        Round round{&value, 0, _nodes.size(), _round};
        _round = &round;
        Run(round);
        _round = round.outer;
        if (_hasGone) RemoveGone();
    }
    void Fail(std::exception_ptr error) { End(std::move(error)); }
    void Complete() { End(nullptr); }
    // Nothing more arrives, the end neither.
    void Close() noexcept {
        _ended = _silent = true;
        auto keep = this->shared_from_this();
        for (std::size_t i = 0; i < _nodes.size(); ++i)
            _nodes[i]->ended = true;
        RemoveGone();
    }

    bool HasObservers() const {
        return std::any_of(_nodes.begin(), _nodes.end(), [](auto& node) { return !node->ended; });
    }
    // What an outer call is still delivering reaches everybody now.
    void DeliverPending() { DeliverPending(_round); }

protected:
    struct Node final : Connection {
        Node(Publisher* publisher, Observer<T> out) : publisher(publisher), out(std::move(out)) {}
        void End() noexcept override {
            if (std::exchange(ended, true) || !publisher) return;
            publisher->_hasGone = true;
            if (!publisher->_round) publisher->RemoveGone();
        }
        bool IsActive() const override { return !ended && publisher; }

        Publisher* publisher;
        Observer<T> out;
        bool ended = false;
    };

    // `first` is what the observer gets at once, whether or not more will come.
    std::shared_ptr<Node> Add(Observer<T> observer, const T* first = nullptr) {
        auto keep = this->shared_from_this();
        auto node = std::make_shared<Node>(_ended ? nullptr : this, std::move(observer));
        if (!_ended) _nodes.push_back(node);
        World::CallScope scope;
        if (first) Deliver(*node, *first);
        if (_ended && !_silent) EndNode(*node);
        return node;
    }
    virtual void OnNoObservers() {}

private:
    struct Round {
        const T* value;
        std::size_t next, end;
        Round* outer;
    };

    void DeliverPending(Round* round) {
        if (!round) return;
        DeliverPending(round->outer);
        Run(*round);
    }
    void Run(Round& round) {
        while (round.next < round.end)
            if (Node* node = _nodes[round.next++].get(); !node->ended) Deliver(*node, *round.value);
    }

    void End(std::exception_ptr error) {
        if (_ended) return;
        World::CallScope scope;
        auto keep = this->shared_from_this();
        DeliverPending();
        _ended = true;
        _error = std::move(error);
        Round round{nullptr, 0, 0, _round}; // keeps the list as it is
        _round = &round;
        for (auto& node : _nodes)
            EndNode(*node);
        _round = round.outer;
        RemoveGone();
    }
    void Deliver(Node& node, const T& value) noexcept {
        try {
            node.out.next(value);
        } catch (...) {
            Streams::LogError(nullptr, std::current_exception());
        }
    }
    void EndNode(Node& node) noexcept {
        if (std::exchange(node.ended, true)) return;
        try {
            if (_error)
                node.out.Fail(_error);
            else
                node.out.Complete();
        } catch (...) {
            Streams::LogError(nullptr, std::current_exception());
        }
    }

    // Observers may hold what ends further subscriptions, so they go when the list is whole again.
    void RemoveGone() noexcept {
        if (_round) {
            _hasGone = true;
            return;
        }
        _hasGone = false;
        auto first = std::stable_partition(_nodes.begin(), _nodes.end(), [](auto& node) { return !node->ended; });
        std::vector<std::shared_ptr<Node>> gone(std::make_move_iterator(first), std::make_move_iterator(_nodes.end()));
        _nodes.erase(first, _nodes.end());
        for (auto& node : gone)
            node->publisher = nullptr;
        auto keep = this->shared_from_this();
        bool last = _nodes.empty() && !gone.empty();
        gone.clear();
        if (last && _nodes.empty()) OnNoObservers();
    }

    std::vector<std::shared_ptr<Node>> _nodes;
    Round* _round = nullptr; // the innermost notification under way
    std::exception_ptr _error;
    bool _hasGone = false, _ended = false, _silent = false;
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
