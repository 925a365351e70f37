// A map that keeps the order in which keys were added.
#pragma once

#include <list>
#include <stdexcept>
#include <string>
#include <string_view>
#include <type_traits>
#include <unordered_map>
#include <utility>

namespace Runtime {

// References to values stay valid until their own entry is removed. Text keys are found by string_view too.
template <class K, class V>
class OrderedMap {
    static constexpr bool TextKeys = std::is_same_v<K, std::string>;
    using Lookup = std::conditional_t<TextKeys, std::string_view, K>; // points to the entry's own text
    using Entries = std::list<std::pair<const K, V>>;

public:
    using key_type = K;
    using mapped_type = V;
    using value_type = std::pair<const K, V>;
    using iterator = typename Entries::iterator;
    using const_iterator = typename Entries::const_iterator;
    using Key = std::conditional_t<TextKeys, std::string_view, const K&>;

    OrderedMap() = default;
    OrderedMap(std::initializer_list<value_type> entries) {
        for (auto& [key, value] : entries)
            (*this)[key] = value;
    }
    OrderedMap(const OrderedMap& other) : _entries(other._entries) { IndexAll(); }
    OrderedMap(OrderedMap&& other) noexcept { Swap(other); }
    OrderedMap& operator=(OrderedMap other) noexcept {
        Swap(other);
        return *this;
    }

    iterator begin() { return _entries.begin(); }
    iterator end() { return _entries.end(); }
    const_iterator begin() const { return _entries.begin(); }
    const_iterator end() const { return _entries.end(); }
    std::size_t size() const { return _entries.size(); }
    bool empty() const { return _entries.empty(); }

    iterator find(Key key) {
        auto found = _index.find(key);
        return found == _index.end() ? end() : found->second;
    }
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
        if (auto found = find(key); found != end()) return found->second;
        auto added = _entries.emplace(end(), K(key), V());
        _index.emplace(added->first, added);
        return added->second;
    }
    void insert_or_assign(Key key, V value) { (*this)[key] = std::move(value); }
    std::pair<iterator, bool> emplace(Key key, V value) {
        if (auto found = find(key); found != end()) return {found, false};
        (*this)[key] = std::move(value);
        return {std::prev(end()), true};
    }

    iterator erase(const_iterator entry) {
        _index.erase(entry->first);
        return _entries.erase(entry);
    }
    std::size_t erase(Key key) {
        auto found = find(key);
        if (found == end()) return 0;
        erase(found);
        return 1;
    }
    void clear() {
        _index.clear();
        _entries.clear();
    }

    friend bool operator==(const OrderedMap& a, const OrderedMap& b) { return a._entries == b._entries; }

private:
    void Swap(OrderedMap& other) noexcept {
        _entries.swap(other._entries); // iterators stay valid
        _index.swap(other._index);
    }
    void IndexAll() {
        for (auto entry = _entries.begin(); entry != _entries.end(); ++entry)
            _index.emplace(entry->first, entry);
    }

    Entries _entries;
    std::unordered_map<Lookup, iterator> _index;
};

}
