// A measure compares our way of doing a thing with another way, in the same run, and states the ratio that it
// must keep. One .cpp a measure:
//
//     BENCH(sprites, 1.0, "10,000 calls of SDL_RenderCopyExF")     // name, highest ratio, compared with
//     {
//         return bench::ratio([&] { ours(); }, [&] { theirs(); });
//     }
//
// Every measure runs in a process of its own.
#pragma once

#include <functional>

namespace bench {

// Processor time of this thread, in seconds.
double cpuTime();

// Median time of the first over the median time of the second. They take turns, so that a busy machine slows both.
double ratio(const std::function<void()>& ours, const std::function<void()>& other, int runs = 30);
// For work that measures itself: each call returns its seconds.
double ratioOfTimes(const std::function<double()>& ours, const std::function<double()>& other, int runs = 30);

struct Measure {
    Measure(const char* name, double bound, const char* comparedWith, double (*run)());
    const char* name;
    double bound;
    const char* comparedWith;
    double (*run)();
};

} // namespace bench

#define BENCH(name, bound, comparedWith)                                                      \
    static double measure_##name();                                                           \
    static const bench::Measure register_##name(#name, bound, comparedWith, &measure_##name); \
    static double measure_##name()
