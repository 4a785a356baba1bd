#pragma once

#include <algorithm>
#include <stdexcept>
#include <utility>
#include <vector>

/// A map that keeps the order in which its keys were added, as the files have them. For the few dozen entries that a
/// record holds; a look-up walks over them.
template <class K, class V> class OrderedMap {
public:
    using key_type = K;
    using mapped_type = V;

    OrderedMap() = default;
    OrderedMap(std::initializer_list<std::pair<K, V>> list) {
        for (auto& [key, value] : list) (*this)[key] = value;
    }

    /// The value of a key, which is added at the end when it is new.
    V& operator[](const K& key) {
        auto found = find(key);
        return found != end() ? found->second : entries.emplace_back(key, V{}).second;
    }
    const V& at(const K& key) const {
        auto found = find(key);
        if (found == end()) throw std::out_of_range("no such key");
        return found->second;
    }
    auto find(const K& key) { return std::ranges::find(entries, key, &std::pair<K, V>::first); }
    auto find(const K& key) const { return std::ranges::find(entries, key, &std::pair<K, V>::first); }
    bool contains(const K& key) const { return find(key) != end(); }
    bool erase(const K& key) {
        return std::erase_if(entries, [&](auto& entry) { return entry.first == key; }) > 0;
    }

    auto begin() { return entries.begin(); }
    auto end() { return entries.end(); }
    auto begin() const { return entries.begin(); }
    auto end() const { return entries.end(); }
    size_t size() const { return entries.size(); }
    bool empty() const { return entries.empty(); }
    void clear() { entries.clear(); }
    bool operator==(const OrderedMap&) const = default;

private:
    std::vector<std::pair<K, V>> entries;
};
