#pragma once

#include "config/SheetColumns.h"
#include "engine/Color.h"
#include "engine/Find.h"
#include "engine/Log.h"
#include "proto/city.pb.h"
#include "proto/collection.pb.h"

#include <algorithm>
#include <array>

// Rows of the sheets that define heroes and the cost of upgrades. Stats are calculated in HeroStats.h.
namespace kelmor
{

inline constexpr int HERO_MAX_LEVEL = 99, HERO_MAX_COLOR = 13, HERO_MAX_STAR = 5;
inline constexpr int COLOR_RANK_MAX = 21;          // ranks 0 to 20
inline constexpr int HERO_ABILITY_SLOT_NUMBER = 5; // slot 0 is the basic attack
inline constexpr int HERO_MODEL_LEVEL_COUNT = 5;

inline bool SaysYes(std::string_view cell) { return ToUpper(cell).find('Y') != std::string::npos; }

// The sheet "HeroDef": all army leaders, with enemies and towers. Texts are keys.
struct HeroDef
{
    std::string id;
    std::string tag; // tab of the hero list
    proto::UnitType type{};
    int defaultStarRating = 1;                 // of a new hero
    std::string SoldierPrefab, soldierAbility; // for heroes without a troop
    std::vector<std::string> ability;          // by slot
    std::string heroStatID, heroColorPromotionID;
    std::string portrait;
    std::vector<std::string> model; // by star
    std::string bustModel, torsoModel;
    std::string gameName, DisplayName, Profession, Description, Story, Preamble;
    std::string FootstepSound, VictorySound, DeathSound;
    std::string RoleIcon, RarityIcon, LocTagRarityDesc;
    bool inCitadel = false, inTournament = false;
    std::string ZendeskTopic, Specialization, RoleEggName;
    std::string Race, ProfessionId, ProfessionId1;
    std::vector<proto::MissionHeroTagType> TagTypeList;
    bool triggerEnemyDeathBuff = true;

