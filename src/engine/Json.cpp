#include "engine/Json.h"

#include "engine/Find.h"
#include "engine/Text.h"

#include <algorithm>
#include <cmath>
#include <fmt/format.h>
#include <nlohmann/json.hpp>

namespace kelmor
{
namespace
{
// Answers of the servers are far smaller; the parsed document takes twenty times as much memory.
constexpr std::size_t kLongest = 4 << 20;
constexpr std::size_t kDeepest = 64;

void WriteText(std::string& out, std::string_view text)
{
    out += '"';
    for (const char c : CleanUtf8(text)) {
        switch (c) {
        case '"':
        case '\\':
            out += '\\';
            out += c;
            break;
        case '\n':
            out += "\\n";
            break;
        case '\r':
            out += "\\r";
            break;
        case '\t':
            out += "\\t";
            break;
        default:
            if (static_cast<unsigned char>(c) < 0x20)
                out += fmt::format("\\u{:04x}", c);
            else
                out += c;
        }
    }
    out += '"';
}
} // namespace

// Builds the document from the events of the library's parser.
struct JsonReader
{
    Json root;
    std::vector<Json*> open; // pointers are valid, because a container doesn't move until it is closed
    std::string name;

    Json* Put(Json value)
    {
        if (open.empty()) {
            root = std::move(value);
            return &root;
        }
        Json& container = *open.back();
        if (container.IsList()) return &std::get<std::vector<Json>>(container.m_value).emplace_back(std::move(value));
        auto& members = std::get<std::vector<JsonMember>>(container.m_value);
        return &members.emplace_back(JsonMember{std::move(name), std::move(value)}).value;
    }
    bool Open(Json container)
    {
        if (open.size() >= kDeepest) return Fail("nested too deeply");
        open.push_back(Put(std::move(container)));
        return true;
    }
    bool Close()
    {
        open.pop_back();
        return true;
    }
    bool Fail(std::string problem, std::size_t place = 0)
    {
        root.m_value = Json::Broken{std::move(problem), place};
        return false;
    }

    bool null() { return Put({}); }
    bool boolean(bool value) { return Put(value); }
    bool number_integer(std::int64_t value) { return Put(value); }
    bool number_unsigned(std::uint64_t value)
    {
        return std::in_range<std::int64_t>(value) ? Put(value) : Put(static_cast<double>(value));
    }
    bool number_float(double value, const std::string&) { return Put(value); }
    bool string(std::string& value) { return Put(std::move(value)); }
    bool binary(std::vector<std::uint8_t>&) { return false; }
    bool start_object(std::size_t) { return Open(Json::Object()); }
    bool end_object() { return Close(); }
    bool start_array(std::size_t) { return Open(Json::List()); }
    bool end_array() { return Close(); }
    bool key(std::string& value)
    {
        name = std::move(value);
        return true;
    }
    bool parse_error(std::size_t place, const std::string&, const std::exception& problem)
    {
        return Fail(problem.what(), place);
    }
};

Json::Json() = default;
Json::Json(const Json&) = default;
Json::Json(Json&&) noexcept = default;
Json& Json::operator=(const Json&) = default;
Json& Json::operator=(Json&&) noexcept = default;
Json::~Json() = default;
Json::Json(bool flag) : m_value(flag) {}
Json::Json(std::int64_t whole) : m_value(whole) {}
Json::Json(double real) : m_value(real) {}
Json::Json(std::string text) : m_value(std::move(text)) {}

bool operator==(const Json& a, const Json& b) { return a.m_value == b.m_value; }

Json Json::List() { return List(std::vector<Json>()); }
Json Json::Object() { return Object(std::vector<JsonMember>()); }

Json Json::List(std::vector<Json> items)
{
    Json json;
    json.m_value = std::move(items);
    return json;
}

Json Json::Object(std::vector<JsonMember> members)
{
    Json json;
    json.m_value = std::move(members);
    return json;
}

Json Json::Read(std::string_view text)
{
    JsonReader reader;
    if (text.size() > kLongest)
        reader.Fail("too long");
    else
        nlohmann::json::sax_parse(text, &reader);
    return std::move(reader.root);
}

std::string Json::Write() const
{
    std::string text;
    WriteTo(text);
    return text;
}

void Json::WriteTo(std::string& text) const
{
    if (const auto* whole = std::get_if<std::int64_t>(&m_value)) {
        text += fmt::format("{}", *whole);
    } else if (const auto* real = std::get_if<double>(&m_value)) {
        text += std::isfinite(*real) ? fmt::format("{}", *real) : "null";
    } else if (const auto* flag = std::get_if<bool>(&m_value)) {
        text += *flag ? "true" : "false";
    } else if (const auto* string = std::get_if<std::string>(&m_value)) {
        WriteText(text, *string);
    } else if (IsList()) {
        text += '[';
        for (const Json& item : Items()) {
            if (&item != Items().data()) text += ',';
            item.WriteTo(text);
        }
        text += ']';
    } else if (IsObject()) {
        text += '{';
        for (const auto& [key, value] : Members()) {
            if (&key != &Members().front().key) text += ',';
            WriteText(text, key);
            text += ':';
            value.WriteTo(text);
        }
        text += '}';
    } else {
        text += "null";
    }
}

std::string Json::Problem() const
{
    const auto* broken = std::get_if<Broken>(&m_value);
    return broken ? broken->problem : std::string();
}

std::size_t Json::ProblemPlace() const
{
    const auto* broken = std::get_if<Broken>(&m_value);
    return broken ? broken->place : 0;
}

std::optional<std::string> Json::Text() const
{
    const auto* text = std::get_if<std::string>(&m_value);
    return text ? std::optional(*text) : std::nullopt;
}

std::optional<std::int64_t> Json::Whole() const
{
    const auto* whole = std::get_if<std::int64_t>(&m_value);
    return whole ? std::optional(*whole) : std::nullopt;
}

std::optional<double> Json::Number() const
{
    if (const auto whole = Whole()) return static_cast<double>(*whole);
    const auto* real = std::get_if<double>(&m_value);
    return real ? std::optional(*real) : std::nullopt;
}

std::optional<bool> Json::Flag() const
{
    const auto* flag = std::get_if<bool>(&m_value);
    return flag ? std::optional(*flag) : std::nullopt;
}

const Json& Json::operator[](std::string_view key) const
{
    static const Json kMissing = [] {
        Json missing;
        missing.m_value = Missing{};
        return missing;
    }();
    const auto& members = Members();
    // If a member is repeated, the last value is used.
    const auto found =
        std::find_if(members.rbegin(), members.rend(), [key](const JsonMember& member) { return member.key == key; });
    return found == members.rend() ? kMissing : found->value;
}

const std::vector<Json>& Json::Items() const
{
    static const std::vector<Json> kNone;
    const auto* items = std::get_if<std::vector<Json>>(&m_value);
    return items ? *items : kNone;
}

const std::vector<JsonMember>& Json::Members() const
{
    static const std::vector<JsonMember> kNone;
    const auto* members = std::get_if<std::vector<JsonMember>>(&m_value);
    return members ? *members : kNone;
}

void Json::Set(std::string_view key, Json value)
{
    if (!IsObject()) *this = Object();
    auto& members = std::get<std::vector<JsonMember>>(m_value);
    auto* same = FindIn(members, key, &JsonMember::key);
    if (!same)
        members.push_back({std::string(key), std::move(value)});
    else
        same->value = std::move(value);
}

void Json::Add(Json item)
{
    if (!IsList()) *this = List();
    std::get<std::vector<Json>>(m_value).push_back(std::move(item));
}

} // namespace kelmor
