#include "shop/PowerUpPackages.h"

#include "collection/heroes/HeroMgr.h"
#include "collection/items/ItemDef.h"
#include "collection/troops/TroopOverrideMgr.h"
#include "collection/troops/TroopTables.h"
#include "config/Configurations.h"
#include "config/SheetTable.h"
#include "engine/Find.h"
#include "player/Player.h"
#include "shop/OfferRows.h"
#include "shop/PromotionDialogs.h"

namespace kelmor
{

using namespace proto;

namespace
{
SheetTable<ResRankItemPackage> s_rows{"HeroPowerUpPackage", &DescribeRankItemPackage};
const Setting<bool> kForHeroes{"CanBuyHeroPowerUpPackage", false}, kForTroops{"CanBuyTroopPowerPackage", true};
constexpr int kGreatTroop = 3; // stars that such soldiers begin with

const ResRankItemPackage* RowFor(bool isTroop)
{
    const std::size_t place = isTroop ? 1 : 0;
    return place < s_rows.Rows().size() ? &s_rows.Rows()[place] : nullptr;
}

bool CanRise(std::string_view id, GameThing how)
{
    Player& player = Me();
    if (how == GameHeroRank) {
        const auto hero = player.Get<HeroMgr>().Find(id);
        return hero && hero->info.colorRank < HERO_MAX_COLOR;
    }
    const TroopInfo* troop = how == GameTroopStar ? player.Get<TroopOverrideMgr>().GetTroopInfo(id) : nullptr;
    return !troop || troop->star < TROOP_MAX_STAR;
}
} // namespace

void PowerUpPackageMgr::Load() { s_rows.Load(); }

// An offer that is known already keeps its time.
void PowerUpPackageMgr::Learn(const std::vector<HeroPowerUpPackageRecord>& records)
{
    for (const HeroPowerUpPackageRecord& record : records) {
        auto* known = FindIn(m_records, record.packageHeroId, &HeroPowerUpPackageRecord::packageHeroId);
        if (!known)
            m_records.push_back(record);
        else
            known->packagePurchased = record.packagePurchased;
    }
    OnChanged();
}

std::optional<PowerUpOffer> PowerUpPackageMgr::Find(std::string_view id) const
{
    const auto* record = FindIn(m_records, id, &HeroPowerUpPackageRecord::packageHeroId);
    if (!record) return {};
    PowerUpOffer offer{.id = std::string(id)};
    if (const HeroDef* hero = HeroMgr::GetDef(id)) {
        if (!kForHeroes) return {};
        offer.name = hero->DisplayName;
        offer.rarity = hero->LocTagRarityDesc;
        offer.portrait = HeroMgr::GetPortrait(*hero, 0);
        offer.model = HeroMgr::GetModel(*hero, 1, 0);
        offer.rarityIcon = hero->RarityIcon;
        offer.relic = ItemMgr::GetHeroStoneId(id);
    } else {
        const TroopInfo* troop = Me().Get<TroopOverrideMgr>().GetTroopInfo(id);
        if (!kForTroops || !troop) return {};
        const TroopOverrideData& kind = GetTroopOverrideData(troop->type);
        if (kind.DefaultStarRating < kGreatTroop) return {};
        offer.name = kind.LocTagName;
        offer.rarity = kind.LocTagRarityDesc;
        offer.portrait = kind.Portrait;
        offer.model = kind.MainPrefab;
        offer.rarityIcon = kind.RarityIcon;
        offer.relic = ItemMgr::GetHeroStoneId(kind.Name);
        offer.isTroop = true;
    }
    const ResRankItemPackage* row = RowFor(offer.isTroop);
    if (!row) return {};
    offer.leftTime = static_cast<int>(OfferEnd(record->time, row->activeHour) / 1000 - KUtility::NowSecond());
    if (offer.leftTime <= 0) return {};
    offer.packages = {row->PackageId1};
    if (!offer.isTroop) offer.packages.push_back(row->PackageId2);
    return offer;
}

bool PowerUpPackageMgr::IsThere(std::string_view id, std::string_view package) const
{
    const ResPremiumPackage* row = PremiumShopMgr::GetPremiumPackage(package);
    const auto* record = FindIn(m_records, id, &HeroPowerUpPackageRecord::packageHeroId);
    return row && record && !Contains(record->packagePurchased, package) &&
           std::ranges::all_of(row->things, [&](const GameThingInfo& thing) { return CanRise(id, thing.thing); });
}

std::vector<UICommonBuffInfo> PowerUpPackageMgr::GetBuffs() const
{
    if (!kForHeroes) return {};
    std::vector<UICommonBuffInfo> offers;
    for (const HeroPowerUpPackageRecord& record : m_records) {
        const auto offer = Find(record.packageHeroId);
        if (!offer ||
            std::ranges::none_of(offer->packages, [&](const std::string& package) { return IsThere(offer->id, package); }))
            continue;
        offers.push_back({.Id = offer->id,
                          .icon = offer->portrait,
                          .leftTime = offer->leftTime,
                          .locDesc = Text("PREMIUM/HERO_POWER_UP_PACK", {offer->name.Shown()}),
                          .showIconFrame = true,
                          .enterCallback = [](const std::string& id) { Instance().Open(id); }});
    }
    return offers;
}

void PowerUpPackageMgr::Open(const std::string& id) const
{
    const auto offer = Find(id);
    if (!offer) return;
    ShowDialog(offer->isTroop ? "TroopPowerUp" : "PromotionRankItem",
               UIPromotionPackagesInfo{.title = Text("PREMIUM/HERO_POWER_UP_PACK", {offer->name.Shown()}),
                                       .packages = offer->packages,
                                       .end = Deadline::After(offer->leftTime),
                                       .forWhom = id});
}

} // namespace kelmor
