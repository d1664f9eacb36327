#pragma once

#include <array>
#include <ctime>
#include <functional>
#include <span>
#include <string_view>

// What benches/NAME.cpp measures with; ./bench NAME runs it.
//     int main()
//     {
//         const auto [ours, theirs] = Fastest([&] { Use(Decode(bytes)); }, [&] { Use(DecodeByLibrary(bytes)); });
//         Show("decoding a player", ours * 1e3, "ms");
//         Show("decoding against the library", theirs / ours, "times as fast", AtLeast(1.7));
//         return Verdict();
//     }
namespace kelmor
{

// Makes the compiler believe that the value is used.
template <class Value>
void Use(const Value& value)
{
    asm volatile("" : : "r"(&value) : "memory");
}

// Processor time so far in seconds. Other programs have no influence on it.
double Spent(clockid_t clock = CLOCK_THREAD_CPUTIME_ID);

// How often this thread has asked for memory so far.
long Allocations();

using Rounds = std::function<void(long rounds)>;
void Measure(std::span<const Rounds> works, std::span<double> seconds);

// Seconds that one call takes, for each of the works: the fastest of 20 repetitions, taken in turn, so that a ratio
// compares the same moments of the machine. Short work is called many times in a repetition.
template <class... Works>
std::array<double, sizeof...(Works)> Fastest(Works... works)
{
    const std::array<Rounds, sizeof...(Works)> rounds{[&works](long count) {
        for (; count > 0; --count) works();
    }...};
    std::array<double, sizeof...(Works)> seconds{};
    Measure(rounds, seconds);
    return seconds;
}

struct Bound
{
    enum Kind
    {
        None,
        Most,
        Least
    } kind = None;
    double limit = 0;
};
inline Bound AtMost(double limit) { return {Bound::Most, limit}; }
inline Bound AtLeast(double limit) { return {Bound::Least, limit}; }

// Prints one line.
void Show(std::string_view what, double value, std::string_view unit, Bound bound = {});

// For main: 0 if all bounds held.
int Verdict();

} // namespace kelmor
