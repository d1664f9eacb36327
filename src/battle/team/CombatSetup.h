#pragma once

#include "battle/EnemyStrength.h"
#include "collection/units/HeroCards.h"
#include "config/Deadline.h"
#include "engine/Event.h"
#include "player/Price.h"
#include "ui/Prompts.h"
#include "ui/Things.h"

#include <functional>
#include <optional>

// What waits at a place where one can fight, before anybody is chosen: the mode tells, one screen shows it.
namespace kelmor
{

// From there to somewhere else.
struct SetupWay
{
    Text text;
    std::function<void()> go;
};

struct UICampaignBaseInfo
{
    std::string campaignName; // a key
    Text campaignDescription;
    std::string link; // the place's own name
    int chapter = 0;
    Price cost{.thing = proto::GameFoodCurrency}; // as the plan tells it
    int enemiesPower = 0;
    std::vector<UIBattlePveHeroInfo> armyHeros;
    std::vector<Thing> loots; // possible ones, each with its chance

    // What only some places have. Each shows itself where it is told.
    std::vector<Thing> rewards;    // sure ones
    Text beaten;                   // nobody is left to fight there, and why
    Deadline until;                // the place closes, and the screen with it
    std::optional<float> progress; // how much of it is done already, 0 to 1
    UIRuleInfo rule;               // what there is to know
    std::vector<SetupWay> ways;    // at most three: ranking, rewards, help
    Text enter;                    // instead of "Choose your team", where something else comes first
    Deadline rests;                // so long nobody can begin: the button is grey, and a tap says why
};

class IBattleBaseSetupInfoProvider
{
public:
    virtual ~IBattleBaseSetupInfoProvider() = default;
    virtual std::optional<UICampaignBaseInfo> GetCampaignInfo() const = 0; // none: there is nothing to fight now
    virtual bool Back();                                                   // to where the player came from; false: he stays
    virtual bool EnterEdit() = 0;                  // on to the team; false: something is missing, and the player knows what
    virtual Event<>* Updated() { return nullptr; } // raised when it tells something else; most change with the player's data
};

// One of the enemies. Who is unknown still gets a card.
UIBattlePveHeroInfo CreateArmyHero(const EncounterInfo& unit);
std::vector<UIBattlePveHeroInfo> ArmyOf(const std::vector<EncounterInfo>& units);
int ArmyPower(const std::vector<UIBattlePveHeroInfo>& army); // of all together
// All of an encounter, in its order; the first ones as strong as the server has said meanwhile.
std::vector<UIBattlePveHeroInfo> ArmyOf(std::string_view encounter,
                                        const std::vector<proto::DailyChallengeHeroDifference>& changed,
                                        proto::CampaignDifficulty difficulty = proto::CampaignDifficultyNormal,
                                        const EnemyStrength& strength = {});

} // namespace kelmor
