#include "core/NodeTable.h"

#include "engine/Numbers.h"

#include <array>
#include <map>

namespace kelmor
{

using namespace proto;

namespace
{
std::map<ContextNodeType, Handover>& Handovers() // they outlive restarts
{
    static std::map<ContextNodeType, Handover> all;
    return all;
}
} // namespace

const NodeRow* FindNode(ContextNodeType kind)
{
    using enum ContextNodeType;
    static constexpr std::array kRows = std::to_array<NodeRow>({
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
        {RolSetup, "RolSetup"},
        {RolEditTeam, "RolEditTeam"},
        {Battle, "", GAMEMODE_BATTLE},
        {Emporium, "Emporium"},
        {Store, "Store"},
        {Quest, "Quest"},
        {Mail, "Mail"},
        {ChestRoom, "Chest"},
        {PlayerCenter, "PlayerCenter"},
        {DailyLogin, "DailyReward"},
        {FortuneTeller, "FortuneTeller"},
        {TowerList, "PvpTower"},
        {EventArea, "ScreenEvent"},
        {EventChallengeBossSetUp, "ScreenEventBoss"},
        {EventChallengeBossEditTeam, "BattlePveEditTeam"},
        {RandomDungeonSetup, "RandomDungeonSetup"},
        {RandomDungeonEditTeam, "RandomDungeonEditTeam"},
        {DailyChallengeSetup, "ScreenDailyChallenge"},
        {DailyChallengeEditTeam, "ScreenDailyChallengeEditTeam"},
        {SpecialChallengeSetup, "ScreenSpecialChallenge"},
        {SpecialChallengeEditTeam, "ScreenSpecialChallengeEditTeam"},
        {MapTreasure, "ScreenMapTreasure"},
        {ChestOpen, "ChestOpen"},
        {TroopOverride, "TroopOverride"},
        {SiegeSetup, "SiegeSetup", GAMEMODE_MANOR},
        {Siege, "Siege", GAMEMODE_SIEGE, true},
        {SiegeEditTeam, "BattleSiegeEditTeam", GAMEMODE_SIEGE},
        {SiegeHistory, "SiegeHistory", GAMEMODE_MANOR},
        {Spells, "Spells"},
        {UnitsCN, "UnitsCN"},
        {AllianceWarMap, "AllianceWarMap", GAMEMODE_ALLIANCE_WAR, true},
        {AllianceWarEditTeam, "BattleAllianceWarEditTeam", GAMEMODE_ALLIANCE_WAR},
        {Trial, "Trial"},
        {AwakeningTrialEditTeam, "AwakeningTrialEditTeam"},
        {BattlePvpTestAllEditTeam, "BattlePvpTestAllEditTeam", GAMEMODE_MANOR},
        {WorldBossCampaignEditTeam, "WorldBossCampaignEditTeam"},
        {WorldBossCampaignSetup, "WorldBossCampaignSetup"},
        {WorldBossRanking, "WorldBossRanking"},
        {Credit, "Credit"},
        {AllianceWarNodeOverView, "AllianceWarNodeOverView"},
        {MiniBossSetup, "MiniBossSetup"},
        {MiniBossEditTeam, "MiniBossEditTeam"},
        {AllianceMiniSetup, "AllianceMiniCampaignSetup"},
        {Tournament, "Tournament"},
        {TournamentEditTeam, "BattleTournamentEditTeam"},
        {TroopCouncil, "TroopCouncil"},
        {SyntheticalEvent, "SyntheticalEvent"},
        {PowerRank, "PowerRank"},
        {TenHeroEditTeam, "TenHeroEditTeam"},
        {TenHeroBossCampaignSetup, "TenHeroBossCampaignSetup"},
        {AutoChessMain, "AutoChessMain", GAMEMODE_MANOR},
        {GuinnessChallengePreview, "GuinnessChallengePreview"},
        {GuinnessChallengeSetup, "GuinnessChallengeSetup"},
        {GuinnessChallengeEditTeam, "GuinnessChallengeEditTeam"},
        {RandomChallengeSetup, "RandomChallengeSetup"},
        {RandomChallengeEditTeam, "RandomChallengeEditTeam"},
        {HeroEgg, "HeroEgg"},
        {CrusaderSetup, "BattleTocSetup", GAMEMODE_CRUSADER},
        {CrusaderEditTeam, "BattleTocEditTeam", GAMEMODE_CRUSADER},
    });
    const auto place = static_cast<std::size_t>(kind) - static_cast<std::size_t>(kRows.front().kind);
    return place < kRows.size() ? &kRows[place] : nullptr;
}

const char* GetModeDefaultScreen(GameMode gameMode)
{
    if (gameMode == GAMEMODE_NONE) return "";
    for (auto kind = int(ContextNodeType::Manor); const NodeRow* row = FindNode(ContextNodeType(kind)); ++kind)
        if (row->gameMode == gameMode) return row->screen;
    return "";
}

const Handover& HandoverOf(const NodeRow& row)
{
    static const Handover kNothing;
    const auto own = Handovers().find(row.kind);
    if (own != Handovers().end()) return own->second;
    for (const auto& [kind, handover] : Handovers())
        if (std::string_view(FindNode(kind)->screen) == row.screen) return handover;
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
