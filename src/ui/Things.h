#pragma once

#include "core/Ask.h"
#include "core/Passby.h"
#include "engine/Color.h"
#include "proto/shared.pb.h"

// Everything that can be a reward, cost, drop or ware: currencies, items, heroes, runes and so on. Features register their
// kinds, and all lists show them in the same cells.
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

// The look of the cell.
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
    std::string id; // id of the item, hero, tower, troop or rune
    int count = 0;
    Text name;
    std::string icon, frameIcon;         // frameIcon: a second picture around or behind it
    std::string cornerIcon, rarityFrame; // a mark in the corner; a picture over the frame
    UIItemType itemType = UIItemType::Item;
    int colorRank = 0;               // determines the frame's colour
    std::optional<Color> frameColor; // replaces the colour of the rank
    int heroStar = 0;
    bool isFragment = false;
    bool isHideFrame = false;
    bool bgFx = false; // glows because something can be made of it
    int place = 0;     // a rune's slot, shown in the corner; 0: none
    proto::ResourceType resourceType{};
    proto::UnitType unitType{};
    int dropRate = 0; // chance of a possible drop, in ten-thousandths; 0: not shown
    int oldCount = 0; // the player's previous amount
    // How the cell shows it: "mission" hides the amount, "red" marks a missing one, "grey" greys the picture, "used up" does
    // that and shows 0, "guardian" and "raid" also show 0, "Special" adds a star.
    std::string context;
    Text description{}; // of the tool-tip; empty: the text of the name's key + "_DESC"
    Passby detail;      // data for the feature's tool-tip

    std::string Key() const; // things with equal keys can be added up
};

class Things
{
public:
    struct Kind
    {
        void (*look)(Thing& thing, const proto::GameThingInfo& info) = nullptr;
        int (*owned)(const Thing& thing) = nullptr;   // the player's amount
        int (*limit)(const Thing& thing) = nullptr;   // the highest amount that the player can have; null or 0: no limit
        Text (*tip)(const Thing& thing) = nullptr;    // text of the tool-tip
        Tip (*explain)(const Thing& thing) = nullptr; // a tool-tip with a panel of its own; empty: the default
    };
    // Replaces the functions that are set. Others from an earlier registration remain.
    void Add(proto::GameThing thing, const Kind& kind);
    static const Kind& Of(proto::GameThing thing);
};

// A thing of an unregistered kind is shown with name and amount.
Thing ThingOf(const proto::GameThingInfo& info);
Thing ThingOf(proto::GameThing thing, int count, std::string id = {});
// Keeps the order and adds up equal things.
std::vector<Thing> ThingsOf(const std::vector<proto::GameThingInfo>& infos);
int Owned(const Thing& thing);

// The text for a drop chance, given in ten-thousandths.
std::string GetCampaignDropRateLocTag(int rate);

void RegisterCommonThings(Things& things); // currencies, simple items, portraits and frames

// Things that the player has received, for the dialog that shows them.
struct UIGameThingGainsSnapshot
{
    std::vector<Thing> things;
    Text title, descTitle, desc;
    Text descReplaceHero2Relic; // about stones received instead of a hero that the player already owns
};
Outcome<bool> ShowGains(UIGameThingGainsSnapshot gains);

} // namespace kelmor
