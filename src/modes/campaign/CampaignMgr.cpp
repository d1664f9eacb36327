#include "modes/campaign/CampaignMgr.h"

#include "battle/Battle.h"
#include "battle/Modes.h"
#include "battle/flow/CombatMgr.h"
#include "config/Configurations.h"
#include "config/Session.h"
#include "config/SheetTable.h"
#include "core/LevelMgr.h"
#include "core/Nodes.h"
#include "engine/Numbers.h"
#include "player/CampaignRecords.h"
#include "player/Stars.h"

namespace kelmor
{
using namespace proto;

namespace
{
template <CampaignDifficulty difficulty>
SheetTable<ResCampaignInfo> s_rows{"CampaignInfo", &DescribeNode<difficulty>};
Session<std::optional<CampaignNodes>> s_nodes;
const Setting<std::string> kRetryUnlock{"PveRetryUnlock", ""};

const BattleModeFeature s_battles{
    BATTLE_MODE_CAMPAIGN,
    {.canRepeat = [](const Battle& battle) { return CampaignMgr::Instance().CanFightAgain(battle.campaign); },
     .repeat =
         [](const Battle& battle) {
             if (const ResCampaignInfo* node = CampaignMgr::Nodes().Find(battle.campaign)) {
                 CampaignMgr::Instance().Select(*node);
                 CampaignMgr::Instance().FightAgain();
             }
         },
     .retry =
         [](const Battle& battle) {
             const ResCampaignInfo* node = CampaignMgr::Nodes().Find(battle.campaign);
             if (!node || !CampaignMgr::CheckFoodEnoughToBattleOrBan(*node)) return;
             CampaignMgr::Instance().Select(*node);
             CombatMgr::Instance().Leave(ContextNodeType::CampaignEditTeam);
         },
     .foodCost =
         [](const Battle& battle) {
             const ResCampaignInfo* node = CampaignMgr::Nodes().Find(battle.campaign);
             const CampaignRecord* record = CampaignRecords::GetRecord(battle.campaign);
             return node ? node->GetFoodCost(record ? record->playCount : 0) : 0;
         },
     .missionNumber =
         [](const Battle& battle) {
             const ResCampaignInfo* node = CampaignMgr::Nodes().Find(battle.campaign);
             const auto number = node ? Parse<int>(node->numstr) : std::nullopt;
             return number ? node->chapter * 1000 + *number : 0;
         },
     .chapterStars =
         [](const Battle& battle) {
             constexpr int kOfNode = 3;
             std::pair stars{0, 0};
             const ResCampaignInfo* node = CampaignMgr::Nodes().Find(battle.campaign);
             if (!node) return stars;
             for (const ResCampaignInfo* other : CampaignMgr::Instance().NodesOf({node->chapter, node->difficulty})) {
                 const CampaignRecord* record = CampaignRecords::GetRecord(other->uniqueName);
                 stars.first += record ? StarsOf(record->score) : 0;
                 stars.second += kOfNode;
             }
             return stars;
         }}};
} // namespace

const CampaignNodes& CampaignMgr::Nodes()
{
    if (!*s_nodes)
        s_nodes->emplace(s_rows<CampaignDifficultyNormal>.Rows(), s_rows<CampaignDifficultyElite>.Rows(),
                         s_rows<CampaignDifficultyHell>.Rows());
    return **s_nodes;
}

bool CampaignMgr::CanDoCampaign(const std::string& node) const
{
    return Nodes().IsOpen(node, [](const std::string& before) { return CampaignRecords::IsCampaignFinished(before); });
}

const ResCampaignInfo* CampaignMgr::NextNode() const
{
    const ResCampaignInfo* last = nullptr;
    for (const ResCampaignInfo& node : Nodes().All()) {
        if (node.difficulty != CampaignDifficultyNormal || !CanDoCampaign(node.uniqueName)) continue;
        last = &node;
        if (!CampaignRecords::IsCampaignFinished(node.uniqueName)) break;
    }
    return last;
}

const ResCampaignInfo* CampaignMgr::SelectedNode() const
{
    const ResCampaignInfo* selected = Nodes().Find(m_selected);
    return selected ? selected : NextNode();
}

void CampaignMgr::Select(const ResCampaignInfo& node) { m_selected = node.uniqueName; }

std::vector<const ResCampaignInfo*> CampaignMgr::NodesOf(Chapter chapter) const
{
    std::vector<const ResCampaignInfo*> nodes;
    for (const ResCampaignInfo& node : Nodes().All())
        if (node.chapter == chapter.number && node.difficulty == chapter.difficulty) nodes.push_back(&node);
    return nodes;
}

bool CampaignMgr::CanFightAgain(const std::string& node) const
{
    const ResCampaignInfo* row = Nodes().Find(node);
    const CampaignRecord* record = CampaignRecords::GetRecord(node);
    return row && CampaignRecords::IsCampaignFinished(kRetryUnlock.Get()) &&
           (row->rechallenge || !record || StarsOf(record->score) < 3);
}

int CampaignMgr::ChapterFlag() const
{
    const ResCampaignInfo* node = NextNode();
    return node ? node->chapter : 1;
}

ICampaignMap::Chapter CampaignMgr::LastNode() const
{
    const ResCampaignInfo* node = NextNode();
    return node ? Chapter{node->chapter, node->difficulty} : Chapter{};
}

ICampaignMap::Chapter CampaignMgr::SetupCampaign(const ResCampaignInfo& node)
{
    return m_chapter = {node.chapter, node.difficulty};
}

void CampaignMgr::Request(const std::string&)
{
    LevelMgr::Instance().LoadWorld(GAMEMODE_CAMPAIGN, "Campaign", {.onLoaded = {*this, &CampaignMgr::OnLevelLoaded}});
}

Process CampaignMgr::OnLevelLoaded(bool)
{
    ClientContext::Instance().WorldBegins(GAMEMODE_CAMPAIGN);
    co_await Until([] { return LevelMgr::Instance().IsFinished(); });
    ClientContext::Instance().WorldLoaded(GAMEMODE_CAMPAIGN);
}

} // namespace kelmor
