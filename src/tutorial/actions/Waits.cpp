#include "battle/Battle.h"
#include "battle/CombatObjMgr.h"
#include "battle/EnergyMgr.h"
#include "battle/Modes.h"
#include "battle/abilities/AbilityQueue.h"
#include "battle/army/Army.h"
#include "battle/flow/CombatMgr.h"
#include "config/Session.h"
#include "core/ButtonMgr.h"
#include "core/Nodes.h"
#include "core/TutorialUtility.h"
#include "engine/Log.h"
#include "modes/campaign/CampaignMgr.h"
#include "modes/crusade/CrusaderMgr.h"
#include "player/Player.h"
#include "tutorial/TutorialAction.h"
#include "ui/GameUI.h"

#include <algorithm>
#include <set>

// Actions that wait for something. If it can't happen, the lesson continues.
namespace kelmor
{

using namespace proto;

namespace
{

// ---- in the battle

Army* FindArmy(std::string_view hero, Team team) // of any hero, if none is named
{
    for (Army* army : CombatObjMgr::GetAllArmies())
        if (army->ICO_Team == team && (hero.empty() || army->ICO_HeroId() == hero)) return army;
    return nullptr;
}

// Whether the hero's ability can be triggered by a tap on the card.
bool CanCast(Army& army)
{
    return army.IsAlive() && army.ActiveAbility() && army.ActiveAbility().CanBegin() && AbilityQueue::CanTrigger();
}

const ActionSheet energy{"TutorialWaitCombatEnergy", "WaitCombatEnergy", [](const ActionRow& row) {
                             return EnergyMgr::Of(TEAM_FRIEND).CurrentEnergy() >= row.Number("Energy", 10.0f);
                         }};

const ActionSheet anyAbility{"TutorialWaitHeroAbility", "WaitAnyHeroAbilityReady", [](const ActionRow& row) {
                                 const auto isReady = [](Army* army) {
                                     return army->ICO_Team == TEAM_FRIEND && CanCast(*army);
                                 };
                                 return std::ranges::count_if(CombatObjMgr::GetAllArmies(), isReady) >= row.Number("Number", 0);
                             }};

// Waits for the next fight if none is running. Ends at once if the hero isn't on the field.
const ActionSheet heroAbility{"TutorialWaitHeroAbilityReady", "WaitHeroAbilityReady", [](const ActionRow& row) {
                                  const std::string hero = row.Text("Hero Id");
                                  if (hero.empty()) return true;
                                  if (!CombatMgr::Exists() || !CombatMgr::Instance().IsInCombat()) return false;
                                  Army* army = FindArmy(hero, TEAM_FRIEND);
                                  return !army || CanCast(*army);
                              }};

const ActionSheet abilityEnd{"TutorialWaitCombatAbilityEnd", "WaitCombatAbilityEnd", [](const ActionRow& row) {
                                 const std::string hero = row.Text("Hero Id");
                                 const Team team = row.Says("Is Enemy", "y", "No") ? TEAM_ENEMY : TEAM_FRIEND;
                                 const Army* army = hero.empty() ? nullptr : FindArmy(hero, team);
                                 return !army || (!army->ActiveAbilityInProgress() && !AbilityQueue::IsQueued(army->ICO_Id));
                             }};

// Later steps can refer to this hero as "<LastWaitHeroEnergyId>".
Session<std::string> s_lastWaitFinishHeroId;
const ActionSheet heroEnergy{"TutorialWaitHeroEnergy", "WaitHeroEnergyPercent", [](const ActionRow& row) {
                                 const std::string hero = row.Text("Hero Id");
                                 const bool isFirst = hero.find("<FirstOne>") != hero.npos;
                                 const Army* army = hero.empty() ? nullptr : FindArmy(isFirst ? "" : hero, TEAM_FRIEND);
                                 if (army) *s_lastWaitFinishHeroId = army->ICO_HeroId();
                                 return army || !isFirst;
                             }};
[[maybe_unused]] const bool s_isNamed = [] {
    TutorialUtility::NamesOfPlayer().lastWaitHero = [] { return *s_lastWaitFinishHeroId; };
    return true;
}();

const ActionSheet pveCombat{"TutorialWaitEnterPveCombat", "WaitEnterPveCombat", [](const ActionRow& row) {
                                const std::string node = row.Text("PVE ID");
                                const Battle& battle = Battle::Current();
                                return node.empty() ||
                                       (CombatMgr::Exists() && CombatMgr::Instance().IsInDeploy() && battle.mode &&
                                        battle.mode->mode == BATTLE_MODE_CAMPAIGN && battle.campaign == node);
                            }};

// ---- the player's location and progress

bool IsAt(ContextNodeType place) { return ClientContext::Exists() && ClientContext::Instance().GetStackTopType() == place; }
const BuiltInAction cityContext{"WaitCityContext", [] {
                                    return IsAt(ContextNodeType::Manor) && GameUI::CurrentScreen() == "Manor"; // it has loaded
                                }};
const BuiltInAction pvpContext{"WaitPvpContext", [] { return IsAt(ContextNodeType::PvpSetup); }};

const ActionSheet pveTeam{"TutorialWaitPveEditTeam", "WaitPveEditTeam", [](const ActionRow& row) {
                              const std::string node = row.Text("Campaign Id");
                              const ResCampaignInfo* selected = CampaignMgr::Instance().SelectedNode();
                              return node.empty() || (IsAt(ContextNodeType::CampaignEditTeam) && selected &&
                                                      (selected->uniqueName == node || selected->name == node));
                          }};

class TActionWaitPveComplete : public TutorialAction
{
    PLAIN_COMPONENT(TActionWaitPveComplete)
public:
    void LoadFrom(const ActionRow& row) override { m_node = row.Text("PVE ID") + "_" + row.Text("Difficulty"); }
    void Execute() override
    {
        if (CampaignRecords::IsCampaignFinished(m_node)) ActionComplete();
    }
    // A victory during the wait leads back to the map.
    void UpdateAction() override
    {
        if (!CampaignRecords::IsCampaignFinished(m_node)) return;
        ClientContext::Instance().TutorialCampaignFix();
        ActionComplete();
    }
    bool OnlyWaits() const override { return true; }

private:
    std::string m_node;
};
const ActionSheet pveComplete{"TutorialWaitPveComplete", "WaitPveComplete", &TypeOf<TActionWaitPveComplete>};

// Waits until the crusade has passed this round of this tier, or of a higher one.
const ActionSheet tocComplete{"TutorialWaitTocComplete", "WaitTocComplete", [](const ActionRow& row) {
                                  const int tier = row.Number("Tier", 0), round = row.Number("Round", 0);
                                  const Crusader* state = CrusaderMgr::Instance().State();
                                  return tier < 0 || round < 1 || (state && state->tier >= tier && state->level > round);
                              }};

const ActionSheet flag{"TutorialWaitFlag", "WaitTutorialFlag", [](const ActionRow& row) {
                           const std::string lesson = row.Text("Flag");
                           return lesson.empty() || Lessons::IsDone(lesson);
                       }};

const BuiltInAction playerName{"WaitPlayerSetName", [] { return Me().hasSetName; }};

// ---- events. They complete the action at once, so that the next step gets the events that follow.

class TActionWaitButtonFire : public TutorialAction
{
    PLAIN_COMPONENT(TActionWaitButtonFire)
public:
    void LoadFrom(const ActionRow& row) override { m_button = row.Text("Button Type"); }
    void Execute() override
    {
        if (m_button.empty()) return ActionComplete();
        On(ButtonMgr::OnActivated(), &TActionWaitButtonFire::Pressed);
    }

private:
    void Pressed(const std::string& button)
    {
        if (button == m_button) ActionComplete();
    }
    std::string m_button;
};
const ActionSheet buttonFire{"TutorialWaitButtonFire", "WaitButtonFire", &TypeOf<TActionWaitButtonFire>};

class TActionWaitEventTrigger : public TutorialAction
{
    PLAIN_COMPONENT(TActionWaitEventTrigger)
public:
    void LoadFrom(const ActionRow& row) override
    {
        m_trigger = row.Value("EventTrigger", TutorialEventTrigger::None);
        if (m_trigger == TutorialEventTrigger::None) LogWarning("Tutorial Action:  Wait For Event Trigger was set to None");
    }
    void Execute() override
    {
        if (m_trigger == TutorialEventTrigger::None) ActionComplete();
    }
    void OnEventTrigger(TutorialEventTrigger trigger) override
    {
        if (trigger == m_trigger) ActionComplete();
    }

private:
    TutorialEventTrigger m_trigger = TutorialEventTrigger::None;
};
const ActionSheet eventTrigger{"TutorialWaitEventTrigger", "WaitEventTrigger", &TypeOf<TActionWaitEventTrigger>};

// ---- switches: named flags by which one lesson waits for another. All are off at first.

Session<std::set<std::string, std::less<>>> s_switches;
const BuiltInAction noShop{"DisablePveShop", [] { s_switches->emplace("PveShopDisable"); }};
const BuiltInAction shop{"EnablePveShop", [] { s_switches->erase("PveShopDisable"); }};
const ActionSheet waitSwitch{"TutorialWaitSwicth", "WaitSwitch", [](const ActionRow& row) {
                                 return s_switches->contains(row.Text("Switch")) == row.Says("State", "on", "On");
                             }};

} // namespace

void SetTutorialSwitch(const std::string& name, bool isOn)
{
    if (isOn)
        s_switches->insert(name);
    else
        s_switches->erase(name);
}

} // namespace kelmor
