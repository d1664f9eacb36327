#include "alliance/raids/AllianceCampaignMgr.h"

#include "alliance/AllianceMgr.h"
#include "alliance/war/BonusRewards.h"
#include "battle/Battle.h"
#include "battle/Modes.h"
#include "battle/Ways.h"
#include "battle/flow/CombatMgr.h"
#include "battle/team/EditTeam.h"
#include "collection/items/ItemDef.h"
#include "collection/items/LootMgr.h"
#include "config/Configurations.h"
#include "config/Days.h"
#include "config/Friendly.h"
#include "config/SheetTable.h"
#include "core/Ask.h"
#include "core/Nodes.h"
#include "core/Refuse.h"
#include "core/WorldNotice.h"
#include "engine/Find.h"
#include "modes/campaign/CampaignMgr.h"
#include "net/CombatMessage.h"
#include "player/CampaignRecords.h"
#include "player/PayWhile.h"
#include "player/Player.h"
#include "ui/GameUI.h"

#include <algorithm>

// The data of raids, and the player's requests.
namespace kelmor
{

using namespace proto;

namespace
{
const Setting<int> kMostRequests{"Alliance Campaign Max Loot Request", 0},
    kSpecialTime{"NewAllianceCampaignThanksGivingTimer", 60};
SheetTable<ResAllianceCampaignInfo> s_bosses{"AllianceCampaign", &DescribeRaid, {.variants = true}};

Text WhyGone(const std::string& boss)
{
    const AllianceCampaignMgr& raids = AllianceCampaignMgr::Instance();
    const AllianceRaidsRecord* record = raids.GetRaidsRecord(boss);
    if (record && record->done) return ErrorText(ALLIANCE_RAIDS_CAMPAIGN_HAS_BEEN_DONE);
    return raids.Chapter() ? Text() : ErrorText(ALLIANCE_RAIDS_NOT_STARTED);
}

BattlePlan PlanFor(const ResAllianceCampaignInfo& boss)
{
    const AllianceRaidsChapter* chapter = AllianceCampaignMgr::Instance().Chapter();
    return {.mode = BATTLE_MODE_ALLIANCE_CAMPAIGN,
            .team = BattleTeam_Raids,
            .secondary = boss.name,
            .ifEmpty = "ERROR/CAMPAIGN_NO_COMMANDER",
            .back = "screen_alliance_campaign_editteam_btn_back",
            .cost = [] { return Price{GameFoodCurrency, AllianceCampaignMgr::Instance().FoodCost(false)}; },
            .until = chapter ? Deadline::At(chapter->endTime / 1000) : Deadline(),
            .closed = ErrorText(ALLIANCE_RAIDS_NOT_STARTED),
            .gone = [name = boss.name] { return WhyGone(name); },
            .send =
                [name = boss.name, encounter = boss.EncounterId()](std::string_view commander) {
                    CombatMessage::SendAllianceCampaignCombatInitReq({name, encounter}, CampaignDifficultyNormal, commander);
                }};
}

std::string TitleOf(const Battle& battle)
{
    const ResAllianceCampaignInfo* boss = AllianceCampaignMgr::Find(battle.campaign);
    return Text(boss ? boss->displayName : "COMBAT/ALLIANCE_CAMPAIGN").Shown();
}
std::string IconOf(const Battle& battle)
{
    const ResAllianceCampaignInfo* boss = AllianceCampaignMgr::Find(battle.campaign);
    return boss ? boss->icon : std::string();
}
// A special raid has a time limit of its own, unless limits are switched off.
void BeginFight(Battle& battle)
{
    const ResAllianceCampaignInfo* boss = AllianceCampaignMgr::Find(battle.campaign);
    if (boss && boss->specialCampaign && battle.timeLimit > 0) battle.timeLimit = static_cast<float>(kSpecialTime.Get());
}
void TellOfFall(const Battle& battle, const MsgCombatEndRsp& end)
{
    constexpr int kWhole = 10'000;
    const ResAllianceCampaignInfo* boss = AllianceCampaignMgr::Find(battle.campaign);
    if (boss && end.result == CombatResult_Victory && end.allianceCampaignResult->progress == kWhole && WorldChat::s_current)
        WorldChat::s_current->SendToAlliance("ReloadAC#LOC_ALLIANCE/MSG_CAMPAIGN_COMPLETE#LOC_" + boss->displayName);
}
const BattleModeFeature s_battles{BATTLE_MODE_ALLIANCE_CAMPAIGN,
                                  {.title = &TitleOf, .begin = &BeginFight, .apply = &TellOfFall, .bossIcon = &IconOf}};
} // namespace

int AllianceCampaignMgr::LeastLevel()
{
    const ResChapterInfo* first =
        s_bosses.Rows().empty() ? nullptr : CampaignMgr::GetChapterInfo(s_bosses.Rows().front().chapter);
    return first ? first->minLv : 0;
}

const ResAllianceCampaignInfo* AllianceCampaignMgr::Find(std::string_view campaign) { return s_bosses.Find(campaign); }

// ---- the chapters

Outcome<Answer> AllianceCampaignMgr::ReqGetRaidData() { return m_list.Join<MSG_ALLIANCE_RAIDS_BRIEF_REQ>(); }

void AllianceCampaignMgr::HandleBrief(const MsgAllianceRaidsBriefRsp& answer)
{
    m_chapters = answer.chapters;
    for (const AllianceRaidsChapterBrief& chapter : m_chapters)
        m_ends[chapter.chapter] = Deadline::After(static_cast<double>(chapter.remainingTime) / 1000);
    const int returnTo = std::exchange(m_returnTo, -1);
    // Updates the open chapter.
    const AllianceRaidsChapterBrief* open = GetChapterBrief(m_chapter ? int(m_chapter->chapter) : returnTo);
    if (open && open->state == AllianceRaidsInProcess)
        AskForChapter(open->chapter);
    else
        m_chapter.reset();
    OnRaidDataReady();
}

Outcome<Answer> AllianceCampaignMgr::AskForChapter(int chapter)
{
    m_left = -1;
    return Send<MSG_ALLIANCE_RAIDS_CHAPTER_DETAIL_REQ>({.chapter = chapter});
}

void AllianceCampaignMgr::LeaveChapter()
{
    if (m_chapter) m_left = m_chapter->chapter;
    m_chapter.reset();
}

void AllianceCampaignMgr::ReloadRaidsUI()
{
    const std::string screen = GameUI::CurrentScreen();
    if (screen == "Alliance" || screen == "AllianceRaidSetup") ReqGetRaidData();
}

const AllianceRaidsChapterBrief* AllianceCampaignMgr::GetChapterBrief(int chapter) const
{
    return FindIn(m_chapters, chapter, &AllianceRaidsChapterBrief::chapter);
}

Deadline AllianceCampaignMgr::EndOf(int chapter) const
{
    const auto end = m_ends.find(chapter);
    return end == m_ends.end() ? Deadline() : end->second;
}

ErrorCode AllianceCampaignMgr::CanDoRaidsChapter(const AllianceRaidsChapterBrief& chapter)
{
    if (chapter.isSpecialCampaign) return NONE;
    const ResCampaignInfo* end = CampaignMgr::Nodes().EndOf(chapter.chapter, CampaignDifficultyHell);
    if (!end) return CAMPAIGN_NOT_EXIST;
    return CampaignRecords::IsCampaignFinished(end->uniqueName) ? NONE : ALLIANCE_RAIDS_CHAPTER_SPECIFIC_DIFFICULTY_NOT_DONE;
}

ErrorCode AllianceCampaignMgr::CanUnlockRaidsChapter(const AllianceRaidsChapterBrief& chapter) const
{
    if (const ErrorCode trouble = CanDoRaidsChapter(chapter); trouble != NONE || chapter.isSpecialCampaign) return trouble;
    const ResChapterInfo* before = CampaignMgr::GetChapterInfo(chapter.chapter - 1);
    if (chapter.chapter < 2 || (before && before->resetCost < 1)) return NONE;
    const AllianceRaidsChapterBrief* last = GetChapterBrief(chapter.chapter - 1);
    return last && last->everFinished ? NONE : ALLIANCE_RAIDS_PRE_CHAPTER_UNFINISHED;
}

RaidGift AllianceCampaignMgr::GiftFor(int chapter)
{
    const ResChapterInfo* row = CampaignMgr::GetChapterInfo(chapter);
    return row ? RaidGift{row->resetCost, row->minResetCost, row->maxResetCost} : RaidGift();
}

int AllianceCampaignMgr::MayGive(const AllianceRaidsChapterBrief& chapter) const
{
    const auto& gifts = chapter.contributions;
    const int owned = Price{GameAbilityCurrency, 0}.Held() - m_underWay;
    return GiftFor(chapter.chapter).Left(GivenBy(gifts, Me().UserId()) + m_underWay, SumOf(gifts) + m_underWay, owned);
}

bool AllianceCampaignMgr::IsRunning(int chapter) const
{
    const AllianceRaidsChapterBrief* brief = GetChapterBrief(chapter);
    return brief && brief->state == AllianceRaidsInProcess && !EndOf(chapter).HasPassed();
}

Process AllianceCampaignMgr::RaidView(int chapter)
{
    const AllianceRaidsChapterBrief* brief = GetChapterBrief(chapter);
    if (const ErrorCode trouble = IsRunning(chapter) ? CanDoRaidsChapter(*brief) : ALLIANCE_RAIDS_NOT_STARTED;
        trouble != NONE) {
        Toast(ErrorText(trouble), MessageType::Warning);
        co_return;
    }
    const auto& gifts = brief->contributions;
    if (Contains(gifts, Me().UserId(), &AllianceRaidsContribution::userId)) { // with any amount
        co_await AskForChapter(chapter);
        co_return;
    }
    const ResChapterInfo* row = CampaignMgr::GetChapterInfo(chapter);
    const Price fee{GameAbilityCurrency, row ? row->entryFee : 0};
    const auto turn = m_deed.Take();
    const auto isCurrent = [chapter] { return Instance().IsRunning(chapter); };
    if (!turn || !co_await AskToPayWhile(isCurrent, fee, "ALLIANCE/CAMPAIGN_ENTRY_TITLE", "ALLIANCE/CAMPAIGN_ENTRY_CONTENT",
                                         "alliance_campaign_entry_fee"))
        co_return;
    // Once the bosses have fallen, the server takes the fee as a gift for the next time.
    if (!co_await ReqGetRaidData()) co_return;
    if (!IsRunning(chapter)) co_return Toast(ErrorText(ALLIANCE_RAIDS_NOT_STARTED), MessageType::Warning);
    co_await m_deed.Call<MSG_ALLIANCE_RAIDS_CHAPTER_RESET_REQ>({.chapter = chapter, .contribution = fee.amount});
}

// Each tap counts, also before the answer to the last one. The mana is deducted after the server's answer.
Process AllianceCampaignMgr::Contribute(int chapter, int count)
{
    if (!Afford({GameAbilityCurrency, m_underWay + count})) co_return;
    m_underWay += count;
    OnRaidDataReady(); // the player may give less now
    co_await Send<MSG_ALLIANCE_RAIDS_CHAPTER_RESET_REQ>({.chapter = chapter, .contribution = count});
    m_underWay -= count;
    OnRaidDataReady();
}

void AllianceCampaignMgr::HandleReset(const MsgAllianceRaidsChapterResetRsp& answer)
{
    const AllianceRaidsChapterBrief& told = *answer.chapter;
    for (AllianceRaidsChapterBrief& known : m_chapters)
        if (known.chapter == told.chapter) known = told;
    m_ends[told.chapter] = Deadline::After(static_cast<double>(told.remainingTime) / 1000);
    const ResChapterInfo* row = CampaignMgr::GetChapterInfo(told.chapter);
    const bool isTold = answer.notify == 1; // the server has announced it
    if (told.state == AllianceRaidsInProcess && !isTold && row && WorldChat::s_current)
        WorldChat::s_current->SendToAlliance(
            ContructData("alliance_campaign", {"ALLIANCE/MSG_CAMPAIGN_UNLOCK", row->name, "ReloadAC"}));
    if (told.state == AllianceRaidsInProcess) AskForChapter(told.chapter);
    OnRaidDataReady();
}

// ---- the one that is looked at

Process AllianceCampaignMgr::LookInto(int chapter, std::function<void()> then)
{
    if (co_await AskForChapter(chapter)) then();
}

void AllianceCampaignMgr::HandleDetail(const MsgAllianceRaidsChapterDetailRsp& answer)
{
    if (answer.chapter->chapter == m_left) return;
    m_chapter = answer.chapter;
    m_history = answer.campaignRecords;
    m_historyDay = UserDays().Today();
    OnRaidDataReady();
}

const AllianceRaidsRecord* AllianceCampaignMgr::GetRaidsRecord(std::string_view campaign) const
{
    if (!m_chapter) return nullptr;
    return FindIn(m_chapter->records, campaign, &AllianceRaidsRecord::campaign);
}

const AllianceRaidsCampaignRecord* AllianceCampaignMgr::History(std::string_view campaign) const
{
    const auto record = std::ranges::find(m_history.rbegin(), m_history.rend(), campaign, // the last one counts
                                          &AllianceRaidsCampaignRecord::campaign);
    return record == m_history.rend() ? nullptr : &*record;
}

// The first boss that isn't beaten, if all bosses before it are.
const ResAllianceCampaignInfo* AllianceCampaignMgr::Boss() const
{
    if (!m_chapter) return nullptr;
    for (const ResAllianceCampaignInfo& row : s_bosses) {
        if (row.chapter != m_chapter->chapter) continue;
        if (const AllianceRaidsRecord* record = GetRaidsRecord(row.name)) {
            if (record->done) continue;
            return &row;
        }
        const ResAllianceCampaignInfo* before = Find(row.preCampaign);
        const AllianceRaidsRecord* last = before && before->chapter == row.chapter ? GetRaidsRecord(before->name) : nullptr;
        if (!before || before->chapter != row.chapter || (last && last->done)) return &row;
    }
    return nullptr;
}

const AllianceRaidsRecord* AllianceCampaignMgr::BossRecord() const
{
    const ResAllianceCampaignInfo* boss = Boss();
    return boss ? GetRaidsRecord(boss->name) : nullptr;
}

float AllianceCampaignMgr::ProgressOf(const AllianceRaidsRecord& boss)
{
    float progress = 0;
    for (const AllianceRaidsHero& hero : boss.heroes)
        if (const int whole = hero.casualty + hero.hp; whole > 0)
            progress += static_cast<float>(hero.casualty) / static_cast<float>(whole);
    return boss.heroes.empty() ? 0 : progress / static_cast<float>(boss.heroes.size());
}

// Sorts by damage; equal members keep their order.
static void Rank(std::vector<UIRaidContributionMemberInfo>& people)
{
    std::ranges::stable_sort(people, std::greater(), &UIRaidContributionMemberInfo::damageValue);
    constexpr int kWatched = 3; // the best of them
    int place = 0;
    for (UIRaidContributionMemberInfo& one : people) {
        one.place = ++place;
        one.contribution = static_cast<float>(one.damageValue) / static_cast<float>(std::max(people.front().damageValue, 1));
        if (place > kWatched) one.recordId = 0;
    }
}

std::vector<UIRaidContributionMemberInfo> AllianceCampaignMgr::GetDamageDealt(std::string_view campaign, bool isBestFight) const
{
    std::vector<UIRaidContributionMemberInfo> people;
    const AllianceRaidsRecord* record = GetRaidsRecord(campaign);
    if (!record) return people;
    for (const AllianceRaidsTry& tries : record->tries) {
        const AllianceMember* member = AllianceMgr::Instance().GetMember(tries.userId);
        const int damage = isBestFight ? tries.maxDamage.Get() : tries.totalDamage;
        if (member && damage > 0) people.push_back({.member = *member, .damageValue = damage, .recordId = tries.maxBattleId});
    }
    Rank(people);
    return people;
}

Process AllianceCampaignMgr::ReplayAllianceCampaign(std::int64_t battle)
{
    if (co_await Ask("ALLIANCE/REPLAY_TITLE", "ALLIANCE/REPLAY_CONTEXT"))
        CombatMgr::Instance().RequestCombatReplay(battle, RM_InstantReplay, {}, true);
}

// ---- loot

std::vector<UIRaidRequestLootInfo> AllianceCampaignMgr::GetLootList() const
{
    std::vector<UIRaidRequestLootInfo> things;
    const ResAllianceCampaignInfo* boss = Boss();
    if (!boss) return things;
    const AllianceRaidsRecord* record = GetRaidsRecord(boss->name);
    std::vector<GameThingInfo> drops;
    if (record) drops = record->drops;
    // A server may only send what is in stock, but the player can request anything that the boss can drop.
    for (const LootRow* row : LootMgr::GetPossibleLootItemsWithoutNest(boss->lootTable))
        if (ItemMgr::GetInfo(row->name) && !Contains(drops, row->name, &GameThingInfo::key))
            drops.push_back({.thing = GameItem, .count = 0, .key = row->name});
    for (const GameThingInfo& drop : drops) {
        UIRaidRequestLootInfo& info = things.emplace_back(UIRaidRequestLootInfo{.thing = ThingOf(drop)});
        info.thing.context = "raid"; // also shows that none is left
        const auto people = GetRaidLootDetail(std::string(drop.key));
        info.applied = static_cast<int>(people.size());
        const auto* own = FindIn(people, Me().UserId(), &UIRaidContributionMemberInfo::Key);
        if (own) info.requestQueue = own->place;
    }
    return things;
}

std::vector<UIRaidContributionMemberInfo> AllianceCampaignMgr::GetRaidLootDetail(std::string_view item) const
{
    std::vector<UIRaidContributionMemberInfo> people;
    const AllianceRaidsRecord* record = BossRecord();
    if (!record) return people;
    for (const AllianceRaidsRequestQueue& queue : record->requestQueues) {
        if (queue.itemId != item) continue;
        for (const std::string& userId : queue.userIds) {
            const AllianceMember* member = AllianceMgr::Instance().GetMember(userId);
            int damage = 0;
            for (const AllianceRaidsTry& tries : record->tries)
                if (tries.userId == userId) damage += tries.totalDamage;
            if (member) people.push_back({.member = *member, .damageValue = damage});
        }
    }
    Rank(people);
    return people;
}

int AllianceCampaignMgr::GetLootRequest() const
{
    const AllianceRaidsRecord* record = BossRecord();
    int count = 0;
    if (record)
        for (const AllianceRaidsRequestQueue& queue : record->requestQueues)
            count += static_cast<int>(std::ranges::count(queue.userIds, Me().UserId()));
    return count;
}

// The first members in the server's list can request one more item.
int AllianceCampaignMgr::GetMaxLootRequest() const
{
    if (!m_chapter || m_chapter->contributions.empty()) return 0;
    const auto& gifts = m_chapter->contributions;
    const std::size_t top = std::min(gifts.size(), static_cast<std::size_t>(std::clamp<int>(m_chapter->donaterCount, 1, 3)));
    return kMostRequests + (GivenBy(std::span(gifts).first(top), Me().UserId()) > 0);
}

Outcome<Answer> AllianceCampaignMgr::RequestLoot(const std::string& item)
{
    const ResAllianceCampaignInfo* boss = Boss();
    if (!boss) return {};
    if (GetLootRequest() >= GetMaxLootRequest()) {
        Toast(Text("ALLIANCE/RAID_REQUEST_COUNT_LIMIT", {std::to_string(GetMaxLootRequest())}), MessageType::Warning);
        return {};
    }
    GameThingInfo wish{.thing = GameItem, .count = 0, .key = item};
    if (const AllianceRaidsRecord* record = GetRaidsRecord(boss->name))
        for (const GameThingInfo& drop : record->drops)
            if (drop.key == item) wish = drop;
    return m_deed.Join<MSG_ALLIANCE_RAIDS_LOOT_REQUEST_REQ>({.campaign = boss->name, .loot = std::move(wish)});
}

void AllianceCampaignMgr::HandleQueue(const MsgAllianceRaidsLootRequestRsp& answer)
{
    if (!m_chapter) return;
    for (AllianceRaidsRecord& record : m_chapter->records) {
        if (record.campaign != answer.campaign.Get()) continue;
        auto* known = FindIn(record.requestQueues, answer.queue->itemId.Get(), &AllianceRaidsRequestQueue::itemId);
        if (!known)
            record.requestQueues.push_back(answer.queue);
        else
            *known = answer.queue;
    }
    OnRaidDataReady();
}

void AllianceCampaignMgr::OpenBounsReward() const
{
    const AllianceRaidsRecord* record = BossRecord();
    Show(UIBonusRewardInfo{.title = "ALLIANCE/BONUS_REWARDS",
                           .rewardText = "ALLIANCE/BONUS_REWARDS_LOWER",
                           .content = "ALLIANCE/BONUS_REWARDS_EXPLAINED",
                           .things = record ? ThingsOf(record->topRewards) : std::vector<Thing>()},
         "dialog_alliance_campaign_bouns_click");
}

// ---- before the fight

int AllianceCampaignMgr::FoodCost(bool isRaid) const
{
    const ResAllianceCampaignInfo* boss = Boss();
    if (!boss) return 0;
    const AllianceRaidsCampaignRecord* record = History(boss->name);
    const int tries = record && m_historyDay == UserDays().Today() ? record->tryCount : 0; // they begin anew each day
    return ValueAfter(isRaid ? boss->raidFoodCost : boss->foodCost, tries);
}

bool AllianceCampaignMgr::CanRaid() const
{
    const ResAllianceCampaignInfo* boss = Boss();
    const AllianceRaidsCampaignRecord* record = boss ? History(boss->name) : nullptr;
    return record && record->raidRecord.Has();
}

void AllianceCampaignMgr::Attack()
{
    if (!Boss()) return;
    contextChapter = m_chapter->chapter;
    SwitchIn(ContextNodeType::AllianceRaidSetup, {key::BI = std::string("alliance_campaign_attack")});
}

std::optional<UICampaignBaseInfo> AllianceCampaignMgr::GetCampaignInfo() const
{
    const ResAllianceCampaignInfo* boss = Boss();
    if (!boss) return {};
    UICampaignBaseInfo info{.campaignName = boss->displayName,
                            .campaignDescription = Text::Ready(
                                Text(boss->description).Shown() + "\n" +
                                Text("RAID/PRICES_FALL", {KUtility::GetFriendlyTimeString(UserDays().Left(), true)}).Shown()),
                            .link = boss->name,
                            .chapter = boss->chapter,
                            .cost = {GameFoodCurrency, FoodCost(false)}};
    info.armyHeros = ArmyOf(boss->EncounterId(), {});
    // Doesn't set the enemies' power: no player beats the boss alone, so a comparison would mislead.
    if (const AllianceRaidsRecord* record = GetRaidsRecord(boss->name)) {
        info.rewards = ThingsOf(record->drops);
        info.progress = ProgressOf(*record);
    }
    info.loots = LootMgr::GetCombatRewardsFromLoots(boss->lootTable, true);
    info.until = Deadline::At(m_chapter->endTime / 1000);
    info.rule = {.title = "RAID/RULE_TITLE", .content = "RAID/RULE_CONTENT"};
    if (CanRaid())
        info.ways.push_back(
            {Text("RAID/SETTLE", {std::to_string(FoodCost(true))}), [] { AllianceCampaignMgr::Instance().Raid(); }});
    return info;
}

bool AllianceCampaignMgr::EnterEdit()
{
    const auto team = Team();
    return Afford({GameFoodCurrency, FoodCost(false)}) && team &&
           SwitchIn(ContextNodeType::AllianceRaidEditTeam,
                    {key::Snapshot = Passby(team), key::BI = std::string("screen_alliance_campaign_setup_btn_enter")});
}

// Settles a try without a fight. The report is the same as after one.
Process AllianceCampaignMgr::Raid()
{
    const ResAllianceCampaignInfo* boss = Boss();
    if (!boss || !Afford({GameFoodCurrency, FoodCost(true)})) co_return;
    const std::string campaign = boss->name;
    const Answer answer = co_await m_deed.Call<MSG_ALLIANCE_CAMPAIGN_RAID_REQ>({.campaignId = campaign});
    if (!answer) co_return;
    Battle& battle = Battle::Enter();
    battle.mode = &ModeOf(BATTLE_MODE_ALLIANCE_CAMPAIGN);
    battle.campaign = campaign;
    CombatMgr::Instance().ShowReport(
        {.result = CombatResult_Defeat, // as after each fight that the boss survives
         .allianceCampaignResult = answer.Get<MSG_ALLIANCE_CAMPAIGN_RAID_RSP>().allianceCampaignResult});
}

void AllianceCampaignMgr::EnterAllianceCampaignView()
{
    if (!AllianceMgr::isInAlliance()) return;
    if (GameUI::CurrentScreen() == "Alliance") return TurnToRaidView();
    isInCampaignProgress = true;
    SwitchIn(ContextNodeType::AllianceMain, {key::BI = std::string("EnterAllianceCampaignView")});
}

std::shared_ptr<BattleEditTeamBasicSnapshot> AllianceCampaignMgr::Team()
{
    const ResAllianceCampaignInfo* boss = Instance().Boss();
    return boss ? BattleEditTeamBasicSnapshot::Make(PlanFor(*boss)) : nullptr;
}

} // namespace kelmor
