#include "server/features/Quests.h"

#include "engine/Find.h"
#include "proto/player.pb.h"
#include "server/Command.h"
#include "server/Deeds.h"
#include "server/Entry.h"
#include "server/Handler.h"
#include "server/Sheet.h"
#include "server/Time.h"
#include "server/features/Campaign.h"
#include "server/features/ReachedBy.h"
#include "social/quests/QuestRows.h"

// Quests. The server counts from the first day on, using only its own data. The sheet defines when the client shows a quest.
namespace kelmor::practice
{

namespace
{

const ServerSheet<ResQuestInfo> quests{"QuestInfo", &DescribeQuest, {.repeated = Repeated::First}};
const ServerSetting<std::string> kSoldiers{"TroopAchievementQuestId", "Achievement_0051"}, kMissions{"QuestMissionUnlock", ""};
constexpr const char* kFirstSoldiers = "C1_E4_Normal";

bool Has(const Player& player, std::string_view quest)
{
    const MsgPlayerDataRsp& data = player.Get<MSG_PLAYER_DATA_RSP>();
    return Contains(data.quests, quest, &QuestNode::id) || Contains(data.questHistory, quest, &QuestHistoryNode::baseId);
}

// Progress from before quests existed.
int DoneBefore(const Player& player, const ResQuestInfo& quest)
{
    const ReachedBy known(player);
    if (quest.tempType == GAME_EVENT_TYPE_EQUIPHEROITEM)
        return known.CountHeroes([](const MemHero& hero) { return hero.colorRank > 1 || !hero.ingredients.empty(); });
    if (quest.tempType == GAME_EVENT_TYPE_EQUIPRUNE)
        return known.CountHeroes([](const MemHero& hero) { return !hero.runes.empty(); });
    if (quest.tempType == GAME_EVENT_TYPE_PROMOTEHEROES)
        return known.CountHeroes([&](const MemHero& hero) { return hero.colorRank > std::max(quest.requireLevel - 1, 1); });
    if (quest.tempType == GAME_EVENT_TYPE_EVOLVEHEROES)
        return known.CountHeroes([&](const MemHero& hero) { return hero.star > std::max(quest.requireLevel - 1, 1); });
    return 0;
}

void Begin(Player& player, const ResQuestInfo& quest)
{
    QuestNode node{.id = quest.questID, .state = QUEST_STATE_TYPE_INPROGRESS, .updateTime = Now()};
    if (quest.questType == QUEST_TYPE_ACHIEVEMENT) {
        const int before = DoneBefore(player, quest);
        const auto now = Recount(GoalOf(quest), ReachedBy(player)).value_or(goals::Of(before, std::max(quest.requireCount, 1)));
        node.progress = now.progress;
        if (now.isReached) node.state = QUEST_STATE_TYPE_COMPLETE;
    }
    player.Change<MSG_PLAYER_DATA_RSP>().quests.push_back(std::move(node));
}

// The first soldiers are granted at node 1-4, without a claim.
void GrantSoldiers(Player& player)
{
    MsgPlayerDataRsp& data = player.Change<MSG_PLAYER_DATA_RSP>();
    const std::string quest = kSoldiers;
    const bool hasSome = std::ranges::count(data.troops, true, &TroopInfo::unlock) > 1;
    if ((!hasSome && ReachedBy(player).Nodes(1, kFirstSoldiers) < 1) ||
        Contains(data.questHistory, quest, &QuestHistoryNode::baseId))
        return;
    std::erase_if(data.quests, [&](const QuestNode& node) { return node.id == quest; });
    data.questHistory.push_back({.baseId = quest, .completeTime = Now()});
    player.TellLater(MSG_QUEST_UPDATE_REQ);
}

// New ones of the sheet are added, those that it no longer has are taken away, and each day has its own.
void Renew(Player& player)
{
    MsgPlayerDataRsp& data = player.Change<MSG_PLAYER_DATA_RSP>();
    const bool isNewDay = !DaysOf(player).IsToday(data.lastMissionsRefreshTime / 1000); // of the daily quests, despite its name
    const auto isOver = [&](std::string_view id) {
        const ResQuestInfo* quest = quests.Find(id);
        return !quest || (isNewDay && quest->questType == QUEST_TYPE_DAILY);
    };
    std::erase_if(data.quests, [&](const QuestNode& node) { return isOver(node.id); });
    std::erase_if(data.questHistory, [&](const QuestHistoryNode& node) { return isOver(node.baseId); });
    for (const ResQuestInfo& quest : quests.Rows())
        if (!Has(player, quest.questID)) Begin(player, quest);
    if (isNewDay) data.lastMissionsRefreshTime = NowMilliseconds();
    GrantSoldiers(player);
    OfferMissions(player);
}
const BeforeEntry entry{[](Player& player) {
    Renew(player);
    player.TellLater(MSG_QUEST_UPDATE_REQ);
}};

void Advance(Player& player, QuestNode& node, const Happening& deed)
{
    const ResQuestInfo* quest = quests.Find(std::string_view(node.id));
    if (!quest || node.state != QUEST_STATE_TYPE_INPROGRESS) return;
    const auto now = Count(GoalOf(*quest), node.progress, deed, ReachedBy(player));
    if (!now) return;
    node.progress = now->progress;
    if (!now->isReached) return;
    node.state = QUEST_STATE_TYPE_COMPLETE;
    node.updateTime = Now();
}

// Starts the new day first, so that actions after midnight count for it.
const Counter counter{[](Player& player, const Happening& deed) {
    if (!DaysOf(player).IsToday(player.Get<MSG_PLAYER_DATA_RSP>().lastMissionsRefreshTime / 1000)) Renew(player);
    for (QuestNode& node : player.Change<MSG_PLAYER_DATA_RSP>().quests) Advance(player, node, deed);
    if (deed.kind != GAME_EVENT_TYPE_CAMPAIGN) return;
    if (deed.id == kFirstSoldiers) GrantSoldiers(player);
    if (deed.id == kMissions.Get()) {
        OfferMissions(player);
        player.TellLater(MSG_QUEST_UPDATE_REQ);
    }
}};

// Counts claimed quests for the quests that require this.
void CountClaim(Player& player, const ResQuestInfo& claimed)
{
    MsgPlayerDataRsp& data = player.Change<MSG_PLAYER_DATA_RSP>();
    const auto isOpen = [&](const QuestNode& node) {
        const ResQuestInfo& quest = quests.Get(std::string_view(node.id));
        return node.state != QUEST_STATE_TYPE_COMPLETE && quest.questType == QUEST_TYPE_DAILY &&
               quest.tempType != GAME_EVENT_TYPE_QUESTCOMPLETE && !quest.IsTimeLimit() &&
               (!quest.IsCampaignLock() || IsNodeOpen(player, quest.campaignLock));
    };
    for (QuestNode& node : data.quests) {
        const ResQuestInfo& quest = quests.Get(std::string_view(node.id));
        if (quest.tempType != GAME_EVENT_TYPE_QUESTCOMPLETE || node.state != QUEST_STATE_TYPE_INPROGRESS) continue;
        const auto counted = quest.IsExDaily() ? QUEST_TYPE_DAILY : GlobalConfig::ParseContainEnum<QuestType>(quest.requireID);
        if (counted != QUEST_TYPE_INVALID && counted != claimed.questType) continue;
        node.progress += 1;
        const bool isDone = quest.requireCount > 0 ? node.progress >= quest.requireCount
                                                   : quest.IsExDaily() && std::ranges::none_of(data.quests, isOpen);
        if (isDone) node.state = QUEST_STATE_TYPE_COMPLETE;
    }
}

int SecondOf(std::string_view time) // "18/30"
{
    const std::size_t slash = std::min(time.find('/'), time.size());
    const auto number = [](std::string_view text) { return Parse<int>(text).value_or(0); };
    return number(time.substr(0, slash)) * 3600 + (slash < time.size() ? number(time.substr(slash + 1)) * 60 : 0);
}

// Whether the quest only requires the player to be online at this time of the day.
bool IsPresent(const Player& player, const ResQuestInfo& quest)
{
    const auto now = Now() - DaysOf(player).Start();
    return quest.questType == QUEST_TYPE_DAILY && quest.IsTimeLimit() && now >= SecondOf(quest.startTime) &&
           now <= SecondOf(quest.endTime);
}

const Handler<MSG_QUEST_UPDATE_REQ> list = [](Player& player) {
    Renew(player);
    const MsgPlayerDataRsp& data = player.Get<MSG_PLAYER_DATA_RSP>();
    player.Send<MSG_QUEST_UPDATE_RSP>({.quests = data.quests,
                                       .questHistory = data.questHistory,
                                       .missions = data.missions,
                                       .lastMissionsRefreshTime = data.lastMissionsRefreshTime});
};

const Handler<MSG_QUEST_COMMIT_REQ> claim = [](Player& player, const MsgQuestCommitReq& request) {
    auto& nodes = player.Change<MSG_PLAYER_DATA_RSP>().quests;
    const auto node = std::ranges::find(nodes, request.questId, &QuestNode::id);
    const ResQuestInfo* quest = quests.Find(std::string_view(request.questId));
    if (node == nodes.end() || !quest) return player.Refuse(QUEST_NOT_INPROGRESS);
    if (node->state != QUEST_STATE_TYPE_COMPLETE && !IsPresent(player, *quest)) return player.Refuse(QUEST_NOT_COMPLETE);
    nodes.erase(node);
    player.Change<MSG_PLAYER_DATA_RSP>().questHistory.push_back({.baseId = quest->questID, .completeTime = Now()});
    CountClaim(player, *quest);
    player.Surprise(InfosOf(quest->rewards)); // the client shows them, but adds nothing
};

// Pages that were opened, surveys that were answered: only the client knows.
const Handler<MSG_QUEST_COMPLETE_REQ> complete = [](Player& player, const MsgQuestCompleteReq& request) {
    for (QuestNode& node : player.Change<MSG_PLAYER_DATA_RSP>().quests) {
        const GameEventType kind = quests.Get(std::string_view(node.id)).tempType;
        if (node.id == request.questId && (kind == GAME_EVENT_TYPE_FACEBOOKLINK || kind == GAME_EVENT_TYPE_QUESTIONNAIRE))
            node.state = QUEST_STATE_TYPE_COMPLETE;
    }
    player.Send(MSG_QUEST_COMPLETE_REQ);
};

const Command finish{"quests", "all that are open are fulfilled", [](Player& player, const std::string&) {
                         for (QuestNode& node : player.Change<MSG_PLAYER_DATA_RSP>().quests) {
                             if (node.state != QUEST_STATE_TYPE_INPROGRESS) continue;
                             node.state = QUEST_STATE_TYPE_COMPLETE;
                             node.updateTime = Now();
                         }
                         player.TellLater(MSG_QUEST_UPDATE_REQ);
                         return std::string("Fulfilled");
                     }};

} // namespace

} // namespace kelmor::practice
