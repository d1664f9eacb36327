#include "proto/Types.h"

#include "proto/Record.h"
#include "proto/Table.h"

#include <unordered_map>

namespace kelmor::proto
{
namespace
{

struct Alone
{
    std::int32_t value = 0;
    UnknownFields unknown;
};

// A single enumeration value is written like a record with one field.
template <class Do>
auto WithTable(const EnumTable& enumeration, const Do& use)
{
    const Field field("value", 1, Label::Required, offsetof(Alone, value), &enumeration);
    RecordTable table{};
    table.name = enumeration.name;
    table.size = sizeof(Alone);
    table.unknown = offsetof(Alone, unknown);
    table.fields = {&field, 1};
    return use(table);
}

const Type* TypeAt(int key) { return key >= 0 && std::size_t(key) < Types().size() ? &Types()[std::size_t(key)] : nullptr; }

void Check(bool fits, const Type& type)
{
    if (!fits) throw WireError("The value is no " + std::string(type.name));
}

} // namespace

int KeyOf(std::string_view name)
{
    static const auto keys = [] {
        std::unordered_map<std::string_view, int> keys;
        for (const Type& type : Types()) keys.emplace(type.name, int(keys.size()));
        return keys;
    }();
    const auto key = keys.find(name);
    return key == keys.end() ? -1 : key->second;
}

void DropRecord::operator()(CarriedRecord* record) const { record->table->drop(record); }

std::string Serialize(int key, const AnyValue& value)
{
    const Type* type = TypeAt(key);
    if (!type) return {};
    if (type->record) {
        const auto* record = std::get_if<AnyRecord>(&value);
        Check(record && *record && (*record)->table == type->record, *type);
        return wire::Write((*record)->Record(), *type->record);
    }
    const auto* number = std::get_if<std::int32_t>(&value);
    Check(number, *type);
    const Alone alone{*number, {}};
    return WithTable(*type->enumeration, [&](const RecordTable& table) { return wire::Write(&alone, table); });
}

AnyValue Deserialize(int key, std::string_view bytes, AnyValue into)
{
    const Type* type = TypeAt(key);
    if (!type) return {};
    const bool fresh = std::holds_alternative<std::monostate>(into);
    if (type->record) {
        if (fresh) into = AnyRecord(type->record->carry(nullptr));
        auto* record = std::get_if<AnyRecord>(&into);
        Check(record && *record && (*record)->table == type->record, *type);
        wire::Read(bytes, (*record)->Record(), *type->record);
        return into;
    }
    Check(fresh || std::holds_alternative<std::int32_t>(into), *type);
    Alone alone;
    WithTable(*type->enumeration, [&](const RecordTable& table) { wire::Read(bytes, &alone, table); });
    return alone.value;
}

} // namespace kelmor::proto
