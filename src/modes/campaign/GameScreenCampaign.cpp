#include "modes/campaign/GameScreenCampaign.h"

#include "battle/EncounterRows.h"
#include "collection/heroes/HeroTables.h"
#include "core/Nodes.h"
#include "engine/Template.h"
#include "engine/draw/Canvas.h"
#include "engine/draw/Theme.h"
#include "player/CampaignRecords.h"
#include "player/Stars.h"

#include <algorithm>
#include <cmath>

namespace kelmor
{
namespace
{
const Message<const ResCampaignInfo*> OnCampaignNode_{"OnCampaignNode"};
constexpr float kFoe = 84;

int ScoreOf(const ResCampaignInfo& node)
{
    const proto::CampaignRecord* record = CampaignRecords::GetRecord(node.uniqueName);
    return record ? record->score : 0;
}
} // namespace

// ---- a node

void CampaignNodeButton::Describe(Type<Self>& type) { type.Parts<&Self::stars>(); }

void CampaignNodeButton::Show(const ResCampaignInfo& node, bool isOpen, bool isSelected)
{
    m_node = &node;
    SetName("Campaign_" + node.name);
    SetText(isOpen ? node.numstr : std::string("·"));
    SetRole(isSelected ? ButtonRole::Main : node.isBossNode ? ButtonRole::Danger : ButtonRole::Usual);
    SetClickable(isOpen && !isSelected);
    PaintDisabled(!isOpen);
    const int score = ScoreOf(node);
    stars->GetObject().SetActive(isOpen);
    stars->most = 3;
    stars->SetStars(StarsOf(score));
}

void CampaignNodeButton::Tapped() { SendUp(OnCampaignNode_, m_node); }

// ---- the way

Vec2 CampaignRoad::PlaceOf(float share)
{
    return {(share - 0.5f) * 1480, 70 * std::sin(share * 8.2f) + 40 * std::cos(share * 3.7f)};
}

void CampaignRoad::SetDone(float share)
{
    if (std::exchange(m_done, share) != share) Changed();
}

void CampaignRoad::Draw(Canvas& canvas, const Rect& area) const
{
    constexpr int kDots = 72;
    for (int i = 0; i <= kDots; ++i) {
        const float share = static_cast<float>(i) / kDots;
        const Vec2 place = area.Center() + PlaceOf(share) * Vec2(1, -1);
        const bool isDone = share <= m_done;
        canvas.Fill(Shape::Oval(Rect::Around(place + Vec2(0, 3), Vec2(14))), kBlack.WithAlpha(0.3f));
        canvas.Fill(Shape::Oval(Rect::Around(place, Vec2(14))), isDone ? theme::kGold : theme::kText.WithAlpha(0.75f));
    }
}

// ---- the map

void GameScreenCampaign::Describe(Type<Self>& type)
{
    type.Parts<&Self::road, &Self::labelChapter, &Self::labelTitle, &Self::labelStory, &Self::labelCost>();
    type.Button<&Self::buttonFight>(&Self::Fight, "CampaignFight");
    type.Button<&Self::buttonSetup>(&Self::LookCloser, "CampaignSetup");
    type.Text<&Self::buttonSetup>("CAMPAIGN/LOOK_CLOSER");
    type.Button<&Self::buttonBack>(&Self::Back, "CampaignBack");
    type.Button<&Self::buttonChapterBefore>(&Self::ChapterBefore);
    type.Button<&Self::buttonChapterAfter>(&Self::ChapterAfter);
    type.Text<&Self::buttonFight>("CAMPAIGN/FIGHT");
    type.On(OnCampaignNode_, &Self::NodeTapped);
}

void GameScreenCampaign::Fill(CampaignMgr& campaign)
{
    const ResCampaignInfo* selected = campaign.SelectedNode();
    if (!selected) return;
    const int chapter = m_chapter ? m_chapter : selected->chapter;
    labelChapter->SetText(Text("CAMPAIGN/CHAPTER_" + std::to_string(chapter)));
    const auto nodes = campaign.NodesOf({chapter, selected->difficulty});
    const TemplatePtr source = FindTemplate("Game/campaign_node");
    while (source && m_nodes.size() < nodes.size())
        m_nodes.emplace_back(*source->Copy(&road->GetObject()).Get<CampaignNodeButton>());
    float done = 0;
    for (std::size_t i = 0; i < m_nodes.size(); ++i) {
        m_nodes[i]->GetObject().SetActive(i < nodes.size());
        if (i >= nodes.size()) continue;
        const float share = nodes.size() > 1 ? static_cast<float>(i) / static_cast<float>(nodes.size() - 1) : 0.5f;
        const bool isOpen = campaign.CanDoCampaign(nodes[i]->uniqueName);
        if (isOpen) done = share;
        m_nodes[i]->GetObject().SetLocalPosition(Vec3(CampaignRoad::PlaceOf(share), 0));
        m_nodes[i]->Show(*nodes[i], isOpen, nodes[i] == selected);
    }
    road->SetDone(done);
    const auto isThere = [&](int number) {
        const auto others = campaign.NodesOf({number, selected->difficulty});
        return !others.empty() && campaign.CanDoCampaign(others.front()->uniqueName);
    };
    buttonChapterBefore->GetObject().SetActive(isThere(chapter - 1));
    buttonChapterAfter->GetObject().SetActive(isThere(chapter + 1));
    ShowNode(campaign, *selected);
}

void GameScreenCampaign::ShowNode(CampaignMgr&, const ResCampaignInfo& node)
{
    labelTitle->SetText(Text(node.DisplayName));
    labelStory->SetText(Text(node.Description));
    const proto::CampaignRecord* record = CampaignRecords::GetRecord(node.uniqueName);
    const int cost = node.GetFoodCost(record ? record->playCount : 0);
    labelCost->SetText(Text("CAMPAIGN/FOOD", {std::to_string(cost)}));
    ShowFoes(node);
}

// Who comes, in the order of their rows: so one can choose who goes.
void GameScreenCampaign::ShowFoes(const ResCampaignInfo& node)
{
    std::vector<EncounterInfo> foes = CampaignMgr::EnemiesOf(node);
    std::ranges::stable_sort(foes, {}, &EncounterInfo::Row);
    while (m_foes.size() < foes.size()) {
        m_foes.emplace_back(Object::Make("foe", &labelStory->GetObject()).Add<UISprite>());
        m_foes.back()->SetSize(Vec2(kFoe));
        m_foes.back()->SetDepth(4);
    }
    for (std::size_t i = 0; i < m_foes.size(); ++i) {
        m_foes[i]->GetObject().SetActive(i < foes.size());
        if (i >= foes.size()) continue;
        const HeroDef* def = HeroTables::GetDef(foes[i].UnitId);
        m_foes[i]->SetName(def ? def->portrait : foes[i].UnitId);
        const float place = static_cast<float>(i) - static_cast<float>(foes.size() - 1) / 2;
        m_foes[i]->GetObject().SetLocalPosition({place * (kFoe + 12), -78, 0});
    }
}

void GameScreenCampaign::NodeTapped(const ResCampaignInfo* node)
{
    CampaignMgr* campaign = GetProvider();
    if (!campaign || !node) return;
    campaign->Select(*node);
    Changed();
}

void GameScreenCampaign::Turn(int by)
{
    const CampaignMgr* campaign = GetProvider();
    const ResCampaignInfo* selected = campaign ? campaign->SelectedNode() : nullptr;
    if (!selected) return;
    m_chapter = (m_chapter ? m_chapter : selected->chapter) + by;
    Changed();
}

void GameScreenCampaign::Fight()
{
    if (CampaignMgr* campaign = GetProvider()) campaign->EnterEdit();
}

void GameScreenCampaign::LookCloser() { SwitchIn(ContextNodeType::CampaignNode); }

} // namespace kelmor
