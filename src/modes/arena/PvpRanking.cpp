#include "modes/arena/PvpRanking.h"

#include "config/Configurations.h"
#include "core/Nodes.h"
#include "core/WorldNotice.h"
#include "engine/Localisation.h"
#include "engine/Numbers.h"
#include "engine/Text.h"
#include "player/Player.h"
#include "player/PlayerTables.h"
#include "social/Leagues.h"
#include "ui/UIUtility.h"

namespace kelmor
{
using namespace proto;

namespace
{
const Setting<int> kTopRank{"PvpChallengeTopRank", 0};
const Setting<bool> kMayChallenge{"EnablePvpLeaderboardChallenge", false};

using Arena = Leagues<Pvp>;

// Only players ranked above the local player in the same league can be challenged.
bool MayChallenge(const RankingLine& line)
{
    const int own = Me().pvpInfo.rank;
    return line.playerId != Me().UserId() && line.place <= kTopRank && line.place < own;
}

std::vector<RankingLine> RowsOf(int tab)
{
    std::vector<RankingLine> lines = Arena::Rows(tab);
    if (!kMayChallenge || Me().pvpInfo.pvpLevel < 1 || tab != Arena::OwnTab()) return lines;
    for (RankingLine& line : lines)
        if (MayChallenge(line)) line.act = "PVP/CHALLENGE";
    return lines;
}

void ShowRewards(int tab)
{
    const LeagueType league = LeagueType(Arena::LeagueOf(tab));
    const ResTimeZoneInfo* zone = PlayerTables::GetRankingSettleTime();
    const int hour = zone ? zone->pvpRankingSettleTime : 0;
    const DateTime now = KUtility::ServerNow();
    const double passed = now.TimeOfDay().TotalSeconds(), settles = hour * 3600.0;
    Show(RewardTiers{.title = "PVP/REWARDS",
                     .text = Text("PVP/" + ToUpper(EnumName(league)) + "_REWARD_DESC",
                                  {zone ? Localisation::Get(zone->pvpRankingSettleTimeLocTag) : std::string()}),
                     .until = Deadline::After(passed < settles ? settles - passed : settles - passed + 86'400),
                     .tiers = PvpTiersSnapshot::GetRewardList(league, PvpTiersSnapshot::RewardDay(now, hour)),
                     .more = "PVP/DAYS_TITLE",
                     .onMore = [league] { Show(PvpRankingRewardTipsInfo{PvpTiersSnapshot::GetRewardTips(league)}); }});
}

std::string Badge() { return UIUtility::GetRankTierIcon(PvpMgr::OwnLeague()); }
Text Standing()
{
    if (PvpMgr::OwnLeague() < 1) return {};
    std::string words = Localisation::Get("PVP/" + ToUpper(EnumName(PvpMgr::OwnLeague())));
    if (Me().pvpInfo.rank > 0) words += "   " + Text("HISTORY/RANK", {UIUtility::NumFormat(Me().pvpInfo.rank)}).Shown();
    return Text::Ready(words + "   " + Text("REPORT/RATING", {UIUtility::NumFormat(Me().pvpInfo.rating)}).Shown());
}

void Challenge(const std::string& playerId) { PvpMgr::Instance().AskToChallenge(playerId); }
} // namespace

int PvpTiersSnapshot::RewardDay(DateTime now, int settleHour)
{
    return (now.DayOfWeek() + (now.Hour() < settleHour ? 0 : 1)) % 7;
}

std::vector<RewardTier> PvpTiersSnapshot::GetRewardList(LeagueType league, int day)
{
    std::vector<RewardTier> tiers;
    const Player::PvpInfo& own = Me().pvpInfo;
    for (const PvpTiresInfo* row : PvpMgr::GetTires(league)) {
        RewardTier tier{.who = Text(row->locTitleKey)};
        if (row->ratingMin > 0) tier.least = Text("REPORT/RATING", {UIUtility::NumFormat(row->ratingMin)});
        if (row->gemCurrency > 0) tier.things.push_back(ThingOf(GameGemCurrency, row->gemCurrency));
        if (row->pvpPoint > 0) tier.things.push_back(ThingOf(GamePvpCurrency, row->pvpPoint));
        const PvpDayReward& gift = row->itemRewards.at(static_cast<std::size_t>(day));
        if (gift.count > 0) tier.things.push_back(ThingOf(GameItem, gift.count, gift.item));
        tier.isOwn = own.pvpLevel == league && own.rank > 0 && row->Holds(own.rank);
        tiers.insert(tiers.begin(), std::move(tier));
    }
    return tiers;
}

std::vector<PvpDayInfo> PvpTiersSnapshot::GetRewardTips(LeagueType league)
{
    std::vector<PvpDayInfo> days;
    const auto tiers = PvpMgr::GetTires(league);
    if (tiers.empty()) return days;
    for (const PvpDayReward& gift : tiers.back()->itemRewards) {
        days.push_back({.day = static_cast<int>(days.size())});
        if (gift.count > 0) days.back().thing = ThingOf(GameItem, 0, gift.item); // which one, not how many
    }
    return days;
}

void PvpTiersSnapshot::HandleLeaderBorardRsp(const MsgPvpLeaderBoardRsp& answer) { Arena::Keep(answer); }

void PvpTiersSnapshot::Add()
{
    AddRankingBoard({.dialog = "PvpRanking",
                     .title = "PVP/RANKING",
                     .columns = {"PVP/RATING"},
                     .tabs = {"PVP/BRONZE", "PVP/SILVER", "PVP/GOLD", "PVP/PLATINUM", "PVP/DIAMOND"},
                     .ask = &Arena::Ask,
                     .rows = &RowsOf,
                     .own = &Arena::Own,
                     .firstTab = &Arena::OwnTab,
                     .rewards = &ShowRewards,
                     .act = &Challenge,
                     .onUpdate = &Arena::onUpdate,
                     .badge = &Badge,
                     .standing = &Standing,
                     .place = ContextNodeType::PvpRanking});
}

// ---- the week's gifts

void UIPvpRankingRotateRewardItem::Describe(Type<Self>& type)
{
    type.Parts<&Self::dayValue, &Self::thing, &Self::currencyIcon, &Self::itemName>();
}

bool UIPvpRankingRotateRewardItem::Show(const PvpDayInfo& day)
{
    constexpr std::array kDays{"PVP/DAY0", "PVP/DAY1", "PVP/DAY2", "PVP/DAY3", "PVP/DAY4", "PVP/DAY5", "PVP/DAY6"};
    dayValue->SetText(Text(kDays.at(static_cast<std::size_t>(day.day))));
    UIUtility::SetImage(*currencyIcon, day.type == Pvp ? "icon_respvpcurrency" : "icon_resautochesscurrency");
    thing->GetObject().SetActive(day.thing.has_value());
    itemName->GetObject().SetActive(day.thing.has_value());
    if (!day.thing) return true;
    thing->Show(*day.thing);
    itemName->SetText(Text(day.thing->name));
    return true;
}

void GameDialogPvpRankingRewardTips::Describe(Type<Self>& type)
{
    type.Parts<&Self::labelTitle, &Self::rewardItems>();
    type.Text<&Self::labelTitle>("PVP/DAYS_TITLE");
    type.Button<&Self::buttonClose>(&Self::Leave);
    type.On(OnTapOutside_, &Self::Leave);
}

void GameDialogPvpRankingRewardTips::Created()
{
    rewardItems->SetRoom({900, 560});
    rewardItems->centered = true;
}

void GameDialogPvpRankingRewardTips::Fill(const PvpRankingRewardTipsInfo& info) { rewardItems.Show(info.rewardInfo); }

// ---- a challenge

void GameDialogPvpChallenge::Describe(Type<Self>& type)
{
    type.Parts<&Self::labelTitle, &Self::challengeTeam, &Self::costTicketValue, &Self::ticket>();
    type.Button<&Self::buttonFight>(&Self::Fight, "PvpChallengeFight");
    type.Button<&Self::buttonClose>(&Self::Leave);
    type.Text<&Self::buttonFight>("SETUP/TO_TEAM");
    type.Text<&Self::buttonClose>("REPORT/CLOSE");
    type.On(OnTapOutside_, &Self::Leave);
}

void GameDialogPvpChallenge::Fill(const UIPVPPlayerTeamInfo& team)
{
    labelTitle->SetText(Text("PVP/CHALLENGE_TITLE", {team.name}));
    challengeTeam->Show(team);
    costTicketValue->GetObject().SetActive(team.fightCost > 0);
    costTicketValue->Show({GameGemCurrency, team.fightCost});
    ticket->GetObject().SetActive(team.fightCost > 0);
    ticket->Show({GamePvpTicket, 1});
}

} // namespace kelmor
