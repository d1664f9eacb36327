#include "modes/campaign/Guides.h"

#include "config/SheetTable.h"
#include "core/Nodes.h"
#include "engine/Physics.h"
#include "engine/ui/UIFollow.h"
#include "ui/GameUI.h"
#include "ui/TutorialOverlay.h"

namespace kelmor
{

namespace
{
struct GuideRow
{
    std::string node;
};
const SheetTable<GuideRow> kGuides{"CampaignGuideArrow",
                                   [](Columns<GuideRow>& column) { column("Campaign Id", &GuideRow::node).Needed().Key(); }};

// Upper and lower case don't matter in the names of nodes.
const SheetTable<ResCampaignLootEvent> kEvents{"CampaignLootEvent",
                                               [](Columns<ResCampaignLootEvent>& column) {
                                                   using Row = ResCampaignLootEvent;
                                                   column("Node", &Row::node).Needed();
                                                   column.Key(ToUpper(column->node));
                                                   column("EventDesc", &Row::desc);
                                                   column("Enable", &Row::enable);
                                               },
                                               {.tab = "CampaignLootEvent"}};
} // namespace

bool CampaignGuideMgr::IsContains(std::string_view node) { return kGuides.Find(node) != nullptr; }
const ResCampaignLootEvent* CampaignLootEvent::GetCampaignEvent(std::string_view node)
{
    return node.empty() ? nullptr : kEvents.Find(ToUpper(node));
}

// ---- the arrow

void CampaignGuideMap::OnAwake()
{
    On(node_owner->onBobEnd, &Self::Set);
    On(node_owner->onRefresh, &Self::Set);
    On(node_owner->onSinkStart, &Self::Clear);
    On(ClientContext::Instance().onContextInto, &Self::ContextChanged);
}

bool CampaignGuideMap::CanSetup() const { return node_owner->CanDoCampaign() && !node_owner->IsFinished(); }

void CampaignGuideMap::ContextChanged(const ContextNodeType& into)
{
    if (into == ContextNodeType::CampaignRegion)
        m_isWanted = m_isWanted || (!m_arrow && CanSetup());
    else
        Clear();
}

void CampaignGuideMap::Set()
{
    Clear();
    m_isWanted = CanSetup();
}

void CampaignGuideMap::Clear()
{
    m_isWanted = false;
    if (m_arrow) m_arrow->Destroy();
    m_arrow = nullptr;
}

void CampaignGuideMap::Update()
{
    if (m_arrow && TutorialOverlay::IsOpMasked()) return Clear(); // a lesson points at something else
    if (!m_isWanted) return;
    if (GameUI::CurrentScreen() != "Campaign") return; // the screen isn't open yet
    if (TutorialOverlay::IsOpMasked()) {
        m_isWanted = false;
        return;
    }
    const Collider* collider = node_owner->GetCollider();
    if (!collider || !collider->IsActive() || !UIHudRoot::Current()) return; // the node still rises
    m_isWanted = false;
    m_arrow = UIHudRoot::Make("Game/hud_guide");
    if (m_arrow) m_arrow->GetOrAdd<UIFollow>().Follow(node_owner->Top());
}

} // namespace kelmor
