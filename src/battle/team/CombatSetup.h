#pragma once

#include "collection/units/HeroCards.h"
#include "ui/Things.h"

#include <optional>

// What waits at a place where one can fight, before anybody is chosen: the mode tells, one screen shows it.
namespace kelmor
{

namespace proto
{
struct DailyChallengeHeroDifference;
}
struct EncounterInfo;

struct UICampaignBaseInfo
{
    std::string campaignName, campaignDescription; // keys
    std::string link;                              // the place's own name
    int chapter = 0;
    int foodCost = 0;
    int enemiesPower = 0;
    std::vector<UIBattlePveHeroInfo> armyHeros;
    std::vector<Thing> loots; // possible ones, each with its chance
};

class IBattleBaseSetupInfoProvider
{
public:
    virtual ~IBattleBaseSetupInfoProvider() = default;
    virtual std::optional<UICampaignBaseInfo> GetCampaignInfo() const = 0; // none: there is nothing to fight now
    virtual bool Back() = 0;
    virtual bool EnterEdit() = 0; // on to the team; false: something is missing, and the player knows what
};

// One of the enemies. Who is unknown still gets a card.
UIBattlePveHeroInfo CreateArmyHero(const EncounterInfo& unit);
// All of an encounter, in its order; the first ones as strong as the server has said meanwhile.
std::vector<UIBattlePveHeroInfo> ArmyOf(std::string_view encounter,
                                        const std::vector<proto::DailyChallengeHeroDifference>& changed);

} // namespace kelmor
