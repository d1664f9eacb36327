#include "battle/Battle.h"
#include "battle/CombatObjMgr.h"
#include "battle/CombatTimebase.h"
#include "battle/Encounters.h"
#include "battle/EnergyMgr.h"
#include "battle/Modes.h"
#include "battle/NextFight.h"
#include "battle/Plan.h"
#include "battle/flow/CombatMgr.h"
#include "collection/heroes/HeroMgr.h"
#include "config/GlobalConfig.h"
#include "config/Session.h"
#include "core/GameModes.h"
#include "net/CombatMessage.h"
#include "player/Player.h"
#include "proto/battle.pb.h"
#include "tutorial/TutorialMgr.h"

// Battles that a lesson sets up, and teams that it puts together.
namespace kelmor
{

using namespace proto;

namespace
{
HeroMgr& Heroes() { return Me().Get<HeroMgr>(); }
BattleTeamType TeamType(const ActionRow& row) { return Spreadsheet::ParseContainEnum(row.Text("Team Type"), BattleTeam_None); }

// ---- a battle of the tutorial's own

Session<int> s_energy; // with which the player begins it

class TActionLoadBattle : public TutorialAction
{
    PLAIN_COMPONENT(TActionLoadBattle)
public:
    void LoadFrom(const ActionRow& row) override
    {
        m_tutorialEnergy = row.Number("Init Energy", 0);
        m_id = row.Text("Name");
        m_playerEncounterId = row.Text("Player Encounter Id");
    }
    void Execute() override
    {
        TutorialMgr::Instance().LoadingBlock = true;
        *s_energy = m_tutorialEnergy;
        if (!m_playerEncounterId.empty()) PlaceTeam();
        Ask();
    }
    void UpdateAction() override
    {
        if (GameModes::Current() != GAMEMODE_BATTLE) return;
        Abort();
        ActionComplete();
    }
    void Abort() override { TutorialMgr::Instance().LoadingBlock = false; }

private:
    void PlaceTeam()
    {
        HeroMgr& heroes = Heroes();
        for (const EncounterInfo& place :
             Encounters::GetEncounterData("Tutorial_" + m_playerEncounterId, CampaignDifficultyNormal, true))
            heroes.UpdateTeamDeploySettings(BattleTeam_Tutorial, place.UnitId, {place.Column, place.Row});
        heroes.SaveTeamDeploySettings(BattleTeam_Tutorial);
    }
    Process Ask()
    {
        if (!co_await CombatMessage::SendTutorialCombatInitReq(m_id)) GiveUp();
    }
    int m_tutorialEnergy = 0;
    std::string m_id, m_playerEncounterId;
};
const ActionSheet loadBattle{"TutorialActionLoadBattle", "LoadBattle", &TypeOf<TActionLoadBattle>};

const BattleModeFeature tutorialBattle{
    BATTLE_MODE_TUTORIAL, {.begin = [](Battle&) { EnergyMgr::Of(TEAM_FRIEND).AddEnergy(static_cast<float>(*s_energy)); }}};

// ---- teams, as the player finds them the next time

// Otherwise a team that the player has begun to choose would hide the new one.
void DropChoice(BattleTeamType type, const std::string& secondary = {})
{
    NextFight::KeepTeam({.mode = {}, .team = type, .secondary = secondary}, {});
}

const ActionSheet setTeam{"TutorialSetBattleTeam", "SetBattleTeam", [](const ActionRow& row) {
                              TeamBaseInfo team;
                              for (int i = 1; i <= 5; ++i)
                                  if (const std::string hero = row.Text(fmt::format("Hero Id {}", i)); !hero.empty())
                                      team.heroes.push_back({.HeroId = hero});
                              if (TeamType(row) == BattleTeam_None) return;
                              Heroes().UpdateBattleTeams(TeamType(row), team);
                              DropChoice(TeamType(row));
                          }};

// With "Deploy Only" the heroes stay in the team and only their cells are cleared.
const ActionSheet clearTeam{"TutorialClearClientTeam", "ClearClientBattleTeam", [](const ActionRow& row) {
                                const auto type = row.Value("Team Type", BattleTeam_None);
                                if (type == BattleTeam_None || type == BattleTeam_Max) return;
                                const bool deployOnly = row.Says("Deploy Only", "Y", "No");
                                if (BattleTeamSettings* team = deployOnly ? Heroes().GetTeamSettings(type) : nullptr)
                                    for (BattleTeamHeroSettings& hero : team->heroes)
                                        hero.deployPos = {}, hero.hasValidPos = false;
                                else {
                                    Heroes().UpdateBattleTeams(type, {}, false, row.Text("Secondary Type"));
                                    DropChoice(type, row.Text("Secondary Type"));
                                }
                            }};

const ActionSheet setDeploy{"TutorialSetDeploySetting", "SetDeploySetting", [](const ActionRow& row) {
                                BattleTeamSettings* team = Heroes().GetTeamSettings(TeamType(row));
                                if (!team) return;
                                team->heroes.clear();
                                for (int i = 1; i <= 5; ++i)
                                    if (const std::string hero = row.Text(fmt::format("Hero Id {}", i)); !hero.empty())
                                        team->heroes.push_back({.id = hero,
                                                                .deployPos = {row.Number(fmt::format("Col {}", i), 0),
                                                                              row.Number(fmt::format("Row {}", i), 0)},
                                                                .hasValidPos = true});
                                Heroes().SaveTeamDeploySettings(TeamType(row));
                                DropChoice(TeamType(row));
                            }};

// ---- the running battle. An action that pauses it resumes it if the lesson is aborted.

void Unpause()
{
    if (CombatTimebase::CombatPaused()) CombatTimebase::UnpauseCombat();
}
const BuiltInAction pause{"CombatPause", &CombatTimebase::PauseCombat, &Unpause};
const BuiltInAction unpause{"CombatUnpause", &CombatTimebase::UnpauseCombat};
const BuiltInAction clear{"ClearCombat", [] {
                              CombatMgr::Instance().AbortCombat();
                              CombatObjMgr::Clear();
                          }};
const BuiltInAction skipDeploy{"SkipCombatDeploy", [] { CombatMgr::Instance().FinishDeploy(); }};

} // namespace
} // namespace kelmor
