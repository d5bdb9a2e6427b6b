#pragma once
#include "engine/core/Fields.h"

/// The map of all save records: {"pairs": [{"key": …, "value": …}, …]}. Entries stand in the order in which they were
/// added; a new one takes the place of the one that was removed longest ago.
template <class K, class V>
class SaveDictionary {
public:
    struct Pair {
        K key{};
        V value{};
        FIELDS(key, value)
    };

    SaveDictionary() = default;
    SaveDictionary(std::initializer_list<std::pair<K, V>> items) {
        for (const auto& item : items) Set(item.first, item.second);
    }
    /// The index stays behind: copies are mostly written once and never searched.
    SaveDictionary(const SaveDictionary& o) : _pairs(o._pairs), _empty(o._empty) {}
    SaveDictionary(SaveDictionary&&) noexcept = default;
    SaveDictionary& operator=(SaveDictionary o) noexcept {
        _pairs.swap(o._pairs);
        _empty.swap(o._empty);
        _index.clear();
        return *this;
    }

    const V* Find(const K& key) const {
        const int at = IndexOf(key);
        return at < 0 ? nullptr : &_pairs[size_t(at)].value;
    }
    V* Find(const K& key) { return const_cast<V*>(std::as_const(*this).Find(key)); }
    bool ContainsKey(const K& key) const { return IndexOf(key) >= 0; }
    V GetValueOrDefault(const K& key, V otherwise = {}) const {
        const V* found = Find(key);
        return found ? *found : otherwise;
    }
    /// Replaces or adds.
    void Set(const K& key, V value) { (*this)[key] = std::move(value); }
    void TryAdd(const K& key, V value) {
        if (!ContainsKey(key)) Set(key, std::move(value));
    }
    /// Adds a fresh value if there is none.
    V& operator[](const K& key) {
        if (V* found = Find(key)) return *found;
        size_t at = _pairs.size();
        if (_empty.empty()) {
            _pairs.emplace_back();
        } else {
            at = _empty.front();
            _empty.erase(_empty.begin());
        }
        _pairs[at].key = key;
        if (!_index.empty()) _index[key] = uint32_t(at);
        return _pairs[at].value;
    }
    bool Remove(const K& key) {
        const int at = IndexOf(key);
        if (at < 0) return false;
        _index.erase(key);  // first: the key may be the stored one
        _pairs[size_t(at)] = {};
        _empty.push_back(uint32_t(at));
        return true;
    }
    void Clear() { *this = {}; }
    /// Keys that are present.
    size_t Count() const { return _pairs.size() - _empty.size(); }

    std::vector<K> Keys() const {
        std::vector<K> keys;
        for (const Pair& pair : *this) keys.push_back(pair.key);
        return keys;
    }

    template <class P, class Owner>
    struct Walk {
        Owner* owner;
        size_t at;
        void Skip() {
            while (at < owner->_pairs.size() && owner->IsEmpty(at)) at++;
        }
        P& operator*() const { return owner->_pairs[at]; }
        P* operator->() const { return &owner->_pairs[at]; }
        Walk& operator++() { return at++, Skip(), *this; }
        bool operator!=(const Walk& o) const { return at != o.at; }
    };
    auto begin() { return Begin<Pair>(this); }
    auto end() { return Walk<Pair, SaveDictionary>{this, _pairs.size()}; }
    auto begin() const { return Begin<const Pair>(this); }
    auto end() const { return Walk<const Pair, const SaveDictionary>{this, _pairs.size()}; }

    template <class F>
    void VisitFields(F& f) {
        if (f.IsReading()) {
            f.On("pairs", _pairs);
            _empty.clear();
            _index.clear();
        } else if (_empty.empty()) {
            f.On("pairs", _pairs);
        } else {  // files hold no trace of what was removed
            std::vector<Pair> live;
            for (const Pair& pair : std::as_const(*this)) live.push_back(pair);
            f.On("pairs", live);
        }
    }

private:
    template <class P, class Owner>
    static Walk<P, Owner> Begin(Owner* owner) {
        Walk<P, Owner> walk{owner, 0};
        walk.Skip();
        return walk;
    }
    bool IsEmpty(size_t at) const {
        return !_empty.empty() && std::find(_empty.begin(), _empty.end(), uint32_t(at)) != _empty.end();
    }
    int IndexOf(const K& key) const {
        if (_pairs.size() <= 12) {
            for (size_t i = _pairs.size(); i--;)
                if (_pairs[i].key == key && !IsEmpty(i)) return int(i);
            return -1;
        }
        if (_index.empty())
            for (size_t i = 0; i < _pairs.size(); i++)
                if (!IsEmpty(i)) _index[_pairs[i].key] = uint32_t(i);  // of two equal keys in a file the later counts
        const auto found = _index.find(key);
        return found == _index.end() ? -1 : int(found->second);
    }

    std::vector<Pair> _pairs;
    std::vector<uint32_t> _empty;  // emptied places, oldest first
    mutable std::unordered_map<K, uint32_t> _index;
};
