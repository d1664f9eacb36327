#include "modes/campaign/map/SpecialNodes.h"

#include "config/Configurations.h"
#include "core/Ask.h"
#include "engine/Physics.h"
#include "modes/campaign/CampaignRows.h"

#include <map>

namespace kelmor
{

namespace
{
std::map<std::string, MapPlace, std::less<>>& Places() // they outlive restarts
{
    static std::map<std::string, MapPlace, std::less<>> all;
    return all;
}
} // namespace

MapPlace& MapFeatures::Place(std::string_view kind) { return Places()[std::string(kind)]; }

bool MapFeatures::HasNews(int chapter)
{
    if (s_idle && s_idle->HasIdleInfo(chapter)) return true;
    return std::ranges::any_of(
        Places(), [chapter](const auto& entry) { return entry.second.isTriggered && entry.second.isTriggered(chapter); });
}

// ---- for a while

void CampaignStandaloneNode::Describe(Type<Self>& type) { type.Fields<&Self::kind, &Self::sparkleFx, &Self::chest>(); }

bool CampaignStandaloneNode::IsTriggered() const
{
    const MapPlace& place = MapFeatures::Place(kind);
    return place.isTriggered && place.isTriggered(Chapter());
}

void CampaignStandaloneNode::Created()
{
    if (const auto update = MapFeatures::Place(kind).onUpdate) On(update(), &Self::CheckForRefresh);
}

void CampaignStandaloneNode::InitBaseObj() { m_ownCollider = std::exchange(m_collider, {}); }

void CampaignStandaloneNode::Active(bool active)
{
    if (m_ownCollider) m_ownCollider->SetEnabled(active);
    for (Object* part : trans->Children()) part->SetActive(active);
    if (sparkleFx) sparkleFx->SetActive(active);
    if (chest && active) chest->ToStart();
    SetNodeEnable(active);
    m_closeTimer.reset();
    if (const auto remaining = MapFeatures::Place(kind).remainingTime; active && remaining)
        m_closeTimer.emplace(remaining(), 1.0f);
}

void CampaignStandaloneNode::Update()
{
    if (m_closeTimer && m_closeTimer->Update() && m_closeTimer->Remaining() <= 0) Active(false);
}

void CampaignStandaloneNode::CheckForRefresh()
{
    const Object* parent = GetObject().Parent();
    if (!parent || !parent->IsActive() || !trans) return;
    Active(IsTriggered());
    if (IsTriggered()) Refresh();
}

void CampaignStandaloneNode::OnTap()
{
    if (!IsTriggered()) return Toast("DUNGEON_NOT_TRIGGERED", MessageType::Error);
    CampaignNode::OnTap();
}

void CampaignStandaloneNode::OnTapCallback()
{
    const MapPlace& place = MapFeatures::Place(kind);
    if (IsTriggered() && place.open) place.open();
    if (chest) chest->PlayForward();
}

// ---- for good

void CampaignGateNode::Describe(Type<Self>& type) { type.Fields<&Self::kind>(); }

bool CampaignGateNode::HasMode() const { return MapFeatures::Place(kind).open != nullptr; }

void CampaignGateNode::Active(bool active)
{
    GetObject().SetActive(HasMode());
    CampaignNode::Active(active);
}

void CampaignGateNode::OnTapCallback()
{
    const auto open = MapFeatures::Place(kind).open;
    if (open && CanDoCampaign()) open();
}

// ---- their statues

void CampaignEventStatue::Describe(Type<Self>& type)
{
    type.Fields<&Self::kind, &Self::anchor, &Self::rise, &Self::forceDisplay, &Self::IsBossParner>();
}

void CampaignEventStatue::OnAwake()
{
    On(node_owner->onBobStart, &Self::OnNodeStart);
    On(node_owner->onBobEnd, &Self::OnNodeBobEnd);
    On(node_owner->onSinkStart, &Self::Down);
    On(node_owner->onRefresh, &Self::OnNodeRefresh);
}

void CampaignEventStatue::OnNodeStart()
{
    const MapPlace& place = MapFeatures::Place(kind);
    const auto boss = place.boss ? place.boss(IsBossParner) : std::nullopt;
    m_isNil = !kind.empty() && !boss;
    if (!boss || boss->name == m_shown) return;
    m_shown = boss->name;
    if (place.showsBoss && anchor) {
        if (!m_model) m_model = Object::Make("boss", anchor.Get()).Add<ModelSlot>();
        m_model->Show({.model = boss->heroModel, .type = LoadType::Preview, .awakeningType = boss->awakeningType});
    }
    if (place.scaleSetting) GetObject().SetLocalScale(Vec3(Configuration().GetFloat(place.scaleSetting, place.scale)));
}

void CampaignEventStatue::OnNodeBobEnd()
{
    if (rise && !m_isNil && (forceDisplay || node_owner->IsFinished())) rise->PlayForward();
}
void CampaignEventStatue::Down()
{
    if (rise) rise->PlayBackward();
}

void CampaignEventStatue::OnNodeRefresh()
{
    if (node_owner->NodeState() == CampaignNode::State::Bob) return;
    OnNodeStart();
    if (m_isNil) return;
    forceDisplay || node_owner->IsFinished() ? OnNodeBobEnd() : Down();
}

} // namespace kelmor
