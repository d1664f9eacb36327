#pragma once

#include "alliance/war/WarRules.h"
#include "collection/troops/TroopSnapshot.h"
#include "collection/units/HeroCards.h"
#include "config/Deadline.h"
#include "config/TextMap.h"
#include "core/GameModes.h"
#include "engine/Singleton.h"
#include "net/Pending.h"

#include <optional>

namespace kelmor
{

class BattleEditTeamBasicSnapshot;

enum class AllianceWarNodeStatus
{
    Neutral,
    Captured, // just captured: can't be attacked yet
    Owned
};

// A place, as the map, its panel and the list show it.
struct UIAllianceWarNodeDetailInfo
{
    std::string nodeSlot;
    int nodeLevel = 0, number = 0; // its tier; its number among those of the tier
    int pointSlot = -1;            // its position among the places of the tier
    AllianceWarNodeStatus status{};
    bool isFriend = false; // of the player's alliance
    bool IsOwner = false;  // defended by the local player
    Deadline shield, retreat;
    std::string playerName, playerIcon, playerFrameIcon, allianceName;
    int playerRating = 0, teamPower = 0;
    int captureVictoryPointAmount = 0, victoryPointGenerationRate = 0, warTokenCost = 0, foodCost = 0;
    int towers = 0;
    int defendedCount = 0, defendedPoint = 0;
    bool hasBounty = false, coreNode = false;
    std::vector<proto::AbilityInfo> guardAbilities;
    std::vector<UIBattlePveHeroInfo> heroes;        // only if requested
    std::optional<UITroopItemDetailInfo> troopInfo; // the soldiers of the team; none: the usual ones

    Text Title() const;
    bool CanAttack() const { return !isFriend && !shield; }
    bool CanRetreat() const;
    const std::string& Key() const { return nodeSlot; }
};

// The war of the player's alliance: data for the alliance hall and for the war map.
//     AllianceWarMgr& wars = AllianceWarMgr::Instance();
//     if (wars.GetPhase() == AllianceWarMgr::Phase::Fight) wars.Attack(node);
class AllianceWarMgr : public Singleton<AllianceWarMgr>, public IClientState
{
    PLAIN_COMPONENT(AllianceWarMgr)
public:
    static void Init() { Instance(); }

    enum class Phase
    {
        Choose, // an opponent
        Prepare,
        Fight,
        Rest // it is over, and the next one can't begin yet
    };

    // ---- from the hall
    Outcome<Answer> RequestWarInfo();
    const proto::AllianceWarInfo& Info() const { return m_info; }
    Phase GetPhase() const;
    Deadline PhaseEnd() const; // of the preparation, the fight or the rest
    bool CanAllianceWar() const { return m_canWar; }
    static bool HasEnoughMembers(); // for a war
    Process DeclareWar(std::int64_t opponent);
    Outcome<Answer> SendAllianceWarRankReq();
    const std::vector<proto::AllianceLeaderBoardEntry>& GetWarRankList() const { return m_board; }
    int AllianceWarRating() const { return m_rating; }
    void ShowAllianceWarRankRuleInfo() const;
    void ShowWeeklyRewards() const;
    void ExplainWar() const;
    void EnterMap() const;

    // ---- on the map
    void OnEnterState() override;
    void OnExitState() override {}
    void Request(const std::string& customTag) override;
    void RequestWarDetails();
    void AskHowItEnded(); // requests the result once for each war; further calls do nothing
    const proto::AllianceWarDetail* War() const { return m_war ? &*m_war : nullptr; }
    WarHours Hours() const;
    Deadline FightEnds() const;
    static bool MayMoveTowers();
    static int GetMaxWarPoint();                                  // 0: no number wins
    const proto::AllianceWarAlliance* GetOwnAllianceInfo() const; // null unless two fight
    const proto::AllianceWarAlliance* GetOppAllianceInfo() const;
    int PointsOf(const proto::AllianceWarAlliance& side) const; // now
    bool IsOver() const;                                        // the server has said so
    bool IsFought() const; // now; a side that has enough points ends the war before its time

