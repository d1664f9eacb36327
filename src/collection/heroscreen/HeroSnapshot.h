#pragma once

#include "collection/heroes/HeroMgr.h"
#include "collection/units/Ordered.h"
#include "collection/units/UnitRecords.h"
#include "engine/Singleton.h"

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
    int Key() const { return slot; }
    bool operator==(const UIHeroEquipSlotInfo&) const = default;
};

struct UIHeroSkinInfo
{
    int slot = 0; // 0: his own look
    std::string icon, model, awakeningType;
    bool unlock = false;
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
    bool canEvolve = false, canSummon = false;
    proto::HeroState heroState{};
    std::string iconRarity, locTagRarityDesc;
    std::vector<UIHeroEquipSlotInfo> equipments;
    UIHeroRaceInfo raceInfo;
    int troopId = 0;

    bool IsOwned() const { return heroState == proto::HERO_STATE_READY; }
    bool CanPromote() const; // all equipment is there
};

// Whom the hero screen shows, and what can be done with him there.
//     heroes.SwitchToHero("HC004");
//     heroes.EvolveHero();                      him
// Everybody is listed of whom the player has anything: himself, his statue or some of his stones.
class HeroSnapshot : public Singleton<HeroSnapshot>
{
    PLAIN_COMPONENT(HeroSnapshot)
public:
    static HeroMgr& Heroes(); // the local player's

    // ---- the list, best first
    std::vector<UIHeroSelectInfo> GetAllHeroInfo();
    static std::optional<UIHeroSelectInfo> GetHeroSelectInfo(std::string_view id);
    void SetHeroes(std::vector<std::string> ids); // another list shows these, in its order, until the screen is left
    void ResetCurrentHero() { m_focused.clear(); }

    // ---- the one who is looked at
    const std::string& Focused();
    const UIHeroInfo& CurrentHero();         // kept until something of him changes; an empty one if there is nobody
    HeroMgr::Entry GetCurrentSelectedHero(); // null: the player doesn't have him
    std::vector<UIHeroAbilityInfo> Abilities();
    std::vector<UIHeroSkinInfo> GetCurHeroSkinList();
    bool SwitchToHero(std::string_view id); // false: he isn't in the list
    void Step(int places);                  // the next one, or the one before; round the ends
    Event<> onHeroFocus;

    // ---- deeds
    bool EvolveHero() { return Heroes().Evolve(Focused()); }
    bool PromoteHero() { return Heroes().Promote(Focused()); }
    bool SummonHero() { return Heroes().Summon(Focused()); }
    bool UpgradeAbility(int slot) { return Heroes().UpgradeAbility(Focused(), slot); }
    bool Equip(int slot) { return Heroes().Equip(Focused(), slot); }
    void ChangeHeroSkin(int slot) { Heroes().ChangeSkin(Focused(), slot); }

    // Anything that is shown of them may be different: the roster, the bag.
    Event<> onChanged;
    int forceToTab = 0; // which the screen opens with, once

protected:
    void Created() override;

private:
    void Renew();
    UIHeroInfo LoadHeroInfo(std::string_view id) const;

    ListChoice<int, int> m_list;
    bool m_isGiven = false, m_isListed = false;
    std::string m_focused;
    std::optional<UIHeroInfo> m_current;
};
using IHeroInfoProvider = HeroSnapshot;

} // namespace kelmor
