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
#include <string_view>

// Information about a fight before the team is chosen. The mode provides it, one screen shows it for all modes.
namespace kelmor
{

// An additional button of the set-up screen, for example for a ranking.
struct SetupWay
{
    Text text;
    std::function<void()> go;
    bool rests = false; // grey while no fight can begin, but it can still be tapped
};

struct UICampaignBaseInfo
{
    Text campaignName;
    Text campaignDescription;
    std::string link; // the place's own name
    int chapter = 0;
    Price cost{.thing = proto::GameFoodCurrency}; // from the battle plan
    int enemiesPower = 0;
    std::vector<UIBattlePveHeroInfo> armyHeros;
    std::vector<Thing> loots; // possible ones, each with its chance

    // Optional information; each part is only shown if it is set.
    std::vector<Thing> rewards;    // guaranteed rewards
    Text beaten;                   // why the player can't fight here
    Deadline until;                // when the place closes; the screen closes, too
    Text closed = "TIME_IS_UP";    // tells the player why it has closed
    std::optional<float> progress; // how much of it is done already, 0 to 1
    UIRuleInfo rule;               // text of the "?" button
    std::vector<SetupWay> ways;    // at most three: ranking, rewards, help
    Text enter;                    // the button's text instead of "Choose your team"
    Deadline rests;                // no fight can begin before; the button is grey, and a tap tells the reason
    // The button that takes the place of "Choose your team" if `beaten` is set.
    Text beatenTitle = "CAMPAIGN/CLEARED";
};

class IBattleBaseSetupInfoProvider
{
public:
    virtual ~IBattleBaseSetupInfoProvider() = default;
    virtual std::optional<UICampaignBaseInfo> GetCampaignInfo() const = 0; // none: there is nothing to fight now
    virtual bool Back();                                     // returns to the previous screen; false: the screen stays open
    virtual std::string_view BackName() const { return {}; } // name of that way in the analytics
    virtual bool EnterEdit() = 0; // opens the team selection; false: not possible, the player was told why
    // Raised when the information changes other than with the player's data. With this event, the screen also closes once
    // there is nothing to fight.
    virtual Event<>* Updated() { return nullptr; }
};

// The card of an enemy, also of an unknown one.
UIBattlePveHeroInfo CreateArmyHero(const EncounterInfo& unit);
std::vector<UIBattlePveHeroInfo> ArmyOf(const std::vector<EncounterInfo>& units);
int ArmyPower(const std::vector<UIBattlePveHeroInfo>& army); // the sum of all
// All enemies of an encounter, in its order. `changed` contains new values for the first of them. With `allowUnknown`, an
// unknown difficulty stands for all of them.
std::vector<UIBattlePveHeroInfo> ArmyOf(std::string_view encounter,
                                        const std::vector<proto::DailyChallengeHeroDifference>& changed,
                                        proto::CampaignDifficulty difficulty = proto::CampaignDifficultyNormal,
                                        const EnemyStrength& strength = {}, bool allowUnknown = false);

} // namespace kelmor
