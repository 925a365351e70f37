/*
 * Keeps a list of observers and delivers values to them, also when observers publish, subscribe or
 * end during a delivery. Each publication is a round on the stack, linked to the one it
 * interrupts. While a round runs the list only grows, so its indices stay valid, and ended nodes
 * are removed after the outermost one.
 */
#include "runtime/streams/Publisher.h"

#include "runtime/core/World.h"

namespace Runtime {

namespace {

template <class F>
void Deliver(F&& call) noexcept {
    try {
        call();
    } catch (...) {
        Streams::LogError(nullptr, std::current_exception());
    }
}

}

std::shared_ptr<PublisherBase> PublisherBase::Keep(PublisherBase* publisher) {
    return std::shared_ptr<PublisherBase>(publisher);
}

PublisherBase::~PublisherBase() {
    // A node may outlive the list; with a null publisher, its End does not reach back here.
    for (auto& node : _nodes)
        node->publisher = nullptr;
}

void PublisherBase::Node::End() noexcept {
    if (std::exchange(hasEnded, true) || !publisher) return;
    publisher->RemoveEnded();
}

Subscription PublisherBase::Add(std::shared_ptr<Node> node, const void* first) {
    World::CallScope scope; // a subscriber may end itself
    auto keep = shared_from_this();
    if (!_isClosed) {
        node->publisher = this;
        _nodes.push_back(node);
    }
    // A closed publisher does not list the node, but still delivers the first value.
    if (first) Deliver([&] { node->Next(first); });
    return Subscription(node);
}

void PublisherBase::Publish(const void* value) {
    if (_isClosed) return;
    World::CallScope scope;
    auto keep = shared_from_this();
    DeliverPending();
    // `end` is fixed now, so those who subscribe during the round are past it.
    Round round{value, 0, _nodes.size(), _round};
    _round = &round;
    Run(round);
    _round = round.outer;
    if (_hasEndedNodes) RemoveEnded();
}

void PublisherBase::DeliverPending(Round* round) {
    if (!round) return;
    // Outermost first, since that value is the oldest. If A publishes 2 while B still waits for 1,
    // B gets 1 here, then 2.
    DeliverPending(round->outer);
    Run(*round);
}

void PublisherBase::Run(Round& round) {
    // `next` moves on before the call, so a nested run continues after this node and the
    // interrupted loop finds nothing left.
    while (round.next < round.end)
        if (Node* node = _nodes[round.next++].get(); !node->hasEnded) Deliver([&] { node->Next(round.value); });
}

void PublisherBase::Close() noexcept {
    _isClosed = true;
    for (auto& node : _nodes)
        node->hasEnded = true;
    RemoveEnded();
}

void PublisherBase::RemoveEnded() noexcept {
    _hasEndedNodes = _round != nullptr; // later, when no notification goes over the list
    if (_round) return;
    auto first = std::stable_partition(_nodes.begin(), _nodes.end(), [](auto& node) { return !node->hasEnded; });
    // Observers may hold what ends further subscriptions, so they go when the list is whole again.
    std::vector<std::shared_ptr<Node>> ended(std::make_move_iterator(first), std::make_move_iterator(_nodes.end()));
    _nodes.erase(first, _nodes.end());
    for (auto& node : ended)
        node->publisher = nullptr;
    // Releasing the observers may drop the last other reference to this publisher.
    auto keep = shared_from_this();
    ended.clear();
}

}
