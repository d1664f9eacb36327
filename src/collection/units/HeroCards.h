#pragma once

#include "collection/Hero.h"
#include "collection/heroes/Teams.h"
#include "collection/units/UnitRecords.h"

// Small cards and tool-tips of heroes and troops, as teams, reports and rewards show them, and the stats that a hero's panel
// lists. Names are keys unless a field says otherwise.
//     card->SetInfo(CreateUIBattlePvePlayerHeroInfo(HeroItemStatus::Common, hero->info, true));
namespace kelmor
{

enum class HeroItemStatus
{
    Common = 1,
    Selected, // stands in the team
    Invalid,  // may not be used here
    Empty,    // only fills a row
    Dead
};

struct UIBattleHeroInfo
{
    proto::UnitType unitType{};
    std::string heroProfession, preamble;
    int colorRank = 0;
    std::string heroIcon, roleIcon, heroModel, awakeningType, torsoModel;
    int starRating = 0, level = 0;
    int abilityLevel = 0; // of his active one
    int row = 0, column = 0;
    int power = 0;
    bool notShowPreview = false;
    std::string unitKey; // the type, where he stands for a tower
    std::string bestAwakenType;
    bool isTeamCmd = false;
    proto::Opt<proto::CommanderData> commander;

    const std::string& BestAwakenType() const { return bestAwakenType.empty() ? awakeningType : bestAwakenType; }
    bool unlockTeamCmd() const { return !commander->teamCmdId.empty(); }
};

enum class AbilityUse
{
    Free, // whoever leads him decides
    On,   // he defends, and may use it
    Off
};

struct UIBattlePlayerHeroInfo : UIBattleHeroInfo
{
    float hpRate = 1; // below 0: fallen
    std::string id;
    HeroItemStatus status = HeroItemStatus::Common;
    bool isEnemy = false;
    bool useStatus = false; // the card looks like its status
    AbilityUse activeAbility = AbilityUse::Free;
    const std::string& Key() const { return id; }
};

struct UIHeroAbilityTipsInfo
{
    std::string abilityName;
    int abilityLevel = 0;
    std::string abilityDesc;
    int abilityEnergyCost = 0;
    std::string abilityIcon;
};

struct UIBattlePveHeroInfo : UIBattleHeroInfo
{
    bool isBoss = false;
    std::string name, description;
    std::optional<UIHeroAbilityTipsInfo> ability;
    std::string energyGrowsRate;    // a text
    std::string ownerName, ownerId; // of somebody else's; the id while the name isn't known
    bool showOwnerName = false;
    bool isTroop = false;
};

// What a held finger is told of anybody who exists; of the player's own as he is now.
UIBattlePveHeroInfo CreateHeroTipsInfo(std::string_view heroId);
UIBattlePveHeroInfo CreateHeroTipsInfo(const UIBattlePlayerHeroInfo& card); // with the card's level, stars, power and so on
UIBattlePveHeroInfo CreateTroopTipsInfo(std::string_view troopType);

struct HeroLook
{
    int level = 1, star = 1, color = 0, skinSlot = 0;
    std::string awakeningType = {};
};
std::optional<UIBattlePlayerHeroInfo> CreateUIBattlePvePlayerHeroInfo(HeroItemStatus status, std::string_view heroId,
                                                                      const HeroLook& look, float hpRate = 1);
std::optional<UIBattlePlayerHeroInfo> CreateUIBattlePvePlayerHeroInfo(HeroItemStatus status, const proto::MemHero& hero,
                                                                      bool isPlayerSelf, float hpRate = 1);
// A hero of another player, with its best awakening. Empty if the client doesn't know the hero.
std::optional<UIBattlePlayerHeroInfo> HeroCardOf(const proto::HeroInfo& hero, HeroItemStatus status = HeroItemStatus::Common,
                                                 float hpRate = 1);
// The local player's heroes that guard a place, and the tower behind them.
std::vector<UIBattlePlayerHeroInfo> OwnGuards(const proto::DefenderInfo& guards);

// Of the local player's own; others add nothing.
int CalcLocalTeamPower(const std::vector<std::string>& heroes);
int CalcLocalTeamPower(const std::vector<TeamHeroInfo>& heroes);
int CalcLocalTroopPower(std::string_view troopType); // 0 for the default troop

// A kind of troop or tower as the player has it, else as it begins; none for other kinds of units.
std::optional<UIAuxiliaryItemDetailInfo> CreatAuxiliaryTipsInfo(std::string_view id, proto::UnitType type, int abilityId = 0);

// What his panel lists: each stat, and what runes and high ranks add to it. A tower's leaves the single shot out.
std::vector<UIHeroStatEntry> GetStatsList(const Hero& hero, bool tellsAttack = true);
UIHeroStatEntry StatEntry(std::string name, float value, float more, UIValueType type);

} // namespace kelmor
