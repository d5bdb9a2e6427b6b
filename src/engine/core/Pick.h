#pragma once
#include <functional>
#include <iterator>

#include "engine/core/Random.h"

/// One of them, each as likely as its weight is among all weights. Without any weight it is the last.
///
///     const ChestBand& band = Pick(_random, chest.Bands, &ChestBand::Weight);
template <class List, class Weight>
const auto& Pick(Random& random, const List& list, Weight weightOf) {
    double total = 0;
    for (const auto& each : list) total += std::invoke(weightOf, each);
    double left = random.Range(0.0, total);
    const auto* picked = &*std::prev(list.end());
    for (const auto& each : list) {
        const double weight = std::invoke(weightOf, each);
        if (weight <= 0) continue;
        picked = &each;
        if ((left -= weight) < 0) break;
    }
    return *picked;
}
