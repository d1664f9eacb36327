#include "engine/Curve.h"

#include "engine/Numbers.h"
#include "engine/Text.h"

#include <algorithm>
#include <cmath>

namespace kelmor
{

Curve::Curve(std::vector<Key> keys) : m_keys(std::move(keys)) { std::ranges::stable_sort(m_keys, {}, &Key::time); }

Curve Curve::Through(const std::vector<Point>& points)
{
    std::vector<Key> keys;
    for (const Point& point : points) keys.push_back({point.time, point.value});
    Curve curve(std::move(keys));
    const auto slope = [](const Key& a, const Key& b) { return b.time > a.time ? (b.value - a.value) / (b.time - a.time) : 0; };
    auto& sorted = curve.m_keys;
    for (std::size_t i = 0; i < sorted.size(); ++i)
        sorted[i].in = sorted[i].out = slope(sorted[i > 0 ? i - 1 : 0], sorted[std::min(i + 1, sorted.size() - 1)]);
    return curve;
}

std::optional<Curve> Curve::Parse(std::string_view text)
{
    std::vector<Key> keys;
    std::vector<Point> points;
    for (const std::string& part : Split(text, ',')) {
        std::vector<float> numbers;
        for (const std::string& word : Split(Trim(part), ' ')) {
            if (word.empty()) continue;
            const auto number = kelmor::Parse<float>(word);
            if (!number) return {};
            numbers.push_back(*number);
        }
        if (numbers.size() == 2)
            points.push_back({numbers[0], numbers[1]});
        else if (numbers.size() == 4)
            keys.push_back({numbers[0], numbers[1], numbers[2], numbers[3]});
        else
            return {};
    }
    if (!keys.empty() && !points.empty()) return {};
    return keys.empty() ? Through(points) : Curve(std::move(keys));
}

float Curve::At(float time) const
{
    if (m_keys.empty()) return 0;
    const auto next = std::ranges::upper_bound(m_keys, time, {}, &Key::time);
    if (next == m_keys.begin()) return m_keys.front().value;
    if (next == m_keys.end()) return m_keys.back().value;
    const Key &a = next[-1], &b = *next;
    if (!std::isfinite(a.out) || !std::isfinite(b.in)) return a.value;
    const float length = b.time - a.time;
    const float t = (time - a.time) / length;
    const float rest = 1 - t;
    return rest * rest * ((1 + 2 * t) * a.value + t * length * a.out) + t * t * ((3 - 2 * t) * b.value - rest * length * b.in);
}

} // namespace kelmor
