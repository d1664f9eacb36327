#pragma once

#include "proto/shared.pb.h"

#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace kelmor
{

namespace proto
{
struct BattleHero;
struct MsgCombatEndRsp;
} // namespace proto
enum class TutorialEventCondition;
class Object;
struct Battle;
struct BattleWay;
class Deadline;
struct DefenceRules;
class OwnRules;

enum class EndRule
{
    Campaign,  // one side has fallen; when time is up, the side with more armies standing wins
    DeadCount, // the same, but then the side that lost fewer does
    Boss,      // the bosses alone count
    Never
};

// How a battle's progress is printed on its bar.
enum class ProgressValueFormat
{
    None,
    Time,
    Integer
};

// What differs between the kinds of battles. Wherever "which mode is it?" is asked, a column answers.
//     if (Battle::Current().mode->end == EndRule::Boss) ...
struct BattleModeRow
{
    proto::BattleMode mode;
    const char* title = "COMBAT/UNKNOWN"; // its name while it loads, unless its feature knows a better one
    bool isPve = false, isBoss = false;

    EndRule end = EndRule::Campaign;
    float endDelay = 2.5f;           // seconds from the end to the report, at least
    const char* timer = nullptr;     // the setting that switches its time limit on; none: it has no limit
    bool losesByTime = false;        // loses when the time is up, even with living armies
    const char* castPause = nullptr; // the setting for the seconds between two active abilities of the player
    bool mayRetreat = true;
    bool isLearned = false;           // retreat and auto battle come with the campaign
    bool hasSpell = true;             // the player's brewed spell can be cast
    bool hasLeader = true;            // one hero's leader ability helps the whole team
    float heroScale = 1;              // size of the heroes' models; larger if no soldiers fill the space between them
    TutorialEventCondition lessons{}; // which of them it is for, beside those for all battles

    bool hasBar = false, hasGradient = false; // of its progress
    ProgressValueFormat format = ProgressValueFormat::None;
    bool bossesAreImmune = false;  // to stun and silence
    bool bossesHaveBars = false;   // on the screen, instead of over their heads
    bool partnersHaveBars = false; // partners have bars above them
    bool sharesBar = false;        // the boss's bar also stands for the partners

    bool keepsWounds = false;            // the report shows the heroes' remaining health instead of experience
    const char* report = "CombatReport"; // the screen
    std::string_view (*reportFor)(const proto::MsgCombatEndRsp&) = nullptr; // where that depends; empty: none
    std::string Battle::* enemyId = nullptr;                                // the opponent named in statistics
    const char* merchant = "CampaignTriggerMerchant";                       // the store that may open behind it

    const char* deployScreen = "CombatDeploy";

    BattleWay (*way)(const Battle&, const proto::MsgCombatEndRsp&); // where it leads (battle/Ways.h)
};
const BattleModeRow& ModeOf(proto::BattleMode mode); // an unknown one is fought like the campaign

// Functions that the mode's feature provides. All are optional.
//     const BattleModeFeature campaign{BATTLE_MODE_CAMPAIGN, {.title = &TitleOf, .apply = &UpdateHistory}};
class BattleModeFeature
{
public:
    struct Functions
    {
        std::string (*title)(const Battle&) = nullptr;                         // in the player's language
        std::string (*enemyId)(const Battle&) = nullptr;                       // instead of the column
        int (*partnerType)(std::string_view heroId) = nullptr;                 // of a boss; 0: none
        void (*begin)(Battle&) = nullptr;                                      // with the fight: energy, limits, bots
        void (*apply)(const Battle&, const proto::MsgCombatEndRsp&) = nullptr; // the result is in
        // Called when all armies are placed; null: the battle is cancelled.
        std::shared_ptr<OwnRules> (*rules)(const Battle&) = nullptr;
        std::vector<proto::BattleHero> (*enemies)(const Battle&) =
            nullptr;                                      // if the server sends no enemies, or none with positions
        const DefenceRules* defence = nullptr;            // if the player can place defenders
        Deadline (*deployUntil)(const Battle&) = nullptr; // time limit for placing armies; null: none
        Deadline (*fightUntil)(const Battle&) = nullptr;  // ends the fight, if its own time limit isn't earlier
        bool (*isFree)(const Battle&) = nullptr;          // another try costs nothing
        int (*missionNumber)(const Battle&) = nullptr;    // for analytics
        std::string (*bossIcon)(const Battle&) = nullptr;
        std::string (*sharedAs)(const Battle&) = nullptr;                  // its name in the chat, if that isn't its title
        std::string (*chestIcon)(const proto::MsgCombatEndRsp&) = nullptr; // of the chest in its report; empty: the usual one
        std::pair<int, int> (*chapterStars)(const Battle&) = nullptr; // the player's in its chapter, and how many there are
        // Adds a picture of the conquered place to the report of a victory: a widget in the frame, which is removed before
        // the next report.
        void (*picture)(const Battle&, const proto::MsgCombatEndRsp&, Object& frame) = nullptr;
        BattleWay (*way)(const Battle&, const proto::MsgCombatEndRsp&) = nullptr; // instead of where its kind leads
    };
    BattleModeFeature(proto::BattleMode mode, Functions functions);
    static const Functions& Of(proto::BattleMode mode);
    static std::string TitleOf(const Battle& battle);   // by its feature, or its kind's; in the player's language
    static std::string EnemyIdOf(const Battle& battle); // the place or opponent; empty if unknown
    static Functions Exchange(proto::BattleMode mode, Functions functions); // for tests; returns the previous functions
};

} // namespace kelmor
