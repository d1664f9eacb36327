#include "engine/Find.h"
#include "modes/events/SeasonCounting.h"
#include "modes/events/SeasonRows.h"
#include "server/Command.h"
#include "server/Deeds.h"
#include "server/Entry.h"
#include "server/Handler.h"
#include "server/Mail.h"
#include "server/Time.h"
#include "server/features/ReachedBy.h"

// Each player has a season that begins on the player's first day. It counts before the feature opens.
namespace kelmor::practice
{

namespace
{

const ServerSheet<ResSeasonEventInfo> nodes{"SeasonEvent", &DescribeSeasonNode, kSeasonNodes},
    milestones{"SeasonEvent", &DescribeSeasonEvent, kSeasonMilestones};
const ServerSetting<int> kDays{"SeasonDays", 7}, kFinalPoints{"SeasonClaimFinalRewordPoint", 1400};
const ServerSetting<std::string> kFinalReward{"SeasonEventHeroRewards", "Troop_Raptor_C"};

bool IsTaken(const SeasonEventData& season, std::string_view id)
{
    return Contains(season.historyEventNode, id, &QuestHistoryNode::baseId);
}

GameThingInfo FinalReward()
{
    GameThingInfo reward{.thing = GameTroop, .count = 1, .key = kFinalReward.Get()};
    reward.troop.Make().type = kFinalReward.Get();
    return reward;
}

// Sends the rewards that were reached and not claimed.
void SendTheRest(Player& player, const SeasonEventData& season)
{
    Mail mail{.title = "MAIL/SEASON", .text = "MAIL/SEASON_TEXT"};
    for (const ResSeasonEventInfo& row : milestones.Rows())
        if (season.playerActiveness >= row.requirementCount && !IsTaken(season, row.id))
            std::ranges::copy(InfosOf(row.rewards), std::back_inserter(mail.attachments));
    if (season.playerActiveness >= kFinalPoints && !season.claimedReward) mail.attachments.push_back(FinalReward());
    if (!mail.attachments.empty()) Post(player, std::move(mail));
}

void Begin(SeasonEventData& season, const ResSeasonEventInfo& row)
{
    season.currentEventNode.push_back({.baseId = row.id,
                                       .seasonId = season.season,
                                       .state = QUEST_STATE_TYPE_INPROGRESS,
                                       .updateTime = Now(),
                                       .progress = 0,
                                       .claimed = false});
}

// Adds the points of finished tasks that the client hasn't claimed, because the game was closed.
void TakeFinished(SeasonEventData& season)
{
    for (const SeasonNode& node : season.currentEventNode)
        if (const ResSeasonEventInfo* row = nodes.Find(std::string_view(node.baseId));
            row && node.state == QUEST_STATE_TYPE_COMPLETE)
            season.playerActiveness += row->activeness;
}

// Ends a season that is over, starts the next one, and restarts the daily tasks.
SeasonEventData& Renew(Player& player)
{
    const Days days = DaysOf(player);
    SeasonEventData& season = player.Change<MSG_PLAYER_DATA_RSP>().seasonEvent.Make();
    // The season starts at midnight. In another time zone, this may be on the day before, but noon isn't.
    constexpr int kNoon = 43'200;
    const auto day = [&] { return days.Today() - days.Of(season.eventStartTime / 1000 + kNoon) + 1; };
    if (season.currentDay < day()) TakeFinished(season);
    if (season.season.empty() || day() > kDays) {
        const SeasonEventData last = std::exchange(season, {});
        season.season = std::to_string(Parse<int>(std::string_view(last.season)).value_or(0) + 1);
        season.eventStartTime = days.Start() * 1000;
        season.state = SES_START;
        for (const ResSeasonEventInfo& row : milestones.Rows()) Begin(season, row);
        if (!last.season.empty()) SendTheRest(player, last);
    }
    if (season.currentDay < day()) { // it may be greater, after a change of the time zone
        season.currentDay = day();
        const auto isOver = [](std::string_view id) { return !milestones.Find(id); };
        std::erase_if(season.currentEventNode, [&](const SeasonNode& node) { return isOver(node.baseId); });
        std::erase_if(season.historyEventNode, [&](const QuestHistoryNode& node) { return isOver(node.baseId); });
        for (const ResSeasonEventInfo& row : nodes.Rows()) Begin(season, row);
    }
    season.remainingTime = ((kDays - day()) * 86'400LL + days.Left()) * 1000;
    return season;
}
const BeforeEntry entry{[](Player& player) {
    Renew(player);
    player.TellLater(MSG_UPDATE_SEASON_REQ);
}};

const Handler<MSG_UPDATE_SEASON_REQ> update = [](Player& player) {
    player.Send<MSG_UPDATE_SEASON_RSP>({.info = Renew(player)});
};

// ---- counting

// The client then claims the task by itself.
void TellFinished(Player& player, const std::string& id)
{
    PushEvent push{.type = PET_SEASON_EVENT};
    push.seasonEventUpdatePush.Make().id = id;
    player.Send<MSG_PLAYER_PUSH_EVENT_NTY>({.pushEvents = {std::move(push)}});
}
const AtEntry again{[](Player& player) { // unless the game was closed before it could
    for (const SeasonNode& node : player.Get<MSG_PLAYER_DATA_RSP>().seasonEvent->currentEventNode)
        if (node.state == QUEST_STATE_TYPE_COMPLETE && nodes.Find(std::string_view(node.baseId)))
            TellFinished(player, node.baseId);
}};

const Counter counter{[](Player& player, const Happening& deed) {
    const SeasonRule* rule = FindSeasonRule(deed.kind);
    if (!rule || !player.Get<MSG_PLAYER_DATA_RSP>().seasonEvent.Has()) return;
    std::vector<std::string> finished;
    for (SeasonNode& node : Renew(player).currentEventNode) { // what is done after midnight counts for the new day
        const ResSeasonEventInfo* row = nodes.Find(std::string_view(node.baseId));
        if (!row || node.state != QUEST_STATE_TYPE_INPROGRESS) continue;
        const auto now = CountForSeason(*rule, GoalOf(*row), node.progress, deed, ReachedBy(player));
        if (!now) continue;
        node.progress = now->progress;
        if (now->isReached) {
            node.state = QUEST_STATE_TYPE_COMPLETE;
            finished.push_back(row->id);
        }
        if (rule->onlyFirst) break;
    }
    for (const std::string& id : finished) TellFinished(player, id);
}};

// ---- what is taken

const Handler<MSG_CLAIM_DAILY_ACTIVENESS_REWARD_REQ> takeNode = [](Player& player,
                                                                   const MsgClaimDailyActivenessRewardReq& request) {
    SeasonEventData& season = Renew(player);
    const auto node = std::ranges::find(season.currentEventNode, request.id, &SeasonNode::baseId);
    const ResSeasonEventInfo* row = nodes.Find(std::string_view(request.id));
    if (node == season.currentEventNode.end() || !row) return player.Refuse(SEASON_EVENT_HAS_CLAIMED_REWARDS);
    if (node->state != QUEST_STATE_TYPE_COMPLETE) return player.Refuse(SEASON_EVENT_DIDNOT_GET_CONDITION);
    season.currentEventNode.erase(node);
    season.playerActiveness += row->activeness;
    const QuestHistoryNode done{.baseId = row->id, .completeTime = Now()};
    season.historyEventNode.push_back(done);
    player.Send<MSG_CLAIM_DAILY_ACTIVENESS_REWARD_RSP>(
        {.info = season, .rewards = InfosOf(row->rewards), .removeKey = row->id, .addHistory = done});
    // A client that acts ahead of the server would have to reload its data for each unexpected amount. The usual nodes have no
    // rewards.
    if (!row->rewards.empty()) player.Give(InfosOf(row->rewards));
};

const Handler<MSG_CLAIM_TOTAL_ACTIVENESS_REWARD_REQ> takeMilestone = [](Player& player,
                                                                        const MsgClaimTotalActivenessRewardReq& request) {
    SeasonEventData& season = Renew(player);
    const ResSeasonEventInfo* row = milestones.Find(std::string_view(request.id));
    if (!row) return player.Refuse(SEASON_EVENT_HAS_NO_EVENT);
    if (IsTaken(season, row->id)) return player.Refuse(SEASON_EVENT_HAS_CLAIMED_REWARDS);
    if (season.playerActiveness < row->requirementCount) return player.Refuse(SEASON_EVENT_NOT_ENOUGH_ACTIVENESS);
    season.historyEventNode.push_back({.baseId = row->id, .completeTime = Now()});
    const SeasonEventData told = season;
    auto& answer = player.Send<MSG_CLAIM_TOTAL_ACTIVENESS_REWARD_RSP>({.info = told});
    answer.rewards = player.Give(InfosOf(row->rewards));
};

const Handler<MSG_CLAIM_FINAL_REWARD_REQ> takeAll = [](Player& player) {
    SeasonEventData& season = Renew(player);
    if (season.claimedReward) return player.Refuse(SEASON_EVENT_HAS_CLAIMED_REWARDS);
    if (season.playerActiveness < kFinalPoints) return player.Refuse(SEASON_EVENT_NOT_ENOUGH_ACTIVENESS);
    season.claimedReward = true;
    const SeasonEventData told = season;
    auto& answer = player.Send<MSG_CLAIM_FINAL_REWARD_RSP>({.info = told});
    answer.reward = player.Give({FinalReward()});
};

const Command begin{"seasoneventstart", "the player's season begins anew", [](Player& player, const std::string&) {
                        player.Change<MSG_PLAYER_DATA_RSP>().seasonEvent = {};
                        player.Send<MSG_UPDATE_SEASON_RSP>({.info = Renew(player)});
                        return std::string("Begun");
                    }};

} // namespace

} // namespace kelmor::practice
