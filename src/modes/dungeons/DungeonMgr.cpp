/*
 * Joins the dungeon sheets with the player's records and answers questions about price, free days,
 * unlocking and the rows of the list. UpdateDungeons and UpdateDungeon write the records to
 * s_dungeons and then raise onDungeonListUpdate, which the screens follow. Prices, free days and
 * tries left are worked out from the records and UserDays at each call and not stored, so they
 * change at local midnight without an update.
 */
#include "modes/dungeons/DungeonMgr.h"

#include "collection/runes/RuneMgr.h"
#include "config/Configurations.h"
#include "config/SheetTable.h"
#include "core/Lessons.h"
#include "engine/Find.h"
#include "modes/campaign/CampaignMgr.h"

namespace kelmor
{
using namespace proto;

namespace
{
const SheetTable<ResDungeonDef> kDefs{"DungeonDef", &DescribeDungeon};
const SheetTable<ResDungeonTier> kTiers{"DungeonTierDef", &DescribeDungeonTier};
const SheetTable<ResDungeonStage> kStages{"DungeonStageDef", &DescribeDungeonStage};
const Setting<std::string> kUnlock{"ROL unlock PVE node", ""};
const Setting<int> kTries{"DungeonCycleTryChance", 0};
constexpr const char* kLesson = "RolFirstTimeEnd";

Session<TextMap<Dungeon>> s_dungeons;
} // namespace

kelmor::Event<> DungeonMgr::onDungeonListUpdate;

void DungeonMgr::Init()
{
    for (const ResDungeonDef& def : kDefs)
        if (!def.preCampaignsOverride.empty()) CampaignMgr::Require(NodeOf(def.defId), def.preCampaignsOverride);
}

const std::vector<ResDungeonDef>& DungeonMgr::AllDungeonDefs() { return kDefs.Rows(); }
const ResDungeonDef* DungeonMgr::GetDungeonDef(std::string_view id) { return kDefs.Find(std::string(id)); }
const ResDungeonTier* DungeonMgr::GetDungeonTier(std::string_view id, int tier) { return kTiers.Find(std::string(id), tier); }
const ResDungeonTier* DungeonMgr::GetDungeonTier(std::string_view realmId)
{
    return FindIn(kTiers.Rows(), realmId, &ResDungeonTier::realmId);
}
const ResDungeonStage* DungeonMgr::GetDungeonStage(std::string_view id, int tier, int stage)
{
    return kStages.Find(std::string(id), tier, stage);
}
// Init and IsUnlocked must use the same node name, or a requirement would be set on one node and
// tested on another.
std::string DungeonMgr::NodeOf(std::string_view id) { return UniqueNodeName(id, CampaignDifficultyUnknown); }

// ---- the player's

const Dungeon* DungeonMgr::Item(std::string_view id)
{
    // The pointer leads into the map and dangles after the next UpdateDungeons, which clears it.
    // Look the record up again after a wait instead of keeping it.
    const auto found = s_dungeons->find(id);
    return found == s_dungeons->end() ? nullptr : &found->second;
}
void DungeonMgr::UpdateDungeons(std::vector<Dungeon> all)
{
    // The new set replaces the old one, so a dungeon missing from it loses its record and shows as
    // locked in the list.
    s_dungeons->clear();
    // The key is built before the assignment moves the record's contents away. If an id comes
    // twice, the later record stays.
    for (Dungeon& one : all) (*s_dungeons)[std::string(one.defId)] = std::move(one);
    onDungeonListUpdate();
}
void DungeonMgr::UpdateDungeon(const Dungeon& one)
{
    (*s_dungeons)[std::string(one.defId)] = one;
    onDungeonListUpdate();
}

// A null record or an unknown tier gives kNoCost, so it never passes for a free try. Example: two
// dungeons are open, today is Wednesday (3) and the tier's free days hold 3. With no try today and
// the free one unused the price is 0; after one try it is CostOf(1).
int DungeonMgr::GetFoodCost(const Dungeon* dungeon)
{
    const ResDungeonTier* tier = dungeon ? GetDungeonTier(dungeon->defId, dungeon->tier) : nullptr;
    if (!tier) return kNoCost;
    return DungeonCost(*tier, {UserDays(), *dungeon}, GetUnlockCount());
}

// Looks at the weekday alone, so it stays true after the free try is used. Only GetFoodCost tells
// whether the next try is free.
bool DungeonMgr::IsFreeDay(const Dungeon& dungeon)
{
    const ResDungeonTier* tier = GetDungeonTier(dungeon.defId, dungeon.tier);
    return tier && tier->IsFreeDay(DungeonDay(UserDays(), dungeon).weekday);
}

bool DungeonMgr::Notify()
{
    return std::ranges::any_of(*s_dungeons, [](const auto& entry) { return GetFoodCost(&entry.second) == 0; });
}

bool DungeonMgr::IsUnlocked(std::string_view id) { return CampaignMgr::Instance().CanDoCampaign(NodeOf(id)); }
// Asks the campaign about each definition at every call. The exact number matters to DungeonCost:
// at 1 the daily free try does not depend on the weekday.
int DungeonMgr::GetUnlockCount()
{
    return static_cast<int>(std::ranges::count_if(kDefs, [](const ResDungeonDef& def) { return IsUnlocked(def.defId); }));
}
const ResDungeonDef* DungeonMgr::GetUnlockDef(std::string_view node)
{
    // Both conditions are needed: a dungeon that requires nodes A and B is not returned after A
    // while B is still to be won. A dungeon without an override never matches.
    return FindIn(kDefs, [&](const ResDungeonDef& def) { return def.CheckPreCampaign(node) && IsUnlocked(def.defId); });
}
bool DungeonMgr::IsDungeonListEnable()
{
    return CampaignRecords::IsCampaignFinished(kUnlock.Get()) && Lessons::IsDone(kLesson);
}

std::vector<UIRolListItemInfo> DungeonMgr::GetRolList()
{
    std::vector<UIRolListItemInfo> list;
    for (const ResDungeonDef& def : kDefs) {
        // The defaults describe a dungeon without a record: locked, tier 1, all tries left. The
        // reference holds only until the next emplace_back, which may move the rows.
        UIRolListItemInfo& row = list.emplace_back(UIRolListItemInfo{
            .rolId = def.defId, .icon = def.iconModel, .name = def.locTagName, .triesValue = kTries, .triesCapacity = kTries});
        const Dungeon* dungeon = Item(def.defId);
        if (!dungeon) continue;
        row.tier = dungeon->tier;
        // With 3 tries a day and 2 made today, 1 is left; a count above the limit gives 0, not a
        // negative number.
        row.triesValue = std::max(kTries - DungeonDay(UserDays(), *dungeon).tries, 0);
        // Here a row opens because a record exists; IsUnlocked is not asked.
        row.locked = false;
        row.isFree = GetFoodCost(dungeon) == 0;
        row.isBonus = IsFreeDay(*dungeon);
        if (const ResDungeonTier* tier = GetDungeonTier(def.defId, dungeon->tier))
            for (const std::string& set : tier->runeIcons)
                row.runes += (row.runes.empty() ? "" : ", ") + Text(RuneMgr::GetSetDef(set).name).Shown();
    }
    return list;
}

Outcome<Answer> DungeonMgr::SendDungeonQueryReq(std::vector<std::string> ids)
{
    // Ids passed in are sent as they are, without a test whether they are unlocked.
    if (ids.empty())
        for (const ResDungeonDef& def : kDefs)
            if (IsUnlocked(def.defId)) ids.push_back(def.defId);
    MsgDungeonQueryReq request;
    for (const std::string& id : ids) request.open.emplace_back(id);
    return Send<MSG_DUNGEON_QUERY_REQ>(std::move(request));
}

} // namespace kelmor
