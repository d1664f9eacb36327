#include "Schema.h"

#include <fmt/format.h>
#include <functional>
#include <iterator>
#include <set>
#include <stdexcept>

namespace protogen
{
namespace
{

// Every record after those that it holds by value; lists may name a record that comes later.
std::vector<const Descriptor*> InOrder(const FileDescriptor& file)
{
    std::vector<const Descriptor*> order;
    std::set<const Descriptor*> done, open;
    const std::function<void(const Descriptor*)> visit = [&](const Descriptor* record) {
        if (record->file() != &file || done.contains(record)) return;
        if (!open.insert(record).second) throw std::runtime_error(record->full_name() + " would hold itself");
        for (int i = 0; i < record->field_count() && !IsCarrier(*record); ++i)
            if (const auto* field = record->field(i); field->message_type() && !field->is_repeated())
                visit(field->message_type());
        done.insert(record);
        order.push_back(record);
    };
    for (int i = 0; i < file.message_type_count(); ++i) visit(file.message_type(i));
    return order;
}

// Records that are only carried or listed need no more than their name.
std::set<std::string> Includes(const FileDescriptor& file)
{
    std::set<std::string> includes;
    const auto add = [&](const FileDescriptor* other) {
        if (other != &file) includes.insert(BaseName(*other));
    };
    for (int i = 0; i < file.message_type_count(); ++i) {
        const Descriptor& record = *file.message_type(i);
        for (int j = 0; j < record.field_count(); ++j) {
            const FieldDescriptor& field = *record.field(j);
            if (field.enum_type()) add(field.enum_type()->file());
            if (field.message_type() && !IsCarrier(record)) add(field.message_type()->file());
        }
    }
    return includes;
}

const EnumDescriptor* MessageIds(const FileDescriptor& file)
{
    return file.pool()->FindEnumTypeByName(file.package() + ".MessageId");
}

void Enumeration(std::string& out, const EnumDescriptor& type)
{
    const auto to = std::back_inserter(out);
    fmt::format_to(to, "enum {} : std::int32_t\n{{\n", type.name());
    for (int i = 0; i < type.value_count(); ++i)
        fmt::format_to(to, "    {} = {},\n", type.value(i)->name(), type.value(i)->number());
    fmt::format_to(to, "}};\nstd::span<const EnumEntry> DeclaredNames({});\n", type.name());
    if (type.value(0)->number() != 0)
        fmt::format_to(to, "template <>\ninline constexpr {0} kAbsent<{0}> = {1};\n", type.name(), type.value(0)->name());
    out += "\n";
}

void Exchange(std::string& out, const EnumDescriptor& ids)
{
    const auto to = std::back_inserter(out);
    out += "// The message that answers a request; 0 where none does.\n"
           "constexpr MessageId AnswerTo(MessageId request)\n{\n    switch (request) {\n";
    for (int i = 0; i < ids.value_count(); ++i) {
        const EnumValueDescriptor& id = *ids.value(i);
        if (!Answer(id)) {
            const std::string request(id.name());
            if (const auto* answer =
                    request.ends_with("_REQ") ? ids.FindValueByName(request.substr(0, request.size() - 3) + "RSP") : nullptr)
                throw std::runtime_error(fmt::format("{} names no answer: add [(answer) = {}]", request, answer->number()));
            continue;
        }
        const EnumValueDescriptor* answer = ids.FindValueByNumber(Answer(id));
        if (!answer) throw std::runtime_error(id.full_name() + " is answered by a number without a name");
        fmt::format_to(to, "        case {}: return {};\n", id.name(), answer->name());
    }
    out += "        default: return {};\n    }\n}\n\n"
           "// The body's field in which the message's record travels, if it has one: mostly that of its own number.\n"
           "constexpr std::int32_t BodyFieldOf(MessageId id)\n{\n    switch (id) {\n";
    for (int i = 0; i < ids.value_count(); ++i)
        if (const EnumValueDescriptor& id = *ids.value(i); BodyField(id) != id.number())
            fmt::format_to(to, "        case {}: return {};\n", id.name(), BodyField(id));
    out += "        default: return id;\n    }\n}\n\n";
}

void CarrierStruct(std::string& out, const Descriptor& record)
{
    const auto to = std::back_inserter(out);
    fmt::format_to(to, "struct {} : Carrier\n{{\n    using Carrier::Carrier;\n", record.name());
    for (int i = 0; i < record.field_count(); ++i) {
        const FieldDescriptor& field = *record.field(i);
        if (!field.is_optional() || !field.message_type())
            throw std::runtime_error(field.full_name() + ": a carrier has optional records only");
        fmt::format_to(to, "    static constexpr CarriedField<{}> {}{{{}}};\n", ElementType(field), MemberName(field),
                       field.number());
    }
    out += "    static const RecordTable kTable;\n};\n\n";
}

void Struct(std::string& out, const Descriptor& record)
{
    const auto to = std::back_inserter(out);
    fmt::format_to(to, "struct {}\n{{\n", record.name());
    for (int i = 0; i < record.field_count(); ++i) {
        const FieldDescriptor& field = *record.field(i);
        if (field.has_default_value())
            throw std::runtime_error(field.full_name() + ": the records know no defaults of their own");
        const std::string type = ElementType(field), name = MemberName(field);
        if (field.is_repeated())
            fmt::format_to(to, "    std::vector<{}> {};\n", type, name);
        else if (IsOptional(field))
            fmt::format_to(to, "    Opt<{}> {};\n", type, name);
        else
            fmt::format_to(to, "    {} {}{{}};\n", type, name);
    }
    out += "    UnknownFields unknown;\n    static const RecordTable kTable;\n};\n\n";
}

// Which record belongs to a message id, and in which field of the body it travels.
void Bodies(std::string& out, const Descriptor& body)
{
    const auto to = std::back_inserter(out);
    out += "template <MessageId>\nstruct BodyOf; // nothing for a message without a record\n\n";
    const EnumDescriptor& ids = *MessageIds(*body.file());
    for (int i = 0; i < ids.value_count(); ++i) {
        const EnumValueDescriptor& id = *ids.value(i);
        const FieldDescriptor* field = body.FindFieldByNumber(BodyField(id));
        if (!field) continue;
        fmt::format_to(
            to, "template <>\nstruct BodyOf<{}>\n{{\n    using Record = {};\n    static constexpr auto kField = {}::{};\n}};\n",
            id.name(), ElementType(*field), body.name(), MemberName(*field));
    }
    out += "\n";
}

} // namespace

std::string MakeHeader(const FileDescriptor& file)
{
    const Descriptor* body = file.FindMessageTypeByName("MessageBody");
    std::set<std::string> includes = Includes(file);
    if (body && MessageIds(file)->file() != &file) includes.insert(BaseName(*MessageIds(file)->file()));

    std::string out = fmt::format(
        "#pragma once\n\n// Made from {}.proto.\n\n#include \"proto/Carrier.h\"\n#include \"proto/Opt.h\"\n", BaseName(file));
    const auto to = std::back_inserter(out);
    for (const auto& name : includes) fmt::format_to(to, "#include \"proto/{}.pb.h\"\n", name);
    out += "\n#include <span>\n\nnamespace kelmor\n{\nstruct EnumEntry;\n}\n\nnamespace kelmor::proto\n{\n\n";

    std::set<std::string> named;
    for (int i = 0; i < file.message_type_count(); ++i) {
        const Descriptor& record = *file.message_type(i);
        if (record.nested_type_count() || record.enum_type_count())
            throw std::runtime_error(record.full_name() + ": types don't nest");
        named.insert(record.name());
        for (int j = 0; j < record.field_count(); ++j)
            if (const auto* type = record.field(j)->message_type()) named.insert(type->name());
    }
    for (const auto& name : named) fmt::format_to(to, "struct {};\n", name);
    out += "\n";
    for (int i = 0; i < file.enum_type_count(); ++i) Enumeration(out, *file.enum_type(i));
    if (const EnumDescriptor* ids = file.FindEnumTypeByName("MessageId")) Exchange(out, *ids);
    for (const Descriptor* record : InOrder(file)) IsCarrier(*record) ? CarrierStruct(out, *record) : Struct(out, *record);
    if (body) Bodies(out, *body);

    out += "} // namespace kelmor::proto\n";
    if (file.enum_type_count()) {
        out += "\nnamespace kelmor\n{\n";
        for (int i = 0; i < file.enum_type_count(); ++i)
            if (!HasWords(*file.enum_type(i))) fmt::format_to(to, "using enum proto::{};\n", file.enum_type(i)->name());
        out += "} // namespace kelmor\n";
    }
    return out;
}

} // namespace protogen
