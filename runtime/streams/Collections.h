// Lists that say what changed in them. Changes are heard after they were made.
#pragma once

#include "runtime/streams/Subject.h"

#include <span>

namespace Runtime {

// The key and value of one added or removed item, held by value so that listeners need not look
// into the list.
template <class K, class T>
struct ItemChange {
    K key; // a list's index
    T value;
};
template <class K, class T>
struct ItemReplaced {
    K key;
    T value, old;
};

// The streams of a collection.
template <class K, class T>
class CollectionChanges {
public:
    const Observable<Unit>& OnReset() const { return _reset; } // everything may differ
    const Observable<ItemChange<K, T>>& OnAdd() const { return _add; }
    const Observable<ItemChange<K, T>>& OnRemove() const { return _remove; }
    const Observable<ItemReplaced<K, T>>& OnReplace() const { return _replace; }

protected:
    Subject<> _reset;
    Subject<ItemChange<K, T>> _add, _remove;
    Subject<ItemReplaced<K, T>> _replace;
};

template <class T>
class ObservableList : public CollectionChanges<int, T> {
public:
    std::span<const T> Items() const { return _items; }
    auto begin() const { return _items.begin(); }
    auto end() const { return _items.end(); }
    int Count() const { return int(_items.size()); }
    // The cast turns a negative index into a huge one, so at throws std::out_of_range for it too.
    const T& operator[](int index) const { return _items.at(std::size_t(index)); }

    void Add(T value) { Insert(Count(), std::move(value)); }
    void Insert(int index, T value) {
        // The end is a valid place to insert: with 3 items, indices 0 to 3 pass, and 3 appends.
        CheckIndex(index, Count() + 1);
        // The list takes a copy and the event the original, so a listener that changes the list
        // again does not disturb the payload.
        _items.insert(_items.begin() + index, value);
        this->_add.OnNext({index, std::move(value)});
    }
    void Replace(int index, T value) {
        CheckIndex(index, Count());
        T old = std::exchange(_items[std::size_t(index)], value);
        this->_replace.OnNext({index, std::move(value), std::move(old)});
    }
    void RemoveAt(int index) {
        CheckIndex(index, Count());
        // Taken out before the erase because the event still carries it: removing index 1 of a, b,
        // c leaves a, c and reports 1 with b.
        T old = std::move(_items[std::size_t(index)]);
        _items.erase(_items.begin() + index);
        this->_remove.OnNext({index, std::move(old)});
    }
    bool Remove(const T& value) { // the first equal one
        auto found = std::find(_items.begin(), _items.end(), value);
        if (found == _items.end()) return false;
        RemoveAt(int(found - _items.begin()));
        return true;
    }
    void Clear() { Reset({}); }
    void Reset(std::vector<T> items) {
        // Listeners hear one reset and no event per item, even when an empty list stays empty.
        _items = std::move(items);
        this->_reset.OnNext();
    }

private:
    // Called before any change, so a bad index leaves the list as it was and nobody is notified.
    static void CheckIndex(int index, int count) {
        if (index < 0 || index >= count) throw std::out_of_range("an observable list has no such index");
    }
    std::vector<T> _items;
};

}
