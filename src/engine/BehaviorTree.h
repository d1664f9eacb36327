#pragma once

#include "engine/Component.h"
#include "engine/MemberName.h"
#include "engine/Name.h"
#include "engine/Numbers.h"
#include "engine/Text.h"
#include "engine/Vector.h"

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

namespace kelmor
{

enum class TaskStatus : unsigned char
{
    Running,
    Success,
    Failure
};

// What a tree remembers by name: a flag, a number, a point, somebody.
using TreeValue = std::variant<bool, float, Vec3, Ref<Component>>;

// Decides what its owner does, as a tree of a file says (BehaviorTreePlan.h). It begins anew whenever it has come to its end.
//     BehaviorTree& tree = object.Add<BehaviorTree>();
//     tree.Use("trees/Army AI", mind);
//     tree.Set("Pause", false);
// Whoever replaces, disables or destroys it first ends what it was doing.
class BehaviorTree : public Component
{
    PLAIN_COMPONENT(BehaviorTree)

    bool Use(std::string_view path, Component& owner); // false and a line in the log: there is no such tree
    void Set(Name variable, const TreeValue& value);   // nothing, if the tree has none of this name and kind
    const TreeValue* Find(Name variable) const;
    bool IsSet(Name flag) const;
    Component* Owner() const { return m_owner.Get(); }

    bool AutoUpdate = true; // steps by itself: each frame,
    double Interval = 0;    // or whenever so many seconds have passed
    void Tick(double seconds);
    void Stop(); // it begins anew with the next step

    std::string Doing() const; // the names of the tasks under way

protected:
    void Update() override;
    void Disabled() override { Stop(); }

private:
    std::shared_ptr<class TreeRun> m_run;
    Ref<Component> m_owner;
    double m_waited = 0;
};

// An input of a task: a value, or the tree's variable that the file names.
//     TreeVariable<Vec3> place;          place: 0 0 3          place: Meeting
template <class T>
class TreeVariable
{
public:
    TreeVariable(const T& value = {}) : m_own(value) {}
    T& operator*() { return m_shared ? *m_shared : m_own; }
    const T& operator*() const { return m_shared ? *m_shared : m_own; }

private:
    friend class TreeLeaf;
    T m_own;
    T* m_shared = nullptr;
};

// One task in one tree.
class TreeLeaf
{
public:
    virtual ~TreeLeaf() = default;
    virtual void SetUp() {} // once, when the inputs are known
    virtual void Start() {}
    virtual TaskStatus Tick() = 0;
    virtual void End() {}

    // What files may set; false: it has no such input, or not this value.
    using Variables = std::function<TreeValue*(Name)>;
    virtual bool Read(std::string_view, const std::string&, const Variables&) { return false; }

    using Make = std::unique_ptr<TreeLeaf> (*)(Component& owner); // null: trees of such an owner can't use it
    struct Kind
    {
        Make make;
        bool isCondition; // answers at once, and may be asked at any time
    };
    static void Register(std::string_view name, Kind kind);
    static const Kind* Find(std::string_view name);

protected:
    static bool ReadInput(const std::string& text, std::string& value, const Variables&);
    static bool ReadInput(const std::string& text, Name& value, const Variables&);
    static bool ReadInput(const std::string& text, std::vector<Name>& value, const Variables&); // commas between
    static bool ReadInput(const std::string& text, bool& value, const Variables&);              // yes or no
    static bool ReadInput(const std::string& text, Vec3& value, const Variables&);
    static bool ReadInput(const std::string&, Ref<Component>&, const Variables&) { return false; } // only a variable has one
    template <class T>
    static bool ReadInput(const std::string& text, T& value, const Variables&)
    {
        const auto read = Parse<T>(text);
        if (read) value = *read;
        return read.has_value();
    }
    template <class T>
    static bool ReadInput(const std::string& text, TreeVariable<T>& value, const Variables& variables)
    {
        TreeValue* known = variables(text);
        if (known) value.m_shared = std::get_if<T>(known);
        return known ? value.m_shared != nullptr : ReadInput(text, value.m_own, variables);
    }
};

namespace detail
{
template <class Result, class Task, class Owner>
Owner& OwnerOf(Result (Task::*)(Owner&));
template <class Result, class Task, class Owner>
Owner& OwnerOf(Result (Task::*)(Owner&) const);
template <class Result, class Owner>
Owner& OwnerOf(Result (*)(Owner&));
template <class Result, class Owner>
Owner& OwnerOf(Result (Owner::*)() const);

template <class T, auto... Inputs>
class TaskLeaf final : public TreeLeaf
{
public:
    using Owner = std::remove_cvref_t<decltype(OwnerOf(&T::Tick))>;
    static constexpr bool kIsCondition = std::is_same_v<bool, decltype(std::declval<T&>().Tick(std::declval<Owner&>()))>;

