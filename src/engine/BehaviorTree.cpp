#include "engine/BehaviorTree.h"

#include "engine/BehaviorTreePlan.h"
#include "engine/Engine.h"
#include "engine/LayoutFile.h"
#include "engine/Log.h"

#include <map>

namespace kelmor
{
namespace
{
std::map<std::string, TreeLeaf::Kind, std::less<>>& Leaves()
{
    static std::map<std::string, TreeLeaf::Kind, std::less<>> known;
    return known;
}

TreeValue& GlobalVariable(const TreePlan::Variable& variable)
{
    static std::map<std::uint16_t, TreeValue> known;
    return known.try_emplace(variable.name.Number(), variable.start).first->second;
}
} // namespace

// ---- conditions for all trees

namespace
{
struct ConditionBoolChanged // true once after each change
{
    TreeVariable<bool> compareBool;
    bool boolState = false;
    bool Tick(Component&) { return std::exchange(boolState, *compareBool) != *compareBool; }
};
const TreeTask<ConditionBoolChanged, &ConditionBoolChanged::compareBool, &ConditionBoolChanged::boolState> s_boolChanged{
    "ConditionBoolChanged"};
} // namespace

// ---- a running tree

class TreeRun
{
public:
    TreeRun(std::shared_ptr<const TreePlan> plan, Component& owner) : m_plan(std::move(plan)), m_states(m_plan->nodes.size())
    {
        m_own.reserve(m_plan->variables.size()); // tasks keep pointers to its elements
        for (const TreePlan::Variable& variable : m_plan->variables)
            m_variables.push_back(variable.isGlobal ? &GlobalVariable(variable) : &m_own.emplace_back(variable.start));
        for (int at = 0; at < static_cast<int>(m_states.size()); ++at)
            if (Node(at).kind == Kind::Leaf) MakeLeaf(at, owner);
    }

    TreeValue* Find(Name variable) const
    {
        const int found = m_plan->Find(variable);
        return found < 0 ? nullptr : m_variables[static_cast<std::size_t>(found)];
    }

    void Tick(double seconds)
    {
        m_seconds = static_cast<float>(seconds);
        ++m_tick;
        m_isTicking = true;
        try {
            Run(0);
        } catch (...) {
            LogFailure(m_plan->asset->name);
            m_stops = true;
        }
        m_isTicking = false;
        if (std::exchange(m_stops, false)) Break(0);
    }

    void Stop() // if called by a running task, that task finishes first
    {
        m_isTicking ? static_cast<void>(m_stops = true) : Break(0);
    }

    std::string Doing() const
    {
        std::string tasks;
        for (std::size_t at = 0; at < m_states.size(); ++at)
            if (m_states[at].leaf && m_states[at].isRunning) tasks += (tasks.empty() ? "" : ", ") + m_plan->nodes[at].name;
        return tasks;
    }

private:
    using Kind = TreePlan::Kind;
    struct State
    {
        std::unique_ptr<TreeLeaf> leaf;
        int child = 0; // the running child; 0: none
        float count = 0;
        std::uint32_t asked = 0; // step in which a condition was last tested
        bool answer = false;
        bool held = false;         // result of its conditions when a later branch started
        bool hasSucceeded = false; // below "parallel": isn't run again
        bool isRunning = false;
    };
    const TreePlan::Node& Node(int at) const { return m_plan->nodes[static_cast<std::size_t>(at)]; }
    State& StateOf(int at) { return m_states[static_cast<std::size_t>(at)]; }

    void MakeLeaf(int at, Component& owner)
    {
        const TreePlan::Node& node = Node(at);
        auto& leaf = StateOf(at).leaf;
        leaf = node.leaf->make(owner);
        if (!leaf) return LogError("{}:{}: {} can't do '{}'", m_plan->asset->name, node.line, owner.Who(), node.name);
        for (const TreePlan::Input& input : node.inputs)
            if (!leaf->Read(input.name, input.value, [this](Name variable) { return Find(variable); }))
                LogError("{}:{}: '{}' of {} isn't '{}'", m_plan->asset->name, input.line, input.name, node.name, input.value);
        leaf->SetUp();
    }

