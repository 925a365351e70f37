// The list of subscribers behind Subject and Property.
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

    // Not by make_shared, which would be compiled for each type of value.
    static std::shared_ptr<PublisherBase> Keep(PublisherBase* publisher);
    void Close() noexcept;                            // nothing more arrives
    void DeliverPending() { DeliverPending(_round); } // what an outer call is still delivering reaches everybody now

protected:
    struct Node : Connection {
        virtual void Next(const void* value) = 0;
        void End() noexcept override;
        bool IsActive() const override { return !hasEnded && publisher; }

        PublisherBase* publisher = nullptr;
        bool hasEnded = false;
    };

    // Who subscribes inside a notification gets the next one. `first` arrives at once, whether or not more will come.
    Subscription Add(std::shared_ptr<Node> node, const void* first);
    void Publish(const void* value);

private:
    struct Round {
        const void* value;
        std::size_t next, end;
        Round* outer;
    };

    void DeliverPending(Round* round);
    void Run(Round& round);
    void RemoveEnded() noexcept;

    std::vector<std::shared_ptr<Node>> _nodes;
    Round* _round = nullptr; // the innermost notification under way
    bool _hasEndedNodes = false, _isClosed = false;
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
        node->next = std::move(observer);
        return Add(std::move(node), first);
    }

private:
    struct ObserverNode final : Node {
        void Next(const void* value) override { next(*static_cast<const T*>(value)); }
        Observer<T> next;
    };
};

}
