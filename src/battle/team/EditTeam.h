#pragma once

#include "battle/Plan.h"
#include "collection/heroes/Teams.h"
#include "collection/units/HeroCards.h"
#include "config/TextMap.h"
#include "core/Passby.h"
#include "engine/Event.h"
#include "engine/Process.h"

namespace kelmor
{

struct Answer;
namespace proto
{
struct CrusaderHero;
struct PresetTeam;
} // namespace proto

// A saved team, as its row shows it.
struct UITeamListItemBaseInfo
{
    int index = 0;
    std::string name;                             // given by the player; empty: the team's number is shown
    std::vector<UIBattlePlayerHeroInfo> teamList; // empty: nothing is saved there
    std::optional<UIAuxiliaryItemDetailInfo> troop;
    bool canSave = true; // false: the team being edited has no heroes
    std::string Key() const { return std::to_string(index); }
};

// A team while it is edited. The mode provides its plan; rules, cards, saved teams and hired heroes are the same for all modes.
//     auto team = std::make_shared<BattleEditTeamBasicSnapshot>(plan, heroes.GetTeam(plan.team).value());
//     SwitchIn(ContextNodeType::CampaignEditTeam, {key::Snapshot = Passby(team)});
//     team->HeroSelected("HC004");                  a tap adds or removes the hero
//     team->TurnForward();                          starts the battle
// Hero ids that end in "@user" belong to heroes hired from an ally.
class BattleEditTeamBasicSnapshot : public Living, public PassbyRecord
{
public:
    explicit BattleEditTeamBasicSnapshot(BattlePlan plan, TeamBaseInfo opening = {});
    static std::shared_ptr<BattleEditTeamBasicSnapshot> Make(BattlePlan plan); // opened with the last team
    // The last team of this type; without one, the last team of the campaign.
    static TeamBaseInfo LastTeam(proto::BattleTeamType type, std::string_view secondary = {});
    // Whether any hero may fight. Members of an alliance may be able to hire one, which is only known once the team is edited.
    static bool HasCandidates(const BattlePlan& plan, bool canHire = true);

    // ---- the heroes, by place
    const std::vector<TeamHeroInfo>& EditTeam() const { return m_team; }
    std::vector<std::string> HeroIdList() const;
    int GetSeletedCount() const { return static_cast<int>(m_team.size()); }
    int teamSlotLimit() const { return m_plan.slots; }
    const Deadline& Until() const { return m_plan.until; }
    const Text& Advice() const { return m_plan.advice; }
    Price Cost() const { return m_plan.cost ? m_plan.cost() : Price(); }
    virtual bool HasSpell() const; // one can be brought along
    std::function<bool(std::string_view spell)> SpellRule() const;
    virtual int Power() const; // of the player's own heroes, and the troop
    bool HeroSelected(const std::string& id);
    bool SwapHero(const std::string& dragged, const std::string& other); // other: empty if the hero was dropped beside the team
    bool HeroActiveAbility(int slot);                                    // switches the use of the ability on or off
    std::vector<bool> GetActiveAbilityList() const;
    void SelectTeamCmdHero(const std::string& id);
    virtual void ResetTeam(); // undoes all changes
    void AddHeroState(const std::vector<proto::CrusaderHero>& states);

    // ---- their cards
    std::vector<UIBattlePlayerHeroInfo> GetReserveHeros(proto::UnitType type = {}) const; // best first; none: all
    virtual std::vector<UIBattlePlayerHeroInfo> GetGuardianHeros() const;
    std::vector<UIBattlePlayerHeroInfo> GetSelectedHeros(); // removes heroes that no longer exist
    void SendAllianceGuardianHeroesReq() const;             // requests the heroes that can be hired

    // ---- the tower of the team, only in a defence
    virtual bool DeployTower(const std::string&) { return false; }
    virtual std::string DeployTowerId() const { return {}; }
    virtual bool HasTowers() const { return false; }
    virtual void NoticeTowerLock() const {}                   // tells the player why towers are locked, if they are
    virtual bool HasAbilitySwitches() const { return false; } // whether defenders can be told not to use their ability

    // ---- the soldiers of the whole team; if none are chosen, each hero leads its own troop
    const std::string& DeployTroopId() const { return m_deployTroopId; }
    bool DeployTroop(const std::string& id); // choosing the same troop again clears the choice. False: not available
    virtual std::vector<UIAuxiliaryItemBaseInfo> GetAuxiliaryList(proto::UnitType type) const;
    virtual std::optional<UIAuxiliaryItemDetailInfo> GetAuxiliaryDetail(const std::string& id, proto::UnitType type) const;

    // ---- saved teams. What is asked of the server counts once it has agreed.
    std::vector<UITeamListItemBaseInfo> GetTeamList() const;
    UITeamListItemBaseInfo PersetTeam2Info(const proto::PresetTeam& preset) const;
    bool GetFilteredTeam(int index); // loads a saved team; false: the slot is empty, or none of its heroes may fight
    // Saves the player's own heroes, not hired ones. False if there are none.
    bool SendSavePresetTeamReq(int index, const std::string& name, const std::string& troopId) const;
    void SendSavePresetTeamReq(int index, const std::string& name) const; // only changes the name
    bool WouldReplacePreset(int index) const;                             // whether a team of other heroes would be overwritten
    static Outcome<Answer> SendUnlockPresetTeams();                       // one more slot for a saved team
    static int PresetCost();                                              // of the next slot, in gems
    static bool CanUnlockPreset();

    // ---- on, or back
    virtual bool TurnForward(); // true: a battle has been requested
    virtual bool TurnBack();
    virtual bool LeaveIfGone(); // if the battle can't be requested any more, tells the player why and returns
    virtual void AppPaused() {} // the player looks at another app
    std::string titleValue = "EDITTEAM/ATTACK_TITLE";
    // The power of the enemies; 0: unknown. A set-up screen passes it to the team that is edited next with Expect().
    int enemiesPower;
    static void Expect(int enemiesPower);

    // Raised for all teams that are being edited.
    // The hero was added or removed; also raised for both heroes when two change places.
    Event<std::string, bool> onHeroSelectedChanged;
    Event<> onHeroListUpdate; // the heroes that can be hired have changed
    Event<> OnHeroActiveAbilityUpdate;
    Event<proto::PresetTeam> onSavePresetTeamUpdate;
    Event<int> onUnlockPresetTeamUpdate;

protected:
    TeamBaseInfo Team() const; // in the form in which it is saved
    std::vector<TeamHeroInfo> m_team;
    TeamBaseInfo m_teamInit;
    std::string m_deployTroopId, m_teamCmdHeroId;
    const BattlePlan m_plan;

private:
    void Keep() const; // the team, in case the player leaves the page and comes back
    void Resume();
    bool IsIn(std::string_view id) const;
    bool MayLead(const std::string& troop) const;
    bool UpdateTeam(const std::string& id, bool cancel);
    float HpRate(std::string_view id) const; // below 0: fallen in this crusade
    std::optional<UIBattlePlayerHeroInfo> CardOf(const std::string& id, HeroItemStatus status) const;
    void UpdateGuradians() { onHeroListUpdate(); }
    void UpdatePresetTeams(const proto::PresetTeam& preset) { onSavePresetTeamUpdate(preset); }
    void UnlockPresetTeams(int count) { onUnlockPresetTeamUpdate(count); }

    TextMap<float> m_heroState;
};
using IBattleEditTeamBasicInfoProvider = BattleEditTeamBasicSnapshot;

} // namespace kelmor
