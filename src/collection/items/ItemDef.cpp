#include "collection/items/ItemDef.h"

#include "collection/heroes/HeroTables.h"
#include "collection/runes/RuneMgr.h"
#include "config/AbTest.h"
#include "config/Configurations.h"
#include "config/SheetTable.h"
#include "engine/Find.h"
#include "engine/Numbers.h"

#include <algorithm>

namespace kelmor
{

using namespace proto;

namespace
{
const Setting<std::string> kHero{"WildCardHeroStone", ""}, kTroop{"WildCardTroopStone", ""}, kUnit{"WildCardUnitStone", ""},
    kMagic{"WildCardMagicStone", ""};
const Setting<std::string> kRaidTicket{"Raid Ticket Item", ""}, kChallengeTicket{"Challenge Ticket Item", ""},
    kFortuneBadge{"FortuneTeller Badge Item", ""}, kAllianceBadge{"Alliance Badge Item", ""},
    kSiegeBadge{"Siege Badge Item", ""}, kUnbindTicket{"UnbindTicketName", ""}, kCatalyst{"TroopCatalyst", "TroopCatalyst"};
const Setting<int> kRewardCount{"SimpleRewardCount", 0};

void DescribeRewards(Columns<ResSimpleReward>& part)
{
    part("Reward {}", &ResSimpleReward::thing).Needed();
    part("Reward Qty {}", &ResSimpleReward::count);
    if (part->count < 1) part.LeaveOut();
}

template <class Package>
void DescribePackage(Columns<Package>& column)
{
    column("Package", &Package::id).Needed().Key();
    if constexpr (requires { &Package::day; }) column("Day", &Package::day).Key();
    column("ab group id", &Package::abGroupId).TestGroup();
    column("Loot Table", &Package::loot);
    column.Numbered(1, kRewardCount, &Package::rewards, &DescribeRewards);
}

void DescribeFrame(Columns<ItemFrameRank>& column)
{
    column("Rank", &ItemFrameRank::rank).Key();
    column("Color", &ItemFrameRank::color);
}

SheetTable<ItemDef> s_items{"ItemDef", &DescribeItem};
SheetTable<ResChestInfo> s_chests{"ChestInfo", &DescribeChest};
SheetTable<ResMonthlyPackage> s_months{"MonthlyPackage", &DescribePackage<ResMonthlyPackage>};
SheetTable<ResPenpetualPackage> s_perpetual{"PerpetualPackage", &DescribePackage<ResPenpetualPackage>};
SheetTable<ItemFrameRank> s_frames{"ItemFrameRank", &DescribeFrame, {.from = 0, .to = ItemMgr::ITEM_MAX_FRAME_RANK - 1}};

// Derived from the sheet of items when it is loaded.
struct Recipes
{
    TextMap<std::string> made; // the crafted item, by its component
    Recipes()
    {
        for (const ItemDef& item : s_items)
            if (!item.shard.empty()) made.insert_or_assign(item.shard, item.id);
    }
};
Session<Recipes> s_recipes;
} // namespace

const ItemDef* ItemMgr::GetInfo(std::string_view id) { return s_items.Find(id); }
const std::vector<ItemDef>& ItemMgr::All() { return s_items.Rows(); }
const ItemDef* ItemMgr::GetCrafted(std::string_view component)
{
    const auto made = s_recipes->made.find(component);
    return made == s_recipes->made.end() ? nullptr : GetInfo(made->second);
}

void ItemMgr::Init()
{
    s_items.Load();
    s_chests.Load();
}

bool ItemMgr::IsHeroWildcard(const ItemDef& item) { return item.id == kHero.Get(); }
bool ItemMgr::IsTroopWildcard(const ItemDef& item) { return item.id == kTroop.Get(); }
bool ItemMgr::IsUnitWildcard(const ItemDef& item) { return item.id == kUnit.Get(); }
bool ItemMgr::IsMagicWildcard(const ItemDef& item) { return item.id == kMagic.Get(); }
bool ItemMgr::IsItemRaidTicket(std::string_view id) { return id == kRaidTicket.Get(); }
bool ItemMgr::IsItemChallengeTicket(std::string_view id) { return id == kChallengeTicket.Get(); }
bool ItemMgr::IsItemFortunetellerBadge(std::string_view id) { return id == kFortuneBadge.Get(); }
bool ItemMgr::IsItemAllianceBadge(std::string_view id) { return id == kAllianceBadge.Get(); }
bool ItemMgr::IsRuneUnbindTicketOrTroopCatalyst(std::string_view id)
{
    return id == kUnbindTicket.Get() || id == kCatalyst.Get();
}
bool ItemMgr::IsItemSiegeBadge(std::string_view id) { return id == kSiegeBadge.Get(); }
bool ItemMgr::IsItemChestKey(std::string_view id)
{
    return id.empty() || std::ranges::any_of(GetAllChestInfo(), [&](const ResChestInfo* row) { return row->keyItemId == id; });
}

// ---- chests

const ResChestInfo* ItemMgr::GetChestInfo(std::string_view id) { return s_chests.Find(id); }
std::vector<const ResChestInfo*> ItemMgr::GetAllChestInfo()
{
    std::vector<const ResChestInfo*> chests;
    for (const ResChestInfo& row : s_chests) {
        const bool isForPlayer = row.abGroupId.empty() || row.abGroupId == AbTestMgr::LocalAbId();
        if (isForPlayer && s_chests.Find(row.id) == &row) chests.push_back(&row);
    }
    return chests;
}

const ItemFrameRank* ItemMgr::GetItemFrameInfo(int rank) { return s_frames.Find(rank); }

// ---- packages

int ItemMgr::GetMonthlyPackageDay(std::string_view id)
{
    int last = 0;
    for (const ResMonthlyPackage& row : s_months)
        if (row.id == id) last = std::max(last, row.day);
    return last;
}

const ResMonthlyPackage* ItemMgr::GetMonthlyPackage(std::string_view id, int day) { return s_months.Find(id, day); }

std::vector<GameThingInfo> ItemMgr::GetTotalRewardsOfMonthlyPackage(std::string_view id)
{
    std::vector<ResSimpleReward> total;
    const auto add = [&](const std::vector<ResSimpleReward>& rewards) {
        for (const ResSimpleReward& part : rewards) {
            auto* known = FindIn(total, part.thing, &ResSimpleReward::thing);
            (known ? *known : total.emplace_back(part.thing, 0)).count += part.count;
        }
    };
    for (const ResMonthlyPackage& row : s_months)
        if (row.id == id && s_months.Find(row.id, row.day) == &row) add(row.rewards);
    if (const ResPenpetualPackage* row = s_perpetual.Find(id)) add(row->rewards);
    std::vector<GameThingInfo> things;
    for (const ResSimpleReward& part : total)
        if (auto thing = GameThingGen(part.count, part.thing)) things.push_back(std::move(*thing));
    return things;
}

std::optional<GameThingInfo> GameThingGen(int count, std::string_view name)
{
    static constexpr GameThing kCurrencies[] = {GameGemCurrency,     GameGoldCurrency, GameFoodCurrency,  GameAbilityCurrency,
                                                GamePvpTicket,       GameWarToken,     GameSiegeCurrency, GameRelicCoinCurrency,
                                                GameTournamentToken, GameStarCurrency};
    for (const GameThing currency : kCurrencies)
        if (name == EnumName(currency)) return GameThingInfo{.thing = currency, .count = count};
    if (ItemMgr::GetInfo(name)) return GameThingInfo{.thing = GameItem, .count = count, .key = std::string(name)};
    if (const HeroDef* hero = HeroTables::GetDef(name))
        return GameThingInfo{.thing = GameHero, .count = count, .key = hero->id};
    if (RuneMgr::GetRuneGenTemplate(name)) return GameThingInfo{.thing = GameRune, .count = 1, .key = std::string(name)};
    return {};
}

} // namespace kelmor
