#pragma once

#include <map>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

namespace kelmor
{

// Reads nested values from hand-written text: {'id:Heroes', 'tag:layer', 'member:All/None',}. A value is a plain text, a map in
// braces, or an array in brackets with a semicolon after each element. A map can contain at most one nested map or array.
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
    static std::vector<std::string> RegexGetArray(std::string_view text); // the array's elements

    std::string GetStr(const std::string& key) const; // empty if the key is missing
    int GetInt(const std::string& key) const;         // 0 if the key is missing; throws if the value isn't a number
    float GetFloat(const std::string& key) const;
    ResMap GetMap(const std::string& key) const;
    std::vector<std::string> GetArray(const std::string& key) const;

    void SetContent(const std::string& key, Value value);
    void ArrayAddElement(const std::string& key, Value element); // replaces a value that isn't an array
    std::string ToString() const { return ToString(2); }

private:
    std::string ToString(int depth) const;
    static std::string Write(const Value& value, int depth);

    std::vector<std::string> m_order; // order of the keys
    std::map<std::string, Value> m_content;
};

} // namespace kelmor
