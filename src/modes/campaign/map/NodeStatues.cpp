#include "modes/campaign/map/NodeStatues.h"

#include "collection/heroes/HeroTables.h"
#include "engine/Geometry.h"
#include "engine/Physics.h"
#include "engine/Tween.h"
#include "modes/campaign/CampaignMgr.h"
#include "modes/campaign/map/NodeBase.h"
#include "player/CampaignRecords.h"
#include "player/Stars.h"

namespace kelmor
{

using namespace proto;

namespace
{
constexpr const char *kMove = "Statue", *kTurn = "StatueTurn", *kGrow = "StatueGrow"; // tweens
}

void CampaignNodeBasicStatue::Describe(Type<Self>& type) { type.Fields<&Self::bob_offset, &Self::size, &Self::previewSize>(); }

void CampaignNodeBasicStatue::OnAwake()
{
    On(node_owner->onInit, &Self::Init);
    On(node_owner->onBobAwake, &Self::ActiveCurrent);
    On(node_owner->onBobEnd, &Self::NodeRisen);
    On(node_owner->onSinkStart, &Self::DownStatue);
    On(node_owner->onRefresh, &Self::OnNodeRefresh);
    On(node_owner->onReRiseBoss, &Self::ReRiseStatue);
    node_owner->preloadHandler = [self = Ref(this)] {
        if (self) self->LoadStatue();
    };
    node_owner->postRefreshHandler = [self = Ref(this)] { return self && self->WaitForRefresh(); };
}

void CampaignNodeBasicStatue::Disabled()
{
    if (m_root) m_root->SetActive(false);
}
void CampaignNodeBasicStatue::Destroyed()
{
    if (m_root) m_root->Destroy();
}

// ---- the models

void CampaignNodeBasicStatue::AddStatue(int tag, const std::string& model, bool isBoss, float bossDelay,
                                        const std::string& awakeningType)
{
    m_isBoss = isBoss;
    m_bossDelay = bossDelay;
    if (model.empty()) return;
    const auto known = std::ranges::find(m_statues, model, &StatueCtrl::model);
    m_byTag[tag] = static_cast<std::size_t>(known - m_statues.begin());
    if (known == m_statues.end()) m_statues.push_back({model, awakeningType, {}});
}

void CampaignNodeBasicStatue::Init()
{
    if (m_root) return;
    m_root = Object::Make("statue of " + node_owner->keyName, GetObject().Parent());
    m_root->SetPosition(node_owner->SinkPosition());
    for (StatueCtrl& statue : m_statues) {
        statue.slot = Object::Make(statue.model, m_root.Get()).Add<ModelSlot>();
        On(statue.slot->onShown, &Self::OnInitFinish);
    }
    m_root->SetActive(false);
}

const ModelSlot* CampaignNodeBasicStatue::Current() const
{
    const auto found = m_byTag.find(CurrentStatue());
    return found == m_byTag.end() ? nullptr : m_statues[found->second].slot.Get();
}

bool CampaignNodeBasicStatue::LoadStatue()
{
    const auto found = m_byTag.find(CurrentStatue());
    if (found == m_byTag.end() || !m_root) return false;
    const StatueCtrl& statue = m_statues[found->second];
    statue.slot->Show({.model = statue.model,
                       .type = CtrlAnimation() && !CtrlSymbols() ? LoadType::Preview : LoadType::CampaignStatue,
                       .awakeningType = statue.awakeningType,
                       .side = Side()});
    return statue.slot->IsLoading();
}

// The chapter's next node waits until this statue has been loaded, so that they don't all load at once.
bool CampaignNodeBasicStatue::WaitForRefresh() { return node_owner->IsAnyFinish() && LoadStatue(); }

// Continues with the next node, even if the model couldn't be loaded.
void CampaignNodeBasicStatue::OnInitFinish(Object* model)
{
    if (model) {
        for (Collider* collider : model->GetAllBelow<Collider>(true)) collider->SetEnabled(false); // taps are the node's
        if (Object* mark = model->Child(CharacterDef::LEADER_MARK_OBJECT_NAME)) mark->SetActive(false);
    }
    if (LoadStatue()) return; // another difficulty has been chosen meanwhile
    ActiveCurrent();
    node_owner->FinishRefresh();
}

MaterialPtr CampaignNodeBasicStatue::LoadMaterialByStar(int star)
{
    return CampaignNodeMeshMgr::GetMaterial(star == 3 ? "MAT_SYM_Gold" : star == 2 ? "MAT_SYM_Silver" : "MAT_SYM_Bronze");
}

void CampaignNodeBasicStatue::ActiveCurrent()
{
    const ModelSlot* current = Current();
    for (const StatueCtrl& statue : m_statues)
        if (statue.slot) statue.slot->GetObject().SetActive(statue.slot.Get() == current);
    if (!current || !CtrlSymbols()) return;
    const CampaignRecord* record = node_owner->IsFinished() ? CampaignRecords::GetRecord(node_owner->Id()) : nullptr;
    current->GetObject().SetActive(record != nullptr);
    if (!record || !current->Model()) return;
    const MaterialPtr material = LoadMaterialByStar(StarsOf(record->score));
    for (Renderer* renderer : current->Model()->GetAllBelow<Renderer>(true)) renderer->SetMaterial(material);
}

// ---- up and down

void CampaignNodeBasicStatue::NodeRisen()
{
    if (node_owner->IsFinished() || CtrlAnimation()) UpStatue(node_owner->ShowsStatueImmediately());
}

void CampaignNodeBasicStatue::OnNodeRefresh()
{
    LoadStatue();
    ActiveCurrent();
    if (node_owner->NodeState() != CampaignNode::State::BobEnd) return;
    node_owner->IsFinished() || CtrlAnimation() ? UpStatue(false) : DownStatue();
}

void CampaignNodeBasicStatue::ReRiseStatue()
{
    m_isUp = false;
    if (node_owner->IsFinished() || CtrlAnimation()) UpStatue(false);
}

void CampaignNodeBasicStatue::UpStatue(bool immediately)
{
    if (m_isUp || !m_root) return;
    m_isUp = true;
    for (const char* tween : {kMove, kTurn, kGrow}) Tweens::Stop(*m_root, tween);
    m_root->SetActive(true);
    m_root->SetLocalRotation(TurnOf({0, 180, 0})); // towards the player
    m_root->SetLocalScale(Scale());
    const Vec3 place = node_owner->OriginPos() + bob_offset;
    if (immediately) return m_root->SetPosition(place);
    m_root->SetPosition(node_owner->SinkPosition());
    const bool spins = m_isBoss && !CtrlAnimation();
    const TweenPlan plan{.seconds = spins ? 0.8 : 0.3,
                         .delay = (m_isBoss ? m_bossDelay : 0) + 0.01,
                         .ease = m_isBoss ? Ease::Linear : Ease::OutExpo};
    const auto named = [&plan](const char* name) {
        TweenPlan one = plan;
        one.name = name;
        return one;
    };
    Tweens::MoveInWorld(*m_root, place, named(kMove));
    if (!spins) return;
    Tweens::TurnBy(*m_root, {0, -1, 0}, named(kTurn));
    m_root->SetLocalScale(Scale() * 0.1f);
    Tweens::Scale(*m_root, Scale(), named(kGrow));
}

void CampaignNodeBasicStatue::DownStatue()
{
    if (!std::exchange(m_isUp, false) || !m_root) return;
    constexpr Vec3 kDeeper{0, -2, 0};
    for (const char* tween : {kTurn, kGrow}) Tweens::Stop(*m_root, tween);
    Tweens::MoveInWorld(*m_root, node_owner->SinkPosition() + kDeeper,
                        {.seconds = 0.34, .delay = 0.01, .ease = Ease::Linear, .name = kMove});
}

// ---- the statue's hero

void CampaignNodeStatue::Describe(Type<Self>& type) { type.Fields<&Self::hero_id>(); }

void CampaignNodeStatue::OnAwake()
{
    const HeroDef* hero = HeroTables::GetDef(hero_id);
    if (!hero) return DestroyNow();
    AddStatue(0, hero->bustModel, false, 0, {});
    CampaignNodeBasicStatue::OnAwake();
}

void CampaignNodeFlag::Init()
{
    const ResCampaignInfo* info = node_owner->Info();
    for (std::size_t i = 0; info && i < info->statueHeroId.size(); ++i) {
        const HeroDef* hero = HeroTables::GetDef(info->statueHeroId[i]);
        const bool isAlive = info->isBossNode && i > 0;
        AddStatue(static_cast<int>(i) + 1,
                  !hero     ? ""
                  : isAlive ? HeroTables::GetModel(*hero, 1, 0)
                            : hero->bustModel,
                  info->isBossNode, info->bossDelay, info->statueHeroAwakening[i].value_or(""));
    }
    CampaignNodeBasicStatue::Init();
}

int CampaignNodeFlag::CurrentStatue() const { return CampaignMgr::Instance().SelectedDifficulty(); }
bool CampaignNodeFlag::CtrlAnimation() const
{
    return CampaignMgr::Instance().SelectedDifficulty() != CampaignDifficultyNormal;
}
bool CampaignNodeFlag::CtrlSymbols() const
{
    const ResCampaignInfo* info = node_owner->Info();
    return !info || !info->isBossNode;
}

void CampaignNodeFlag::OnInitFinish(Object* model)
{
    if (model) CharacterDef::SetBustDyeColor(*model, Side());
    CampaignNodeBasicStatue::OnInitFinish(model);
}

} // namespace kelmor
