#pragma once
#include "engine/play/Profile.h"

/// Prints the slowest and the middle of many rounds, in milliseconds. False when the middle takes longer than allowed.
template <class F>
bool Measure(const char* what, double limit, F work) {
    constexpr int Rounds = 50;
    std::vector<double> times;
    for (int i = 0; i < Rounds; i++) {
        const double begun = Profile::WorkedMs();
        work();
        times.push_back(Profile::WorkedMs() - begun);
    }
    std::sort(times.begin(), times.end());
    const double middle = times[Rounds / 2];
    std::printf("%-34s %7.2f ms, slowest %7.2f; allowed %g\n", what, middle, times.back(), limit);
    return middle <= limit;
}
