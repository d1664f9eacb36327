#pragma once

#include "collection/Hero.h"
#include "collection/heroes/Teams.h"
#include "collection/units/UnitRecords.h"

// Cards and tool-tips of heroes and troops for teams, reports and rewards, and the list of a hero's stats. Names are keys
// unless a field says otherwise.
//     card->SetInfo(CreateUIBattlePvePlayerHeroInfo(HeroItemStatus::Common, hero->info, true));
namespace kelmor
{

enum class HeroItemStatus
{
    Common = 1,
    Selected, // is in the team
    Invalid,  // can't be used here
    Empty,    // an empty place
    Dead
};

struct UIBattleHeroInfo
{
    proto::UnitType unitType{};
    std::string heroProfession, preamble;
    int colorRank = 0;
    std::string heroIcon, roleIcon, heroModel, awakeningType, torsoModel;
    int starRating = 0, level = 0;
    int abilityLevel = 0; // of the active ability
    int row = 0, column = 0;
    int power = 0;
    float hpRate = 1; // negative: dead
    bool isEnemy = false;
    bool notShowPreview = false;
    std::string unitKey; // the tower's type, if the hero represents one
    std::string bestAwakenType;
    bool isTeamCmd = false;
    proto::Opt<proto::CommanderData> commander;

    const std::string& BestAwakenType() const { return bestAwakenType.empty() ? awakeningType : bestAwakenType; }
    bool unlockTeamCmd() const { return !commander->teamCmdId.empty(); }
};

enum class AbilityUse
{
    Free, // the player or the AI decides
    On,   // a defender that uses the ability
    Off
};

struct UIBattlePlayerHeroInfo : UIBattleHeroInfo
{
    std::string id;
    HeroItemStatus status = HeroItemStatus::Common;
    bool useStatus = false; // whether the card's look shows `status`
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
    std::string energyGrowsRate;    // a finished text
    std::string ownerName, ownerId; // of another player's hero; the id is set while the name isn't known
    bool showOwnerName = false;
    bool isTroop = false;
};

// The tool-tip of any hero. For the player's heroes, with their current values.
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
// A hero that another player lends. It looks as its owner has chosen.
std::optional<UIBattlePlayerHeroInfo> LentHeroCardOf(const proto::HeroInfo& hero,
                                                     HeroItemStatus status = HeroItemStatus::Common, float hpRate = 1);
// The local player's heroes that guard a place, and the tower behind them.
std::vector<UIBattlePlayerHeroInfo> OwnGuards(const proto::DefenderInfo& guards);

// The colour of the frame round a unit: of the tower's kind, otherwise of the awakening, otherwise of the hero's rank.
const Color& FrameColorOf(int rank, std::string_view awakeningType, std::string_view towerType = {});
const Color& FrameColorOf(const proto::MemHero& unit);

// Sums over the local player's heroes; others count 0.
int CalcLocalTeamPower(const std::vector<std::string>& heroes);
int CalcLocalTeamPower(const std::vector<TeamHeroInfo>& heroes);
int CalcLocalTroopPower(std::string_view troopType); // 0 for the default troop

// The player's troop or tower of this type, otherwise a new one. Empty for other kinds of units.
std::optional<UIAuxiliaryItemDetailInfo> CreatAuxiliaryTipsInfo(std::string_view id, proto::UnitType type, int abilityId = 0);

// A hero's stats with the bonuses of runes and high ranks. Without `tellsAttack`, the single attack is left out, as for towers.
std::vector<UIHeroStatEntry> GetStatsList(const Hero& hero, bool tellsAttack = true);
UIHeroStatEntry StatEntry(std::string name, float value, float more, UIValueType type);

} // namespace kelmor
