#pragma once

#include <map>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

namespace kelmor
{

// Nested values as text that people write by hand: {'id:Heroes', 'tag:layer', 'member:All/None',}. A value is plain, a map in
// braces or an array in brackets, whose elements end with a semicolon; a map holds one of these two at most.
//     const ResMap element = ResMap::LoadFrom(text);
//     element.GetStr("id")
class ResMap
{
public:
    struct Array;
    using Value = std::variant<std::string, ResMap, Array>;
    struct Array
    {
        std::vector<Value> arrays;
    };

    static ResMap LoadFrom(std::string_view text);
    static std::vector<std::string> RegexGetArray(std::string_view text); // its elements

    std::string GetStr(const std::string& key) const; // empty without one
    int GetInt(const std::string& key) const;         // 0 without one; throws for what is no number
    float GetFloat(const std::string& key) const;
    ResMap GetMap(const std::string& key) const;
    std::vector<std::string> GetArray(const std::string& key) const;

    void SetContent(const std::string& key, Value value);
    void ArrayAddElement(const std::string& key, Value element); // in the place of what is no array
    std::string ToString() const { return ToString(2); }

private:
    std::string ToString(int depth) const;
    static std::string Write(const Value& value, int depth);

    std::vector<std::string> m_order; // of the keys
    std::map<std::string, Value> m_content;
};

} // namespace kelmor