    bool IsTower() const { return EqualsIgnoringCase(tag, "tower"); }
};

inline void DescribeHero(Columns<HeroDef>& column)
{
    column.Category(&HeroDef::tag);
    column->tag = ToUpper(column->tag);
    column("Identifier", &HeroDef::id).Needed().Key();
    column("Hero Class", &HeroDef::type, Match::Contains);
    column("DefaultStarRating", &HeroDef::defaultStarRating);
    column("Soldier Prefab", &HeroDef::SoldierPrefab);
    column("Soldier Ability", &HeroDef::soldierAbility);
    column->ability.push_back(column.Get<std::string>("DefaultAbility"));
    column.Numbered(1, HERO_ABILITY_SLOT_NUMBER - 1, "GameAbility {}", &HeroDef::ability);
    column("HeroStats", &HeroDef::heroStatID);
    column("ColorPromotion", &HeroDef::heroColorPromotionID);
    column("Portrait", &HeroDef::portrait);
    column.Numbered(1, HERO_MODEL_LEVEL_COUNT, "Commander Prefab {}", &HeroDef::model);
    column("Bust Prefab", &HeroDef::bustModel);
    column("Torso Prefab", &HeroDef::torsoModel);
    column("GAME NAME", &HeroDef::gameName);
    column("LocTagName", &HeroDef::DisplayName);
    column("LocTagProfession", &HeroDef::Profession);
    column("LocTagDesc", &HeroDef::Description);
    column("LocTagStory", &HeroDef::Story);
    column("LocTagPreamble", &HeroDef::Preamble);
    column("Commander Footstep Sound", &HeroDef::FootstepSound);
    column("Victory Sound", &HeroDef::VictorySound);
    column("Death Sound", &HeroDef::DeathSound);
    column("Role Icon", &HeroDef::RoleIcon);
    column("RarityIcon", &HeroDef::RarityIcon);
    column("LocTagRarityDesc", &HeroDef::LocTagRarityDesc);
    const auto isYes = [&](const char* heading) { return SaysYes(column.Get<std::string>(heading)); };
    column->inCitadel = isYes("In Citadel");
    column->inTournament = isYes("In Tournament");
    column("ZendeskTopic", &HeroDef::ZendeskTopic);
    column("Specialization", &HeroDef::Specialization);
    column("RoleEggName", &HeroDef::RoleEggName);
    column("Race", &HeroDef::Race);
    column("Profession", &HeroDef::ProfessionId);
    column("Profession1", &HeroDef::ProfessionId1);
    for (const std::string& tag : Split(column.Get<std::string>("HeroMissionTag"), ';'))
        column->TagTypeList.push_back(tag.empty() ? proto::HERO_TAG_NONE
                                                  : GlobalConfig::ParseContainEnum<proto::MissionHeroTagType>(tag));
    const auto trigger = column.Get<std::string>("TriggerDeathBuff");
    column->triggerEnemyDeathBuff = trigger.empty() || EqualsIgnoringCase(trigger, "true");
}

// The sheet "HeroSkinDef": other looks of heroes.
struct HeroSkinDef
{
    std::string id, heroId;
    int skinSlot = 0;
    std::string prefab, torsoModel, icon;
    std::vector<std::string> overrideFXPack; // by ability slot; empty: the usual effects
};

inline void DescribeSkin(Columns<HeroSkinDef>& column)
{
    column("Identifier", &HeroSkinDef::id).Needed();
    column("HeroId", &HeroSkinDef::heroId).Key();
    column("SkinSlot", &HeroSkinDef::skinSlot).Key();
    column("Commander Prefab", &HeroSkinDef::prefab);
    column("Torso Prefab", &HeroSkinDef::torsoModel);
    column("Icon", &HeroSkinDef::icon);
    column->overrideFXPack.push_back(column.Get<std::string>("DefaultAbility FXPack"));
    column.Numbered(1, HERO_ABILITY_SLOT_NUMBER - 1, "Ability {} FXPack", &HeroSkinDef::overrideFXPack);
}

// The sheet "HeroRaceInfo": what heroes of a race give each other.
struct HeroRaceInfo
{
    std::string Id, Icon, LocalName, LocalDesc;
    std::string Ability, TroopAbility;
    int AbilityLevel = 0, TroopAbilityLevel = 0;
    std::string wildStoneId; // can be used as a stone of any hero of the race
};

inline void DescribeRace(Columns<HeroRaceInfo>& column)
{
    column("Identifier", &HeroRaceInfo::Id).Key();
    column("Icon", &HeroRaceInfo::Icon);
    column("Local Name", &HeroRaceInfo::LocalName);
    column("Local Desc", &HeroRaceInfo::LocalDesc);
    column("Ability", &HeroRaceInfo::Ability);
    column("Ability Level", &HeroRaceInfo::AbilityLevel);
    column("Troop Ability", &HeroRaceInfo::TroopAbility);
    column("Troop Ability Level", &HeroRaceInfo::TroopAbilityLevel);
    column("WildStoneId", &HeroRaceInfo::wildStoneId);
}

struct HeroProfessionInfo
{
    std::string Id, Ability;
};

inline void DescribeProfession(Columns<HeroProfessionInfo>& column)
{
    column("Identifier", &HeroProfessionInfo::Id).Key();
    column("Ability", &HeroProfessionInfo::Ability);
}

// The sheet "HeroProprietaryStone": stones for the heroes of one race.
struct HeroProprietaryStoneInfo
{
    std::string itemId, raceId;
};

inline void DescribeProprietaryStone(Columns<HeroProprietaryStoneInfo>& column)
{
    column("ItemId", &HeroProprietaryStoneInfo::itemId).Key();
    column("Identifier", &HeroProprietaryStoneInfo::raceId);
}

// The sheet "HeroXpInfo": experience for the next level.
struct HeroXpRow
{
    int level = 0;
    int exp = 0;
};

inline void DescribeHeroXp(Columns<HeroXpRow>& column)
{
    column("Level", &HeroXpRow::level); // only to be checked: a row's place is its level
    column("Xp To Next Level", &HeroXpRow::exp);
}

// The sheet "HeroStarInfo". Costs are stones of the hero.
struct HeroStarInfo
{
    int star = 0;
    int unlockCost = 0; // stones for summoning a hero that starts with this star
    int cost = 0;       // to reach it
    float growthModifier = 0;
    int tokenConvert = 1; // stones received instead of a hero that the player already owns
};

inline void DescribeHeroStar(Columns<HeroStarInfo>& column)
{
    column("Rarity Rank", &HeroStarInfo::star).Key();
    column("Unlock Cost", &HeroStarInfo::unlockCost);
    column("Token Cost", &HeroStarInfo::cost);
    column("GrowthRateModifier", &HeroStarInfo::growthModifier);
    column("Token Convert Min", &HeroStarInfo::tokenConvert);
}

// The sheet "HeroColorDef": equipment needed at a rank to reach the next one. HeroStats.h adds its bonuses.
struct HeroColorNeeds
{
    std::string index; // heroes with the same index share their ranks
    int colorRank = 0;
    std::vector<std::string> items; // by slot, from 1
};

template <std::derived_from<HeroColorNeeds> Row>
void DescribeColorNeeds(Columns<Row>& column)
{
    constexpr std::string Row::* kIndex = &Row::index;
    constexpr int Row::* kRank = &Row::colorRank;
    constexpr std::vector<std::string> Row::* kItems = &Row::items;
    column("Index", kIndex).Key();
    column("Color Rank", kRank).Key();
    if (column->colorRank < 0 || column->colorRank >= COLOR_RANK_MAX) {
        LogError("HeroColorRank.COLOR_RANK_MAX reached: Index={}, ColorRank={}", column->index, column->colorRank);
        column.LeaveOut();
    }
    column.Numbered(1, ToGap, "Ingredient {} Req", kItems);
}

// The sheet "HeroColorInfo": a rank's look, the gold for the next rank, and the number of soldiers.
struct HeroColorInfo
{
    int id = -1;
    std::string colorText, rankName, localTagRankName, localTagRankLevel;
    int promotionCost = 0;
    std::string FrameAsset, CornerAsset;
    Color FrameColor = kWhite, CornerColor = kWhite;
    int infCap = 0, arcCap = 0, cavCap = 0;
};

inline void DescribeHeroColor(Columns<HeroColorInfo>& column)
{
    column("Identifier", &HeroColorInfo::id).Key();
    column("Color Text", &HeroColorInfo::colorText);
    column("Rank Name", &HeroColorInfo::rankName);
    column("LocalTagRankName", &HeroColorInfo::localTagRankName);
    column("LocalTagRankLevel", &HeroColorInfo::localTagRankLevel);
    column("PromotionCost", &HeroColorInfo::promotionCost);
    column("Frame Asset", &HeroColorInfo::FrameAsset);
    column("Frame Color", &HeroColorInfo::FrameColor);
    column("Corner Asset", &HeroColorInfo::CornerAsset);
    column("Corner Color", &HeroColorInfo::CornerColor);
    column("Infantry Capacity", &HeroColorInfo::infCap);
    column("Archer Capacity", &HeroColorInfo::arcCap);
    column("Cavalry Capacity", &HeroColorInfo::cavCap);
}

// The sheet "AbilityLeveling": the cost of raising an ability to this level.
struct HeroAbilityLevelingDef
{
    int level = -1;
    std::vector<int> cost; // by slot, from 1
    int GetApCost(int slot) const
    {
        return slot >= 1 && slot <= static_cast<int>(cost.size()) ? cost[std::size_t(slot) - 1] : 0;
    }
};

inline void DescribeAbilityLeveling(Columns<HeroAbilityLevelingDef>& column)
{
    column("Level", &HeroAbilityLevelingDef::level).Key();
    column.Numbered(1, HERO_ABILITY_SLOT_NUMBER - 1, "Ability {} Cost", &HeroAbilityLevelingDef::cost);
}

// The sheet "AbilityUnlock": the rank at which a slot is unlocked.
struct HeroAbilityUnlockDef
{
    int color = -1;
    int unlock = -1; // the slot
};

inline void DescribeAbilityUnlock(Columns<HeroAbilityUnlockDef>& column)
{
    column("Unlock", &HeroAbilityUnlockDef::unlock).Key();
    column("Color", &HeroAbilityUnlockDef::color);
}

// ---- rules that the game and its server share

// A hero that has just been summoned.
inline proto::MemHero NewHero(std::string_view id, int star)
{
    return {.id = std::string(id),
            .level = 1,
            .colorRank = 1,
            .star = star,
            .abilityLevels = {1, 1, -1, -1, -1},
            .state = proto::HERO_STATE_READY};
}

// The highest slot that is unlocked at this rank.
template <class Table>
int HighestOpenSlot(const Table& slots, int colorRank)
{
    int open = 1;
    for (int slot = 1; slot < HERO_ABILITY_SLOT_NUMBER; ++slot) {
        const HeroAbilityUnlockDef* row = slots.Find(slot);
        if (!row || row->color > colorRank) break;
        open = slot;
    }
    return open;
}

// Raises the hero to the next rank. Uses up the equipment; newly unlocked abilities start at level 1.
template <class Table>
void Promote(proto::MemHero& hero, const Table& slots)
{
    hero.ingredients.clear();
    ++hero.colorRank;
    const auto open = static_cast<std::size_t>(HighestOpenSlot(slots, hero.colorRank));
    for (std::size_t slot = 1; slot <= open && slot < hero.abilityLevels.size(); ++slot)
        if (hero.abilityLevels[slot] < 0) hero.abilityLevels[slot] = 1;
}

// Whether the hero has all equipment for this rank, in any slot.
inline bool IsEquipped(const proto::MemHero& hero, const HeroColorNeeds& rank, int slots)
{
    if (static_cast<int>(rank.items.size()) < slots) return false;
    return std::all_of(rank.items.begin(), rank.items.begin() + slots,
                       [&](const std::string& item) { return Contains(hero.ingredients, item, &proto::HeroIngredient::item); });
}

} // namespace kelmor
