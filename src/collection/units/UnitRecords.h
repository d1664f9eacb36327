#pragma once

#include "proto/collection.pb.h"
#include "ui/Things.h"

#include <optional>
#include <string>
#include <vector>

// Records with which screens show heroes, troops, towers and spells: rows of lists, effects of upgrades, and new units. Names
// are keys unless a field says otherwise.
namespace kelmor
{

enum class UnitKind
{
    Hero,
    Troop,
    Tower,
    Spell
};

// ---- rows of lists

struct UIHeroSelectInfo
{
    std::string id;
    int level = 0, starRating = 0, colorRank = 0;
    std::string icon;
    proto::HeroState heroState = proto::HERO_STATE_NONE;
    int stoneCurrent = 0;
    bool CanBeSummoned = false;
    bool notice = false;
    bool isTaken = false; // is in the team
    bool canAwakening = false, awakenInProgress = false;
    std::string awakeningType, towerType;
    bool isPeek = false; // of another player
    int power = 0;
    bool isFree = false; // borrowed; listed first
    std::string profession;
    proto::Opt<proto::HeroEggData> egg;
    std::string roleEggName;
    const std::string& Key() const { return id; }
};

// A troop, tower or spell.
struct UIAuxiliaryItemBaseInfo
{
    std::string id;
    int level = 0, starRating = 0, colorRank = 0;
    std::string icon;
    std::string type;
    bool dotNotice = false; // is new
    bool deployed = false;
    bool invalid = false; // the player doesn't own it yet
    std::string index;
    int abilityId = 0;
    bool unlock = false;
    int rarity = 1;
    bool canUnLock = false;
};

// ---- abilities

struct UIHeroAbilityInfo
{
    std::string id;   // the slot's number for a hero's own abilities
    std::string name; // name in the ability sheets
    std::string displayName;
    int level = 0; // negative: locked
    std::string icon;
    bool upgradable = false;
    std::string unupgradableInfo;
    std::string unlockInfo; // a finished text about the requirement
    int cost = 0;           // of the next level
    int energyCost = 0;     // 0: passive
    std::string description;
    // Finished texts: current values, those of the next level, how they grow, stats2 at the current level.
    std::string stats1, stats2, stats3, stats4;
    bool isAutoChessHero = false;
    std::string abilityType; // "Normal": the hero's own; "Awaken", "Commander" or "Egg"; empty: of the race or profession

    const std::string& Key() const { return id; }
    bool IsLocked() const { return level < 0; }
    bool isNormalAbility() const { return abilityType == "Normal"; }
    bool isAwakeningAbility() const { return abilityType == "Awaken"; }
};

// The selected one with all details.
struct UIAuxiliaryItemDetailInfo : UIAuxiliaryItemBaseInfo
{
    std::string name, descTag;
    int curExp = 0, maxExp = 0; // experience since the level, and for the next one; the same for ranks and stars
    int rankExp = 0, rankMaxExp = 0;
    int starExp = 0, starMaxExp = 0; // including stones in the bag
    std::string model, torsoModel;
    int power = 0;
    UIHeroAbilityInfo basicSkill, specialSkill, synergySkill; // no ability if the name is empty
    // Finished texts.
    std::string mainStats, mainStatsNextLevel, mainStatsNextStar;
    std::string abilityDesc, abilityDescNextLevel, abilityDescNextStar;
    std::string synergyAbilityDesc, randomAbilityDesc;
    int tacitValue = 0, tacitMaxValue = 0; // of a troop
};

// ---- stats

enum class UIValueType
{
    Number,
    Percentage,
    Seconds
};

// A stat and its bonus, as finished texts.
struct UIHeroStatEntry
{
    std::string name, value;
    std::string exValue; // the bonus; empty: none
};

struct UIHeroStatChangedEntry
{
    std::string name; // a text
    float oldValue = 0, newValue = 0;
    UIValueType valueType = UIValueType::Number;
    std::string formatStr = {}; // a finished text instead of the numbers
    float changedValue() const { return newValue - oldValue; }
};

// ---- effects of upgrades

struct UIHeroStatsChangedInfo
{
    std::string id, name;
    std::vector<UIHeroStatChangedEntry> stats;
    std::string unlockAll; // a finished text, shown if the hero now has all abilities
    bool isQuiet = false;  // no fanfare, for changes that aren't upgrades
};

struct UIHeroLevelUpInfo : UIHeroStatsChangedInfo
{
    int levelOld = 0, levelNew = 0;
};

struct UIHeroEvolvedInfo : UIHeroStatsChangedInfo
{
    int starOld = 0, starNew = 0;
    int powerOld = 0, powerNew = 0;
};

struct UIRankPromotedInfo : UIHeroStatsChangedInfo
{
    int colorRankOld = 0, colorRankNew = 0;
    bool hide = false; // hides the row with the rank
};

struct UIHeroPromotedInfo : UIRankPromotedInfo
{
    std::optional<UIHeroAbilityInfo> newSkill;
    std::string oldSkillStats; // a finished text with the previous values
    bool disablePress = false; // the new ability has no tool-tip
};

// The growth of a tower or troop.
struct UIRankUpExpInfo
{
    int oldExp = 0, oldExpMax = 0, newExp = 0, newExpMax = 0;
    UIAuxiliaryItemBaseInfo auxiliaryInfo; // after the upgrade
    float oldRate() const { return Rate(oldExp, oldExpMax); }
    float newRate() const { return Rate(newExp, newExpMax); }

private:
    static float Rate(int exp, int most) { return most == 0 ? 1 : static_cast<float>(exp) / static_cast<float>(most); }
};

// ---- new units

struct UIHeroSummonedInfo
{
    std::string id, name;
    int quality = 0;                             // colour rank
    proto::UnitType unitType = proto::UNIT_NONE; // towers and troops; all others are heroes
    proto::SpellUnitType spellType = proto::SUT_NONE;
    std::string model, awakeningType;
    std::string leftModel, rightModel; // of a troop: the two models beside it
    int star = 0;
    bool statue = false;
    bool chestRelic = false;    // the player already owned it: it becomes stones
    bool towerUpgraded = false; // the player already owned it: it got a star
    Thing itemStone;
    std::optional<UIRankPromotedInfo> towerRankUpInfo;
    std::optional<UIRankUpExpInfo> towerExpInfo;
    std::string iconRarity, locTagRarityDesc;
    bool isAwakening = false;
    std::optional<proto::MemHero> oldHero, newHero;

    bool IsTower() const { return unitType == proto::TOWER; }
    bool IsTroop() const { return unitType == proto::TROOP; }
    bool IsAuxiliary() const { return IsTower() || IsTroop(); }
    bool IsTowerRankUp() const { return towerRankUpInfo.has_value(); }
};

} // namespace kelmor