    TaskStatus Run(int at)
    {
        constexpr auto kAnswer = [](bool isTrue) { return isTrue ? TaskStatus::Success : TaskStatus::Failure; };
        const TreePlan::Node& node = Node(at);
        State& state = StateOf(at);
        if (m_stops) return TaskStatus::Failure;
        switch (node.kind) {
        case Kind::Sequence:
            return RunInTurn(at, TaskStatus::Success);
        case Kind::Selector:
            return RunInTurn(at, TaskStatus::Failure);
        case Kind::Parallel:
            return RunTogether(at);
        case Kind::Repeat:
            if (Run(at + 1) == TaskStatus::Running || node.number == 0 || ++state.count < node.number)
                return TaskStatus::Running;
            state.count = 0;
            return TaskStatus::Success;
        case Kind::Invert: {
            const TaskStatus status = Run(at + 1);
            return status == TaskStatus::Running ? status : kAnswer(status == TaskStatus::Failure);
        }
        case Kind::Succeed:
            return Run(at + 1) == TaskStatus::Running ? TaskStatus::Running : TaskStatus::Success;
        case Kind::Wait:
            state.count = std::exchange(state.isRunning, true) ? state.count - m_seconds : node.number;
            if (node.number == 0 || state.count > 0) return TaskStatus::Running;
            state.isRunning = false;
            return TaskStatus::Success;
        case Kind::Set:
            *m_variables[static_cast<std::size_t>(node.variable)] = node.value;
            return TaskStatus::Success;
        case Kind::Flag:
            return kAnswer(Holds(at));
        case Kind::Leaf:
            return node.isCondition ? kAnswer(Holds(at)) : RunLeaf(state);
        }
        return TaskStatus::Failure;
    }

    static TaskStatus RunLeaf(State& state)
    {
        if (!state.leaf) return TaskStatus::Failure;
        if (!std::exchange(state.isRunning, true)) state.leaf->Start();
        const TaskStatus status = state.leaf->Tick();
        if (status != TaskStatus::Running && std::exchange(state.isRunning, false)) state.leaf->End();
        return status;
    }

    TaskStatus RunInTurn(int at, TaskStatus goesOn)
    {
        const TreePlan::Node& node = Node(at);
        State& state = StateOf(at);
        int child = state.child ? state.child : at + 1;
        if (node.isReactive && state.child)
            if (const int turned = FindTurned(at, goesOn == TaskStatus::Failure)) {
                Break(child);
                child = turned;
            }
        for (; child < node.end; child = Node(child).end) {
            const bool hasBegun = std::exchange(state.child, child) != child;
            const TaskStatus status = Run(child);
            if (status == TaskStatus::Running) {
                if (node.isReactive && hasBegun)
                    for (int before = at + 1; before < child; before = Node(before).end) StateOf(before).held = Holds(before);
                return status;
            }
            if (status != goesOn) {
                state.child = 0;
                return status;
            }
        }
        state.child = 0;
        return goesOn;
    }

    // Returns the first branch before the running one whose conditions now have the result `hold`, or 0.
    int FindTurned(int at, bool hold)
    {
        for (int before = at + 1; before < StateOf(at).child; before = Node(before).end) {
            const bool now = Holds(before);
            if (std::exchange(StateOf(before).held, now) != now && now == hold) return before;
        }
        return 0;
    }

    // Whether the conditions at the beginning of a branch allow it to start. Each is tested once per step.
    bool Holds(int at)
    {
        const TreePlan::Node& node = Node(at);
        switch (node.kind) {
        case Kind::Flag:
            return std::get<bool>(*m_variables[static_cast<std::size_t>(node.variable)]);
        case Kind::Leaf:
            return !node.isCondition || Ask(StateOf(at));
        case Kind::Invert:
            return !node.isCondition || !Holds(at + 1);
        case Kind::Selector:
            for (int child = at + 1; child < node.end; child = Node(child).end)
                if (Holds(child)) return true;
            return false;
        case Kind::Sequence:
            for (int child = at + 1; child < node.end; child = Node(child).end)
                if (!Holds(child))
                    return false;
                else if (!Node(child).isCondition)
                    return true;
            return true;
        default:
            return true;
        }
    }

    bool Ask(State& state)
    {
        if (!state.leaf) return false;
        if (std::exchange(state.asked, m_tick) == m_tick) return state.answer;
        state.leaf->Start();
        state.answer = state.leaf->Tick() == TaskStatus::Success;
        state.leaf->End();
        return state.answer;
    }

