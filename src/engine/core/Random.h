#pragma once
#include <cstdint>

/// The game's dice. The same seed gives the same throws on every machine.
class Random {
public:
    explicit Random(uint64_t seed = 0x9E3779B97F4A7C15ull) { Seed(seed); }
    void Seed(uint64_t seed);
    uint64_t Next();
    /// Whole numbers from `from` up to, but not including, `to`. An empty range gives `from`.
    int Range(int from, int to);
    /// Any number from `from` to `to`, both included.
    double Range(double from, double to) { return from + (to - from) * Share(); }
    /// From 0 to 1, both included.
    double Share();
    /// True in this share of all throws: never at 0, always at 1.
    bool Chance(double share);

private:
    uint64_t _state[2];
};
