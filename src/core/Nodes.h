#pragma once

#include "core/GameModes.h"
#include "core/NodeParameters.h"
#include "engine/Log.h"

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

// Navigation: the places that the player can enter, and the way back.
//     SwitchIn(ContextNodeType::CampaignNode, {key::EnterRegion = 3, key::Instant = true});
//     SwitchOut();                                            back to the previous place
//     SwitchOut(ContextNodeType::Manor);                      back to an earlier place
//     SwitchBack("screen_rol_btn_back");                      the same as SwitchOut(), with a name for the analytics
// NodeTable.cpp defines which mode and screen a place opens. Features register the data for it:
//     game.nodes.Add(ContextNodeType::ChestRoom, {.passby = &ChestSnapshot::Instance, .transition = false});
//     game.nodes.AddMode(GAMEMODE_CAMPAIGN, &CampaignMgr::Instance);
namespace kelmor
{

enum class ContextNodeType
{
    None,         // as a target: one step back
    ThreadHeader, // marks where a side trip began
    Manor,
    HeroTemple,
    HeroTempleSelect,
    AllianceMain,
    AllianceJoin,
    ItemManage,
    PvpSetup,
    PvpHistory,
    PvpRanking,
    PvpEditTeam,
    RevengeEditTeam,
    PvpDefTeam,
    DefendTestEditTeam,
    DefendDeploy,
    Campaign,
    CampaignRegion,
    CampaignNode,
    CampaignEditTeam,
    AllianceRaidEditTeam,
    AllianceRaidSetup,
    Crusader,
    RolList,
    RolSetup,
    RolEditTeam,
    Battle,
    Emporium,
    Store,
    Quest,
    Mail,
    ChestRoom,
    PlayerCenter,
    DailyLogin,
    FortuneTeller,
    TowerList,
    EventArea,
    EventChallengeBossSetUp,
    EventChallengeBossEditTeam,
    RandomDungeonSetup,
    RandomDungeonEditTeam,
    DailyChallengeSetup,
    DailyChallengeEditTeam,
    SpecialChallengeSetup,
    SpecialChallengeEditTeam,
    MapTreasure,
    ChestOpen,
    TroopOverride,
    SiegeSetup,
    Siege,
    SiegeEditTeam,
    SiegeHistory,
    Spells,
    UnitsCN,
    AllianceWarMap,
    AllianceWarEditTeam,
    Trial,
    AwakeningTrialEditTeam,
    BattlePvpTestAllEditTeam,
    WorldBossCampaignEditTeam,
    WorldBossCampaignSetup,
    WorldBossRanking,
    Credit,
    AllianceWarNodeOverView,
    MiniBossSetup,
    MiniBossEditTeam,
    AllianceMiniSetup,
    Tournament,
    TournamentEditTeam,
    TroopCouncil,
    SyntheticalEvent,
    PowerRank,
    TenHeroEditTeam,
    TenHeroBossCampaignSetup,
    AutoChessMain,
    GuinnessChallengePreview,
    GuinnessChallengeSetup,
    GuinnessChallengeEditTeam,
    RandomChallengeSetup,
    RandomChallengeEditTeam,
    HeroEgg,
    CrusaderSetup,
    CrusaderEditTeam
};

// Returns false and changes nothing if the place doesn't exist, can't be reached from here, or the UI is busy. To find out
// which, call ClientContext::CanEnter.
bool SwitchIn(ContextNodeType kind, NodeParameters parameters = {});
// The same, but clears the stack first: there is no way back.
bool SwitchTo(ContextNodeType kind, NodeParameters parameters = {});
// Goes back. The place gets its previous parameters, or `replaced`. If there is no way back, the player arrives in the city.
void SwitchOut(ContextNodeType target = ContextNodeType::None);
void SwitchOut(ContextNodeType target, NodeParameters replaced);
// One step back. The place keeps its parameters; `way` is the name of this switch in the analytics.
void SwitchBack(std::string_view way);

// What a feature registers for a place. Places that open the same screen share it.
struct Handover
{
    // Holds a function with or without the parameter NodeParameters&.
    template <class Result>
    struct Maker : std::function<Result(NodeParameters&)>
    {
        Maker() = default;
        template <class Function>
        Maker(Function make)
            : std::function<Result(NodeParameters&)>([make](NodeParameters& parameters) -> Result {
                  if constexpr (std::is_invocable_v<Function, NodeParameters&>)
                      return Result(make(parameters));
                  else
                      return Result(make());
              })
        {}
    };

