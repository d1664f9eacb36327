#include "modes/campaign/map/CampaignNode.h"

#include "config/Configurations.h"
#include "core/Ask.h"
#include "engine/Camera.h"
#include "engine/Gestures.h"
#include "engine/Log.h"
#include "engine/Picking.h"
#include "engine/Tween.h"
#include "modes/campaign/CampaignMgr.h"
#include "modes/campaign/Guides.h"
#include "modes/campaign/MapFeatures.h"
#include "modes/campaign/map/CampaignRegion.h"
#include "platform/Sound.h"
#include "player/CampaignRecords.h"
#include "player/Stars.h"

namespace kelmor
{

using namespace proto;

namespace
{
const Setting<bool> kMayEnterFinished{"AllowEnter3*CampaignNodes", true};
const Setting<std::string> kIdleEffect{"IdleNodeFX", "fx_idle_node"};
constexpr const char* kMove = "Node"; // the tween's name
} // namespace

void CampaignNode::Describe(Type<Self>& type)
{
    type.Fields<&Self::keyName, &Self::idleNode, &Self::top, &Self::bottom, &Self::trans, &Self::bobSequence,
                &Self::bobTotalTime, &Self::sinkTotalTime>();
    type.On(OnMapTap_, &Self::OnTap);
}

// ---- the campaign's node

std::string CampaignNode::Id() const
{
    return UniqueNodeName(keyName,
                          IgnoreDifficulty() ? CampaignDifficultyUnknown : CampaignMgr::Instance().SelectedDifficulty());
}
const ResCampaignInfo* CampaignNode::Info() const { return CampaignMgr::Nodes().Find(Id()); }
bool CampaignNode::IsFinished() const { return CampaignRecords::IsCampaignFinished(Id()); }
bool CampaignNode::CanDoCampaign() const { return CampaignMgr::Instance().CanDoCampaign(Id()); }
bool CampaignNode::CanChallenge() const
{
    return CampaignMgr::Instance().CanChallengeCampaign(UniqueNodeName(keyName, CampaignMgr::Instance().SelectedDifficulty()));
}
bool CampaignNode::IsAnyFinish() const
{
    if (IgnoreDifficulty()) return IsFinished();
    return std::ranges::any_of(kPlayedDifficulties, [this](CampaignDifficulty difficulty) {
        return CampaignRecords::IsCampaignFinished(UniqueNodeName(keyName, difficulty));
    });
}

// ---- up and down

void CampaignNode::Init(int chapter)
{
    m_chapter = chapter;
    InitPosData();
    InitBaseObj();
    onInit();
}

void CampaignNode::InitPosData()
{
    if (!trans) trans = GetObject();
    if (!top) top = trans;
    if (!bottom) bottom = trans;
    m_orgPos = trans->Position();
    m_downPos = m_orgPos + bottom->Position() - top->Position();
    m_collider = GetObject().Get<Collider>();
    if (m_collider) m_collider->SetEnabled(false);
    trans->SetPosition(m_downPos);
    m_state = State::SinkEnd;
}

// A node without height needs no time.
float CampaignNode::MoveSeconds(const Vec3& from, const Vec3& to, float whole) const
{
    const float height = glm::distance(m_downPos, m_orgPos);
    return height > 0 ? glm::distance(from, to) / height * whole : 0;
}

void CampaignNode::Bob(const BobData& data, bool fast)
{
    trans->SetPosition(m_downPos);
    m_state = State::Bob;
    m_showsStatueAtOnce = data.bShowStatueImmediately;
    Tweens::MoveInWorld(*trans, m_orgPos,
                        {.seconds = fast ? 0.01 : MoveSeconds(m_downPos, m_orgPos, bobTotalTime),
                         .delay = data.delay,
                         .ease = Ease::InOutExpo,
                         .name = kMove})
        .OnStart(*this, &Self::OnBobStart)
        .OnEnd(*this, &Self::OnBobEnd);
    onBobAwake(data);
}

void CampaignNode::OnBobEnd()
{
    if (m_collider) m_collider->SetEnabled(true);
    m_state = State::BobEnd;
    onBobEnd();
}

float CampaignNode::Sink(float delay)
{
    if (m_collider) m_collider->SetEnabled(false);
    m_state = State::Sink;
    const float seconds = MoveSeconds(trans->Position(), m_downPos, sinkTotalTime);
    Tweens::MoveInWorld(*trans, m_downPos, {.seconds = seconds, .delay = delay, .ease = Ease::Linear, .name = kMove})
        .OnStart(*this, &Self::OnSinkStart)
        .OnEnd(*this, &Self::OnSinkEnd);
    Cancel(&Self::TellRegionFinish);
    onSinkAwake();
    return seconds;
}

void CampaignNode::RegionBobFinish(float delay)
{
    Cancel(&Self::TellRegionFinish);
    Later(delay, &Self::TellRegionFinish);
}

// ---- how it looks

void CampaignNode::Active(bool active)
{
    NodeMaterialType type = active ? NodeMaterialType::Bronze : NodeMaterialType::Dark;
    const ResCampaignInfo* info = Info();
    const CampaignRecord* record = active && info ? CampaignRecords::GetRecord(info->uniqueName) : nullptr;
    if (record) type = static_cast<NodeMaterialType>(std::max(StarsOf(record->score), 1));
    for (auto* activer : GetObject().GetAllBelow<CampaignNodeActiver>(true)) {
        if (!IgnoreDifficulty()) activer->SetMesh(*this, type);
        activer->Active(*this, type);
    }
}

void CampaignNode::InitBaseObj()
{
    const ResCampaignInfo* info = Info();
    if (!info && !idleNode) LogError("Error when load base obj. node id = {}", keyName);
    if (idleNode || (info && CampaignGuideMgr::IsContains(info->uniqueName))) GetObject().GetOrAdd<CampaignGuideMap>();
}

void CampaignNode::Refresh()
{
    const CampaignMgr& campaign = CampaignMgr::Instance();
    const ResCampaignInfo* info = Info();
    if (!campaign.IsRegionView() || (info && info->chapter > 0 && info->chapter != campaign.RegionNo())) return;
    m_isRefreshing = true;
    onRefresh();
    if (!postRefreshHandler || !postRefreshHandler()) FinishRefresh();
    if (!IsStandalone() && IgnoreDifficulty()) GetObject().SetActive(HasMode());
}

void CampaignNode::FinishRefresh()
{
    if (std::exchange(m_isRefreshing, false)) onRefreshFinish();
}

void CampaignNode::RiseBoss()
{
    const ResCampaignInfo* info = Info();
    if (!info) return;
    PlayFx();
    if (!info->isBossNode) return;
    onBobAwake({});
    onReRiseBoss();
}

void CampaignNode::PlayFx()
{
    m_fx.Stop();
    if (MapFeatures::s_idle && MapFeatures::s_idle->IsLastAttacked(Id())) m_fx = PlayEffect(kIdleEffect.Get(), GetObject());
}

// ---- a tap

void CampaignNode::OnTap()
{
    if (!CampaignMgr::Instance().CanTapCampaignNode()) return Log("in campaign map snapshot tap locked progress!");
    if (!kMayEnterFinished && !m_nodeEnable) return Toast("CAMPAIGN/NORMAL_NODE_WITH_3_STAR_TAP");
    PlayUISound("campaign_node_click");
    OnTapCallback();
    onNodeTaped();
}

void CampaignNode::OnTapCallback()
{
    const std::string id = Id();
    if (CanDoCampaign()) {
        Log("campaign tester selected: {}", id);
        CampaignMgr::Instance().OpenCampaign(id);
    } else if (const ResCampaignLootEvent* event = IsFinished() ? nullptr : CampaignLootEvent::GetCampaignEvent(id)) {
        if (event->enable) Toast(Text(event->desc));
    }
}

// ---- what belongs to a node

void CampaignNodeComponent::Describe(Type<Self>& type) { type.Fields<&Self::node_owner>(); }

void CampaignNodeComponent::Created()
{
    if (!node_owner) node_owner = GetObject().Get<CampaignNode>();
    node_owner ? OnAwake() : DestroyNow();
}

void CampaignNodeCanDoFx::OnAwake()
{
    On(node_owner->onSinkStart, &Self::Close);
    On(node_owner->onBobEnd, &Self::Open);
    On(node_owner->onRefresh, &Self::Open);
    On(node_owner->onNodeTaped, &Self::Tapped);
}

void CampaignNodeCanDoFx::Open()
{
    Close();
    if (node_owner->NodeState() == CampaignNode::State::BobEnd && node_owner->CanDoCampaign() && !node_owner->IsFinished())
        m_fx = PlayEffect("fx_nodeHighlight", node_owner->Top());
}

void CampaignNodeCanDoFx::Tapped()
{
    m_feedback.Stop();
    if (node_owner->CanDoCampaign()) m_feedback = PlayEffect("fx_node_tap_feedback", node_owner->Top());
}

void CampaignNodeTouchHelper::Enabled() { On(Gestures::OnTap(), &Self::Tap); }
void CampaignNodeTouchHelper::Disabled() { Off(Gestures::OnTap(), &Self::Tap); }

void CampaignNodeTouchHelper::Tap(const Gesture& gesture)
{
    const Camera* camera = GetObject().Get<Camera>();
    if (gesture.beganOnUI || !camera) return;
    const std::vector<RayHit> hits = Physics::CastAll(camera->ScreenRay(gesture.position), MaskOf({"Default"}));
    const auto behindNodes =
        std::ranges::find_if(hits, [](const RayHit& hit) { return !hit.object || !hit.object->Get<CampaignNode>(); });
    Object* target = BestAimed({hits.begin(), behindNodes}, *camera, gesture.position);
    if (!target && !hits.empty()) target = hits.front().object.Get(); // the ground, or the way to the city
    if (target) target->Tell(OnMapTap_);
}

} // namespace kelmor
