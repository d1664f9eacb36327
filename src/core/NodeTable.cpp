#include "core/NodeTable.h"

#include "engine/Numbers.h"

#include <map>

namespace kelmor
{

using namespace proto;

namespace
{
std::map<ContextNodeType, Handover>& Handovers() // survives restarts
{
    static std::map<ContextNodeType, Handover> all;
    return all;
}
// All others open the screen of their own name, wherever the player is.
std::vector<NodeRow> Exceptions()
{
    using enum ContextNodeType;
    return {
        {Manor, "Manor", GAMEMODE_MANOR},
        {HeroTemple, "HeroCouncil", GAMEMODE_MANOR},
        {HeroTempleSelect, "Hero", GAMEMODE_MANOR},
        {AllianceMain, "Alliance", GAMEMODE_MANOR},
        {AllianceJoin, "AllianceJoin", GAMEMODE_MANOR},
        {ItemManage, "Inventory", GAMEMODE_MANOR},
        {PvpSetup, "BattlePvpSetup", GAMEMODE_MANOR},
        {PvpHistory, "PvpHistory", GAMEMODE_MANOR},
        {PvpRanking, "PvpRanking", GAMEMODE_MANOR},
        {PvpEditTeam, "BattlePvpEditTeam", GAMEMODE_MANOR},
        {RevengeEditTeam, "BattlePvpEditTeam", GAMEMODE_MANOR},
        {PvpDefTeam, "BattleFortressEditTeam", GAMEMODE_MANOR},
        {DefendTestEditTeam, "BattleTestPvpEditTeam"},
        {DefendDeploy, "DefenderDeploy"},
        {Campaign, "Campaign", GAMEMODE_CAMPAIGN, true},
        {CampaignRegion, "Campaign", GAMEMODE_CAMPAIGN, true},
        {CampaignNode, "BattlePveSetup", GAMEMODE_CAMPAIGN, true},
        {CampaignEditTeam, "BattlePveEditTeam", GAMEMODE_CAMPAIGN, true},
        {AllianceRaidEditTeam, "AllianceRaidEditTeam", GAMEMODE_MANOR},
        {AllianceRaidSetup, "AllianceRaidSetup", GAMEMODE_MANOR},
        {Crusader, "Crusader", GAMEMODE_CRUSADER, true},
        {RolList, "RolCityEntrances", GAMEMODE_MANOR},
        {Battle, "", GAMEMODE_BATTLE},
        {ChestRoom, "Chest"},
        {DailyLogin, "DailyReward"},
        {TowerList, "PvpTower"},
        {EventArea, "ScreenEvent"},
        {EventChallengeBossSetUp, "ScreenEventBoss"},
        {EventChallengeBossEditTeam, "BattlePveEditTeam"},
        {DailyChallengeSetup, "ScreenDailyChallenge"},
        {DailyChallengeEditTeam, "ScreenDailyChallengeEditTeam"},
        {SpecialChallengeSetup, "ScreenSpecialChallenge"},
        {SpecialChallengeEditTeam, "ScreenSpecialChallengeEditTeam"},
        {MapTreasure, "ScreenMapTreasure"},
        {SiegeSetup, "SiegeSetup", GAMEMODE_MANOR},
        {Siege, "Siege", GAMEMODE_SIEGE, true},
        {SiegeEditTeam, "BattleSiegeEditTeam", GAMEMODE_SIEGE},
        {SiegeHistory, "SiegeHistory", GAMEMODE_MANOR},
        {AllianceWarMap, "AllianceWarMap", GAMEMODE_ALLIANCE_WAR, true},
        {AllianceWarEditTeam, "BattleAllianceWarEditTeam", GAMEMODE_ALLIANCE_WAR},
        {BattlePvpTestAllEditTeam, "BattlePvpTestAllEditTeam", GAMEMODE_MANOR},
        {AllianceMiniSetup, "AllianceMiniCampaignSetup"},
        {TournamentEditTeam, "BattleTournamentEditTeam"},
        {AutoChessMain, "AutoChessMain", GAMEMODE_MANOR},
        {CrusaderSetup, "BattleTocSetup", GAMEMODE_CRUSADER},
        {CrusaderEditTeam, "BattleTocEditTeam", GAMEMODE_CRUSADER},
    };
}

std::map<ContextNodeType, NodeRow> AllRows()
{
    std::map<ContextNodeType, NodeRow> rows;
    for (NodeRow& row : Exceptions()) rows[row.kind] = std::move(row);
    for (const EnumEntry& entry : EnumEntries<ContextNodeType>())
        if (const ContextNodeType kind{int(entry.value)}; kind >= ContextNodeType::Manor)
            rows.try_emplace(kind, NodeRow{kind, std::string(entry.name)});
    return rows;
}
const std::map<ContextNodeType, NodeRow>& Rows()
{
    static const auto rows = AllRows();
    return rows;
}
} // namespace

const NodeRow* FindNode(ContextNodeType kind)
{
    const auto row = Rows().find(kind);
    return row == Rows().end() ? nullptr : &row->second;
}

std::string GetModeDefaultScreen(GameMode gameMode)
{
    if (gameMode == GAMEMODE_NONE) return "";
    for (const auto& [kind, row] : Rows())
        if (row.gameMode == gameMode) return row.screen;
    return "";
}

const Handover& HandoverOf(const NodeRow& row)
{
    static const Handover kNothing;
    const auto own = Handovers().find(row.kind);
    if (own != Handovers().end()) return own->second;
    for (const auto& [kind, handover] : Handovers())
        if (FindNode(kind)->screen == row.screen) return handover;
    return kNothing;
}

Passby DataOfScreen(std::string_view screen)
{
    NodeParameters none;
    for (const auto& [kind, handover] : Handovers())
        if (FindNode(kind)->screen == screen) return handover.passby ? handover.passby(none) : Passby();
    return {};
}

void Nodes::Add(ContextNodeType kind, Handover handover)
{
    const NodeRow* row = FindNode(kind);
    if (!row) throw std::logic_error(EnumName(kind) + " is no place");
    Handovers()[kind] = std::move(handover);
}

} // namespace kelmor
