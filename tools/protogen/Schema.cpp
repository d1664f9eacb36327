#include "Schema.h"

#include <algorithm>
#include <array>
#include <google/protobuf/descriptor.pb.h>
#include <stdexcept>

namespace protogen
{
namespace
{

// Options are extensions that this program doesn't know: they stand among the unknown fields.
template <class Options>
std::vector<int> Values(const Options& options, int number)
{
    std::vector<int> values;
    const auto& fields = options.unknown_fields();
    for (int i = 0; i < fields.field_count(); ++i)
        if (fields.field(i).number() == number) values.push_back(int(fields.field(i).varint()));
    return values;
}

template <class Options>
int Value(const Options& options, int number)
{
    const auto values = Values(options, number);
    return values.empty() ? 0 : values.back();
}

} // namespace

std::string BaseName(const FileDescriptor& file)
{
    std::string name = file.name().substr(file.name().rfind('/') + 1);
    return name.substr(0, name.rfind('.'));
}

bool IsView(const FieldDescriptor& field) { return Value(field.options(), 50001) != 0; }
bool IsCarrier(const Descriptor& record) { return Value(record.options(), 50002) != 0; }
bool HasWords(const EnumDescriptor& type) { return Value(type.options(), 50006) != 0; }
int BodyField(const EnumValueDescriptor& id)
{
    const int other = Value(id.options(), 50003);
    return other ? other : id.number();
}
int Answer(const EnumValueDescriptor& id) { return Value(id.options(), 50005); }
std::vector<int> AlsoRead(const EnumValueDescriptor& value) { return Values(value.options(), 50004); }

bool IsOptional(const FieldDescriptor& field)
{
    if (field.is_repeated()) return false;
    return field.is_optional() || field.cpp_type() == FieldDescriptor::CPPTYPE_STRING ||
           field.cpp_type() == FieldDescriptor::CPPTYPE_MESSAGE;
}

std::string MemberName(const FieldDescriptor& field)
{
    static constexpr std::array kTaken{
        "auto",     "bool",      "break",   "case",     "catch",  "char",     "class",   "const",     "continue", "default",
        "delete",   "do",        "double",  "else",     "enum",   "explicit", "export",  "extern",    "false",    "float",
        "for",      "friend",    "goto",    "if",       "inline", "int",      "long",    "namespace", "new",      "operator",
        "private",  "protected", "public",  "register", "return", "short",    "signed",  "sizeof",    "static",   "struct",
        "switch",   "template",  "this",    "throw",    "true",   "try",      "typedef", "typename",  "union",    "unknown",
        "unsigned", "using",     "virtual", "void",     "while"};
    return std::ranges::find(kTaken, field.name()) == kTaken.end() ? field.name() : field.name() + "_";
}

std::string ElementType(const FieldDescriptor& field)
{
    switch (field.type()) {
    case FieldDescriptor::TYPE_INT32:
    case FieldDescriptor::TYPE_SINT32:
        return "std::int32_t";
    case FieldDescriptor::TYPE_INT64:
        return "std::int64_t";
    case FieldDescriptor::TYPE_BOOL:
        return "bool";
    case FieldDescriptor::TYPE_FLOAT:
        return "float";
    case FieldDescriptor::TYPE_ENUM:
        return field.enum_type()->name();
    case FieldDescriptor::TYPE_STRING:
        return IsView(field) ? "std::string_view" : "std::string";
    case FieldDescriptor::TYPE_BYTES:
        return "std::string";
    case FieldDescriptor::TYPE_MESSAGE:
        return field.message_type()->name();
    default:
        throw std::runtime_error(field.full_name() + ": the records know no " + field.type_name());
    }
}

std::vector<const EnumValueDescriptor*> ByNumber(const EnumDescriptor& type)
{
    std::vector<const EnumValueDescriptor*> values;
    for (int i = 0; i < type.value_count(); ++i) values.push_back(type.value(i));
    std::ranges::stable_sort(values, {}, &EnumValueDescriptor::number);
    return values;
}

} // namespace protogen
