#include "battle/Battle.h"
#include "battle/CombatObjMgr.h"
#include "battle/CombatTimebase.h"
#include "battle/Encounters.h"
#include "battle/EnergyMgr.h"
#include "battle/Modes.h"
#include "battle/flow/CombatMgr.h"
#include "collection/heroes/HeroMgr.h"
#include "config/GlobalConfig.h"
#include "config/Session.h"
#include "core/GameModes.h"
#include "net/CombatMessage.h"
#include "player/PlayerMgr.h"
#include "proto/battle.pb.h"
#include "tutorial/TutorialMgr.h"

// Battles that a lesson sets up, and teams that it puts together.
namespace kelmor
{

using namespace proto;

namespace
{
HeroMgr& Heroes() { return PlayerMgr::GetLocalPlayer()->Get<HeroMgr>(); }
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
        heroes.CurrentBattleTeamType = BattleTeam_Tutorial;
        heroes.CurrentBattleTeamSecondaryType.clear();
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

class TActionSetBattleTeam : public TutorialAction
{
    PLAIN_COMPONENT(TActionSetBattleTeam)
public:
    void LoadFrom(const ActionRow& row) override
    {
        m_teamType = TeamType(row);
        for (int i = 1; i <= 5; ++i)
            if (const std::string hero = row.Text("Hero Id " + std::to_string(i)); !hero.empty())
                m_team.heroes.push_back({.HeroId = hero});
    }
    void Execute() override
    {
        if (m_teamType != BattleTeam_None) Heroes().UpdateBattleTeams(m_teamType, m_team);
        ActionComplete();
    }

private:
    BattleTeamType m_teamType = BattleTeam_None;
    TeamBaseInfo m_team;
};
const ActionSheet setTeam{"TutorialSetBattleTeam", "SetBattleTeam", &TypeOf<TActionSetBattleTeam>};

class TActionClearClientTeam : public TutorialAction
{
    PLAIN_COMPONENT(TActionClearClientTeam)
public:
    void LoadFrom(const ActionRow& row) override
    {
        m_type = row.Value("Team Type", BattleTeam_None);
        m_secondaryType = row.Text("Secondary Type");
        m_deployOnly = row.Says("Deploy Only", "Y", "No");
    }
    void Execute() override
    {
        if (m_type == BattleTeam_None || m_type == BattleTeam_Max) return ActionComplete();
        BattleTeamSettings* team = m_deployOnly ? Heroes().GetTeamSettings(m_type) : nullptr;
        if (team)
            for (BattleTeamHeroSettings& hero : team->heroes) hero.deployPos = {}, hero.hasValidPos = false;
        else
            Heroes().UpdateBattleTeams(m_type, {}, false, m_secondaryType);
        ActionComplete();
    }

private:
    BattleTeamType m_type = BattleTeam_None;
    std::string m_secondaryType;
    bool m_deployOnly = false; // the heroes stay, wherever they will stand
};
const ActionSheet clearTeam{"TutorialClearClientTeam", "ClearClientBattleTeam", &TypeOf<TActionClearClientTeam>};

class TActionSetDeploySetting : public TutorialAction
{
    PLAIN_COMPONENT(TActionSetDeploySetting)
public:
    void LoadFrom(const ActionRow& row) override
    {
        m_type = TeamType(row);
        for (int i = 1; i <= 5; ++i) {
            const std::string number = std::to_string(i);
            const std::string hero = row.Text("Hero Id " + number);
            if (hero.empty()) continue;
            m_heroes.push_back({.id = hero,
                                .deployPos = {row.Number("Col " + number, 0), row.Number("Row " + number, 0)},
                                .hasValidPos = true});
        }
    }
    void Execute() override
    {
        if (BattleTeamSettings* team = Heroes().GetTeamSettings(m_type)) {
            team->heroes = m_heroes;
            Heroes().SaveTeamDeploySettings(m_type);
        }
        ActionComplete();
    }

private:
    BattleTeamType m_type = BattleTeam_None;
    std::vector<BattleTeamHeroSettings> m_heroes;
};
const ActionSheet setDeploy{"TutorialSetDeploySetting", "SetDeploySetting", &TypeOf<TActionSetDeploySetting>};

// ---- the battle at hand. Who pauses it lets it go on if the lesson is aborted.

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
