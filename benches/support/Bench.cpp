#include "support/Bench.h"

#include <algorithm>
#include <chrono>
#include <cmath>
#include <cstdlib>
#include <fmt/core.h>
#include <limits>
#include <new>
#include <vector>

static thread_local long s_allocations = 0;
void* operator new(std::size_t size)
{
    ++s_allocations;
    if (void* memory = std::malloc(size)) return memory;
    throw std::bad_alloc();
}
void operator delete(void* memory) noexcept { std::free(memory); }
void operator delete(void* memory, std::size_t) noexcept { std::free(memory); }

namespace kelmor
{
namespace
{
constexpr int kRepetitions = 20;
// Long compared with the clock's resolution, but short enough that some repetitions run undisturbed by other programs.
constexpr double kLeastSeconds = 0.002;

bool s_allHeld = true;

double Time(const Rounds& work, long rounds)
{
    const auto start = std::chrono::steady_clock::now();
    work(rounds);
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

std::string ThreeDigits(double value)
{
    const int before = value == 0 ? 1 : static_cast<int>(std::floor(std::log10(std::abs(value)))) + 1;
    return fmt::format("{:.{}f}", value, std::max(0, 3 - before));
}
} // namespace

long Allocations() { return s_allocations; }

double Spent(clockid_t clock)
{
    timespec time{};
    clock_gettime(clock, &time);
    return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) * 1e-9;
}

void Measure(std::span<const Rounds> works, std::span<double> seconds)
{
    std::vector<long> rounds(works.size(), 1);
    for (std::size_t i = 0; i < works.size(); ++i)
        while (Time(works[i], rounds[i]) < kLeastSeconds) rounds[i] *= 2;

    std::fill(seconds.begin(), seconds.end(), std::numeric_limits<double>::infinity());
    for (int repetition = 0; repetition < kRepetitions; ++repetition)
        for (std::size_t i = 0; i < works.size(); ++i)
            seconds[i] = std::min(seconds[i], Time(works[i], rounds[i]) / static_cast<double>(rounds[i]));
}

void Show(std::string_view what, double value, std::string_view unit, Bound bound)
{
    std::string verdict;
    if (bound.kind != Bound::None) {
        const bool most = bound.kind == Bound::Most;
        const bool holds = most ? value <= bound.limit : value >= bound.limit;
        s_allHeld = s_allHeld && holds;
        verdict = fmt::format("{} {}{}", most ? "at most" : "at least", bound.limit, holds ? "" : "  MISSED");
    }
    fmt::print("{:<52} {:>8} {:<14} {}\n", what, ThreeDigits(value), unit, verdict);
    std::fflush(stdout);
}

int Verdict() { return s_allHeld ? 0 : 1; }

} // namespace kelmor
