#pragma once

#include "engine/FieldText.h"
#include "engine/Message.h"
#include "engine/Ref.h"
#include "engine/Words.h"

#include <functional>
#include <string>
#include <vector>

// Describes a component class: its parts (child widgets), the fields that templates can set, and the messages that it handles.
// The description is used for messages by name, for copying, and to create a layout if there is no template file.
//
//     class GameScreenHero : public Component, public IGameScreen
//     {
//         COMPONENT(GameScreenHero)
//         Ref<UILabel> heroName;
//         Ref<UIButton> buttonLevelUp;
//         float speed = 1;
//     };
//     void GameScreenHero::Describe(Type<Self>& type)
//     {
//         type.Parts<&Self::heroName>();
//         type.Button<&Self::buttonLevelUp>(&Self::LevelUp);
//         type.Fields<&Self::speed>();
//         type.On(OnHeroPress_, &Self::OnHeroPress);
//     }
namespace kelmor
{

class Component;
struct TypeInfo;

// A declared part always exists. If a layout doesn't contain it, it is created hidden, so calls to it do no harm.
struct PartInfo
{
    std::string_view name;
    const TypeInfo& (*type)();
    Component* (*get)(Component& owner);
    void (*set)(Component& owner, Component& part);
    std::vector<std::function<void(Component& owner, Component& part)>> whenBound;
    const char* caption = nullptr; // key of the text beside the part
};

struct FieldInfo
{
    std::string_view name;
    const std::type_info* type;
    void* (*at)(Component& owner);
    void (*copy)(void* to, const void* from);
    bool (*read)(void* value, const FieldText& text);
    void (*followCopies)(void* value, const Copies& copies); // updates references to objects in a copied tree
};

struct HandlerInfo
{
    MessageNumber message;
    std::function<void(Component& owner, const void* argument)> call;
};

// The methods that a type overrides. Only these are called each frame.
struct CallMask
{
    bool physicsStep = false, update = false, lateUpdate = false;
};

struct TypeInfo
{
    std::string_view name;
    const TypeInfo* parent = nullptr; // the nearest base class that has a description
    const std::type_info* cppType = nullptr;
    Component* (*make)() = nullptr; // null for an abstract type
    CallMask calls;
    std::vector<PartInfo> parts; // including those of base classes, which come first
    std::vector<FieldInfo> fields;
    std::vector<HandlerInfo> handlers;

    bool Is(const TypeInfo& other) const;
    const FieldInfo* Field(std::string_view name) const;
    const PartInfo* Part(std::string_view name) const;
};

// Finds a type by class name. Returns null if there is none.
const TypeInfo* FindType(std::string_view name);

template <class T>
const TypeInfo& TypeOf();

struct TypeRecipe
{
    const char* name;
    const std::type_info* cppType;
    CallMask calls;
    const TypeInfo& (*parent)() = nullptr;
    Component* (*make)() = nullptr;
    void (*describe)(TypeInfo& made) = nullptr;
};
TypeInfo MakeTypeInfo(const TypeRecipe& recipe);

namespace detail
{
template <class Target>
std::type_identity<Target> TargetOf(const Ref<Target>&);
template <auto Member>
using PartType = typename decltype(TargetOf(std::declval<decltype(ValueOf(Member))>()))::type;

struct TypeEntry
{
    TypeEntry(const char* name, const TypeInfo& (*type)());
    const char* name;
    const TypeInfo& (*type)();
    const TypeEntry* next;
};
} // namespace detail

template <class Self>
class Type
{
public:
    explicit Type(TypeInfo& info) : m_info(info) {}

    template <auto... Members>
    void Parts()
    {
        (Part<Members>(), ...);
    }

    // Calls a method whenever a component of this type gets this part. For parts that need some preparation.
    template <auto Member, class WhenBound>
    void Part(WhenBound whenBound)
    {
        using Target = detail::PartType<Member>;
        Part<Member>().whenBound.push_back([whenBound](Component& owner, Component& part) {
            whenBound(static_cast<Self&>(owner), static_cast<Target&>(part));
        });
    }

    // Declares a button and the method that it calls. The tutorial uses the name to highlight, await or block the button.
    template <auto Member, class Pressed>
    void Button(Pressed pressed, const char* name = "")
    {
        Part<Member>([pressed, name](Self& self, auto& button) { button.Bind(self, pressed, name); });
    }

    // Sets the fixed text of a part by its key. For labels and buttons it is their text, for other parts a caption beside them.
    template <auto Member>
    void Text(const char* key)
    {
        Part<Member>([key](Self&, auto& part) {
            if constexpr (requires { part.SetText(::kelmor::Text(key)); }) part.SetText(::kelmor::Text(key));
        });
        if constexpr (!requires(detail::PartType<Member>& part) { part.SetText(::kelmor::Text(key)); }) Caption<Member>(key);
    }
    template <auto Member>
    void Caption(const char* key)
    {
        Part<Member>().caption = key;
    }

    template <auto... Members>
    void Fields()
    {
        (Field<Members>(), ...);
    }

    // The handler takes the message's argument or nothing.
    template <class Argument, class Owner, class Result, class... Params>
    void On(const Message<Argument>& message, Result (Owner::*handler)(Params...))
    {
        Info().handlers.push_back({message.Number(), [handler](Component& owner, const void* argument) {
                                       auto& self = static_cast<Self&>(owner);
                                       if constexpr (sizeof...(Params) == 0)
                                           static_cast<void>((self.*handler)());
                                       else
                                           static_cast<void>((self.*handler)(*static_cast<const Argument*>(argument)));
                                   }});
    }

    TypeInfo& Info()
    {
        static_cast<void>(&s_entry);
        return m_info;
    }

private:
    // Defined in the source file of the class, so it isn't created in every file that includes the header.
    static const detail::TypeEntry s_entry;

    template <auto Member>
    PartInfo& Part()
    {
        using Target = detail::PartType<Member>;
        constexpr std::string_view name = detail::MemberName<Member>();
        for (PartInfo& part : Info().parts)
            if (part.name == name) return part;
        m_info.parts.push_back(
            {name,
             &TypeOf<Target>,
             [](Component& owner) -> Component* { return (static_cast<Self&>(owner).*Member).Get(); },
             [](Component& owner, Component& part) { static_cast<Self&>(owner).*Member = static_cast<Target&>(part); },
             {}});
        return m_info.parts.back();
    }

    template <auto Member>
    void Field()
    {
        using Value = decltype(detail::ValueOf(Member));
        Info().fields.push_back(
            {detail::MemberName<Member>(), &typeid(Value),
             [](Component& owner) -> void* { return &(static_cast<Self&>(owner).*Member); },
             [](void* to, const void* from) { *static_cast<Value*>(to) = *static_cast<const Value*>(from); },
             [](void* value, const FieldText& text) { return detail::ReadValue(text, *static_cast<Value*>(value)); },
             [](void* value, const Copies& copies) { detail::FollowCopies(*static_cast<Value*>(value), copies); }});
    }

    TypeInfo& m_info;
};

template <class Self>
const detail::TypeEntry Type<Self>::s_entry{Self::TypeName(), &TypeOf<Self>};

} // namespace kelmor
