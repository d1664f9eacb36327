#pragma once

#include "proto/collection.pb.h"
#include "ui/Things.h"

#include <optional>
#include <string>
#include <vector>

// What screens show of a hero, troop, tower or spell, whoever fills it: rows of lists, what a change has brought, and who has
// just arrived. Names are keys unless a field says otherwise.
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
    bool isTaken = false; // he comes along
    bool canAwakening = false, awakenInProgress = false;
    std::string awakeningType;
    bool isPeek = false; // somebody else's
    int power = 0;
    bool isFree = false; // lent; stands first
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
    bool dotNotice = false; // it is new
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
    std::string id;   // the slot's number for a hero's own
    std::string name; // in the ability tables
    std::string displayName;
    int level = 0; // below 0: locked
    std::string icon;
    bool upgradable = false;
    std::string unupgradableInfo;
    std::string unlockInfo; // a text: when it unlocks
    int cost = 0;           // of the next level
    int energyCost = 0;     // 0: passive
    std::string description;
    std::string stats1, stats2, stats3, stats4; // texts: now, at the next level, how it scales, the second at the level of now
    bool isAutoChessHero = false;
    std::string abilityType; // "Normal": one of a hero's own; "Awaken", "Commander", "Egg"; empty: of all who are like him

    const std::string& Key() const { return id; }
    bool IsLocked() const { return level < 0; }
    bool isNormalAbility() const { return abilityType == "Normal"; }
    bool isAwakeningAbility() const { return abilityType == "Awaken"; }
};

// The chosen one among them, in person.
struct UIAuxiliaryItemDetailInfo : UIAuxiliaryItemBaseInfo
{
    std::string name, descTag;
    int curExp = 0, maxExp = 0; // above the level, and what the next one asks for; so with ranks and stars
    int rankExp = 0, rankMaxExp = 0;
    int starExp = 0, starMaxExp = 0; // with the stones that the player has
    std::string model, torsoModel;
    int power = 0;
    UIHeroAbilityInfo basicSkill, specialSkill, synergySkill; // without a name: none
    // Texts, ready to be shown.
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

// Texts, and what comes on top.
struct UIHeroStatEntry
{
    std::string name, value;
    std::string exValue; // empty: nothing on top
};

struct UIHeroStatChangedEntry
{
    std::string name; // a text
    float oldValue = 0, newValue = 0;
    UIValueType valueType = UIValueType::Number;
    std::string formatStr = {}; // a text in place of the numbers
    float changedValue() const { return newValue - oldValue; }
};

// ---- what a change has brought

struct UIHeroStatsChangedInfo
{
    std::string id, name;
    std::vector<UIHeroStatChangedEntry> stats;
    std::string unlockAll;
    bool showStats = true;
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
    bool hide = false; // the rank's row
};

struct UIHeroPromotedInfo : UIRankPromotedInfo
{
    std::optional<UIHeroAbilityInfo> newSkill;
    std::string oldSkillStats; // a text: what it did before
    bool disablePress = false; // the new ability doesn't tell more of itself
    bool showFrame = true;
};

// Of a tower or troop.
struct UIRankUpExpInfo
{
    int oldExp = 0, oldExpMax = 0, newExp = 0, newExpMax = 0;
    UIAuxiliaryItemBaseInfo auxiliaryInfo; // as it is now
    float oldRate() const { return Rate(oldExp, oldExpMax); }
    float newRate() const { return Rate(newExp, newExpMax); }

private:
    static float Rate(int exp, int most) { return most == 0 ? 1 : static_cast<float>(exp) / static_cast<float>(most); }
};

// ---- who has just arrived

struct UIHeroSummonedInfo
{
    std::string id, name;
    int quality = 0;                             // colour rank
    proto::UnitType unitType = proto::UNIT_NONE; // others than towers and troops are heroes
    proto::SpellUnitType spellType = proto::SUT_NONE;
    std::string model, awakeningType;
    std::string leftModel, rightModel; // of a troop: those beside it
    int star = 0;
    bool statue = false;
    bool chestRelic = false;    // there is one already: it turns into stones
    bool towerUpgraded = false; // there was one already, and it got a star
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
