#pragma once
#include <algorithm>
#include <vector>

#include "engine/core/Random.h"

namespace Sequences {
/// The first element of each key, in the order of their appearance.
template <class T, class Key>
std::vector<T> Distinct(const std::vector<T>& items, Key key) {
    std::vector<T> first;
    for (const T& item : items)
        if (std::none_of(first.begin(), first.end(), [&](const T& other) { return key(other) == key(item); }))
            first.push_back(item);
    return first;
}
template <class T>
std::vector<T> Shuffle(std::vector<T> items, Random& random) {
    for (size_t i = items.size(); i > 1; i--) std::swap(items[i - 1], items[size_t(random.Range(0, int(i)))]);
    return items;
}
}  // namespace Sequences
