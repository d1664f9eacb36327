#pragma once

#include <optional>
#include <string_view>
#include <vector>

namespace kelmor
{

// A value over time, defined by keys with cubic interpolation. It is constant before the first key and after the last.
class Curve
{
public:
    struct Key
    {
        float time = 0, value = 0;
        float in = 0, out = 0; // slopes before and after the key; infinite: a step
        bool operator==(const Key&) const = default;
    };
    struct Point
    {
        float time, value;
    };

    Curve() = default;
    explicit Curve(std::vector<Key> keys);                  // in any order
    static Curve Through(const std::vector<Point>& points); // smooth; two points give a line
    // Reads "0 0, 0.5 1, 1 0": pairs of time and value. Either all keys or none have their two slopes as well.
    static std::optional<Curve> Parse(std::string_view text);

    const std::vector<Key>& Keys() const { return m_keys; }
    bool IsEmpty() const { return m_keys.empty(); }
    float At(float time) const; // 0 if there are no keys
    bool operator==(const Curve&) const = default;

private:
    std::vector<Key> m_keys;
};

} // namespace kelmor
