#pragma once

#include "battle/Battle.h"

#include <map>
#include <set>
#include <string>
#include <string_view>
#include <vector>

namespace kelmor
{

struct AbilityData;
struct AbilityDataPayload;
struct HeroDef;

// The assets that a battle will use, so that they can be loaded before it begins.
//     UsedAssets used;
//     used.GatherUsedAssets(Battle::Current());
//     for (const auto& [effect, count] : used.effects) FXMgr::PreAllocateFX(effect, count);
class UsedAssets
{
public:
    std::vector<std::string> bundles;                // of models that aren't loaded yet, without duplicates
    std::map<std::string, int, std::less<>> effects; // and how many may play at once
    std::set<std::string, std::less<>> sounds;

    void GatherUsedAssets(const Battle& battle);
    // `troop`: the hero's soldiers; empty: the usual ones.
    void AddBattleUsedCommander(const proto::MemHero& hero, std::string_view troop = {});
    void AddUsedFX(const proto::MemHero& info, const HeroDef& hero, const std::string& soldierAbility);
    void AddUsedFX(const AbilityData& ability, int count, bool isCommander);
    void AddUsedFX(const AbilityDataPayload& payload, int count, bool isCommander);
    void AddUsedFX(std::string_view effect, int count);
    void AddUsedSound(const AbilityData& ability);

private:
    void AddModel(std::string_view model);
    std::vector<const AbilityDataPayload*> m_within; // the abilities whose buffs trigger the present one
};

} // namespace kelmor
