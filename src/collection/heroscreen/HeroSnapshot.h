#pragma once

#include "collection/heroes/HeroMgr.h"
#include "collection/units/UnitList.h"
#include "core/NodeParameters.h"

namespace kelmor
{

// State of an equipment slot.
enum class HeroEquipItemStatus
{
    None,
    Equiped,
    Available, // in the bag
    CantEquip,
    Craft, // can be made
    Miss
};

struct UIHeroEquipSlotInfo
{
    int slot = 0; // from 1
    std::string itemId, icon;
    int colorRank = 0;
    HeroEquipItemStatus status = HeroEquipItemStatus::Miss;
    std::string promotionItemFrame;
    std::string Key() const { return std::to_string(slot); }
    bool operator==(const UIHeroEquipSlotInfo&) const = default;
};

std::vector<UIHeroEquipSlotInfo> EquipmentOf(const Hero& hero);

struct UIHeroSkinInfo
{
    int slot = 0; // 0: the usual look
    Text name;
    std::string icon, model, awakeningType;
    bool unlock = false;
    std::string Key() const { return std::to_string(slot); }
};

// Requirements for an office: items, and stars or a level.
struct CmdProgressInfo
{
    std::string itemName; // the item's id
    int itemCount = 0;
    std::string ability, icon;
    int abilityLevel = 0;
    int unlockCount = 0;     // items
    int unlockCondition = 0; // stars for the solo office, the level for the team's
    proto::GameThing buyShardCurrency{};
    int buyShardPrice = 0;
    bool isSolo = false;
};

struct UIHeroRaceInfo
{
    std::string id, name, desc, icon;
    std::optional<UIHeroAbilityInfo> abilityInfo;
};

// The hero on the screen. Texts are keys.
struct UIHeroInfo
{
    std::string id, name, model, bindTroopModel, awakeningType;
    std::string icon, roleIcon, preamble, story, profession, description;
    proto::UnitType unitType{};
    int colorRank = 0, skinSlot = 0, star = 0;
    int levelCurrent = 0, expCurrent = 0, expMax = 0; // since the current level
    int evolveCurrent = 0, evolveMax = 0;             // stones for the next star, or to call the hero
    int powerValue = 0;
    int nextLevelGives = 0, nextStarGives = 0, nextRankGives = 0; // power gained; 0 if there is no next one
    bool canEvolve = false, canSummon = false;
    proto::HeroState heroState{};
    std::string iconRarity, locTagRarityDesc;
    std::vector<UIHeroEquipSlotInfo> equipments;
    UIHeroRaceInfo raceInfo;
    std::optional<UIHeroAbilityInfo> professionAbilityInfo;
    std::optional<CmdProgressInfo> soloCmdInfo, teamCmdInfo;                 // offices that the hero can get
    std::optional<UIHeroAbilityInfo> cmdSoloAbilityInfo, cmdTeamAbilityInfo; // offices that the hero has
    int troopId = 0;

    bool IsOwned() const { return heroState == proto::HERO_STATE_READY; }
    bool CanPromote() const; // the hero wears all equipment of this rank
    bool canSoloCmd() const { return soloCmdInfo && star >= soloCmdInfo->unlockCondition; }
    bool canTeamCmd() const { return teamCmdInfo && levelCurrent >= teamCmdInfo->unlockCondition; }
};

// The data of the hero screen, and the upgrades of the selected hero.
//     heroes.SwitchToHero("HC004");
//     heroes.EvolveHero();                      the selected hero
// The list contains the player's heroes and those of which the player has a statue or stones.
class HeroSnapshot : public UnitList<HeroSnapshot, UIHeroInfo>
{
    PLAIN_COMPONENT(HeroSnapshot)
public:
    static HeroMgr& Heroes(); // the local player's

    // ---- the hero's screen, and the list of all heroes
    static HeroSnapshot& Enter(NodeParameters& parameters);           // with the usual list, for callers from other places
    bool OpenHero(std::string_view id, std::vector<std::string> ids); // from a list; false if the hero isn't in it
    void SwitchListView();
    bool turnsToList = false; // return to the list, because the player left from there
    bool HasOverview();       // with more heroes than a team, the temple opens with the list of all heroes

    // ---- heroes that can be summoned
    static bool CanBeCalled(std::string_view id); // enough stones, and not called yet
    static bool CanCallSomebody();

    // ---- the list
    static std::optional<UIHeroSelectInfo> GetHeroSelectInfo(std::string_view id);
    void SetHeroes(std::vector<std::string> ids); // shows only these, in this order; empty: all again

    // ---- the selected hero
    UnitLook Look() override;
    const UIHeroInfo& CurrentHero() { return Current(); }
    HeroMgr::Entry GetCurrentSelectedHero(); // null if the player doesn't own the hero
    std::vector<UIHeroAbilityInfo> Abilities();
    std::vector<UIHeroSkinInfo> GetCurHeroSkinList();
    static std::string SoldiersBeside(std::string model); // empty for those that aren't shown beside their hero
    static void FocusHero(std::string_view id);           // selects the hero in the current list, if possible

    // ---- possible upgrades
    bool CanUpgradeAbility(); // there is enough mana
    bool HasNewEggs();
    bool hasSeenEggs = false; // since the game began

    // ---- upgrades
    bool EvolveHero() { return Heroes().Evolve(Focused()); }
    bool PromoteHero() { return Heroes().Promote(Focused()); }
    bool SummonHero() override { return Heroes().Summon(Focused()); }
    bool UpgradeAbility(int slot) { return Heroes().UpgradeAbility(Focused(), slot); }
    bool Equip(int slot) { return Heroes().Equip(Focused(), slot); }
    bool UnlockCommander(bool isSolo) { return Heroes().UnlockCommander(Focused(), isSolo); }
    void ChangeHeroSkin(int slot) { Heroes().ChangeSkin(Focused(), slot); }

    int forceToTab = 0; // the tab with which the screen opens next time
    static constexpr int kRunesTab = 4, kTroopTab = 5;

protected:
    void Created() override;

private:
    std::vector<UIHeroSelectInfo> List() override;
    UIHeroInfo Load(const std::string& id) const override;
    void ItemChanged(std::string_view item, Player::ItemEvent);
    void RosterChanged(const HeroMgr::Entry& before, const HeroMgr::Entry& after, HeroChange why);

    std::vector<std::string> m_given;
    bool m_isListBelow = false; // the hero was selected in the temple's list of all heroes
};
using IHeroInfoProvider = HeroSnapshot;

} // namespace kelmor
