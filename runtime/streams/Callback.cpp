/*
 * Keeps a list of callbacks that may be changed, or even destroyed, while it is being walked.
 * Walks in progress form a chain from the innermost outwards. As long as there is one, removal
 * only marks entries, so that the indexes of the walks stay valid; the entries are erased when no
 * walk is left.
 */
#include "runtime/streams/Callback.h"

#include <algorithm>

namespace Runtime {

bool operator==(const Callback& a, const Callback& b) {
    return a._lifetime == b._lifetime && a._call == b._call && a._function.bytes == b._function.bytes;
}

Callbacks::~Callbacks() {
    // Tells every walk in progress that its list is gone, so that none of them touches it again.
    for (Walk* walk = _walk; walk; walk = walk->_outer)
        walk->_list = nullptr;
}

void Callbacks::Add(Callback callback) {
    // Sweeping here keeps entries whose objects have died from piling up in a list that is only
    // added to.
    if (!_walk) RemoveDead();
    _entries.push_back({std::move(callback)});
}

void Callbacks::RemoveFirst(const Callback& callback) {
    // Skips entries already marked, so that removing twice during a walk takes out two equal
    // callbacks.
    auto same = [&](const Entry& entry) { return !entry.removed && entry.callback == callback; };
    auto found = std::find_if(_entries.begin(), _entries.end(), same);
    if (found != _entries.end()) found->removed = true;
    if (!_walk) RemoveDead();
}

void Callbacks::RemoveAll(const Callback& callback) {
    for (Entry& entry : _entries)
        if (entry.callback == callback) entry.removed = true;
    if (!_walk) RemoveDead();
}

void Callbacks::RemoveAll(const Tracked& object) {
    for (Entry& entry : _entries)
        if (entry.callback.Object() == &object) entry.removed = true;
    if (!_walk) RemoveDead();
}

int Callbacks::Count() const {
    return int(std::count_if(_entries.begin(), _entries.end(), [](const Entry& entry) { return entry.IsAlive(); }));
}

void Callbacks::RemoveDead() {
    std::erase_if(_entries, [](const Entry& entry) { return !entry.IsAlive(); });
}

Callbacks::Walk::Walk(Callbacks& list, Order order)
    : _list(&list), _outer(list._walk), _order(order), _count(list._entries.size()) {
    list._walk = this;
}

Callbacks::Walk::~Walk() {
    if (!_list) return;
    _list->_walk = _outer;
    // Only the outermost walk may erase, since the outer ones still hold indexes when an inner one
    // ends.
    if (!_outer && _sawDead) _list->RemoveDead();
}

const Tracked* Callbacks::Walk::Object() const {
    return _list ? _list->_entries[_current].callback.Object() : nullptr;
}

}
