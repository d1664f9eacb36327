#include "modes/campaign/map/SpecialNodes.h"

#include "assets/AnimatorProxy.h"
#include "config/Configurations.h"
#include "core/Ask.h"
#include "engine/Physics.h"
#include "modes/campaign/CampaignRows.h"
#include "ui/Entrances.h"

namespace kelmor
{

static bool IsIn(int chapter, const Entrance& entrance)
{
    return entrance.chapter && entrance.IsOn() && entrance.chapter() == chapter;
}

bool MapFeatures::HasNews(int chapter)
{
    if (s_idle && s_idle->HasIdleInfo(chapter)) return true;
    return std::ranges::any_of(Entrances::All(), [chapter](const auto& entry) {
        return !entry.second.icon && entry.second.IsNew() && IsIn(chapter, entry.second);
    });
}

// ---- for a while

void CampaignStandaloneNode::Describe(Type<Self>& type) { type.Fields<&Self::kind, &Self::sparkleFx, &Self::chest>(); }

bool CampaignStandaloneNode::IsTriggered() const { return IsIn(Chapter(), Entrances::Of(kind)); }

void CampaignStandaloneNode::Created()
{
    for (Object* part : GetObject().Children()) part->SetActive(false); // also in chapters that aren't reached yet
    if (const auto update = Entrances::Of(kind).onUpdate) On(update(), &Self::CheckForRefresh);
}

void CampaignStandaloneNode::InitBaseObj() { m_ownCollider = std::exchange(m_collider, {}); }

void CampaignStandaloneNode::Active(bool active)
{
    if (m_ownCollider) m_ownCollider->SetEnabled(active);
    for (Object* part : trans->Children()) part->SetActive(active);
    if (sparkleFx) sparkleFx->SetActive(active);
    if (active) OpenChest(false);
    SetNodeEnable(active);
    m_closeTimer.reset();
    Entrance& entrance = Entrances::Of(kind);
    if (!active || !entrance.until) return;
    entrance.isShown = true;
    m_closeTimer.emplace(static_cast<float>(entrance.until().Remaining()), 1.0f);
}

void CampaignStandaloneNode::Update()
{
    if (!m_closeTimer || !m_closeTimer->Update() || m_closeTimer->Remaining() > 0) return;
    Active(false);
    Entrances::End(kind);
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
    Entrance& entrance = Entrances::Of(kind);
    if (entrance.until) entrance.lookedAt = entrance.until();
    if (IsTriggered()) entrance.open(kind);
    OpenChest(true);
}

void CampaignStandaloneNode::OpenChest(bool opens) const
{
    if (!chest) return;
    static const Name kOpen{"Open"}, kClose{"Close"};
    const AnimatorProxy lid(*chest);
    lid.ResetTrigger(opens ? kClose : kOpen);
    lid.SetTrigger(opens ? kOpen : kClose);
}

// ---- for good

void CampaignGateNode::Describe(Type<Self>& type) { type.Fields<&Self::kind>(); }

bool CampaignGateNode::HasMode() const { return Entrances::Of(kind).open != nullptr; }

void CampaignGateNode::Active(bool active)
{
    GetObject().SetActive(HasMode());
    CampaignNode::Active(active);
}

void CampaignGateNode::OnTapCallback()
{
    const Entrance& entrance = Entrances::Of(kind);
    const std::string gate = Info() ? Info()->uniqueName : kind;
    if (CanDoCampaign() && entrance.open) return entrance.open(gate);
    if (entrance.locked) return entrance.locked(gate);
    Toast("LOCK/CAMPAIGN", MessageType::Warning);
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
    const auto figure = Entrances::Of(kind).figure;
    const auto boss = figure ? figure(IsBossParner) : std::nullopt;
    m_isNil = !kind.empty() && !boss;
    if (!boss || boss->name == m_shown) return;
    m_shown = boss->name;
    if (!boss->model.empty() && anchor) {
        if (!m_model) {
            m_model = Object::Make("boss", anchor.Get()).Add<ModelSlot>();
            On(m_model->onShown, &Self::Shown);
        }
        m_model->Show({.model = boss->model,
                       .type = LoadType::Preview,
                       .awakeningType = boss->awakeningType,
                       .side = CharacterDef::ENEMY_TROOP_COLOR});
    }
    if (boss->scale > 0) GetObject().SetLocalScale(Vec3(boss->scale));
}

void CampaignEventStatue::Shown(Object* model)
{
    if (!model) return;
    for (Collider* collider : model->GetAllBelow<Collider>(true)) collider->SetEnabled(false); // taps are the node's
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
