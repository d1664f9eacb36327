#include "SourceFolder.h"
#include "engine/Numbers.h"
#include "proto/Record.h"
#include "proto/Table.h"
#include "proto/Types.h"
#include "support/TestFolder.h"

#include <fmt/format.h>
#include <gtest/gtest.h>

#include <fstream>
#include <set>
#include <sstream>

namespace kelmor::proto
{
namespace
{

const std::string kSchema = SourceFolder("proto");

std::string ReadFile(const std::string& path)
{
    std::ifstream file(path, std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
}

std::set<std::string> SchemaFiles()
{
    std::set<std::string> names;
    for (const auto& entry : std::filesystem::directory_iterator(kSchema))
        if (entry.path().extension() == ".proto") names.insert(entry.path().filename());
    return names;
}

// A record with every field set, in protoc's own notation. The values run through the extremes of their kinds.
class Sample
{
public:
    explicit Sample(const RecordTable& table) { Fill(table, 0); }
    std::string text;

private:
    void Fill(const RecordTable& table, int depth)
    {
        for (const Field& field : table.fields) {
            // Long lists of records within records would only repeat themselves, and there would be millions.
            const int count = field.label != Label::Repeated ? 1 : field.kind == Kind::Record && depth ? 1 : 3;
            for (int i = 0; i < count; ++i) {
                text += field.name;
                if (field.kind == Kind::Record) {
                    text += " {\n";
                    Fill(*field.record, depth + 1);
                    text += "}\n";
                } else
                    text += ": " + Value(field) + "\n";
            }
        }
    }

    std::string Value(const Field& field)
    {
        static constexpr std::string_view k32[] = {"0", "-1", "300", "2147483647", "-2147483648"};
        static constexpr std::string_view k64[] = {"0", "-1", "1766448000000", "9223372036854775807", "-9223372036854775808"};
        static constexpr std::string_view kFloats[] = {"0", "-0.5", "3.4028235e38", "1e-9", "-inf"};
        ++m_values;
        switch (field.kind) {
        case Kind::Int32:
        case Kind::SInt32:
            return std::string(k32[m_values % std::size(k32)]);
        case Kind::Int64:
            return std::string(k64[m_values % std::size(k64)]);
        case Kind::Float:
            return std::string(kFloats[m_values % std::size(kFloats)]);
        case Kind::Bool:
            return m_values % 2 ? "true" : "false";
        case Kind::Enum: {
            const auto names = field.enumeration->names;
            return std::string(names[m_values % names.size()].name);
        }
        case Kind::Bytes:
            return R"("\000\377\n")";
        default:
            return m_values % 3 ? fmt::format("\"Jörð {}\"", m_values) : "\"\"";
        }
    }

    std::size_t m_values = 0;
};

std::uint64_t TakeVarint(std::string_view& bytes)
{
    std::uint64_t value = 0;
    for (int shift = 0; !bytes.empty(); shift += 7) {
        const auto byte = static_cast<unsigned char>(bytes.front());
        bytes.remove_prefix(1);
        value |= std::uint64_t(byte & 127) << shift;
        if (byte < 128) break;
    }
    return value;
}

TEST(Schema, DescribesTheWholeProtocol)
{
    std::set<std::string> known, declared;
    for (const Type& type : Types()) known.emplace(type.name);
    for (const std::string& name : SchemaFiles()) {
        if (name == "practice.proto") continue; // never sent to clients
        std::istringstream file(ReadFile(kSchema + "/" + name));
        for (std::string line; std::getline(file, line);) {
            std::istringstream words(line);
            std::string kind, type;
            words >> kind >> type;
            if (kind == "enum" || kind == "message") declared.insert(type);
        }
    }
    EXPECT_EQ(known, declared);
}

// protoc encodes a sample of every record, we read and write it, protoc decodes what we wrote.
TEST(Schema, AgreesWithProtocOnEveryRecord)
{
    const TestFolder folder;
    std::vector<const Type*> records;
    std::string samples, all = "syntax = \"proto2\";\npackage kelmor.proto;\n";
    for (const std::string& name : SchemaFiles()) all += fmt::format("import \"{}\";\n", name);
    all += "message Everything {\n";
    for (const Type& type : Types()) {
        if (!type.record) continue;
        records.push_back(&type);
        all += fmt::format("optional {} r{} = {};\n", type.name, records.size(), records.size());
        samples += fmt::format("r{} {{\n{}}}\n", records.size(), Sample(*type.record).text);
    }
    std::ofstream(folder.path + "/everything.proto") << all << "}\n";
    std::ofstream(folder.path + "/samples") << samples;

    const auto protoc = [&](std::string_view does, std::string_view from, std::string_view to) {
        return std::system(
            fmt::format("cd '{}' && protoc -I'{}' -I. --{}=kelmor.proto.Everything everything.proto <{} >{} 2>errors",
                        folder.path, kSchema, does, from, to)
                .c_str());
    };
    ASSERT_EQ(protoc("encode", "samples", "encoded"), 0) << ReadFile(folder.path + "/errors").substr(0, 2000);

    const std::string encoded = ReadFile(folder.path + "/encoded");
    std::ofstream ours(folder.path + "/ours", std::ios::binary);
    std::string_view rest = encoded;
    for (std::size_t i = 0; i < records.size(); ++i) {
        const Type* type = records[i];
        const char* start = rest.data();
        ASSERT_EQ(TakeVarint(rest) >> 3, i + 1);
        const std::size_t size = TakeVarint(rest);
        const std::string_view bytes = rest.substr(0, size);
        ours.write(start, rest.data() - start);
        rest.remove_prefix(size);

        const std::unique_ptr<CarriedRecord, void (*)(CarriedRecord*)> record(type->record->carry(nullptr), type->record->drop);
        wire::Read(bytes, record->Record(), *type->record);
        const std::string written = wire::Write(record->Record(), *type->record);
        EXPECT_TRUE(written == bytes) << type->name;
        ours << written;
    }
    EXPECT_TRUE(rest.empty());
    ours.close();

    ASSERT_EQ(protoc("decode", "ours", "decoded"), 0) << ReadFile(folder.path + "/errors").substr(0, 2000);
    ASSERT_EQ(protoc("encode", "decoded", "again"), 0) << ReadFile(folder.path + "/errors").substr(0, 2000);
    EXPECT_TRUE(ReadFile(folder.path + "/again") == encoded);
}

} // namespace
} // namespace kelmor::proto
