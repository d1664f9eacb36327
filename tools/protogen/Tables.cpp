#include "Schema.h"

#include <algorithm>
#include <cctype>
#include <fmt/format.h>
#include <iterator>
#include <set>
#include <stdexcept>

namespace protogen
{
namespace
{

std::vector<const FieldDescriptor*> FieldsByNumber(const Descriptor& record)
{
    std::vector<const FieldDescriptor*> fields;
    for (int i = 0; i < record.field_count(); ++i) fields.push_back(record.field(i));
    std::ranges::sort(fields, {}, &FieldDescriptor::number);
    return fields;
}

std::string KindOf(const FieldDescriptor& field)
{
    switch (field.type()) {
    case FieldDescriptor::TYPE_INT32:
        return "Int32";
    case FieldDescriptor::TYPE_INT64:
        return "Int64";
    case FieldDescriptor::TYPE_SINT32:
        return "SInt32";
    case FieldDescriptor::TYPE_BOOL:
        return "Bool";
    case FieldDescriptor::TYPE_FLOAT:
        return "Float";
    case FieldDescriptor::TYPE_ENUM:
        return "Enum";
    case FieldDescriptor::TYPE_BYTES:
        return "Bytes";
    case FieldDescriptor::TYPE_MESSAGE:
        return "Record";
    default:
        return IsView(field) ? "View" : "Text";
    }
}

void Enumeration(std::string& out, const EnumDescriptor& type)
{
    const auto to = std::back_inserter(out);
    const auto values = ByNumber(type);
    std::string ranges, readAs;
    for (std::size_t i = 0; i < values.size();) {
        const int first = values[i]->number();
        int last = first;
        for (; i < values.size() && values[i]->number() <= last + 1; ++i) last = values[i]->number();
        ranges += fmt::format("{{{}, {}}}, ", first, last);
    }
    for (const auto* value : values)
        for (const int number : AlsoRead(*value)) readAs += fmt::format("{{{}, {}}}, ", number, value->number());

    fmt::format_to(to, "constexpr EnumEntry k{}Names[] = {{\n", type.name());
    for (const auto* value : values) fmt::format_to(to, "    {{{}, \"{}\"}},\n", value->number(), value->name());
    fmt::format_to(to, "}};\nconstexpr EnumTable::Range k{}Ranges[] = {{{}}};\n", type.name(), ranges);
    if (!readAs.empty()) fmt::format_to(to, "constexpr EnumTable::ReadAs k{}ReadAs[] = {{{}}};\n", type.name(), readAs);
    fmt::format_to(
        to, "extern const EnumTable k{0}Values;\nconst EnumTable k{0}Values = {{\"{0}\", k{0}Ranges, {1}, k{0}Names}};\n",
        type.name(), readAs.empty() ? "{}" : "k" + type.name() + "ReadAs");
    fmt::format_to(to, "std::span<const EnumEntry> DeclaredNames({0}) {{ return k{0}Names; }}\n\n", type.name());
}

void Row(std::string& out, const Descriptor& record, const FieldDescriptor& field)
{
    static const char* const kLabels[] = {"", "Optional", "Required", "Repeated"};
    if (field.number() >= 1 << 25) throw std::runtime_error(field.full_name() + ": the number is too large");
    const std::string kind = field.enum_type() ? "" : fmt::format(" Kind::{},", KindOf(field));
    const std::string offset = IsCarrier(record) ? "0" : fmt::format("offsetof({}, {})", record.name(), MemberName(field));
    const std::string type = field.enum_type()      ? fmt::format(", &k{}Values", field.enum_type()->name())
                             : field.message_type() ? fmt::format(", &{}::kTable", field.message_type()->name())
                                                    : "";
    fmt::format_to(std::back_inserter(out), "    {{\"{}\", {},{} Label::{}, {}{}}},\n", field.name(), field.number(), kind,
                   kLabels[field.label()], offset, type);
}

void Record(std::string& out, const Descriptor& record, bool isListed)
{
    const auto to = std::back_inserter(out);
    const auto fields = FieldsByNumber(record);
    std::string rows = "{}", places = "{}";
    if (!fields.empty()) {
        rows = "k" + record.name() + "Fields";
        fmt::format_to(to, "constexpr Field {}[] = {{\n", rows);
        for (const auto* field : fields) Row(out, record, *field);
        out += "};\n";

        // Beyond these numbers and places the fields are found by halving.
        std::vector<int> numbers(1);
        for (std::size_t i = 0; i < fields.size() && i < 255 && fields[i]->number() < 256; ++i) {
            numbers.resize(std::size_t(fields[i]->number()) + 1);
            numbers.back() = int(i) + 1;
        }
        places = "k" + record.name() + "Places";
        fmt::format_to(to, "constexpr std::uint8_t {}[] = {{{}}};\n", places, fmt::join(numbers, ", "));
    }
    fmt::format_to(to, "const RecordTable {0}::kTable = MakeTable<{0}, {3}>(\"{0}\", {1}, {2});\n\n", record.name(), rows,
                   places, isListed);
}

} // namespace

std::set<const Descriptor*> ListedRecords(const std::vector<const FileDescriptor*>& files)
{
    std::set<const Descriptor*> listed;
    for (const auto* file : files)
        for (int i = 0; i < file->message_type_count(); ++i)
            for (const auto* field : FieldsByNumber(*file->message_type(i)))
                if (field->is_repeated() && field->message_type()) listed.insert(field->message_type());
    return listed;
}

std::string MakeTables(const FileDescriptor& file, const std::set<const Descriptor*>& listed)
{
    std::set<std::string> includes, enumerations;
    for (int i = 0; i < file.message_type_count(); ++i)
        for (int j = 0; j < file.message_type(i)->field_count(); ++j) {
            const FieldDescriptor& field = *file.message_type(i)->field(j);
            if (field.message_type()) includes.insert(BaseName(*field.message_type()->file()));
            if (field.enum_type() && field.enum_type()->file() != &file) enumerations.insert(field.enum_type()->name());
        }
    includes.erase(BaseName(file));

    std::string out =
        fmt::format("// Made from {0}.proto.\n\n#include \"proto/{0}.pb.h\"\n\n#include \"proto/Table.h\"\n", BaseName(file));
    const auto to = std::back_inserter(out);
    for (const auto& name : includes) fmt::format_to(to, "#include \"proto/{}.pb.h\"\n", name);
    out += "\nnamespace kelmor::proto\n{\n\n";
    for (const auto& name : enumerations) fmt::format_to(to, "extern const EnumTable k{}Values;\n", name);
    for (int i = 0; i < file.enum_type_count(); ++i) Enumeration(out, *file.enum_type(i));
    for (int i = 0; i < file.message_type_count(); ++i)
        Record(out, *file.message_type(i), listed.contains(file.message_type(i)));
    return out + "} // namespace kelmor::proto\n";
}

// Sorted by name with the letters folded to one case: a type's place is its key. What only the practice server keeps has none.
std::string MakeTypes(const std::vector<const FileDescriptor*>& files)
{
    struct Type
    {
        std::string folded, name;
        bool record;
    };
    std::vector<Type> types;
    const auto add = [&](const std::string& name, bool record) {
        std::string folded = name;
        std::ranges::transform(folded, folded.begin(), [](unsigned char letter) { return std::tolower(letter); });
        types.push_back({folded, name, record});
    };
    std::string out = "#include \"proto/Types.h\"\n\n";
    for (const FileDescriptor* file : files) {
        if (BaseName(*file) == "practice") continue;
        out += "#include \"proto/" + BaseName(*file) + ".pb.h\"\n";
        for (int i = 0; i < file->message_type_count(); ++i) add(file->message_type(i)->name(), true);
        for (int i = 0; i < file->enum_type_count(); ++i) add(file->enum_type(i)->name(), false);
    }
    std::ranges::sort(types, {}, &Type::folded);

    const auto to = std::back_inserter(out);
    out += "\nnamespace kelmor::proto\n{\n\n";
    for (const Type& type : types)
        if (!type.record) fmt::format_to(to, "extern const EnumTable k{}Values;\n", type.name);
    out += "\nconst std::vector<Type>& Types()\n{\n    static const std::vector<Type> types{\n";
    for (const Type& type : types)
        fmt::format_to(to, "        {{\"{}\", {}}},\n", type.name,
                       type.record ? "&" + type.name + "::kTable, nullptr" : "nullptr, &k" + type.name + "Values");
    return out + "    };\n    return types;\n}\n\n} // namespace kelmor::proto\n";
}

} // namespace protogen
