#pragma once

#include "alliance/raids/RaidRows.h"
#include "battle/team/CombatSetup.h"
#include "engine/Singleton.h"
#include "net/Pending.h"
#include "proto/alliance.pb.h"

#include <functional>
#include <map>
#include <memory>
#include <optional>

namespace kelmor
{

class BattleEditTeamBasicSnapshot;
struct ResChapterInfo;

// A member with the damage done to a boss.
struct UIRaidContributionMemberInfo
{
    proto::AllianceMember member;
    int place = 0, damageValue = 0;
    float contribution = 0;    // beside the best one, 0 to 1
    std::int64_t recordId = 0; // the replay of the member's best fight; 0: none
    std::string Key() const { return std::string(member.userId); }
};

// An item of a boss's loot, with its queue.
struct UIRaidRequestLootInfo
{
    Thing thing;
    int applied = 0, requestQueue = 0; // length of the queue; the player's place in it, 0: none
    const std::string& Key() const { return thing.id; }
};

// Bosses that the player's alliance fights together. Members pool mana for a chapter. While it is open, the first living boss
// can be attacked; its wounds remain.
//     AllianceCampaignMgr& raids = AllianceCampaignMgr::Instance();
//     raids.RaidView(11);                                             opens the chapter, or tells the player why not
//     if (const auto* boss = raids.Boss()) raids.Attack();
class AllianceCampaignMgr : public Singleton<AllianceCampaignMgr>, public IBattleBaseSetupInfoProvider
{
    PLAIN_COMPONENT(AllianceCampaignMgr)
public:
    static void Init() { Instance(); }
    static int LeastLevel(); // the player's level that unlocks raids

    // ---- the chapters
    Outcome<Answer> ReqGetRaidData();
    const std::vector<proto::AllianceRaidsChapterBrief>& Chapters() const { return m_chapters; }
    const proto::AllianceRaidsChapterBrief* GetChapterBrief(int chapter) const;
    proto::ErrorCode CanUnlockRaidsChapter(const proto::AllianceRaidsChapterBrief& chapter) const; // NONE: it can be opened
    static RaidGift GiftFor(int chapter);
    Deadline EndOf(int chapter) const;
    // Whether the player has come as far as this chapter.
    static proto::ErrorCode CanDoRaidsChapter(const proto::AllianceRaidsChapterBrief& chapter);
    int MayGive(const proto::AllianceRaidsChapterBrief& chapter) const; // mana, now
    bool IsRunning(int chapter) const;
    Process RaidView(int chapter); // opens a running chapter; members without a donation pay to join
    Process Contribute(int chapter, int count);
    bool IsContributing() const { return m_underWay > 0; }

    // ---- the chapter that is shown
    const proto::AllianceRaidsChapter* Chapter() const { return m_chapter ? &*m_chapter : nullptr; }
    void LeaveChapter();
    Process LookInto(int chapter, std::function<void()> then); // `then` isn't called if the chapter has closed
    const proto::AllianceRaidsRecord* GetRaidsRecord(std::string_view campaign) const;
    const ResAllianceCampaignInfo* Boss() const; // the boss that can be attacked; null: all are beaten, or no chapter is open
    const proto::AllianceRaidsRecord* BossRecord() const; // null: nobody has fought it yet, or there is none
    static const ResAllianceCampaignInfo* Find(std::string_view campaign);
    static float ProgressOf(const proto::AllianceRaidsRecord& boss);
    std::vector<UIRaidContributionMemberInfo> GetDamageDealt(std::string_view campaign, bool isBestFight) const;
    Process ReplayAllianceCampaign(std::int64_t battle);

    // ---- loot
    std::vector<UIRaidRequestLootInfo> GetLootList() const;
    std::vector<UIRaidContributionMemberInfo> GetRaidLootDetail(std::string_view item) const; // the queue
    int GetLootRequest() const;
    int GetMaxLootRequest() const;
    Outcome<Answer> RequestLoot(const std::string& item);
    void OpenBounsReward() const;

    // ---- before the fight
    void Attack(); // opens the set-up screen
    std::optional<UICampaignBaseInfo> GetCampaignInfo() const override;
    std::string_view BackName() const override { return "screen_alliance_campaign_setup_btn_back"; }
    bool EnterEdit() override;
    Event<>* Updated() override { return &OnRaidDataReady; }
    bool CanRaid() const; // without a fight
    Process Raid();
    int FoodCost(bool isRaid) const;
    static std::shared_ptr<BattleEditTeamBasicSnapshot> Team(); // null: there is no boss to attack

    // The part of the hall that opens next, after a fight or from the chat.
    void EnterAllianceCampaignView();
    bool isInCampaignProgress = false;
    int contextChapter = -1;                             // below 0: none
    void ReturnTo(int chapter) { m_returnTo = chapter; } // opens it with the next list, if it is still in process
    Event<> TurnToRaidView;                              // raised while the hall is shown: it switches to the raids

    Event<> OnRaidDataReady; // something of all this has changed

    // ---- answers of the server
    void HandleBrief(const proto::MsgAllianceRaidsBriefRsp& answer);
    void HandleDetail(const proto::MsgAllianceRaidsChapterDetailRsp& answer);
    void HandleReset(const proto::MsgAllianceRaidsChapterResetRsp& answer);
    void HandleQueue(const proto::MsgAllianceRaidsLootRequestRsp& answer);
    void ReloadRaidsUI(); // called after a chat message about a change

private:
    Outcome<Answer> AskForChapter(int chapter); // the answer opens it
    const proto::AllianceRaidsCampaignRecord* History(std::string_view campaign) const;
    std::vector<proto::AllianceRaidsChapterBrief> m_chapters;
    std::optional<proto::AllianceRaidsChapter> m_chapter;
    std::vector<proto::AllianceRaidsCampaignRecord> m_history;
    int m_historyDay = 0;           // when it was sent
    std::map<int, Deadline> m_ends; // by chapter
    int m_returnTo = -1;
    int m_left = -1;    // the chapter that the player has closed; a late answer doesn't open it again
    int m_underWay = 0; // mana of gifts that the server hasn't confirmed yet
    Pending m_list, m_deed;
};

} // namespace kelmor