    const proto::AllianceWarNode* GetNodeData(std::string_view node) const;
    static const ResAllianceWarTier& TierOf(int tier);
    static Text NameOf(std::string_view map, std::string_view node); // also for a war whose data isn't loaded
    std::optional<UIAllianceWarNodeDetailInfo> GetNodeDetail(std::string_view node, bool withHeroes = true) const;
    std::vector<UIAllianceWarNodeDetailInfo> GetAllNodeInfo() const;
    std::vector<UIAllianceWarNodeDetailInfo>
    GetAllianceWarNodeList(std::int64_t owner, int tier) const; // owner 0: unoccupied; tier 0: all tiers, the highest first

    // The place's own towers, as far as they are visible to the player.
    std::vector<proto::BattleHero> GetExDefenderHeroes(std::string_view node) const;

    void HandleAllianceWarNodeClick(const std::string& node); // raises OnNodeClicked
    Process Attack(std::string node);
    void Deploy(const std::string& node) const;
    Process Retreat(std::string node);
    Process SetCoreNode(std::string node);
    const std::string& AttackingNode() const { return m_attackingNode; }
    bool IsPlaced(UnitKind kind, std::string_view id, std::string_view but = {}) const; // in another defence of this war
    Text FortificationText(const UIAllianceWarNodeDetailInfo& place) const;
    static Text BountyText();

    Event<> OnAllianceWarUpdate;      // in the hall
    Event<> OnWarInfoUpdate;          // the points, or another war
    Event<std::string> OnNodeClicked; // its detail has come
    Event<std::string> OnNodeUpdated;

    // ---- answers of the server
    void HandleInfo(const proto::MsgAllianceWarInfoRsp& answer);
    void HandleStart(const proto::MsgAllianceWarStartRsp& answer);
    void HandleLeaderBoard(const proto::MsgAllianceWarLeaderBoardRsp& answer);
    void HandleDetail(const proto::MsgAllianceWarDetailRsp* answer, proto::ErrorCode error);
    void HandleNode(const proto::MsgAllianceWarNodeDetailRsp& answer);
    void HandleRetreat(const proto::MsgAllianceWarNodeDetailRsp& answer);
    void HandleSetCoreNodeRsp(const proto::MsgAllianceWarSetCoreNodeReq& answer);
    void HandleDefence(const proto::MsgAllianceWarSaveDefenseTeamRsp& answer);
    void TakeAttackedPlace();                   // the player has won the fight for it
    void Hear(bool isMap);                      // something has happened in the war
    void HandleRefusal(proto::ErrorCode error); // of what was asked on the map, which has changed meanwhile

    static std::shared_ptr<BattleEditTeamBasicSnapshot> Team(); // for the place that is to be attacked; null: none is

private:
    struct Place
    {
        int tier = 0, number = 0;
    };
    static TextMap<Place> PlacesOf(std::string_view map); // by node
    void UpdateWar(proto::AllianceWarDetail war);
    void UpdateNode(const proto::AllianceWarNode& node, const std::vector<proto::AllianceWarAlliance>& sides);
    Process OnAllianceWarLoaded(bool failed);
    const proto::AllianceWarAlliance* Side(bool isOwn) const;
    int LevelsLost(const proto::AllianceWarNode& node) const;
    UIAllianceWarNodeDetailInfo Describe(const proto::AllianceWarNode& node, const Place& place, bool withHeroes) const;

    proto::AllianceWarInfo m_info;
    bool m_canWar = false;
    std::vector<proto::AllianceLeaderBoardEntry> m_board;
    int m_rating = -1;
    std::optional<proto::AllianceWarDetail> m_war;
    std::string m_map;              // the map of the present places
    TextMap<Place> m_places;        // by node
    TextMap<std::int64_t> m_readAt; // by node: when the server told of it, in ms since 1970
    std::string m_attackingNode;
    std::int64_t m_askedFor = 0; // the start time of the war whose result has been requested
    Pending m_asking, m_deed;
};

} // namespace kelmor
