#pragma once

#include "engine/Event.h"
#include "engine/Type.h"

namespace kelmor
{

class Object;
class Belonging;

// The base of everything that can be attached to an object. Order of calls:
//   parts are bound, setters called (by a screen's caller or a list row), Created, Enabled, Started, then the calls per frame.
// Setters may be called before Created, so Created must not reset their values. When the program ends, managers may be gone
// before a screen's Disabled and Destroyed, so save whenever something changes.
class Component : public Living
{
public:
    Object& GetObject() const { return *m_object; }
    virtual const TypeInfo& GetType() const = 0;
    std::string Who() const override; // "GameScreenStore on 'Store'"

    void SetEnabled(bool enabled);
    bool IsEnabled() const { return m_enabled; }
    bool IsActive() const { return m_on; } // enabled, and all objects above it are active

    // Sends a message to all handlers on this object, then on each ancestor up to the root. Inactive objects are skipped.
    template <class Argument>
    void SendUp(const Message<Argument>& message, const std::type_identity_t<Argument>& argument) const
    {
        SendUp(message.Number(), &argument);
    }
    void SendUp(const Message<>& message) const { SendUp(message.Number(), nullptr); }
    // Sends a message to this object only.
    template <class Argument>
    void Tell(const Message<Argument>& message, const std::type_identity_t<Argument>& argument) const
    {
        Tell(message.Number(), &argument);
    }
    void Tell(const Message<>& message) const { Tell(message.Number(), nullptr); }

    // Subscribes to an event until this component is destroyed. The method takes the event's arguments, or none.
    template <class... Args, class Handler>
    void On(Event<Args...>& event, Handler handler)
    {
        event.Add(*this, Method<Args...>(handler));
    }
    template <class... Args, class Handler>
    void Off(Event<Args...>& event, Handler handler)
    {
        event.Remove(*this, Method<Args...>(handler));
    }

    // Calls a method after a delay in game time. Delay 0 means the next frame, after the updates. The call is also made if the
    // object is inactive, and with delay 0 if the game is paused, but not after the component was destroyed. The same method
    // can be scheduled several times.
    template <class Owner, class Result>
    void Later(double seconds, Result (Owner::*method)())
    {
        AddLater(seconds, -1, Method<>(method));
    }
    template <class Owner, class Result>
    void Repeat(double first, double every, Result (Owner::*method)())
    {
        AddLater(first, every, Method<>(method));
    }
    template <class Owner, class Result>
    void Cancel(Result (Owner::*method)())
    {
        CancelLater(Method<>(method));
    }
    template <class Owner, class Result>
    bool IsPending(Result (Owner::*method)()) const
    {
        return IsLaterPending(Method<>(method));
    }

    // Destroys this component, but not its object, at the end of the frame. DestroyNow does it at once.
    void Destroy();
    void DestroyNow();

protected:
    Component() = default;
    ~Component() override;

    virtual void FieldsSet() {} // called when a layout file or a copy has set declared fields without calling setters
    virtual void Created() {}
    virtual void Enabled() {}
    virtual void Disabled() {}
    virtual void Started() {}
    virtual void PhysicsStep() {}
    virtual void Update() {}
    virtual void LateUpdate() {}
    virtual void Destroyed() {}
    virtual void AppPaused() {}
    virtual void AppResumed() {}
    virtual void Focus(bool) {}
    virtual void Quit() {}

    template <class T>
    friend const TypeInfo& TypeOf();

private:
    friend class Object;
    friend class World;
    friend class Belonging;
    friend class LayoutBuilder;

    void SendUp(MessageNumber message, const void* argument) const;
    void Tell(MessageNumber message, const void* argument) const;
    void AddLater(double seconds, double every, const Method<>& method);
    void CancelLater(const Method<>& method);
    bool IsLaterPending(const Method<>& method) const;

    Object* m_object = nullptr;
    Belonging* m_belongings = nullptr;
    std::uint64_t m_order = 0;     // of creation; the calls per frame use this order
    std::uint32_t m_enabledIn = 0; // frame number; Started is called in the next frame
    bool m_enabled = true;
    bool m_created = false;
    bool m_ending = false;
    bool m_started = false;
    bool m_on = false;
    bool m_listed = false;
    CallMask m_calls;
};

// Something that belongs to a component and ends with it, such as a subscription.
class Belonging
{
public:
    Belonging(const Belonging&) = delete;
    Belonging& operator=(const Belonging&) = delete;
    Component& Owner() const { return *m_owner; }

protected:
    explicit Belonging(Component& owner);
    virtual ~Belonging();
    virtual void OwnerEnds() = 0;                           // may end later, but as soon as possible
    virtual bool EndsWhenInactive() const { return false; } // whether it ends when the owner's object becomes inactive
    void Leave();

private:
    friend class World;
    friend class Component;
    Component* m_owner;
    Belonging* m_next;
    Belonging** m_link; // the pointer that points to this one; null after removal
};

// Finds the nearest described base class. COMPONENT declares overloaded friend functions; the one of the class itself is
// excluded.
template <class Except>
Component* NearestComponent(const volatile Component*, std::type_identity<Except>);

template <class T>
const TypeInfo& TypeOf()
{
    static_assert(std::is_same_v<typename T::Self, T>, "this class lacks its COMPONENT line");
    using Parent =
        std::remove_pointer_t<decltype(NearestComponent(static_cast<const volatile T*>(nullptr), std::type_identity<T>()))>;
    static const TypeInfo info = [] {
        TypeRecipe recipe{T::TypeName(), &typeid(T), T::OverriddenCalls()};
        if constexpr (!std::is_same_v<Parent, Component>) recipe.parent = &TypeOf<Parent>;
        if constexpr (!std::is_abstract_v<T>) recipe.make = []() -> Component* { return new T; };
        if constexpr (requires(Type<T>& type) { T::Describe(type); })
            recipe.describe = [](TypeInfo& made) {
                Type<T> type(made);
                T::Describe(type);
            };
        return MakeTypeInfo(recipe);
    }();
    return info;
}

// For a component that declares parts, fields or messages in its Describe function.
#define COMPONENT(Class)                                                                                                       \
    KELMOR_COMPONENT(Class)                                                                                                    \
    static void Describe(::kelmor::Type<Class>& type);

// For a component that declares none.
#define PLAIN_COMPONENT(Class)                                                                                                 \
    KELMOR_COMPONENT(Class)                                                                                                    \
    inline static const ::kelmor::detail::TypeEntry s_entry{#Class, &::kelmor::TypeOf<Class>};

#define KELMOR_COMPONENT(Class)                                                                                                \
public:                                                                                                                        \
    using Self = Class;                                                                                                        \
    static constexpr const char* TypeName() { return #Class; }                                                                 \
    const ::kelmor::TypeInfo& GetType() const override { return ::kelmor::TypeOf<Class>(); }                                   \
    static ::kelmor::CallMask OverriddenCalls()                                                                                \
    {                                                                                                                          \
        using Plain = void (::kelmor::Component::*)();                                                                         \
        return {!std::is_same_v<decltype(&Class::PhysicsStep), Plain>, !std::is_same_v<decltype(&Class::Update), Plain>,       \
                !std::is_same_v<decltype(&Class::LateUpdate), Plain>};                                                         \
    }                                                                                                                          \
    template <class Except>                                                                                                    \
        requires(!std::is_same_v<Except, Class>)                                                                               \
    friend Class* NearestComponent(const volatile Class*, std::type_identity<Except>)                                          \
    {                                                                                                                          \
        return nullptr;                                                                                                        \
    }

} // namespace kelmor
