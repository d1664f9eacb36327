#pragma once

#include "core/GameModes.h"
#include "core/NodeParameters.h"
#include "engine/Log.h"

#include <functional>
#include <memory>
#include <vector>

// Places that the player can enter, and the way back.
//     SwitchIn(ContextNodeType::CampaignNode, {key::EnterRegion = 3, key::Instant = true});
//     SwitchOut();                                            to where one came from
//     SwitchOut(ContextNodeType::Manor);                      to a place further back
// A new one takes a line in ContextNodeType below, and opens the screen of that name; NodeTable.cpp lists those with another
// screen, or a mode of their own. Features add what they hand over:
//     game.nodes.Add(ContextNodeType::ChestRoom, {.passby = &ChestSnapshot::Instance, .transition = false});
//     game.nodes.AddMode(GAMEMODE_CAMPAIGN, &CampaignMgr::Instance);
namespace kelmor
{

enum class ContextNodeType
{
    None,         // as a target: one step back
    ThreadHeader, // where a side trip began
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

// False, and nothing has changed: there is no such place (yet), it can't be reached from here, or the UI is busy. Who wants to
// say which asks ClientContext::CanEnter.
bool SwitchIn(ContextNodeType kind, NodeParameters parameters = {});
// With nothing behind it.
bool SwitchTo(ContextNodeType kind, NodeParameters parameters = {});
// Back, with what the place was entered with or with something else this time. Always leads somewhere: to the city at last.
void SwitchOut(ContextNodeType target = ContextNodeType::None);
void SwitchOut(ContextNodeType target, NodeParameters replaced);

// What a feature hands over for its place. Places that open the same screen share it.
struct Handover
{
    // A function that wants the place's parameters, or one that doesn't.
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

    Maker<Passby> passby{};      // the screen's data, unless who enters brings some; none: there is nothing to show now
    bool transition = true;      // false: never with one
    std::string screen{};        // what shows it, if not the screen of its name
    Maker<void> open{};          // instead of switching the screen
    bool (*instead)() = nullptr; // the mode's world has just loaded; true: this showed something more urgent
};

class Nodes
{
public:
    void Add(ContextNodeType kind, Handover handover);

    // The battle's manager serves replays and the TV channel as well.
    template <class Manager>
    void AddMode(proto::GameMode gameMode, Manager& (*)())
    {
        GameModes::AddManager(gameMode, []() -> IClientState& { return Manager::Instance(); });
    }
};

// Where the player is, and came from.
class ClientContext : public Singleton<ClientContext>
{
    PLAIN_COMPONENT(ClientContext)
public:
    static constexpr int LOG_LIMIT = 15;

    // Whether there is such a place, and a way that leads there from here.
    static bool CanEnter(ContextNodeType kind);
    bool CanSwitchOut() const { return !m_stack.empty(); }
    bool CanSwitchOutOther() const { return m_stack.size() > 1; }
    ContextNodeType GetStackTopType() const;
    bool HasNodeInStack(ContextNodeType kind) const;
    // What the player's place is entered with when he comes back; null if he is somewhere else.
    NodeParameters* ParametersOf(ContextNodeType kind);
    Event<ContextNodeType> onContextInto; // entered, or come back to

    // For the managers of the campaign, crusader, siege and alliance war, whose worlds tell themselves when they stand: first
    // when the UI is idle, then when the place that waits for it may be shown. Answers with its screen, empty if none waited.
    void WorldBegins(proto::GameMode gameMode);
    std::string WorldLoaded(proto::GameMode gameMode);

    // A side trip into the campaign has become the player's way: backing out leads over the map.
    void TutorialCampaignFix();

private:
    friend bool SwitchIn(ContextNodeType, NodeParameters);
    friend bool SwitchTo(ContextNodeType, NodeParameters);
    friend void SwitchOut(ContextNodeType);
    friend void SwitchOut(ContextNodeType, NodeParameters);

    using Shared = std::shared_ptr<NodeParameters>;
    struct Entry
    {
        ContextNodeType kind = ContextNodeType::None;
        Shared parameters;
    };

    bool Push(ContextNodeType kind, NodeParameters parameters, bool alone);
    void Leave(ContextNodeType target, const Shared& replaced);
    void GoToCity(std::string problem, LogKind kind);
    void Pop();
    void AddLog(std::string record);

    bool Enter(Entry entry);
    bool Show(const Entry& entry); // false: there is nothing to show
    void ShowOrLeave(const Entry& entry);
    void ShowArrived();
    Process ShowWhenIdle(Entry entry);

    std::vector<Entry> m_stack; // the last one is where the player is
    Entry m_arriving;           // waits for its mode's world
    bool m_worldIsComing = false;
    Process m_showing; // waits for the UI
    std::vector<std::string> m_log;
};

} // namespace kelmor
