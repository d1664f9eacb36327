#include "server/features/Offers.h"
#include "server/Challenges.h"

#include "collection/heroes/HeroRows.h"
#include "collection/troops/TroopRows.h"
#include "engine/Find.h"
#include "proto/event.pb.h"
#include "proto/player.pb.h"
#include "server/Deeds.h"
#include "server/Sheet.h"
#include "server/Time.h"
#include "shop/OfferRows.h"

#include <algorithm>

// Temporary packages: after a first victory, at the end of the month, and for new heroes and troops.
namespace kelmor::practice
{

namespace
{
const ServerSheet<ResCampaignTrigger> triggers{"CampaignFinishTrigger", &DescribeCampaignTrigger};
const ServerSheet<ResTimelyTrigger> timely{"TimelyTrigger", &DescribeTimelyTrigger};

const ServerSheet<ResRankItemPackage> powerUps{"HeroPowerUpPackage", &DescribeRankItemPackage};
const ServerSheet<TroopOverrideData> troops{"TroopUpgradeDef", &DescribeTroop};
const ServerSetting<std::string> kFrom{"PowerUpPackageFrom", ""}, kPromptNode{"FirstValuePackageNode", "C2_E2_Normal"};

const Counter arrivals{[](Player& player, const Happening& deed) {
    if (deed.kind == GAME_EVENT_TYPE_ACQUIREHEROES) OfferPowerUp(player, deed.id);
}};

const Counter victories{[](Player& player, const Happening& deed) {
    if (deed.kind != GAME_EVENT_TYPE_CAMPAIGN) return;
    const auto* row = FindIn(triggers.Rows(), deed.id, &ResCampaignTrigger::node);
    auto& fired = player.Change<MSG_PLAYER_DATA_RSP>().campaignFinishTriggers;
    if (!row || Contains(fired, row->id, &CampaignTriggerRecord::id)) return;
    fired.push_back({.id = row->id, .time = NowMilliseconds()});
    player.Send<MSG_EVENT_CAMPAIGN_TRIGGER>({.record = fired.back()});
}};
} // namespace

bool IsOffered(const Player& player, std::string_view package)
{
    for (const CampaignTriggerRecord& record : player.Get<MSG_PLAYER_DATA_RSP>().campaignFinishTriggers) {
        const ResCampaignTrigger& row = triggers.Get(record.id);
        if (row.Holds(package) && NowMilliseconds() < OfferEnd(record.time, row.activeHour)) return true;
    }
    // After the victory at this node the first two are shown even if their condition isn't met yet.
    if (triggers.Get(1).Holds(package) && HasWon(player, kPromptNode.Get())) return true;
    return std::ranges::any_of(timely.Rows(), [&](const ResTimelyTrigger& row) {
        return row.activePackage == package && row.DaysLeft(DaysOf(player));
    });
}

// ---- for one alone

void OfferPowerUp(Player& player, std::string_view whom)
{
    MsgPlayerDataRsp& data = player.Change<MSG_PLAYER_DATA_RSP>();
    const auto* troop = FindIn(data.troops, whom, [](const TroopInfo& one) { return one.index.Get(); });
    const bool isGreat = !troop || troops.Get(troop->type).DefaultStarRating > 2;
    auto& offers = data.heroPowerUpRecords;
    if (!isGreat || !HasWon(player, kFrom.Get()) || Contains(offers, whom, &HeroPowerUpPackageRecord::packageHeroId)) return;
    offers.push_back({.time = NowMilliseconds(), .packageHeroId = whom});
    player.Send<MSG_EVENT_HERO_POWER_UP_TRIGGER>({.record = {offers.back()}});
}

bool IsPowerUp(std::string_view package)
{
    return std::ranges::any_of(
        powerUps.Rows(), [&](const ResRankItemPackage& row) { return row.PackageId1 == package || row.PackageId2 == package; });
}

bool IsOfferedFor(const Player& player, std::string_view whom, std::string_view package)
{
    const MsgPlayerDataRsp& data = player.Get<MSG_PLAYER_DATA_RSP>();
    const auto& offers = data.heroPowerUpRecords;
    const auto* offer = FindIn(offers, whom, &HeroPowerUpPackageRecord::packageHeroId);
    const auto* troop = FindIn(data.troops, whom, [](const TroopInfo& one) { return one.index.Get(); });
    const auto* hero = FindIn(data.heroInfo, whom, [](const MsgHeroInfo& one) -> std::string_view { return one.heroInfo->id; });
    if (!offer || powerUps.Rows().size() < 2 || Contains(offer->packagePurchased, package)) return false;
    const ResRankItemPackage& row = powerUps.Rows()[troop ? 1 : 0];
    const bool isHis = row.PackageId1 == package || (!troop && row.PackageId2 == package);
    const bool canRise = troop ? troop->star < TROOP_MAX_STAR
                               : hero && (package != row.PackageId1 || hero->heroInfo->colorRank < HERO_MAX_COLOR);
    return isHis && canRise && NowMilliseconds() < OfferEnd(offer->time, row.activeHour);
}

void PowerUpBought(Player& player, std::string_view whom, std::string_view package)
{
    for (HeroPowerUpPackageRecord& offer : player.Change<MSG_PLAYER_DATA_RSP>().heroPowerUpRecords)
        if (offer.packageHeroId == whom) {
            offer.packagePurchased.emplace_back(package);
            player.Send<MSG_EVENT_HERO_POWER_UP_TRIGGER>({.record = {offer}});
        }
}

} // namespace kelmor::practice
