#pragma once

#include "collection/heroes/HeroMgr.h"
#include "collection/units/UnitList.h"
#include "core/NodeParameters.h"

namespace kelmor
{

// What is in one of the places for equipment.
enum class HeroEquipItemStatus
{
    None,
    Equiped,
    Available, // lies in the bag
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
    int slot = 0; // 0: his own look
    Text name;
    std::string icon, model, awakeningType;
    bool unlock = false;
};

// The way to an office: items, and stars or a level.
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

// The hero who is looked at. Texts are keys.
struct UIHeroInfo
{
    std::string id, name, model, bindTroopModel, awakeningType;
    std::string icon, roleIcon, preamble, story, profession, description;
    proto::UnitType unitType{};
    int colorRank = 0, skinSlot = 0, star = 0;
    int levelCurrent = 0, expCurrent = 0, expMax = 0; // above the level
    int evolveCurrent = 0, evolveMax = 0;             // stones for the next star, or to call him
    int powerValue = 0;
    int nextLevelGives = 0, nextStarGives = 0, nextRankGives = 0; // power; 0: there is none
    bool canEvolve = false, canSummon = false;
    proto::HeroState heroState{};
    std::string iconRarity, locTagRarityDesc;
    std::vector<UIHeroEquipSlotInfo> equipments;
    UIHeroRaceInfo raceInfo;
    std::optional<UIHeroAbilityInfo> professionAbilityInfo;
    std::optional<CmdProgressInfo> soloCmdInfo, teamCmdInfo;                 // offices that he could have
    std::optional<UIHeroAbilityInfo> cmdSoloAbilityInfo, cmdTeamAbilityInfo; // that he has
    int troopId = 0;

    bool IsOwned() const { return heroState == proto::HERO_STATE_READY; }
    bool CanPromote() const; // all equipment is there
    bool canSoloCmd() const { return soloCmdInfo && star >= soloCmdInfo->unlockCondition; }
    bool canTeamCmd() const { return teamCmdInfo && levelCurrent >= teamCmdInfo->unlockCondition; }
};

// Whom the hero screen shows, and what can be done with him there.
//     heroes.SwitchToHero("HC004");
//     heroes.EvolveHero();                      him
// Everybody is listed of whom the player has anything: himself, his statue or some of his stones.
class HeroSnapshot : public UnitList<HeroSnapshot, UIHeroInfo>
{
    PLAIN_COMPONENT(HeroSnapshot)
public:
    static HeroMgr& Heroes(); // the local player's

    // ---- his screen, and the list of all heroes
    static HeroSnapshot& Enter(NodeParameters& parameters);           // as whoever comes from elsewhere finds it
    bool OpenHero(std::string_view id, std::vector<std::string> ids); // from a list; false: he isn't in it
    void SwitchListView();
    bool turnsToList = false; // whoever left for the list comes back to the list
    bool HasOverview();       // more than a team: the temple opens with all of them, and the way back leads there

    // ---- who waits for it
    static bool CanBeCalled(std::string_view id); // his stones are complete, and nobody has called him yet
    static bool CanCallSomebody();

    // ---- the list
    static std::optional<UIHeroSelectInfo> GetHeroSelectInfo(std::string_view id);
    void SetHeroes(std::vector<std::string> ids); // another list shows these, in its order; none: all again
    void ResetCurrentHero() { LookAt({}); }

    // ---- the one who is looked at
    UnitLook Look() override;
    const UIHeroInfo& CurrentHero() { return Current(); }
    HeroMgr::Entry GetCurrentSelectedHero(); // null: the player doesn't have him
    std::vector<UIHeroAbilityInfo> Abilities();
    std::vector<UIHeroSkinInfo> GetCurHeroSkinList();
    static void FocusHero(std::string_view id); // whatever list is shown: he, if he is in it

    // ---- what is new about him
    bool CanUpgradeAbility(); // the mana is there
    bool HasNewEggs();
    bool hasSeenEggs = false; // since the game began

    // ---- deeds
    bool EvolveHero() { return Heroes().Evolve(Focused()); }
    bool PromoteHero() { return Heroes().Promote(Focused()); }
    bool SummonHero() override { return Heroes().Summon(Focused()); }
    bool UpgradeAbility(int slot) { return Heroes().UpgradeAbility(Focused(), slot); }
    bool Equip(int slot) { return Heroes().Equip(Focused(), slot); }
    bool UnlockCommander(bool isSolo) { return Heroes().UnlockCommander(Focused(), isSolo); }
    void ChangeHeroSkin(int slot) { Heroes().ChangeSkin(Focused(), slot); }

    int forceToTab = 0; // which the screen opens with, once
    static constexpr int kRunesTab = 4, kTroopTab = 5;

protected:
    void Created() override;

private:
    std::vector<UIHeroSelectInfo> List() override;
    UIHeroInfo Load(const std::string& id) const override;
    void ItemChanged(std::string_view item, Player::ItemEvent);
    void RosterChanged(const HeroMgr::Entry& before, const HeroMgr::Entry& after, HeroChange why);

    std::vector<std::string> m_given;
    bool m_isListBelow = false; // he was chosen in the temple's overview
};
using IHeroInfoProvider = HeroSnapshot;

} // namespace kelmor
