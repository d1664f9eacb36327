#include "modes/festival/EventBoss.h"

#include "battle/Battle.h"
#include "battle/Modes.h"
#include "battle/Ways.h"
#include "battle/team/EditTeam.h"
#include "collection/items/LootMgr.h"
#include "config/SheetTable.h"
#include "core/Nodes.h"
#include "engine/Find.h"
#include "modes/festival/EventRows.h"
#include "modes/festival/SpecialEventMgr.h"
#include "net/CombatMessage.h"
#include "player/Player.h"

namespace kelmor
{
using namespace proto;

namespace
{
SheetTable<ResEventBossInfo> s_bosses{"EventBossCampaign", &DescribeEventBoss, {.variants = true}};

Price CostOf(const std::string& boss)
{
    const ResEventBossInfo* row = MgrResEventBoss::GetInfo(boss);
    return {GameFoodCurrency, row ? row->foodCost : 0};
}

bool IsThere(const std::string& boss)
{
    const SpecialEvent* event = SpecialEventMgr::Instance().CurrentEvent();
    return event && Contains(event->bosses, boss, &EventBossCampaign::bossName);
}

std::string TitleOf(const Battle& battle)
{
    const ResEventBossInfo* row = MgrResEventBoss::GetInfo(battle.campaign);
    return Text(row ? row->displayName : battle.mode->title).Shown();
}
// Returns to the festival if its bosses are still there, otherwise to the city.
BattleWay WayBack(const Battle&, const MsgCombatEndRsp&)
{
    return {.to = SpecialEventMgr::Instance().HasBosses() ? ContextNodeType::EventArea : ContextNodeType::Manor};
}
const BattleModeFeature fights{BATTLE_MODE_EVENT, {.title = &TitleOf, .way = &WayBack}};
} // namespace

const ResEventBossInfo* MgrResEventBoss::GetInfo(std::string_view name) { return s_bosses.Find(std::string(name)); }

SpecialEventBossProvider::SpecialEventBossProvider(std::string boss)
    : m_bossName(std::move(boss)), m_until(SpecialEventMgr::Instance().Until())
{}

bool SpecialEventBossProvider::Attack(const std::string& boss)
{
    return SwitchIn(
        ContextNodeType::EventChallengeBossSetUp,
        {key::Snapshot = Passby(std::make_shared<SpecialEventBossProvider>(boss)), key::BI = std::string("event_boss_attack")});
}

std::optional<UICampaignBaseInfo> SpecialEventBossProvider::GetCampaignInfo() const
{
    const ResEventBossInfo* row = MgrResEventBoss::GetInfo(m_bossName);
    if (!row) return {};
    UICampaignBaseInfo info{.campaignName = row->displayName,
                            .campaignDescription = Text(row->description),
                            .cost = CostOf(m_bossName),
                            .armyHeros = ArmyOf(row->EncounterId(), {}),
                            .loots = LootMgr::GetCombatRewardsFromLoots(row->lootTable, true),
                            .until = m_until};
    info.enemiesPower = ArmyPower(info.armyHeros);
    SpecialEventMgr::CheckEventLoots(BATTLE_MODE_EVENT, info.loots);
    return info;
}

std::shared_ptr<BattleEditTeamBasicSnapshot> SpecialEventBossProvider::Team() const
{
    const std::string& boss = m_bossName;
    return BattleEditTeamBasicSnapshot::Make(
        {.mode = BATTLE_MODE_EVENT,
         .team = BattleTeam_Event,
         .ifEmpty = "ERROR/CAMPAIGN_NO_COMMANDER",
         .back = "screen_eventboss_btn_back",
         .cost = [boss] { return CostOf(boss); },
         .check =
             [boss] {
                 if (MgrResEventBoss::GetInfo(boss) && IsThere(boss)) return true;
                 Notice("ERROR/EXCEPTION_TITLE", "ERROR/CAMPAIGN_IS_NONE", {.yes = "OKAY"});
                 return false;
             },
         .until = m_until,
         .mayRepeat = [boss] { return IsThere(boss); },
         .send =
             [boss](std::string_view commander) {
                 CombatMessage::SendEventBossInitReq({boss, "EventBoss_" + boss}, CampaignDifficultyNormal, commander);
             }});
}

bool SpecialEventBossProvider::EnterEdit()
{
    if (!MgrResEventBoss::GetInfo(m_bossName)) {
        LogError("not found event boss res to check food before edtiteam");
        return false;
    }
    return Afford(CostOf(m_bossName)) &&
           SwitchIn(ContextNodeType::EventChallengeBossEditTeam,
                    {key::Snapshot = Passby(Team()), key::BI = std::string("screen_alliance_campaign_setup_btn_enter")});
}

} // namespace kelmor