    Maker<Passby> passby{};      // default data for the screen; if the result is empty, nothing is shown
    bool transition = true;      // false: never show a transition
    std::string screen{};        // instead of the screen in NodeTable.cpp
    Maker<void> open{};          // called instead of switching the screen
    bool (*instead)() = nullptr; // called when the mode's world has loaded; true if it showed something more urgent
};

class Nodes
{
public:
    void Add(ContextNodeType kind, Handover handover);

    // Registers the manager of a mode. The battle's manager also handles replays and the TV channel.
    template <class Manager>
    void AddMode(proto::GameMode gameMode, Manager& (*)())
    {
        GameModes::AddManager(gameMode, []() -> IClientState& { return Manager::Instance(); });
    }
};

// The navigation stack: where the player is, and the way back.
class ClientContext : public Singleton<ClientContext>
{
    PLAIN_COMPONENT(ClientContext)
public:
    static constexpr int LOG_LIMIT = 15;

    // Whether the place exists and can be reached from here.
    static bool CanEnter(ContextNodeType kind);
    bool CanSwitchOut() const { return !m_stack.empty(); }
    bool CanSwitchOutOther() const { return m_stack.size() > 1; }
    ContextNodeType GetStackTopType() const;
    bool HasNodeInStack(ContextNodeType kind) const;
    // The parameters of the current place if it is of this kind, else null. Changes apply when the player comes back to it.
    NodeParameters* ParametersOf(ContextNodeType kind);
    Event<ContextNodeType> onContextInto; // entered or returned to

    // For the managers of the campaign, crusader, siege and alliance war, which report when their world is ready. Call
    // WorldBegins once the UI is idle, then WorldLoaded to show the waiting place. It returns that place's screen; empty if
    // none was waiting.
    void WorldBegins(proto::GameMode gameMode);
    std::string WorldLoaded(proto::GameMode gameMode);

    // Turns a side trip into the campaign into a regular visit, so that going back leads over the map.
    void TutorialCampaignFix();

private:
    friend bool SwitchIn(ContextNodeType, NodeParameters);
    friend bool SwitchTo(ContextNodeType, NodeParameters);
    friend void SwitchOut(ContextNodeType);
    friend void SwitchOut(ContextNodeType, NodeParameters);
    friend void SwitchBack(std::string_view);

    using Shared = std::shared_ptr<NodeParameters>;
    struct Entry
    {
        ContextNodeType kind = ContextNodeType::None;
        Shared parameters;
        std::string way{}; // of this switch, instead of key::BI; empty: that one
    };

    bool Push(ContextNodeType kind, NodeParameters parameters, bool alone);
    void Leave(ContextNodeType target, const Shared& replaced, std::string_view way = {});
    void GoToCity(std::string problem, LogKind kind);
    void Pop();
    void AddLog(std::string record);

    bool Enter(Entry entry);
    bool Show(const Entry& entry); // false if there is nothing to show
    void ShowOrLeave(const Entry& entry);
    void ShowArrived();
    Process ShowWhenIdle(Entry entry);

    std::vector<Entry> m_stack; // the last entry is the current place
    Entry m_arriving;           // waits until its mode's world has loaded
    bool m_worldIsComing = false;
    Process m_showing; // waits until the UI is idle
    std::vector<std::string> m_log;
};

} // namespace kelmor