    TaskStatus RunTogether(int at)
    {
        const TreePlan::Node& node = Node(at);
        const bool goesOn = std::exchange(StateOf(at).isRunning, true);
        bool isDone = true;
        for (int child = at + 1; child < node.end; child = Node(child).end) {
            if (!goesOn) StateOf(child).hasSucceeded = false;
            if (StateOf(child).hasSucceeded) continue;
            const TaskStatus status = Run(child);
            if (status == TaskStatus::Failure) {
                Break(at);
                return status;
            }
            StateOf(child).hasSucceeded = status == TaskStatus::Success;
            isDone &= StateOf(child).hasSucceeded;
        }
        StateOf(at).isRunning = !isDone;
        return isDone ? TaskStatus::Success : TaskStatus::Running;
    }

    void Break(int from)
    {
        for (int at = from; at < Node(from).end; ++at) {
            State& state = StateOf(at);
            state.child = 0;
            state.count = 0;
            if (!std::exchange(state.isRunning, false) || !state.leaf) continue;
            try {
                state.leaf->End();
            } catch (...) {
                LogFailure(Node(at).name);
            }
        }
    }

    std::shared_ptr<const TreePlan> m_plan;
    std::vector<State> m_states; // for each node
    std::vector<TreeValue> m_own;
    std::vector<TreeValue*> m_variables; // local and global variables in the order of the plan
    float m_seconds = 0;
    std::uint32_t m_tick = 0;
    bool m_isTicking = false, m_stops = false;
};

// ---- component

bool BehaviorTree::Use(std::string_view path, Component& owner)
{
    Stop();
    m_run = nullptr;
    m_owner = owner;
    if (auto plan = FindTree(path)) m_run = std::make_shared<TreeRun>(std::move(plan), owner);
    if (!m_run) LogError("there is no tree '{}'", path);
    return m_run != nullptr;
}

const TreeValue* BehaviorTree::Find(Name variable) const { return m_run ? m_run->Find(variable) : nullptr; }

void BehaviorTree::Set(Name variable, const TreeValue& value)
{
    TreeValue* known = m_run ? m_run->Find(variable) : nullptr;
    if (known && known->index() == value.index()) *known = value;
}

bool BehaviorTree::IsSet(Name flag) const
{
    const TreeValue* known = Find(flag);
    const bool* value = known ? std::get_if<bool>(known) : nullptr;
    return value && *value;
}

void BehaviorTree::Tick(double seconds)
{
    if (!m_owner) return;
    if (const auto run = m_run) run->Tick(seconds); // keeps it alive, because a task may replace it
}

void BehaviorTree::Stop()
{
    if (m_run && m_owner) m_run->Stop();
}

std::string BehaviorTree::Doing() const { return m_run ? m_run->Doing() : std::string(); }

void BehaviorTree::Update()
{
    if (!AutoUpdate) return;
    m_waited += Clock::Frame();
    if (m_waited >= Interval) Tick(std::exchange(m_waited, 0));
}

// ---- registration

void TreeLeaf::Register(std::string_view name, Kind kind) { Leaves().insert_or_assign(std::string(name), kind); }

const TreeLeaf::Kind* TreeLeaf::Find(std::string_view name)
{
    const auto known = Leaves().find(name);
    return known == Leaves().end() ? nullptr : &known->second;
}

bool TreeLeaf::ReadInput(const std::string& text, std::string& value, const Variables&)
{
    value = text;
    return true;
}
bool TreeLeaf::ReadInput(const std::string& text, Name& value, const Variables&)
{
    value = text;
    return true;
}
bool TreeLeaf::ReadInput(const std::string& text, std::vector<Name>& value, const Variables&)
{
    value.clear();
    for (const std::string& item : Split(text, ',')) value.emplace_back(Trim(item));
    return true;
}
bool TreeLeaf::ReadInput(const std::string& text, bool& value, const Variables&)
{
    const auto read = ReadFlag(text);
    value = read.value_or(false);
    return read.has_value();
}
bool TreeLeaf::ReadInput(const std::string& text, Vec3& value, const Variables&)
{
    const auto read = TreePlan::ReadPoint(text);
    if (read) value = *read;
    return read.has_value();
}

} // namespace kelmor
