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

// What a battle will show and let hear, so that nothing has to be fetched at the first blow.
//     UsedAssets used;
//     used.GatherUsedAssets(Battle::Current());
//     for (const auto& [effect, count] : used.effects) FXMgr::PreAllocateFX(effect, count);
class UsedAssets
{
public:
    std::vector<std::string> bundles;                // of models that nobody keeps yet, each once
    std::map<std::string, int, std::less<>> effects; // and how many may play at once
    std::set<std::string, std::less<>> sounds;

    void GatherUsedAssets(const Battle& battle);
    void AddBattleUsedCommander(const proto::MemHero& hero, std::string_view troop = {}); // who follows him
    void AddUsedFX(const proto::MemHero& info, const HeroDef& hero, const std::string& soldierAbility);
    void AddUsedFX(const AbilityData& ability, int count, bool isCommander);
    void AddUsedFX(const AbilityDataPayload& payload, int count, bool isCommander);
    void AddUsedFX(std::string_view effect, int count);
    void AddUsedSound(const AbilityData& ability);

private:
    void AddModel(std::string_view model);
    std::vector<const AbilityDataPayload*> m_within; // whose buffs release the present one
};

} // namespace kelmor
