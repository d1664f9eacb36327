#include "core/ICampaignMap.h"
#include "core/NodeTable.h"
#include "core/Nodes.h"
#include "core/ScreenHost.h"
#include "engine/Find.h"

#include <algorithm>

// The navigation stack. Nodes.cpp enters a place.
namespace kelmor
{

using namespace proto;

bool SwitchIn(ContextNodeType kind, NodeParameters parameters)
{
    return ClientContext::Instance().Push(kind, std::move(parameters), false);
}

bool SwitchTo(ContextNodeType kind, NodeParameters parameters)
{
    ClientContext& context = ClientContext::Instance();
    if (!context.Push(kind, std::move(parameters), true)) return false;
    context.AddLog("ST:" + EnumName(kind));
    return true;
}

void SwitchOut(ContextNodeType target) { ClientContext::Instance().Leave(target, nullptr); }
void SwitchOut(ContextNodeType target, NodeParameters replaced)
{
    ClientContext::Instance().Leave(target, std::make_shared<NodeParameters>(std::move(replaced)));
}
void SwitchBack(std::string_view way) { ClientContext::Instance().Leave(ContextNodeType::None, nullptr, way); }

ContextNodeType ClientContext::GetStackTopType() const { return m_stack.empty() ? ContextNodeType::None : m_stack.back().kind; }
bool ClientContext::HasNodeInStack(ContextNodeType kind) const { return Contains(m_stack, kind, &Entry::kind); }

NodeParameters* ClientContext::ParametersOf(ContextNodeType kind)
{
    return GetStackTopType() == kind ? m_stack.back().parameters.get() : nullptr;
}

bool ClientContext::Push(ContextNodeType kind, NodeParameters parameters, bool alone)
{
    if (!CanEnter(kind)) return false;
    if (!parameters.Has(key::IgnoreIdle) && !ScreenHost::Current().IsIdle()) return false;

    const std::vector<Entry> before = alone ? std::exchange(m_stack, {}) : m_stack;
    const Entry entry{kind, std::make_shared<NodeParameters>(std::move(parameters))};
    if (entry.parameters->Get(key::IsThread)) m_stack.push_back({ContextNodeType::ThreadHeader, entry.parameters});
    m_stack.push_back(entry);
    if (!Enter(entry)) {
        m_stack = before;
        return false;
    }
    Log("Context Push:{}", EnumName(kind));
    onContextInto(kind);
    AddLog("SI:" + EnumName(kind));
    return true;
}

void ClientContext::Pop()
{
    Log("Context Pop:{}", EnumName(m_stack.back().kind));
    m_stack.pop_back();
}

void ClientContext::Leave(ContextNodeType target, const Shared& replaced, std::string_view way)
{
    using enum ContextNodeType;
    if (m_stack.empty()) return GoToCity("Context Stack empty, use out pop error.", LogKind::Error);
    const auto stepBack = [this] {
        Pop();
        if (GetStackTopType() == ThreadHeader) Pop();
    };
    if (target == None) {
        stepBack();
        if (m_stack.empty()) return GoToCity("Context Stack empty, in last progress error.", LogKind::Warning);
    } else {
        while (!m_stack.empty() && GetStackTopType() != target) {
            const bool wasSideTrip = GetStackTopType() == ThreadHeader; // a side trip ends where it began
            Pop();
            if (wasSideTrip) break;
        }
        if (m_stack.empty()) return GoToCity("Context Stack empty, use out goto in error.", LogKind::Error);
    }

    for (Shared parameters = replaced;; parameters = {}) {
        const Entry top = m_stack.back();
        top.parameters->Remove(key::Ignore); // the place was only passed through before; now it is shown
        const bool isThere = CanEnter(top.kind);
        if (isThere && Enter({top.kind, parameters ? parameters : top.parameters, std::string(way)})) break;
        if (isThere && target == None) stepBack(); // it has been closed meanwhile: skip it
        if (!isThere || target != None || m_stack.empty())
            return GoToCity("there is no way back to " + EnumName(top.kind), LogKind::Warning);
    }
    onContextInto(GetStackTopType());
    AddLog(target == None ? "SO:" + EnumName(GetStackTopType()) : "SOT:" + EnumName(target));
}

void ClientContext::GoToCity(std::string problem, LogKind kind)
{
    problem += " @Log:";
    for (const std::string& record : std::exchange(m_log, {})) problem += record + "#";
    WriteLog(kind, problem);
    m_stack.clear();
    SwitchTo(ContextNodeType::Manor, {key::IgnoreIdle = true});
}

void ClientContext::AddLog(std::string record)
{
    m_log.push_back(std::move(record));
    if (m_log.size() > LOG_LIMIT) m_log.erase(m_log.begin());
}

void ClientContext::TutorialCampaignFix()
{
    using enum ContextNodeType;
    const auto trip = std::ranges::adjacent_find(
        m_stack, [](const Entry& one, const Entry& next) { return one.kind == ThreadHeader && next.kind == CampaignNode; });
    if (trip == m_stack.end()) return;
    if (trip != m_stack.begin()) m_stack.erase(m_stack.begin() + 1, trip + 1);

    NodeParameters region;
    if (const auto* map = dynamic_cast<ICampaignMap*>(GameModes::ManagerOf(GAMEMODE_CAMPAIGN)))
        if (map->IsRegionView() || map->ChapterFlag() <= 1)
            region = {key::EnterRegion = map->Shown().number, key::EnterDiff = map->Shown().difficulty, key::Instant = false,
                      key::OverrideLoader = true};
    const Entry way[] = {{Campaign, std::make_shared<NodeParameters>()},
                         {CampaignRegion, std::make_shared<NodeParameters>(std::move(region))}};
    m_stack.insert(m_stack.begin() + 1, std::begin(way), std::end(way));
}

} // namespace kelmor
