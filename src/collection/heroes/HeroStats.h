#pragma once

#include "collection/Hero.h"
#include "collection/heroes/HeroRows.h"

#include <optional>
#include <span>

// What a hero can do, worked out of his level, rank, stars and runes, and his power: the one number on his card.
//     const HeroStatsState& now = heroes.Find(id)->stats;                     worked out once for each state of him
//     popStatsChange->Show(Changes(now, GetHeroStats(WithRune(hero, rune))));  what it would do
// All in single precision, in the order in which it is written.
namespace kelmor
{

// ---- the catalogue: 27 stats, and what the sheet "HeroStatsInfo" says of them

struct HeroStatInfo
{
    std::string name; // the heading of its columns; "" until the sheet names it
    bool isInteger = false;
    std::optional<HeroStatsEnum> growth; // what each level adds
    bool growsInAutoChess = false;
    bool inHeros = false, inColorDef = false, inCommanderDef = false;
    int serial = 0; // how runes name it
    bool uiForcePercentage = false;
    float uiForceScale = 1;
};
const HeroStatInfo& StatInfo(HeroStatsEnum stat);
std::string_view StatName(HeroStatsEnum stat);
std::optional<HeroStatsEnum> GetFlag(std::string_view name);
std::optional<HeroStatsEnum> GetFlagSerial(int serial);
std::vector<std::string> GetAttributeValues(); // which stats a rune's main attribute can be
void LoadHeroStats();

// ---- ranks

struct HeroColorRank : HeroColorNeeds
{
    HeroStatsState bonus; // what this one adds to those below
};
const HeroColorRank* FindColorRank(std::string_view index, int rank);

// ---- sets

float GetForceFloat(const HeroStatsState& stats, HeroStatsEnum stat); // whichever kind it is
float DamagePerSecond(const HeroStatsState& stats);                   // of his usual blows
HeroStatsState operator+(HeroStatsState stats, const HeroStatsState& more);
HeroStatsState Minus(HeroStatsState stats, const HeroStatsState& less); // never below 0
HeroStatsState GetStatsDef(std::string_view statId);                    // a hero's own numbers at the beginning

// ---- what he can do

HeroStatsState GetHeroStats(std::string_view id, int level, int color, int star, std::span<const proto::Rune> runes = {},
                            std::string_view scCmdId = {});
HeroStatsState GetHeroStats(const proto::MemHero& hero);
HeroStatsState GetHeroStatsNoBonus(const proto::MemHero& hero); // without runes, and up to the rank that these strengthen
// How many times his runes complete each set that brings an ability, by the set's serial.
std::vector<std::pair<int, int>> GetHeroRuneAbilityInfo(const proto::MemHero& hero);

// ---- power

struct PowerOf
{
    int level = 1, star = 1, colorRank = 0;
    std::span<const proto::Rune> runes = {};
    std::span<const std::int32_t> abilitys = {}; // their levels
    std::string_view awakeningType = {}, heroId = {};
    int more = 0; // what his commander's office and his egg add
};
int EvaluateHeroPower(const PowerOf& hero);
// With his share of the troop's.
int EvaluateHeroPower(const proto::MemHero& hero, bool setAwkaneingTypeByColorRank = false);
int EvaluateHeroPower(const proto::HeroInfo& hero);

} // namespace kelmor
