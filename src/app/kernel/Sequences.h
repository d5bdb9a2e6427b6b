#pragma once
#include <vector>

#include "engine/core/Random.h"

namespace Sequences {
template <class T>
std::vector<T> Shuffle(std::vector<T> items, Random& random) {
    for (size_t i = items.size(); i > 1; i--) std::swap(items[i - 1], items[size_t(random.Range(0, int(i)))]);
    return items;
}
}  // namespace Sequences
