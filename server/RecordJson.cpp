#include "server/RecordJson.h"

#include "engine/Find.h"
#include "engine/Text.h"
#include "proto/Record.h"
#include "proto/Table.h"

#include <bit>
#include <cstring>
#include <fmt/format.h>
#include <nlohmann/json.hpp>

// Both directions use the encoded bytes, so that only the codec depends on the layout of records in memory.
namespace kelmor::practice
{

namespace
{

using proto::Field;
using proto::Kind;
using proto::Label;
using proto::RecordTable;
using Json = nlohmann::json;

std::uint64_t ReadVarint(std::string_view& bytes)
{
    std::uint64_t value = 0;
    for (int shift = 0;; shift += 7) {
        const auto byte = static_cast<std::uint8_t>(bytes.front());
        bytes.remove_prefix(1);
        value |= static_cast<std::uint64_t>(byte & 0x7f) << shift;
        if (byte < 0x80) return value;
    }
}

// Puts the parts on one line if they fit, otherwise on a line each.
std::string Lay(const std::vector<std::string>& parts, const char* brackets, std::size_t depth)
{
    constexpr std::size_t kLine = 110;
    std::size_t length = depth;
    for (const std::string& part : parts) length += part.find('\n') == part.npos ? part.size() + 2 : kLine;
    const bool fits = length < kLine;
    const std::string between = fits ? ", " : ",\n" + std::string(depth + 1, ' ');
    return brackets[0] + (fits ? "" : between.substr(1)) + Join(parts, between) + brackets[1];
}

std::string Print(std::string_view bytes, const RecordTable& table, std::size_t depth);

std::string PrintValue(std::string_view& bytes, const Field& field, std::size_t depth)
{
    if (field.kind == Kind::Float) {
        float value = 0;
        std::memcpy(&value, bytes.data(), sizeof value);
        bytes.remove_prefix(sizeof value);
        return std::isfinite(value) ? fmt::format("{}", value) : "0";
    }
    const std::uint64_t number = ReadVarint(bytes);
    const auto whole = static_cast<std::int64_t>(number);
    if (field.kind < Kind::Text) {
        switch (field.kind) {
        case Kind::Bool:
            return number ? "true" : "false";
        case Kind::SInt32:
            return std::to_string(static_cast<std::int64_t>(number >> 1) ^ -(whole & 1));
        case Kind::Enum:
            return '"' + numbers::EntryName(field.enumeration->names, whole) + '"';
        default:
            return std::to_string(whole);
        }
    }
    const std::string_view inside = bytes.substr(0, number);
    bytes.remove_prefix(number);
    if (field.kind == Kind::Record) return Print(inside, *field.record, depth + 1);
    return Json(inside).dump(-1, ' ', false, Json::error_handler_t::replace);
}

std::string Print(std::string_view bytes, const RecordTable& table, std::size_t depth)
{
    std::vector<std::string> members;
    while (!bytes.empty()) {
        const std::uint64_t header = ReadVarint(bytes);
        const Field* field = table.Find(static_cast<std::uint32_t>(header >> 3));
        if (!field) break; // unknown fields are last and have no names
        std::string value;
        if (field->label == Label::Repeated) {
            std::vector<std::string> elements{PrintValue(bytes, *field, depth + 1)};
            for (std::string_view rest = bytes; !rest.empty() && ReadVarint(rest) == header;) {
                elements.push_back(PrintValue(rest, *field, depth + 1));
                bytes = rest;
            }
            value = Lay(elements, "[]", depth + 1);
        } else {
            value = PrintValue(bytes, *field, depth);
        }
        members.push_back(fmt::format("\"{}\": {}", field->name, value));
    }
    return Lay(members, "{}", depth);
}

std::string Varint(std::uint64_t value)
{
    std::string bytes;
    for (; value >= 0x80; value >>= 7) bytes += static_cast<char>(value | 0x80);
    return bytes += static_cast<char>(value);
}

std::string EncodeValue(const Json& value, const Field& field)
{
    switch (field.kind) {
    case Kind::Record: {
        const std::string bytes = Encode(value, *field.record);
        return Varint(bytes.size()) + bytes;
    }
    case Kind::Text:
    case Kind::Bytes:
    case Kind::View: {
        const auto& text = value.get_ref<const std::string&>();
        return Varint(text.size()) + text;
    }
    case Kind::Bool:
        return Varint(value.get<bool>());
    case Kind::Float: {
        const auto number = value.get<float>();
        return {reinterpret_cast<const char*>(&number), sizeof number};
    }
    case Kind::Enum: {
        const auto& name = value.get_ref<const std::string&>();
        const auto number = numbers::ParseEntry(field.enumeration->names, name);
        if (!number) throw std::runtime_error("there is no " + std::string(field.enumeration->name) + " " + name);
        return Varint(static_cast<std::uint64_t>(*number));
    }
    default: {
        if (!value.is_number_integer()) throw std::runtime_error("a whole number is needed");
        const auto number = value.get<std::int64_t>();
        if (field.kind != Kind::Int64 && !std::in_range<std::int32_t>(number))
            throw std::runtime_error("the number is too large");
        return Varint(static_cast<std::uint64_t>(field.kind == Kind::SInt32 ? number << 1 ^ number >> 63 : number));
    }
    }
}

} // namespace

std::string Encode(const Json& object, const RecordTable& table)
{
    if (!object.is_object()) throw std::runtime_error("a record is needed");
    std::string bytes;
    for (const auto& [name, value] : object.items()) {
        const auto* field = FindIn(table.fields, std::string_view(name), &Field::name);
        if (!field) throw std::runtime_error("\"" + name + "\" is no member of " + table.name);
        try {
            const bool list = field->label == Label::Repeated;
            if (list && !value.is_array()) throw std::runtime_error("a list is needed");
            for (const Json& element : list ? value : Json::array({value}))
                bytes += Varint(field->header) + EncodeValue(element, *field);
        } catch (const std::exception& trouble) {
            throw std::runtime_error(name + ": " + trouble.what());
        }
    }
    return bytes;
}

std::string ToJson(std::string_view bytes, const RecordTable& table) { return Print(bytes, table, 0) + "\n"; }
std::string ToJson(const proto::MessageBody& records) { return Print(proto::Write(records), proto::MessageBody::kTable, 0); }

static std::size_t LongestText(std::string_view bytes, const RecordTable& table)
{
    std::size_t longest = 0;
    while (!bytes.empty()) {
        const std::string_view rest = bytes;
        const Field* field = table.Find(static_cast<std::uint32_t>(ReadVarint(bytes) >> 3));
        if (!field) return std::max(longest, rest.size()); // unknown fields are last
        if (field->kind == Kind::Float) {
            bytes.remove_prefix(sizeof(float));
            continue;
        }
        const std::uint64_t number = ReadVarint(bytes);
        if (field->kind < Kind::Text) continue;
        const std::string_view inside = bytes.substr(0, number);
        bytes.remove_prefix(number);
        longest = std::max(longest, field->kind == Kind::Record ? LongestText(inside, *field->record) : inside.size());
    }
    return longest;
}
std::size_t LongestText(std::string_view body) { return LongestText(body, proto::MessageBody::kTable); }

proto::MessageBody FromJson(const Json& object)
{
    return proto::Read<proto::MessageBody>(Encode(object, proto::MessageBody::kTable));
}

} // namespace kelmor::practice
