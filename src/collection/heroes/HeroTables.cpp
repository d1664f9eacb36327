/*
 * Answers questions about heroes from the design sheets, from definitions and looks to levels,
 * ranks, stars and abilities. LoadFromDesignSheets fills the tables and has to run first, because
 * the lookups only read them. Most lookups by hero id cut the id down to its definition first, so
 * that all instances of a hero share one row. Many results are pointers or references into the
 * tables, while a race is copied so that listeners can change it. Experience goes through
 * Levels(), which turns the steps of single levels into totals. The troop factor is session state
 * and comes from no sheet.
 */
#include "collection/heroes/HeroTables.h"

#include "collection/heroes/HeroStats.h"
#include "collection/runes/RuneMgr.h"
#include "config/Configurations.h"
#include "config/Session.h"
#include "config/SheetTable.h"
#include "core/DeviceProbe.h"
#include "engine/Find.h"
#include "engine/Numbers.h"

namespace kelmor
{
using namespace proto;

namespace
{
// The professions are one string separated by ';', so the setting can name several.
const Setting<std::string> kFlankProfession{"FlankProfession", "MeleeFighter"}, kAutoChessTag{"AutoChessHeroTag", "_AutoChess"};
const Setting<int> kSlotNumber{"HeroSlotNumber", 0};
const Setting<bool> kSoldiersWithoutInstancing{"GpuInstancingNotSupportedFallbackEnabled", false};

SheetTable<HeroDef> s_heroes{"HeroDef", &DescribeHero};
SheetTable<HeroSkinDef> s_skins{"HeroSkinDef", &DescribeSkin, {.repeated = Repeated::Refuse}};
SheetTable<HeroRaceInfo> s_races{"HeroRaceInfo", &DescribeRace};
SheetTable<HeroProfessionInfo> s_professions{"HeroProfessionInfo", &DescribeProfession};
SheetTable<HeroProprietaryStoneInfo> s_stones{"HeroProprietaryStone", &DescribeProprietaryStone};
SheetTable<HeroXpRow> s_levels{"HeroXpInfo", &DescribeHeroXp, {.tab = "Default"}};
SheetTable<HeroStarInfo> s_stars{"HeroStarInfo", &DescribeHeroStar, {.from = 1}};
SheetTable<HeroColorInfo> s_colors{"HeroColorInfo", &DescribeHeroColor, {.from = 1, .to = HERO_MAX_COLOR}};
SheetTable<HeroAbilityLevelingDef> s_abilityLevels{
    "AbilityLeveling", &DescribeAbilityLeveling, {.from = 1, .to = HERO_MAX_LEVEL}};
SheetTable<HeroAbilityUnlockDef> s_abilitySlots{
    "AbilityUnlock", &DescribeAbilityUnlock, {.from = 0, .to = HERO_ABILITY_SLOT_NUMBER - 1}};

struct State
{
    // Multiplies the soldiers of a rank's row; 1 leaves them as they are.
    float troopCapFactor = 1;
};
Session<State> s;

// Null after the last row.
const HeroXpRow* Level(int level)
{
    // Finds a row by its position, so level 1 is row 0. This gives the right row only while the
    // sheet lists its levels from 1 without gaps or repeats.
    const auto& rows = s_levels.Rows();
    return level >= 1 && level <= static_cast<int>(rows.size()) ? &rows[static_cast<std::size_t>(level) - 1] : nullptr;
}
} // namespace

void HeroTables::LoadFromDesignSheets()
{
    s_heroes.Load();
    LoadHeroStats();
    s_colors.Load();
    s_stars.Load();
    s_levels.Load();
    // Checks the order that Level() relies on, so it has to follow the loading of s_levels. With
    // the levels 1, 2, 4 it logs 3, and the rows stay as they are.
    for (int level = 1; const HeroXpRow* row = Level(level); ++level)
        if (row->level != level) LogError("HeroXpInfo: Level is not contiguous at ({})", level);
    s_abilityLevels.Load();
    s_abilitySlots.Load();
    s_skins.Load();
    s_races.Load();
    s_professions.Load();
    s_stones.Load();
}

// ---- definitions

const HeroDef* HeroTables::GetDef(std::string_view heroId) { return s_heroes.Find(GetDefIdFromHeroId(heroId)); }
const std::vector<HeroDef>& HeroTables::AllHeroDef() { return s_heroes.Rows(); }
bool HeroTables::IsHeroTower(std::string_view heroId)
{
    const HeroDef* def = s_heroes.Find(heroId);
    return def && def->IsTower();
}
bool HeroTables::IsFlankEnable(const HeroDef& def)
{
    return !def.ProfessionId.empty() && Contains(Split(kFlankProfession.Get(), ';'), def.ProfessionId);
}
bool HeroTables::IsAutoChessHero(const HeroDef& def)
{
    // The tag may stand anywhere in the id, not only at its end.
    return !def.id.empty() && def.id.find(kAutoChessTag.Get()) != std::string::npos;
}

double HeroTables::GetScale(std::string_view heroId, std::string_view runeStatId)
{
    const HeroDef* def = GetDef(heroId);
    // An unknown hero gets the neutral weight 1.
    return def ? RuneMgr::GetHeroWeight(runeStatId, def->Specialization) : 1;
}

std::optional<HeroRaceInfo> HeroTables::GetHeroRaceInfo(std::string_view race)
{
    const HeroRaceInfo* row = s_races.Find(race);
    if (!row) return {};
    // Listeners change this copy and not the sheet's row, so their changes must be made again at
    // each call. GetWildStoneByRace reads the row itself and doesn't ask them.
    HeroRaceInfo today = *row;
    OnRaceAsked(today);
    return today;
}
const HeroProfessionInfo* HeroTables::GetHeroProfessionInfo(std::string_view profession)
{
    return s_professions.Find(profession);
}
std::string HeroTables::GetWildStoneByRace(std::string_view race) { return s_races.Get(race).wildStoneId; }
const HeroProprietaryStoneInfo* HeroTables::GetHeroProStoneInfo(std::string_view item) { return s_stones.Find(item); }
std::string HeroTables::GetItemByHeroId(std::string_view race)
{
    // Compares with raceId, so the argument must be a race and not a hero id. The first match in
    // the sheet's order wins, and no match gives an empty string.
    const auto stone = std::ranges::find(s_stones.Rows(), race, &HeroProprietaryStoneInfo::raceId);
    return stone == s_stones.end() ? std::string() : stone->itemId;
}
// Up to 3 stars give level 1, 4 stars give 2, and 5 or more give 3.
int HeroTables::GetProfessionAbilityLevel(int star) { return std::clamp(star - 2, 1, 3); }
// The reverse for levels 1 to 3, which need 3, 4 and 5 stars.
int HeroTables::GetProfessionAbilityStar(int level) { return std::clamp(level, 1, 3) + 2; }

// ---- looks

const HeroSkinDef* HeroTables::GetSkinDef(std::string_view heroId, int slot)
{
    return slot < 0 ? nullptr : s_skins.Find(GetDefIdFromHeroId(heroId), slot);
}
const HeroSkinDef* HeroTables::GetSkinDef(std::string_view skin) { return FindIn(s_skins.Rows(), skin, &HeroSkinDef::id); }
std::vector<const HeroSkinDef*> HeroTables::GetHeroSkinDefList(std::string_view heroId)
{
    std::vector<const HeroSkinDef*> skins;
    for (const HeroSkinDef& skin : s_skins)
        if (skin.heroId == GetDefIdFromHeroId(heroId)) skins.push_back(&skin);
    return skins;
}

std::string HeroTables::GetModel(const HeroDef& def, int star, int skinSlot)
{
    if (def.model.empty()) return {};
    // A skin wins over the stars. A slot without a skin row falls back to the first model, and
    // only a negative slot such as kNoSkin lets the stars choose: with three models, star 3 takes
    // the third, while star 4 logs an error and takes the first.
    if (const HeroSkinDef* skin = GetSkinDef(def.id, skinSlot)) return skin->prefab;
    if (skinSlot >= 0) return def.model.front();
    if (star >= 1 && star <= static_cast<int>(def.model.size())) return def.model[static_cast<std::size_t>(star) - 1];
    LogError("HeroDef - commander prefab does not exist for: {}", star);
    return def.model.front();
}
std::string HeroTables::GetTorsoModel(const HeroDef& def, int skinSlot)
{
    const HeroSkinDef* skin = GetSkinDef(def.id, skinSlot);
    return skin ? skin->torsoModel : def.torsoModel;
}
std::string HeroTables::GetPortrait(const HeroDef& def, int skinSlot)
{
    const HeroSkinDef* skin = GetSkinDef(def.id, skinSlot);
    return skin ? skin->icon : def.portrait;
}
std::string HeroTables::GetAbility(const HeroDef& def, int slot, int skinSlot)
{
    // A negative skinSlot also gives an empty string, so kNoSkin can't be used here to ask for the
    // plain ability.
    if (slot < 0 || slot >= static_cast<int>(def.ability.size()) || skinSlot < 0) return {};
    const auto place = static_cast<std::size_t>(slot);
    const HeroSkinDef* skin = GetSkinDef(def.id, skinSlot);
    const bool isDressed = skin && place < skin->overrideFXPack.size() && !skin->overrideFXPack[place].empty();
    // Testing the ability too keeps an empty slot empty; otherwise the result would be a bare
    // "@Flames".
    return isDressed && !def.ability[place].empty() ? def.ability[place] + "@" + skin->overrideFXPack[place]
                                                    : def.ability[place];
}

// ---- levels

const Ladder& HeroTables::Levels()
{
    // The ladder is a compile-time constant, so it can't contain the sheet's numbers and gets them
    // through this function. Levels without a row count as a step of 0.
    static constexpr Ladder levels{[](int level) { return Level(level) ? Level(level)->exp : 0; }};
    return levels;
}
int HeroTables::GetLevelXpToNext(int level)
{
    if (level == 0) return 0;
    if (const HeroXpRow* row = Level(level)) return row->exp;
    LogError("HeroXpInfo: Invalid level requested for Xp to next ({})", level);
    // Not 0, so that dividing by the result stays defined.
    return 1;
}
bool HeroTables::IsHeroLevelToNextExist(int level) { return Level(level) != nullptr; }
// Needs only the row below: with rows for levels 1 to 3, level 4 still has a total, but level 5
// gives 0.
int HeroTables::GetTotalXpFromLevel(int level) { return level == 1 || Level(level - 1) ? Levels().Total({level, 0}) : 0; }
int HeroTables::GetLevelFromTotalXp(int exp)
{
    if (exp < 0 || !Level(1)) return 0;
    // Looks for the first level whose total is above exp and returns the one before. With steps of
    // 100 and 200 the totals are 0, 100 and 300, so 150 gives level 2, and so does exactly 100.
    // Levels beyond the sheet have the total 0 and never stop the search, so exp above all totals
    // gives HERO_MAX_LEVEL.
    for (int level = 1; level <= HERO_MAX_LEVEL; ++level)
        if (GetTotalXpFromLevel(level) > exp) return level - 1;
    return HERO_MAX_LEVEL;
}
float HeroTables::GetLevelShare(int level, int exp)
{
    // Asks first whether the row exists, because GetLevelXpToNext would log an error at the
    // highest level. The 0 then counts as full and also prevents a division by zero. With a step
    // of 200 that starts at 100, exp 150 gives 50 / 200 = 0.25.
    const int whole = IsHeroLevelToNextExist(level) ? GetLevelXpToNext(level) : 0;
    return whole < 1 ? 1 : std::clamp(static_cast<float>(exp - GetTotalXpFromLevel(level)) / whole, 0.0f, 1.0f);
}
int HeroTables::GetXpCap(int playerLevel)
{
    // One less than the total of the level above the player's, so a hero can almost fill the
    // player's level but not pass it. If level 3 starts at 300, a player of level 2 has the cap
    // 299.
    return playerLevel < HERO_MAX_LEVEL ? GetTotalXpFromLevel(playerLevel + 1) - 1 : GetTotalXpFromLevel(HERO_MAX_LEVEL);
}

// ---- ranks

const HeroColorNeeds* HeroTables::GetColorRank(std::string_view index, int rank) { return FindColorRank(index, rank); }
const HeroColorNeeds& HeroTables::GetHeroColorRank(const Hero& hero)
{
    // Callers get a reference and needn't test for null. An unknown hero and a missing rank both
    // end here, with the same log entry.
    static const HeroColorNeeds none;
    const HeroDef* def = GetDef(hero.Id());
    const HeroColorNeeds* row = def ? GetColorRank(def->heroColorPromotionID, hero.info.colorRank) : nullptr;
    if (row) return *row;
    LogError("HeroMgr - Could not find Color Item for: id={}, colorRank={}", hero.Id(), hero.info.colorRank);
    return none;
}
int HeroTables::SlotNumber() { return kSlotNumber; }

const HeroColorInfo& HeroTables::GetHeroColorInfo(int color)
{
    static const HeroColorInfo none{0, "", "", "", "", 0, "", "", kClear, kClear};
    if (const HeroColorInfo* row = s_colors.Find(color)) return *row;
    LogError("error when get hero color info.{}", color);
    return none;
}

int HeroTables::GetTroopCapacity(int color, UnitType type)
{
    const HeroColorInfo& row = GetHeroColorInfo(color);
    const int plain = type == INFANTRY ? row.infCap : type == ARCHER ? row.arcCap : type == CAVALRY ? row.cavCap : 0;
    // Rounds to the nearest whole number, and halves to the even one in the default rounding mode:
    // 5 * 0.5 gives 2, 7 * 0.5 gives 4.
    const int capacity = static_cast<int>(std::nearbyint(static_cast<float>(plain) * s->troopCapFactor));
    // Must come before the fallback below, which would otherwise give soldiers to a rank that has
    // none of this type.
    if (capacity <= 0) return 0;
    if (DeviceProbe::IsGpuInstancingSupported()) return capacity;
    if (!kSoldiersWithoutInstancing) return 0;
    // Replaces the capacity with a fixed number for each unit type, so here the rank and the
    // factor only decide whether there are soldiers at all.
    return Configuration().GetInt("GpuInstancingNotSupportedTroopCapacity_" + EnumName(type), 2);
}
float HeroTables::TroopCapFactor() { return s->troopCapFactor; }
void HeroTables::SetTroopCapFactor(float factor) { s->troopCapFactor = factor; }

// ---- stars

const HeroStarInfo* HeroTables::GetStar(int star) { return s_stars.Find(star); }
// Heroes of players end at the highest star, enemies may have more.
int HeroTables::GetStarNeed(int star) { return star <= HERO_MAX_STAR && s_stars.Find(star) ? s_stars.Get(star).cost : 0; }
// Unlike GetStarNeed, this has no limit at HERO_MAX_STAR. A star without a row gives 0, just like
// a cost of 0.
int HeroTables::GetStarUnlockNeed(int star) { return s_stars.Find(star) ? s_stars.Get(star).unlockCost : 0; }
int HeroTables::GetStarToWildcard(int star) { return s_stars.Find(star) ? s_stars.Get(star).tokenConvert : 0; }

// ---- abilities

const HeroAbilityLevelingDef* HeroTables::GetAbilityLeveling(int level) { return s_abilityLevels.Find(level); }
const HeroAbilityUnlockDef& HeroTables::GetAbilityUnlockDef(int slot)
{
    static const HeroAbilityUnlockDef none;
    // Slots below 1 aren't looked up and get the warning and the empty row.
    if (const HeroAbilityUnlockDef* row = slot >= 1 ? s_abilitySlots.Find(slot) : nullptr) return *row;
    LogWarning("error when get hero ability unlock def.{}", slot);
    return none;
}
int HeroTables::GetUnlockAbilityCount(int colorRank) { return HighestOpenSlot(s_abilitySlots, colorRank); }
void HeroTables::PromoteHero(MemHero& hero) { Promote(hero, s_abilitySlots); }

// ---- ids

std::string HeroTables::MakeHeroId(std::string_view def, std::string_view user, std::string_view instance)
{
    std::string id(def);
    // The user must come before the instance, because the functions below cut in that order.
    // "Hero_010", "u7" and "3" give "Hero_010@u7#3"; an empty part is left out with its sign.
    if (!user.empty()) id.append("@").append(user);
    if (!instance.empty()) id.append("#").append(instance);
    return id;
}

namespace
{
// Ignores a separator at the very beginning.
std::size_t Separator(std::string_view id, char sign)
{
    // Only the first occurrence counts: if it is at the beginning, a later one isn't searched for.
    const std::size_t place = id.find(sign);
    return place == 0 ? id.npos : place;
}
} // namespace

std::string_view HeroTables::GetDefIdFromHeroId(std::string_view heroId)
{
    // The '#' matters only without a user, so "Hero_010@u7#3" and "Hero_010#3" both give
    // "Hero_010". The result is a view into the argument, whose text must outlive it.
    const std::size_t user = Separator(heroId, '@');
    return heroId.substr(0, user != heroId.npos ? user : Separator(heroId, '#'));
}
std::string_view HeroTables::GetUserIdFromHeroId(std::string_view heroId)
{
    const std::size_t user = Separator(heroId, '@');
    if (user == heroId.npos) return {};
    const std::string_view rest = heroId.substr(user + 1);
    // Without a '#', find returns npos and the whole rest is the user.
    return rest.substr(0, rest.find('#'));
}
std::string_view HeroTables::GetInstanceIdFromHeroId(std::string_view heroId)
{
    const std::size_t instance = Separator(heroId, '#');
    // Takes everything after the first '#', so neither the definition nor the user may contain
    // that sign.
    return instance == heroId.npos ? std::string_view() : heroId.substr(instance + 1);
}

} // namespace kelmor
