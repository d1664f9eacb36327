#include "collection/items/ItemRows.h"
#include "engine/Find.h"
#include "engine/Numbers.h"
#include "engine/Text.h"
#include "modes/events/EventRows.h"
#include "proto/letters.pb.h"
#include "proto/player.pb.h"
#include "server/Codes.h"
#include "server/Command.h"
#include "server/Deeds.h"
#include "server/Entry.h"
#include "server/Handler.h"
#include "server/Loot.h"
#include "server/Mail.h"
#include "server/Sheet.h"
#include "server/Time.h"
#include "server/World.h"
#include "server/features/ReachedBy.h"

// Rewards for purchases. Nothing costs money on this server, so each spent gem counts as a unit of money, and each day with
// spent gems opens a stage of the event for several days. Also redeems promotion codes.
namespace kelmor::practice
{

namespace
{

const ServerSheet<ResSyntheticalEventInfo> events{"SyntheticalEvent", &DescribeSyntheticalEvent, {.repeated = Repeated::First}};
const ServerSheet<ResPurchaseEvent> totals{"PurchaseEvent", &DescribePurchaseEvent, {.repeated = Repeated::First}};
const ServerSheet<ResContinuousPurchase> stages{
    "ContinuousPurchase", &DescribeContinuousPurchase, {.repeated = Repeated::First}};
const ServerSheet<ItemDef> items{"ItemDef", &DescribeItem};
const ServerSetting<int> kFinalStages{"ContinuousPurchaseFinalRewardCondition", 5}, kDays{"SeasonDays", 7};
const ServerSetting<std::string> kFinalHero{"ContinuousPurchaseFinalRewards", "Hero_062"}, kFrom{"ShowEventButton", ""};

bool SeesEvents(const Player& player) { return ReachedBy(player).Nodes(1, kFrom.Get()) > 0; }

// ---- of one day

bool IsWaiting(const PurchaseRecordData& record, const ResPurchaseEvent& tier)
{
    return tier.type == PET_DAILY && record.dailyCashSpent >= tier.condition * 100LL &&
           !Contains(record.dailyRewardRecord, tier.id);
}

// Sends what was reached and not claimed before midnight.
void SendTheRest(Player& player, const PurchaseRecordData& record)
{
    Mail mail{.title = "MAIL/GEMS_SPENT", .text = "MAIL/GEMS_SPENT_TEXT"};
    for (const ResPurchaseEvent& tier : totals.Rows())
        if (IsWaiting(record, tier)) std::ranges::move(InfosOf(tier.rewards), std::back_inserter(mail.attachments));
    if (!mail.attachments.empty() && SeesEvents(player)) Post(player, std::move(mail));
}

PurchaseRecordData& TotalsOf(Player& player)
{
    PurchaseRecordData& record = player.Change<MSG_PLAYER_DATA_RSP>().purchaseRecordData.Make();
    if (!DaysOf(player).IsToday(record.lastPurchaseTime / 1000)) {
        SendTheRest(player, record);
        record.dailyCashSpent = 0;
        record.dailyRewardRecord.clear();
    }
    return record;
}

const Handler<MSG_PURCHASE_EVENT_UPDATE_REQ> tellTotals = [](Player& player) {
    player.Send(MSG_PURCHASE_EVENT_UDPATE_RSP).body.Make().Make(BodyOf<MSG_PURCHASE_EVENT_UDPATE_RSP>::kField).purchaseRecord =
        TotalsOf(player);
};

const Handler<MSG_PURCHASE_EVENT_GET_REWARD_REQ> takeTotal = [](Player& player, const MsgPurchaseEventGetRewardReq& request) {
    const ResPurchaseEvent* row = totals.Find(std::string_view(request.id));
    PurchaseRecordData& record = TotalsOf(player);
    if (!row || row->type != PET_DAILY) return player.Refuse(PURCHASE_EVENT_NOT_EXIST);
    if (!IsWaiting(record, *row)) return player.Refuse(PURCHASE_EVENT_GET_REWARD_NOT_ENOUGH_CONDITION);
    record.dailyRewardRecord.push_back(row->id);
    std::vector<GameThingInfo> things = InfosOf(row->rewards);
    player.Send<MSG_PURCHASE_EVENT_GET_REWARD_RSP>({.rewardId = row->id, .purchaseRecord = record, .rewards = things});
    player.Give(std::move(things));
};

// ---- in a row

std::vector<GameThingInfo> RewardOf(const ContinuousPurchaseData& row, const ContinuousPurchaseDetailData& stage)
{
    Loot loot(static_cast<std::uint64_t>(row.startTime));
    loot.Roll(stages.Get(std::string_view(stage.id)).loot);
    return std::move(loot.things);
}
GameThingInfo FinalReward() { return {.thing = GameHero, .count = 1, .key = kFinalHero.Get()}; }

// Sends what was reached and not claimed. These stages count towards the final reward, too.
void SendTheRest(Player& player, const ContinuousPurchaseData& row)
{
    Mail mail{.title = "MAIL/FAIR", .text = "MAIL/FAIR_TEXT"};
    const auto claimed = std::ranges::count_if(row.detailInfo, [](const auto& one) { return one.claimed.Get(); });
    auto taken = claimed;
    for (const ContinuousPurchaseDetailData& stage : row.detailInfo) {
        if (!stage.canClaim || stage.claimed) continue;
        std::ranges::move(RewardOf(row, stage), std::back_inserter(mail.attachments));
        ++taken;
    }
    if (row.canGetFinalReward || (claimed < kFinalStages && taken >= kFinalStages)) mail.attachments.push_back(FinalReward());
    if (!mail.attachments.empty() && SeesEvents(player)) Post(player, std::move(mail));
}

ContinuousPurchaseData& RowOf(Player& player)
{
    ContinuousPurchaseData& row = player.Change<MSG_CONTINUOUS_PURCHASE_CLAIM_RSP>().data.Make();
    const Days days = DaysOf(player);
    // The row starts at midnight. In another time zone, this may be on the day before, but noon isn't.
    constexpr int kNoon = 43'200;
    const auto passed = [&] { return days.Today() - days.Of(row.startTime / 1000 + kNoon); };
    if (row.id.empty() || passed() >= kDays) {
        SendTheRest(player, row);
        row = {.id = "Row", .startTime = days.Start() * 1000};
        for (const ResContinuousPurchase& stage : stages.Rows())
            row.detailInfo.push_back({.id = stage.id, .canClaim = false, .claimed = false});
    }
    row.remainingTime = (kDays - 1 - passed()) * 86'400LL + days.Left();
    return row;
}

void TellRow(Player& player, std::vector<GameThingInfo> rewards, bool isSilent)
{
    PushEvent push{.type = PET_CONTINUOUS_PURCHASE};
    push.continuousPurchasePush =
        ContinuousPurchasePush{.data = RowOf(player), .rewards = std::move(rewards), .isPurchase = isSilent};
    player.Send<MSG_PLAYER_PUSH_EVENT_NTY>({.pushEvents = {std::move(push)}});
}
// Sends nothing until events are unlocked.
void TellIfSeen(Player& player)
{
    if (SeesEvents(player)) TellRow(player, {}, true);
}
const AtEntry row{&TellIfSeen};

const Handler<MSG_CONTINUOUS_PURCHASE_CLAIM_REQ> takeStage = [](Player& player, const MsgContinuousPurchaseReq& request) {
    ContinuousPurchaseData& row = RowOf(player);
    std::vector<GameThingInfo> things;
    if (request.finalReward) {
        if (!row.canGetFinalReward) return player.Refuse(CONTINUOUS_PURCHASE_REWARD_CAN_NOT_CLAIM);
        row.canGetFinalReward = false;
        things = {FinalReward()};
    } else {
        auto* stage = FindIn(row.detailInfo, request.id, &ContinuousPurchaseDetailData::id);
        if (!stage) return player.Refuse(CONTINUOUS_PURCHASE_REWARD_RES_NOT_EXIST);
        if (stage->claimed) return player.Refuse(CONTINUOUS_PURCHASE_REWARD_ALREADY_CLAIM);
        if (!stage->canClaim) return player.Refuse(CONTINUOUS_PURCHASE_REWARD_CAN_NOT_CLAIM);
        stage->claimed = true;
        const auto taken = std::ranges::count_if(row.detailInfo, [](const auto& one) { return one.claimed.Get(); });
        if (taken == kFinalStages) row.canGetFinalReward = true; // with this one, and never again
        things = RewardOf(row, *stage);
    }
    player.Send(MSG_CONTINUOUS_PURCHASE_CLAIM_RSP);
    TellRow(player, player.Give(std::move(things)), false);
};

const Command reach{"setcontinuouspurchaseevent", "3: so many stages of a new row of purchases are reached",
                    [](Player& player, const std::string& words) {
                        player.Change<MSG_CONTINUOUS_PURCHASE_CLAIM_RSP>().data = {};
                        int left = Parse<int>(Trim(words)).value_or(0);
                        for (ContinuousPurchaseDetailData& stage : RowOf(player).detailInfo) stage.canClaim = left-- > 0;
                        TellRow(player, {}, true);
                        return std::string("Reached");
                    }};

// ---- what counts as spent

const Counter spent{[](Player& player, const Happening& deed) {
    if (deed.kind == GAME_EVENT_TYPE_CAMPAIGN && deed.id == kFrom.Get()) return TellIfSeen(player);
    if (deed.kind != GAME_EVENT_TYPE_RESOURCEUSE || deed.id != "GameGemCurrency") return;
    PurchaseRecordData& record = TotalsOf(player);
    const bool isFirstToday = record.dailyCashSpent == 0;
    record.dailyCashSpent += deed.count * 100LL;
    record.secularCashSpent += deed.count * 100LL;
    record.lastPurchaseTime = NowMilliseconds();
    player.TellLater(MSG_PURCHASE_EVENT_UPDATE_REQ);
    if (!isFirstToday) return;
    for (ContinuousPurchaseDetailData& stage : RowOf(player).detailInfo)
        if (!stage.canClaim) {
            stage.canClaim = true;
            return TellIfSeen(player);
        }
}};

// ---- what can be chosen among the events

const BeforeEntry announce{[](Player& player) {
    TotalsOf(player);
    auto& told = player.Change<MSG_PLAYER_DATA_RSP>().syntheticEvents;
    told.clear();
    for (const ResSyntheticalEventInfo& event : events.Rows()) told.push_back({.eventName = event.id});
}};

// ---- codes

struct Code
{
    std::string code;
    ErrorCode refusal = NONE; // it has run out
    bool isRare = false;      // its reward is announced to all players
    std::vector<SheetThing> rewards;
};
const ServerSheet<Code> codes{"PracticeCodes", [](Columns<Code>& column) {
                                  column("Code", &Code::code).Key().Needed();
                                  column("Refusal", &Code::refusal);
                                  column("Rare", &Code::isRare);
                                  DescribeRewards(column);
                              }};

GemCode* OwnCode(Player& player, std::string_view word)
{
    auto& own = player.World().Change<UsedCodes>(player.Id()).own;
    return FindIn(own, word, &GemCode::code);
}

const Handler<MSG_USE_PROMO_CODE_REQ> redeem = [](Player& player, const MsgUsePromoCodeReq& request) {
    const std::string word = ToUpper(std::string_view(request.id));
    if (word.empty()) return player.Refuse(PROMO_CODE_IS_EMPTY);
    if (GemCode* own = OwnCode(player, word)) {
        if (own->isUsed) return player.Refuse(PROMO_CODE_USED);
        own->isUsed = true;
        auto& answer = player.Send<MSG_USE_PROMO_CODE_RSP>({.source = request.source});
        answer.rewards = player.Give({{.thing = GameGemCurrency, .count = own->gems}});
        return;
    }
    const Code* code = codes.Find(word);
    if (!code) return player.Refuse(PROMO_CODE_NOT_EXIST);
    if (code->refusal != NONE) return player.Refuse(code->refusal);
    auto& used = player.World().Change<UsedCodes>(player.Id()).codes;
    if (Contains(used, word)) return player.Refuse(PROMO_CODE_USED);
    used.push_back(word);
    std::vector<GameThingInfo> things = InfosOf(code->rewards);
    auto& answer = player.Send<MSG_USE_PROMO_CODE_RSP>({.source = request.source});
    if (code->isRare && !things.empty()) {
        answer.includeRareItem = true;
        answer.rareItemName = items.Get(things.front().key).name;
        answer.rareItemCount = std::to_string(things.front().count);
    }
    answer.rewards = player.Give(std::move(things));
};

// Creates a code for other players. The player who found the box already has the reward.
const Handler<MSG_GENERATE_PROMO_CODE_REQ> generate = [](Player& player, const MsgGeneratePromoCodeReq& request) {
    const Code& code = codes.Get("GIFTBOX");
    if (code.code.empty()) return player.Refuse(PROMO_CODE_NOT_EXIST);
    player.World().Change<UsedCodes>(player.Id()).codes.push_back(code.code);
    player.Send<MSG_GENERATE_PROMO_CODE_RSP>({.code = code.code, .times = 10, .itemId = request.itemId});
};

} // namespace

bool OfferGems(Player& player, const std::string& code, int gems)
{
    if (const GemCode* known = OwnCode(player, code)) return !known->isUsed;
    constexpr int kDay = 86'400;
    auto& own = player.World().Change<UsedCodes>(player.Id()).own;
    std::erase_if(own, [](const GemCode& old) { return old.made < Now() - kDay; });
    own.push_back({.code = code, .gems = gems, .made = Now()});
    return true;
}

int GemsToday(const Player& player)
{
    int gems = 0;
    for (const GemCode& code : player.World().Get<UsedCodes>(player.Id()).own)
        if (code.isUsed && DaysOf(player).IsToday(code.made)) gems += code.gems;
    return gems;
}

} // namespace kelmor::practice
