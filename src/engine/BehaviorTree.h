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

// The value of a tree's variable. A component stands for a reference to it.
using TreeValue = std::variant<bool, float, Vec3, Ref<Component>>;

// Controls its owner by a behaviour tree, which is read from a file (see BehaviorTreePlan.h). The tree restarts when it has
// finished.
//     BehaviorTree& tree = object.Add<BehaviorTree>();
//     tree.Use("trees/Army AI", mind);
//     tree.Set("Pause", false);
// Replacing, disabling or destroying the tree first ends its running tasks.
class BehaviorTree : public Component
{
    PLAIN_COMPONENT(BehaviorTree)

    bool Use(std::string_view path, Component& owner); // returns false and logs a warning if the tree doesn't exist
    void Set(Name variable, const TreeValue& value);   // ignored if the tree has no variable of this name and type
    const TreeValue* Find(Name variable) const;
    bool IsSet(Name flag) const;
    Component* Owner() const { return m_owner.Get(); }

    bool AutoUpdate = true; // steps by itself, each frame or at the interval
    double Interval = 0;    // in seconds; 0: each frame
    void Tick(double seconds);
    void Stop(); // the next step restarts the tree

    std::string Doing() const; // names of the running tasks

protected:
    void Update() override;
    void Disabled() override { Stop(); }

private:
    std::shared_ptr<class TreeRun> m_run;
    Ref<Component> m_owner;
    double m_waited = 0;
};

// An input of a task: either a constant or a variable of the tree, as the file says.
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

// A running instance of a task in one tree.
class TreeLeaf
{
public:
    virtual ~TreeLeaf() = default;
    virtual void SetUp() {} // called once, when the inputs are set
    virtual void Start() {}
    virtual TaskStatus Tick() = 0;
    virtual void End() {}

    // Sets an input from the file. Returns false if the input doesn't exist or can't have this value.
    using Variables = std::function<TreeValue*(Name)>;
    virtual bool Read(std::string_view, const std::string&, const Variables&) { return false; }

    using Make = std::unique_ptr<TreeLeaf> (*)(Component& owner); // null if this kind of owner can't use the task
    struct Kind
    {
        Make make;
        bool isCondition; // finishes at once and can be tested at any time
    };
    static void Register(std::string_view name, Kind kind);
    static const Kind* Find(std::string_view name);

protected:
    static bool ReadInput(const std::string& text, std::string& value, const Variables&);
    static bool ReadInput(const std::string& text, Name& value, const Variables&);
    static bool ReadInput(const std::string& text, std::vector<Name>& value, const Variables&); // separated by commas
    static bool ReadInput(const std::string& text, bool& value, const Variables&);              // yes or no
    static bool ReadInput(const std::string& text, Vec3& value, const Variables&);
    static bool ReadInput(const std::string&, Ref<Component>&, const Variables&) { return false; } // can only be a variable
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

// Defines a task for trees as a struct. Its fields live as long as the tree; the fields listed in the template can be set in
// the file. SetUp is called once, Start, Tick and End for each run. Only Tick is required. End is also called if the task is
// aborted, so release resources there.
//     struct Guard
//     {
//         float seconds = 3;
//         void Start(Walker& walker) { walker.Halt(); }
//         TaskStatus Tick(Walker& walker);
//     };
//     const TreeTask<Guard, &Guard::seconds> guard{"Guard"};
// If Tick returns a bool, the task is a condition.
template <class T, auto... Inputs>
using TreeTask = detail::LeafEntry<detail::TaskLeaf<T, Inputs...>>;

// Defines a task without state as a function of the owner. If it returns a bool, the task is a condition.
//     const TaskFunction<&Walker::IsTired> isTired{"IsTired"};
template <auto Function>
using TaskFunction = detail::LeafEntry<detail::FunctionLeaf<Function>>;

} // namespace kelmor
