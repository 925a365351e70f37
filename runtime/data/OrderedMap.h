// A map that keeps the order in which keys were added.
#pragma once

#include <stdexcept>
#include <string>
#include <string_view>
#include <type_traits>
#include <unordered_map>
#include <utility>

namespace Runtime {

// The chain of entries and the index, which are the same for all value types: there are hundreds of these.
struct OrderedMapNode {
    OrderedMapNode *previous = nullptr, *next = nullptr;
};

// References to entries stay valid until their own entry is removed. Text keys are found by string_view too.
template <class K, class V>
class OrderedMap {
    static constexpr bool TextKeys = std::is_same_v<K, std::string>;
    using Lookup = std::conditional_t<TextKeys, std::string_view, K>; // points to the entry's own text

public:
    using key_type = K;
    using mapped_type = V;
    using value_type = std::pair<const K, V>;
    using Key = std::conditional_t<TextKeys, std::string_view, const K&>;

private:
    // Each entry has its own heap node that never moves. Both the references handed out and the
    // views in the index depend on this.
    struct Node : OrderedMapNode {
        // The value starts value-initialized, a number as 0, so V needs a default constructor.
        explicit Node(Key key) : entry(std::piecewise_construct, std::forward_as_tuple(key), std::tuple<>()) {}
        value_type entry;
    };

    template <class Entry>
    class Iterator {
    public:
        using difference_type = std::ptrdiff_t;
        using value_type = Entry;
        using reference = Entry&;
        using pointer = Entry*;
        using iterator_category = std::bidirectional_iterator_tag;

        Iterator() = default;
        // Lets an iterator become a const_iterator, but not the other way round.
        template <class Other>
            requires std::is_same_v<const Other, Entry>
        Iterator(const Iterator<Other>& other) : _node(other._node) {}
        // The cast holds for real entries only: end() stands on the bare _end, which has no entry.
        Entry& operator*() const { return static_cast<Node*>(_node)->entry; }
        Entry* operator->() const { return &**this; }
        Iterator& operator++() {
            _node = _node->next;
            return *this;
        }
        // The chain is a ring through _end, so stepping back from end() reaches the last entry.
        Iterator& operator--() {
            _node = _node->previous;
            return *this;
        }
        Iterator operator++(int) { return std::exchange(*this, Iterator(_node->next)); }
        Iterator operator--(int) { return std::exchange(*this, Iterator(_node->previous)); }
        friend bool operator==(Iterator a, Iterator b) { return a._node == b._node; }

    private:
        friend OrderedMap;
        template <class>
        friend class Iterator;
        explicit Iterator(OrderedMapNode* node) : _node(node) {}
        OrderedMapNode* _node = nullptr;
    };

public:
    using iterator = Iterator<value_type>;
    using const_iterator = Iterator<const value_type>;

    OrderedMap() = default;
    // A repeated key keeps its first place and takes the last value: {a, 1}, {b, 2}, {a, 3} gives
    // a = 3, b = 2.
    OrderedMap(std::initializer_list<value_type> entries) {
        for (auto& [key, value] : entries)
            (*this)[key] = value;
    }
    // Entries are added anew, because the other map's index and chain point to its own nodes.
    OrderedMap(const OrderedMap& other) {
        for (auto& [key, value] : other)
            (*this)[key] = value;
    }
    OrderedMap(OrderedMap&& other) noexcept { Swap(other); }
    // The parameter is already a copy or a moved map. After the swap it carries the old entries
    // away, which also makes self-assignment work.
    OrderedMap& operator=(OrderedMap other) noexcept {
        Swap(other);
        return *this;
    }
    ~OrderedMap() { clear(); }

    iterator begin() { return iterator(_end.next); }
    iterator end() { return iterator(&_end); }
    const_iterator begin() const { return const_iterator(_end.next); }
    const_iterator end() const { return const_iterator(const_cast<OrderedMapNode*>(&_end)); }
    std::size_t size() const { return _index.size(); }
    bool empty() const { return _index.empty(); }

    iterator find(Key key) {
        auto found = _index.find(key);
        return found == _index.end() ? end() : iterator(found->second);
    }
    // The cast is harmless, as the search changes nothing and the result becomes a const_iterator.
    const_iterator find(Key key) const { return const_cast<OrderedMap*>(this)->find(key); }
    bool contains(Key key) const { return _index.contains(key); }
    std::size_t count(Key key) const { return _index.count(key); }
    V& at(Key key) {
        auto found = find(key);
        if (found == end()) throw std::out_of_range("no such key in the map");
        return found->second;
    }
    const V& at(Key key) const { return const_cast<OrderedMap*>(this)->at(key); }

    V& operator[](Key key) {
        if (auto found = _index.find(key); found != _index.end())
            return static_cast<Node*>(found->second)->entry.second;
        auto* added = new Node(key);
        // The index has to view the node's own key: the text behind the argument may be gone after
        // the call.
        _index.emplace(added->entry.first, added);
        // Links the node in before _end. In an empty map _end.previous is _end itself, so the same
        // steps also set _end.next.
        added->previous = _end.previous;
        added->next = &_end;
        _end.previous->next = added;
        _end.previous = added;
        return added->entry.second;
    }
    void insert_or_assign(Key key, V value) { (*this)[key] = std::move(value); }
    // Leaves the value of a present key alone, unlike insert_or_assign. A new entry is always the
    // last, hence _end.previous.
    std::pair<iterator, bool> emplace(Key key, V value) {
        if (auto found = find(key); found != end()) return {found, false};
        (*this)[key] = std::move(value);
        return {iterator(_end.previous), true};
    }

    // Takes an entry of this map, not end(), and returns the one after it.
    iterator erase(const_iterator entry) {
        auto* node = static_cast<Node*>(entry._node);
        iterator next(node->next);
        // Must come before the delete, since a text key in the index views the node's text.
        _index.erase(node->entry.first);
        node->previous->next = node->next;
        node->next->previous = node->previous;
        delete node;
        return next;
    }
    std::size_t erase(Key key) {
        auto found = find(key);
        if (found == end()) return 0;
        erase(found);
        return 1;
    }
    void clear() {
        // The exchange moves the head of the chain on before the old first node is deleted, so no
        // freed node is read.
        while (_end.next != &_end)
            delete static_cast<Node*>(std::exchange(_end.next, _end.next->next));
        _end.previous = &_end;
        _index.clear();
    }

    friend bool operator==(const OrderedMap& a, const OrderedMap& b) {
        // The order counts too. Comparing sizes first keeps std::equal from running past the end
        // of b.
        return a.size() == b.size() && std::equal(a.begin(), a.end(), b.begin());
    }

private:
    void Swap(OrderedMap& other) noexcept {
        _index.swap(other._index);
        std::swap(_end, other._end);
        // _end lies inside the map, so after the swap the first and last nodes still point to the
        // other map's _end and must be turned to this one. An empty map's ring is closed on itself
        // again.
        for (OrderedMap* map : {this, &other}) {
            if (map->_index.empty())
                map->_end.previous = map->_end.next = &map->_end;
            else
                map->_end.previous->next = map->_end.next->previous = &map->_end;
        }
    }

    // Closes the ring: next is the first entry, previous the last, and both are _end itself in an
    // empty map.
    OrderedMapNode _end{&_end, &_end};
    std::unordered_map<Lookup, OrderedMapNode*> _index;
};

}
