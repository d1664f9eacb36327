#pragma once

#include "engine/MemberName.h"
#include "engine/Numbers.h"
#include "engine/Vector.h"

#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

// Reads declared fields from layout files and copies them. Supports numbers, texts, flags, enumerations, colours, curves,
// references, lists, and records with a MemberList. To support another type, declare a function beside it:
//     bool ReadField(const FieldText& text, TexturePtr& texture);
namespace kelmor
{

class Component;
class Curve;
class Living;
class Object;
struct Color;
struct LayoutLine;
template <class T>
class Ref;

// The text of one field in a layout file.
class FieldText
{
public:
    // The text after the colon, without quotes.
    std::string Text() const;
    // The items of a list: the lines below that begin with "-", or else the parts between commas.
    std::vector<FieldText> Items() const;
    std::vector<FieldText> Words() const; // separated by blanks
    // The members of a record: the lines below.
    std::vector<std::pair<std::string_view, FieldText>> Members() const;
    // Finds the object for a path: below the component's object, or else below its nearest ancestor that has such an object.
    Object* Find() const;
    std::vector<Component*> FindComponents() const; // the components of that object
    // Logs the file, the line and the reason. Always returns false, so that a reader can return the result.
    bool Refuse(std::string_view why) const;

private:
    friend class LayoutBuilder;
    FieldText(class LayoutBuilder& builder, Object& from, const LayoutLine& line, std::string text)
        : m_builder(&builder), m_from(&from), m_line(&line), m_text(std::move(text))
    {}
    LayoutBuilder* m_builder;
    Object* m_from;
    const LayoutLine* m_line;
    std::string m_text;
};

bool ReadField(const FieldText& text, bool& flag); // yes or no, true or false
bool ReadField(const FieldText& text, std::string& value);
bool ReadField(const FieldText& text, Vec2& vector);
bool ReadField(const FieldText& text, Vec3& vector);
bool ReadField(const FieldText& text, Vec4& vector);
bool ReadField(const FieldText& text, Quat& turn); // as angles
bool ReadField(const FieldText& text, Color& color);
bool ReadField(const FieldText& text, Curve& curve);

// Maps originals to their copies while a tree is copied.
class Copies
{
public:
    virtual Living* Of(Living* original) const = 0; // null if it isn't part of the tree

protected:
    ~Copies() = default;
};

namespace detail
{
template <class T>
struct RefTo
{
    static constexpr bool kIsRef = false;
};
template <class T>
struct RefTo<Ref<T>>
{
    static constexpr bool kIsRef = true;
    using Type = T;
};
template <class T>
concept IsList =
    requires(T& list) { list.push_back(std::declval<typename T::value_type>()); } && !std::is_same_v<T, std::string>;
template <class T>
concept IsOptional = std::is_same_v<T, std::optional<typename T::value_type>>;
template <class T>
concept HasMembers = requires { typename T::Members; };

template <class T>
T* Pick(const auto& components) // by class or interface
{
    for (auto* component : components)
        if (T* found = dynamic_cast<T*>(component)) return found;
    return nullptr;
}

template <class Value>
bool ReadValue(const FieldText& text, Value& value)
{
    if constexpr (RefTo<Value>::kIsRef) {
        using Wanted = typename RefTo<Value>::Type;
        auto* object = text.Find();
        if (!object) return text.Refuse("there is no object '" + text.Text() + "'");
        if constexpr (std::is_same_v<Wanted, Object>)
            value = object;
        else if (auto* found = Pick<Wanted>(text.FindComponents()))
            value = found;
        else
            return text.Refuse("'" + text.Text() + "' has no such component");
        return true;
    } else if constexpr (requires { ReadField(text, value); }) {
        return ReadField(text, value);
    } else if constexpr (std::is_arithmetic_v<Value> || std::is_enum_v<Value>) {
        const auto read = Parse<Value>(text.Text());
        if (read) value = *read;
        return read || text.Refuse("'" + text.Text() + (std::is_enum_v<Value> ? "' is no such value" : "' is no such number"));
    } else if constexpr (IsOptional<Value>) {
        return ReadValue(text, value.emplace());
    } else if constexpr (IsList<Value>) {
        value.clear();
        for (const FieldText& item : text.Items()) {
            typename Value::value_type read{};
            if (ReadValue(item, read)) value.push_back(std::move(read));
        }
        return true;
    } else if constexpr (HasMembers<Value>) {
        const auto words = text.Words();
        std::size_t next = 0;
        if (!words.empty())
            Value::Members::Each(value, [&](std::string_view, auto& field) {
                if (next++ < words.size()) ReadValue(words[next - 1], field);
            });
        if (!words.empty() && words.size() != next)
            return text.Refuse("'" + text.Text() + "' should have " + std::to_string(next) + " parts");
        for (const auto& [name, member] : text.Members()) {
            bool known = false;
            Value::Members::Each(value, [&](std::string_view own, auto& field) {
                if (own != name) return;
                known = true;
                ReadValue(member, field);
            });
            if (!known) member.Refuse("unknown member '" + std::string(name) + "'");
        }
        return true;
    } else {
        return text.Refuse("a file can't set this field");
    }
}

template <class Value>
void FollowCopies(Value& value, const Copies& copies)
{
    if constexpr (RefTo<Value>::kIsRef) {
        using Wanted = typename RefTo<Value>::Type;
        if (!value) return;
        if (Living* copy = copies.Of(dynamic_cast<Living*>(value.Get()))) value = dynamic_cast<Wanted*>(copy);
    } else if constexpr (IsList<Value> && !std::is_same_v<Value, std::vector<bool>>) {
        for (auto& item : value) FollowCopies(item, copies);
    } else if constexpr (HasMembers<Value>) {
        Value::Members::Each(value, [&copies](std::string_view, auto& member) { FollowCopies(member, copies); });
    }
}
} // namespace detail

} // namespace kelmor