    explicit TaskLeaf(Owner& owner) : m_owner(owner) {}
    void SetUp() override
    {
        if constexpr (requires { m_task.SetUp(m_owner); }) m_task.SetUp(m_owner);
    }
    void Start() override
    {
        if constexpr (requires { m_task.Start(m_owner); }) m_task.Start(m_owner);
    }
    TaskStatus Tick() override
    {
        if constexpr (kIsCondition)
            return m_task.Tick(m_owner) ? TaskStatus::Success : TaskStatus::Failure;
        else
            return m_task.Tick(m_owner);
    }
    void End() override
    {
        if constexpr (requires { m_task.End(m_owner); }) m_task.End(m_owner);
    }
    bool Read(std::string_view name, const std::string& text, const Variables& variables) override
    {
        return ((MemberName<Inputs>() == name && ReadInput(text, m_task.*Inputs, variables)) || ...);
    }

private:
    Owner& m_owner;
    T m_task;
};

template <auto Function>
class FunctionLeaf final : public TreeLeaf
{
public:
    using Owner = std::remove_cvref_t<decltype(OwnerOf(Function))>;
    static constexpr bool kIsCondition = std::is_same_v<bool, std::invoke_result_t<decltype(Function), Owner&>>;

    explicit FunctionLeaf(Owner& owner) : m_owner(owner) {}
    TaskStatus Tick() override
    {
        if constexpr (kIsCondition)
            return std::invoke(Function, m_owner) ? TaskStatus::Success : TaskStatus::Failure;
        else
            return std::invoke(Function, m_owner);
    }

private:
    Owner& m_owner;
};

template <class Leaf>
struct LeafEntry
{
    explicit LeafEntry(std::string_view name)
    {
        TreeLeaf::Register(name, {[](Component& owner) -> std::unique_ptr<TreeLeaf> {
                                      auto* mine = dynamic_cast<typename Leaf::Owner*>(&owner);
                                      return mine ? std::make_unique<Leaf>(*mine) : nullptr;
                                  },
                                  Leaf::kIsCondition});
    }
};
} // namespace detail

// What trees can do: a struct. Its fields last as long as the tree; those named here can be set in the file. SetUp comes once,
// Start, Tick and End each time; only Tick is a must. End also comes when the task is broken off: what it has taken goes back
// there.
//     struct Guard
//     {
//         float seconds = 3;
//         void Start(Walker& walker) { walker.Halt(); }
//         TaskStatus Tick(Walker& walker);
//     };
//     const Task<Guard, &Guard::seconds> guard{"Guard"};
// One whose Tick answers a bool is a condition.
template <class T, auto... Inputs>
using Task = detail::LeafEntry<detail::TaskLeaf<T, Inputs...>>;

// A task without a memory is a function of the owner; a condition, if it answers a bool.
//     const TaskFunction<&Walker::IsTired> isTired{"IsTired"};
template <auto Function>
using TaskFunction = detail::LeafEntry<detail::FunctionLeaf<Function>>;

} // namespace kelmor
