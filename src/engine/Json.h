#pragma once

#include "engine/MemberName.h"

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>
#include <variant>
#include <vector>

// Reads and writes JSON. A broken document, a missing member and a value of the wrong kind can be told apart. Text is written
// on one line, with members in the given order.
//     const Json answer = Json::Read(text);
//     if (answer.IsBroken()) LogWarning("not JSON: {}", answer.Problem());
//     if (!answer.IsObject()) ...
//     const std::string version = answer["version"].Text().value_or("");       // no text: missing
//     for (const Json& group : answer["groups"].Items()) ...
//     Json::Object({{"msg", text}, {"count", 5}}).Write()
namespace kelmor
{

struct JsonMember;

class Json
{
public:
    Json(); // null
    Json(const Json&);
    Json(Json&&) noexcept;
    Json& operator=(const Json&);
    Json& operator=(Json&&) noexcept;
    ~Json();

    Json(bool flag);
    Json(std::int64_t whole);
    Json(double real);
    Json(std::string text);
    template <class Number>
        requires std::is_arithmetic_v<Number>
    Json(Number number) : Json(static_cast<std::conditional_t<std::is_integral_v<Number>, std::int64_t, double>>(number))
    {}
    Json(std::string_view text) : Json(std::string(text)) {}
    Json(const char* text) : Json(std::string(text)) {}
    static Json List();
    static Json List(std::vector<Json> items);
    static Json Object();
    static Json Object(std::vector<JsonMember> members);

    // Depth and size are limited.
    static Json Read(std::string_view text);
    std::string Write() const;

    bool IsBroken() const { return std::holds_alternative<Broken>(m_value); }   // the text wasn't JSON
    std::string Problem() const;                                                // may contain parts of the text
    std::size_t ProblemPlace() const;                                           // position of the error in bytes
    bool IsMissing() const { return std::holds_alternative<Missing>(m_value); } // there is no such member
    bool IsNull() const { return std::holds_alternative<std::monostate>(m_value); }
    bool IsObject() const { return std::holds_alternative<std::vector<JsonMember>>(m_value); }
    bool IsList() const { return std::holds_alternative<std::vector<Json>>(m_value); }

    // These return nothing if the value is of another kind.
    std::optional<std::string> Text() const;
    std::optional<std::int64_t> Whole() const;
    std::optional<double> Number() const; // also for whole numbers
    std::optional<bool> Flag() const;

    // These can be called for any value. Without such a member they return a missing value or an empty list.
    const Json& operator[](std::string_view key) const;
    const std::vector<Json>& Items() const;
    const std::vector<JsonMember>& Members() const;

    void Set(std::string_view key, Json value); // a replaced member keeps its position
    void Add(Json item);

    friend bool operator==(const Json& a, const Json& b);

private:
    friend struct JsonReader;
    struct Broken
    {
        std::string problem;
        std::size_t place = 0;
        bool operator==(const Broken&) const = default;
    };
    struct Missing
    {
        bool operator==(const Missing&) const = default;
    };
    void WriteTo(std::string& text) const;

    std::variant<std::monostate, bool, std::int64_t, double, std::string, std::vector<Json>, std::vector<JsonMember>, Missing,
                 Broken>
        m_value;
};

struct JsonMember
{
    std::string key;
    Json value;
    bool operator==(const JsonMember&) const = default;
};

// Converts records with a MemberList: ToJson(body).Write(), FromJson<ChatBodyInfo>(Json::Read(text)). Writes all members. When
// reading, members that are missing or of the wrong kind keep their defaults, and unknown members are ignored.
template <class Value>
Json ToJson(const Value& value)
{
    if constexpr (requires { typename Value::Members; }) {
        Json json = Json::Object();
        Value::Members::Each(value, [&json](std::string_view name, const auto& member) { json.Set(name, ToJson(member)); });
        return json;
    } else if constexpr (std::is_constructible_v<Json, const Value&>) {
        return Json(value);
    } else {
        Json json = Json::List();
        for (const auto& item : value) json.Add(ToJson(item));
        return json;
    }
}

template <class Value>
bool ReadJson(const Json& json, Value& value)
{
    const auto take = [&value](const auto& read) {
        if (read) value = static_cast<Value>(*read);
        return read.has_value();
    };
    if constexpr (requires { typename Value::Members; }) {
        if (!json.IsObject()) return false;
        Value::Members::Each(value, [&json](std::string_view name, auto& member) { ReadJson(json[name], member); });
        return true;
    } else if constexpr (std::is_same_v<Value, std::string>) {
        return take(json.Text());
    } else if constexpr (std::is_same_v<Value, bool>) {
        return take(json.Flag());
    } else if constexpr (std::is_integral_v<Value>) {
        const auto whole = json.Whole();
        return whole && std::in_range<Value>(*whole) && take(whole);
    } else if constexpr (std::is_floating_point_v<Value>) {
        return take(json.Number());
    } else {
        if (!json.IsList()) return false;
        value.clear();
        for (const Json& item : json.Items()) ReadJson(item, value.emplace_back());
        return true;
    }
}

// Returns nothing if the value isn't an object.
template <class Record>
std::optional<Record> FromJson(const Json& json)
{
    Record record;
    if (!ReadJson(json, record)) return {};
    return record;
}

} // namespace kelmor
