#pragma once

#include "collection/Hero.h"
#include "collection/heroes/HeroRows.h"

#include <optional>
#include <span>

// Calculates a hero's stats from level, rank, stars and runes, and the hero's power, which cards show.
//     const HeroStatsState& now = heroes.Find(id)->stats;                     calculated once after each change
//     popStatsChange->Show(Changes(now, GetHeroStats(WithRune(hero, rune))));  the effect of wearing a rune
// Calculate in single precision and keep the order of operations, so that client and server get the same results.
namespace kelmor
{

// ---- the 27 stats, with their rows of the sheet "HeroStatsInfo"

struct HeroStatInfo
{
    std::string name; // heading of its columns in other sheets; empty if the sheet doesn't name it
    bool isInteger = false;
    std::optional<HeroStatsEnum> growth; // the stat with its growth for each level
    bool growsInAutoChess = false;
    bool inHeros = false, inColorDef = false, inCommanderDef = false;
    int serial = 0; // its number in runes
    bool uiForcePercentage = false;
    float uiForceScale = 1;
};
const HeroStatInfo& StatInfo(HeroStatsEnum stat);
std::string_view StatName(HeroStatsEnum stat);
std::optional<HeroStatsEnum> GetFlag(std::string_view name);
std::optional<HeroStatsEnum> GetFlagSerial(int serial);
std::vector<std::string> GetAttributeValues(); // stats that can be a rune's main attribute
void LoadHeroStats();

// ---- ranks

struct HeroColorRank : HeroColorNeeds
{
    HeroStatsState bonus; // in addition to the bonuses of lower ranks
};
const HeroColorRank* FindColorRank(std::string_view index, int rank);

// ---- sets

float GetForceFloat(const HeroStatsState& stats, HeroStatsEnum stat); // also for whole numbers
float DamagePerSecond(const HeroStatsState& stats);                   // by basic attacks
HeroStatsState operator+(HeroStatsState stats, const HeroStatsState& more);
HeroStatsState Minus(HeroStatsState stats, const HeroStatsState& less); // never below 0
HeroStatsState GetStatsDef(std::string_view statId);                    // a hero's initial stats

// ---- stats

HeroStatsState GetHeroStats(std::string_view id, int level, int color, int star, std::span<const proto::Rune> runes = {},
                            std::string_view scCmdId = {});
HeroStatsState GetHeroStats(const proto::MemHero& hero);
// Without runes, and only up to the rank on which rune percentages are based.
HeroStatsState GetHeroStatsNoBonus(const proto::MemHero& hero);
// For each rune set that gives an ability: the set's serial, and how often the hero's runes complete it.
std::vector<std::pair<int, int>> GetHeroRuneAbilityInfo(const proto::MemHero& hero);

// ---- power

struct PowerOf
{
    int level = 1, star = 1, colorRank = 0;
    std::span<const proto::Rune> runes = {};
    std::span<const std::int32_t> abilitys = {}; // their levels
    std::string_view awakeningType = {}, heroId = {};
    int more = 0; // power of the office and the egg
};
int EvaluateHeroPower(const PowerOf& hero);
// Includes the hero's share of the troop's power.
int EvaluateHeroPower(const proto::MemHero& hero, bool setAwkaneingTypeByColorRank = false);
int EvaluateHeroPower(const proto::HeroInfo& hero);

} // namespace kelmor
