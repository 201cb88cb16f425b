// Runs the measures that are named, or all of them; a bound that is missed each time makes the exit status 1.
#include "benchmarks/Bench.h"

#include <sys/wait.h>
#include <time.h>
#include <unistd.h>

#include <algorithm>
#include <cstdio>
#include <cstring>
#include <vector>

namespace bench {

namespace {

std::vector<const Measure*>& measures()
{
    static std::vector<const Measure*> all;
    return all;
}

double median(std::vector<double>& values)
{
    const auto middle = values.begin() + static_cast<long>(values.size() / 2);
    std::nth_element(values.begin(), middle, values.end());
    return *middle;
}

// One line: name, ratio, bound, what it is compared with.
int report(const Measure& measure, const char* onMiss)
{
    const double ratio = measure.run();
    const bool good = ratio <= measure.bound;
    std::printf("%-10s %6.2f  (at most %.2f)%s  against %s\n", measure.name, ratio, measure.bound, good ? "" : onMiss,
                measure.comparedWith);
    return good ? 0 : 1;
}

// Each try in a process of its own: what else the machine does makes any measure miss now and then.
bool holds(const Measure& measure, int tries = 3)
{
    std::fflush(stdout);
    const pid_t child = fork();
    if (child == 0) {
        const int status = report(measure, tries > 1 ? "  once more" : "  MISSED");
        std::fflush(stdout);
        _exit(status);
    }
    int status = 1;
    if (child < 0 || waitpid(child, &status, 0) != child) return false;
    if (!WIFEXITED(status)) std::printf("%-10s ended by signal %d\n", measure.name, WTERMSIG(status));
    return status == 0 || (WIFEXITED(status) && tries > 1 && holds(measure, tries - 1));
}

} // namespace

Measure::Measure(const char* n, double b, const char* with, double (*function)()) : name(n), bound(b), comparedWith(with), run(function)
{
    measures().push_back(this);
}

double cpuTime()
{
    timespec time{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) * 1e-9;
}

double ratio(const std::function<void()>& ours, const std::function<void()>& other, int runs)
{
    const auto timed = [](const std::function<void()>& work) {
        return [&work] {
            const double start = cpuTime();
            work();
            return cpuTime() - start;
        };
    };
    return ratioOfTimes(timed(ours), timed(other), runs);
}

double ratioOfTimes(const std::function<double()>& ours, const std::function<double()>& other, int runs)
{
    std::vector<double> our, their;
    // The first round only warms up.
    for (int i = -1; i < runs; ++i) {
        const double a = ours(), b = other();
        if (i < 0) continue;
        our.push_back(a);
        their.push_back(b);
    }
    const double first = median(our), second = median(their);
    if (std::getenv("BENCH_TIMES")) std::fprintf(stderr, "%.3f ms, %.3f ms\n", first * 1e3, second * 1e3);
    return first / second;
}

} // namespace bench

int main(int argc, char** argv)
{
    auto& all = bench::measures();
    std::sort(all.begin(), all.end(), [](const auto* a, const auto* b) { return std::strcmp(a->name, b->name) < 0; });
    bool good = true;
    for (int i = 1; i < argc; ++i)
        if (std::none_of(all.begin(), all.end(), [&](const auto* m) { return std::strcmp(m->name, argv[i]) == 0; })) {
            std::fprintf(stderr, "there is no measure %s\n", argv[i]);
            good = false;
        }
    for (const bench::Measure* measure : all) {
        const bool wanted =
            argc < 2 || std::any_of(argv + 1, argv + argc, [&](const char* name) { return std::strcmp(measure->name, name) == 0; });
        if (wanted) good = bench::holds(*measure) && good;
    }
    return good ? 0 : 1;
}
