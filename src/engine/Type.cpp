#include "engine/Type.h"

#include "engine/Component.h"

#include <map>

namespace kelmor
{
namespace
{
constinit const detail::TypeEntry* s_types = nullptr;

struct Messages
{
    std::map<std::pair<std::string, const std::type_info*>, MessageNumber> numbers;
    std::vector<std::string> names{""};
};
Messages& AllMessages()
{
    static auto* messages = new Messages;
    return *messages;
}
} // namespace

detail::TypeEntry::TypeEntry(const char* name, const TypeInfo& (*type)())
    : name(name), type(type), next(std::exchange(s_types, this))
{}

TypeInfo MakeTypeInfo(const TypeRecipe& recipe)
{
    TypeInfo made;
    if (recipe.parent) {
        made = recipe.parent();
        made.parent = &recipe.parent();
    }
    made.name = recipe.name;
    made.cppType = recipe.cppType;
    made.make = recipe.make;
    made.calls = recipe.calls;
    if (recipe.describe) recipe.describe(made);
    return made;
}

const TypeInfo* FindType(std::string_view name)
{
    for (const detail::TypeEntry* entry = s_types; entry; entry = entry->next)
        if (name == entry->name) return &entry->type();
    return nullptr;
}

bool TypeInfo::Is(const TypeInfo& other) const
{
    for (const TypeInfo* type = this; type; type = type->parent)
        if (type->cppType == other.cppType) return true;
    return false;
}

const FieldInfo* TypeInfo::Field(std::string_view name) const
{
    for (const FieldInfo& field : fields)
        if (field.name == name) return &field;
    return nullptr;
}

const PartInfo* TypeInfo::Part(std::string_view name) const
{
    for (const PartInfo& part : parts)
        if (part.name == name) return &part;
    return nullptr;
}

MessageNumber NumberOfMessage(std::string_view name, const std::type_info& argument)
{
    Messages& messages = AllMessages();
    const auto [entry, isNew] =
        messages.numbers.try_emplace({std::string(name), &argument}, static_cast<MessageNumber>(messages.names.size()));
    if (isNew) messages.names.emplace_back(name);
    return entry->second;
}

MessageNumber FindMessage(std::string_view name)
{
    const Messages& messages = AllMessages();
    const auto found = messages.numbers.find({std::string(name), &typeid(void)});
    return found == messages.numbers.end() ? 0 : found->second;
}

std::string_view MessageName(MessageNumber message) { return AllMessages().names[static_cast<std::size_t>(message)]; }

} // namespace kelmor
