#pragma once

#include "battle/EncounterRows.h"
#include "battle/Plan.h"
#include "battle/team/CombatSetup.h"
#include "config/Session.h"
#include "config/TextMap.h"
#include "core/ChatLinks.h"
#include "core/Nodes.h"
#include "engine/Event.h"
#include "modes/bosses/BossRows.h"
#include "net/CombatMessage.h"
#include "player/Lock.h"
#include "social/Rankings.h"

#include <set>

namespace kelmor
{

class BattleEditTeamBasicSnapshot;
struct Battle;

// The differences between the kinds of bosses that stay for half an hour.
struct BossRules
{
    const char* entrance;   // its name, and that of its place on the map
    const char* encounters; // before a campaign's name: "WorldBoss"
    const char* texts;      // prefix of the messages' keys: "WORLDBOSS/MESSAGE_"
    const char* caption;    // in the HUD
    proto::BattleMode mode;
    proto::BattleTeamType team;
    const char* screen; // the set-up screen
    ContextNodeType setup, edit;
    const char* way;  // in the analytics: part of the names of the ways to its set-up and back from the team
    const char* back; // the name of the way back from the set-up
    Lock lock;
    int (*slots)() = [] { return 5; };
    bool countsStarted = true; // round the remaining health up to a whole percent
    const std::vector<TimedBossRow>& (*rows)();
    const std::vector<BossRewardRow>& (*rewards)();
    Outcome<Answer> (*ask)();
    Outcome<Answer> (*askRecord)();
    Outcome<Answer> (*askRanking)(int most);
    void (*fight)(CombatMessage::Encounter boss, std::string_view key, std::string_view commander);
};

// A boss that appears for all players for a while, and the local player's tries. While the lock is closed, no requests are sent
// and news is ignored.
//     WorldBossMgr::Instance().Until()
class TimedBoss
{
public:
    explicit TimedBoss(BossRules rules) : rules(rules) {}
    TimedBoss(const TimedBoss&) = delete;

    const TimedBossRow* Who() const; // null: none
    Deadline Until() const;
    int Chapter() const { return Who() ? Who()->chapter : 0; }
    std::string Icon() const { return Who() ? Who()->icon : std::string(); }
    std::string EncounterOf(std::string_view campaign) const
    {
        return std::string(rules.encounters) + "_" + std::string(campaign);
    }
    const std::vector<EncounterInfo>& ArmyOf(std::string_view campaign) const;
    std::optional<float> Health() const { return m_session->health; } // left of it, 0 to 100; none: not known yet
    bool IsUntried() const { return Who() && m_session->tries == 0; }
    int FoodCost() const;
    bool MayFight(UnitKind kind, std::string_view id) const; // each unit once; the usual soldiers always

    // ---- from place to place
    void Open();   // the set-up screen; if there is no boss, asks the server instead
    bool Choose(); // the team
    void ShowRewards() const;
    std::string Board() const { return std::string(rules.entrance) + "Ranking"; } // its name
    std::shared_ptr<BattleEditTeamBasicSnapshot> Team() const;
    void AddTry(const Battle& battle); // its units are used from then on, before the server tells the record

    // ---- requests
    Outcome<Answer> Ask() const;
    Outcome<Answer> AskRecord() const;
    Outcome<Answer> AskRanking() const;
    void HandleUpdate(const proto::MsgAllianceMiniBossUpdateRsp* state);
    void HandleRecord(const proto::MsgWorldBossRecordRsp* record);
    void HandleRanking(proto::MsgWorldBossHistoryRsp* ranking);
    void Hear(const ChatLine& line); // the boss has come, fallen or left
    Text WordsOf(const ChatLine& line) const;
    Text TimeoutText() const { return Text(std::string(rules.texts) + "TIMEOUT"); } // the boss has left
    Text FallText() const { return Text(std::string(rules.texts) + "SUCCESS"); }

    // ---- the ranking: of all tries together, or of the best one
    std::vector<RankingLine> Ranking(bool isBest) const;
    RankingLine Own(bool isBest) const;

    const BossRules rules;
    Event<> onUpdate, onRanking;

private:
    struct State
    {
        std::string id;
        std::int64_t start = 0; // identifies the boss; 0: the server hasn't told it
        std::int64_t alliance = 0;
        bool hasFallen = false; // the last one, while there is none
        Deadline until;
        int tries = 0;
        std::set<std::string, std::less<>> used; // units
        std::vector<std::string> chosen;         // for a try that hasn't ended
        std::optional<float> health;
        int totalRank = 0, totalDamage = 0, maxRank = 0, maxDamage = 0; // the player's own
        TextMap<std::vector<EncounterInfo>> armies;
        std::vector<proto::WorldBossCampaignHistory> totals, bests;
    };
    BattlePlan Plan() const;
    float HealthIn(const proto::MsgWorldBossRecordRsp& record) const;
    bool IsMeant(const ChatLine& line) const;
    bool IsOurs() const;
    void Appear(State boss);
    void Leave(bool hasFallen = false);
    mutable Session<State> m_session;
};

// The three bosses, under their own names.
struct WorldBossMgr
{
    static TimedBoss& Instance();
};
struct TenHeroMgr
{
    static TimedBoss& Instance();
};
struct AllianceMiniBossMgr
{
    static TimedBoss& Instance();
};

// The boss for its set-up screen.
class TimedBossSetup : public PassbyRecord, public IBattleBaseSetupInfoProvider
{
public:
    explicit TimedBossSetup(TimedBoss& boss) : boss(boss) {}
    std::optional<UICampaignBaseInfo> GetCampaignInfo() const override;
    bool Back() override;
    bool EnterEdit() override { return boss.Choose(); }
    TimedBoss& boss;

private:
    bool m_isLeft = false; // the screen is left only once, though several events report the end
};

} // namespace kelmor
