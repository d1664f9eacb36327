#include "support/HostileRecord.h"

#include "proto/Record.h"
#include "proto/Table.h"
#include "proto/Types.h"

#include <stdexcept>

namespace kelmor
{
namespace
{
using namespace proto;

const std::vector<const RecordTable*>& Records()
{
    static const auto records = [] {
        std::vector<const RecordTable*> records;
        for (const Type& type : Types())
            if (type.record) records.push_back(type.record);
        return records;
    }();
    return records;
}

std::size_t Below(std::size_t end, std::mt19937& random) { return random() % end; }

void Varint(std::string& out, std::uint64_t value)
{
    for (; value >= 0x80; value >>= 7) out += char(value | 0x80);
    out += char(value);
}

void Fill(std::string& out, const RecordTable& table, int depth, std::mt19937& random)
{
    // Sets a few fields of large records and most fields of small ones.
    const std::size_t often = 1 + table.fields.size() / 8;
    for (const Field& field : table.fields) {
        if (Below(often, random) || (field.kind == Kind::Record && depth > 3)) continue;
        for (std::size_t count = field.label == Label::Repeated ? Below(4, random) : 1; count; --count) {
            Varint(out, field.header);
            std::string part;
            switch (field.kind) {
            case Kind::Bool:
                Varint(out, Below(2, random));
                continue;
            case Kind::Enum:
                Varint(out, std::uint64_t(field.enumeration->names[Below(field.enumeration->names.size(), random)].value));
                continue;
            case Kind::Float:
                out.append("\0\0\x80\x3f", 4);
                continue;
            case Kind::Record:
                Fill(part, *field.record, depth + 1, random);
                break;
            case Kind::Text:
            case Kind::Bytes:
            case Kind::View:
                part.assign(Below(20, random), 'x');
                break;
            default:
                Varint(out, std::uint64_t(std::int64_t(std::int32_t(random())) >> Below(32, random)));
                continue;
            }
            Varint(out, part.size());
            out += part;
        }
    }
}
} // namespace

std::string RandomRecord(std::mt19937& random)
{
    const std::size_t type = Below(Records().size(), random);
    std::string bytes{char(type), char(type >> 8)};
    Fill(bytes, *Records()[type], 0, random);
    return bytes;
}

void Mutate(std::string& bytes, std::mt19937& random)
{
    for (std::size_t changes = 1 + Below(4, random); changes; --changes) {
        const std::size_t at = Below(bytes.size() + 1, random), length = std::min(Below(16, random), bytes.size() - at);
        switch (Below(5, random)) {
        case 0:
            bytes.erase(at, length);
            break;
        case 1:
            bytes.insert(at, bytes.substr(at, length));
            break;
        case 2:
            bytes.insert(at, 1, char(random()));
            break;
        case 3:
            bytes.resize(at);
            break;
        default:
            if (at < bytes.size()) bytes[at] = char(bytes[at] ^ 1 << Below(8, random));
        }
    }
}

bool TryRecord(std::string_view bytes)
{
    if (bytes.size() < 2) return false;
    const std::size_t type = std::uint8_t(bytes[0]) | std::size_t(std::uint8_t(bytes[1])) << 8;
    const RecordTable& table = *Records()[type % Records().size()];
    const auto read = [&](std::string_view bytes) {
        AnyRecord record(table.carry(nullptr));
        wire::Read(bytes, record->Record(), table);
        return record;
    };
    std::string written;
    try {
        written = wire::Write(read(bytes.substr(2))->Record(), table);
    } catch (const WireError&) {
        return false;
    }
    if (wire::Write(read(written)->Record(), table) != written)
        throw std::logic_error(std::string(table.name) + " isn't read as it was written");
    return true;
}

} // namespace kelmor
