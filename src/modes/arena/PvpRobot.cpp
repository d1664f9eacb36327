#include "modes/arena/PvpRobot.h"

#include "battle/CombatObjMgr.h"
#include "battle/Plan.h"
#include "battle/team/EditTeam.h"
#include "collection/heroes/HeroTables.h"
#include "config/Session.h"
#include "core/BattleProgressContextLock.h"
#include "core/Nodes.h"
#include "engine/Log.h"
#include "net/Send.h"
#include "player/Player.h"
#include "ui/tools/DebugConsoleMgr.h"

#include <fmt/format.h>

namespace kelmor
{
using namespace proto;

namespace
{
Session<std::shared_ptr<GmPvpRobotPreBattle>> s_latest; // shown again until the next answer arrives

// Saves the team and uses a ticket, but no fight starts.
void EndInsteadOfFighting(std::string_view)
{
    BattleProgressContextLock::SetLock(false);
    Me().AddResource(ResPvpTicket, -1);
    CombatObjMgr::Clear();
    Log("GM PVP disable");
}

const ConsoleCommand robot{"pvprobot", "10010000002: who would defend this player", [](const ConsoleCommand::Words& words) {
                               const std::string opponent = ConsoleCommand::Fields(words)[0];
                               GmPvpRobotPreBattle::Begin(opponent);
                               DebugConsoleMgr::AppendText(fmt::format("[Pvp Attack Simulate Req] opponent id = {}", opponent));
                           }};
} // namespace

void GmPvpRobotPreBattle::Begin(const std::string& opponent)
{
    if (!*s_latest) *s_latest = std::make_shared<GmPvpRobotPreBattle>();
    SwitchIn(ContextNodeType::RolSetup, {key::Snapshot = Passby(*s_latest), key::IgnoreIdle = true});
    Send<TEST_MSG_PVP_ROBOT_REQ>({.userId = opponent});
}

void GmPvpRobotPreBattle::GetRsp(MsgPvpRobotRsp& answer)
{
    DebugConsoleMgr::AppendText(fmt::format("[Pvp Attack Simulate Rsp] opponent power = {}", answer.power));
    if (!*s_latest) return;
    (*s_latest)->m_rsp = std::move(answer);
    (*s_latest)->OnRolDataUpdate();
}

std::optional<UICampaignBaseInfo> GmPvpRobotPreBattle::GetCampaignInfo() const
{
    UICampaignBaseInfo info{.campaignName = "Test Pvp Robot",
                            .campaignDescription = Text::Plain("You will get nothing from this debug fight..."),
                            .cost = {GamePvpTicket, 1},
                            .enemiesPower = m_rsp.power};
    for (const HeroInfo& hero : m_rsp.heroes) {
        EncounterInfo unit;
        unit.UnitId = hero.id;
        unit.UnitLevel = hero.level;
        unit.ColorRank = hero.colorRank;
        unit.Stars = hero.star;
        unit.Row = hero.row;
        unit.Column = hero.col;
        if (HeroTables::GetDef(unit.UnitId)) info.armyHeros.push_back(CreateArmyHero(unit));
    }
    return info;
}

bool GmPvpRobotPreBattle::EnterEdit()
{
    const auto team = BattleEditTeamBasicSnapshot::Make({.mode = BATTLE_MODE_SIEGE,
                                                         .team = BattleTeam_Pvp,
                                                         .ifEmpty = "ERROR/EMPTY_PVP_HERO_TEAM",
                                                         .send = &EndInsteadOfFighting});
    return SwitchIn(ContextNodeType::PvpEditTeam, {key::Snapshot = Passby(team), key::IgnoreIdle = true});
}

} // namespace kelmor
