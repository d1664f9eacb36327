#pragma once

#include "core/Ask.h"
#include "core/Passby.h"
#include "proto/shared.pb.h"

// Whatever a reward, cost, drop or ware is: a currency, an item, a hero, a rune. Each feature adds its kinds, and every list
// shows them in the same cells.
//     game.things.Add(GameItem, {.look = &ItemLook, .owned = &ItemCount});
//     rewards.Show(ThingsOf(answer.rewards));                                  a part: Rows<UIThingCell>
//     co_await ShowGains({.things = ThingsOf(answer.rewards), .title = "MAIL/CLAIM_TITLE"});
namespace kelmor
{

namespace proto
{
enum ResourceType : std::int32_t;
enum UnitType : std::int32_t;
} // namespace proto

struct Tip;

// How its cell looks.
enum class UIItemType
{
    Item,
    Stone,
    Rune,
    Resource,
    Hero,
    Chest,
    Common,
    EXP,
    HeroSkin,
    Spell,
    HeroRank,
    Shard,
    Scroll,
    TroopUpStar,
    SoloCmd,
    TeamCmd
};

struct Thing
{
    proto::GameThing thing{};
    std::string id; // of the item, hero, tower, troop, rune
    int count = 0;
    Text name;
    std::string icon, frameIcon; // frameIcon: a second picture round or behind it
    UIItemType itemType = UIItemType::Item;
    int colorRank = 0; // colours the frame
    int heroStar = 0;
    bool isFragment = false;
    bool isHideFrame = false;
    bool bgFx = false; // glows: something can be crafted of it
    proto::ResourceType resourceType{};
    proto::UnitType unitType{};
    int dropRate = 0;    // of a possible drop, in ten-thousandths; 0: nothing is said of it
    int oldCount = 0;    // how many the player had before
    std::string context; // what the feature that shows it says: "mission" keeps the amount secret, "red" is short, "Special"
    Passby detail;       // what its feature's tool-tip needs

    std::string Key() const; // equal things can be added up
};

class Things
{
public:
    struct Kind
    {
        void (*look)(Thing& thing, const proto::GameThingInfo& info) = nullptr;
        int (*owned)(const Thing& thing) = nullptr;   // by the player
        int (*limit)(const Thing& thing) = nullptr;   // how many the player can hold; none or 0: any number
        Text (*tip)(const Thing& thing) = nullptr;    // what a held finger is told
        Tip (*explain)(const Thing& thing) = nullptr; // or in a panel of its own; an empty one: as all others
    };
    // What is given replaces what an earlier registration said; the rest of it stays.
    void Add(proto::GameThing thing, const Kind& kind);
    static const Kind& Of(proto::GameThing thing);
};

// A kind that nobody has added yet shows its name and amount.
Thing ThingOf(const proto::GameThingInfo& info);
Thing ThingOf(proto::GameThing thing, int count, std::string id = {});
// In their order; equal ones are added up.
std::vector<Thing> ThingsOf(const std::vector<proto::GameThingInfo>& infos);
int Owned(const Thing& thing);

// What a list of possible drops says of a chance, in ten-thousandths.
std::string GetCampaignDropRateLocTag(int rate);

void RegisterCommonThings(Things& things); // currencies, plain items, what belongs to the player's card

// What the player has received, in a dialog of its own.
struct UIGameThingGainsSnapshot
{
    std::vector<Thing> things;
    Text title, descTitle, desc;
    Text descReplaceHero2Relic; // what came in place of a hero that the player has already
};
Outcome<bool> ShowGains(UIGameThingGainsSnapshot gains);

} // namespace kelmor
