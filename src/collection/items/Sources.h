#pragma once

#include "core/Ask.h"
#include "engine/Event.h"
#include "player/Price.h"

#include <string>
#include <vector>

// Where an item comes from: the places of all sources in the order of their registration, and before them those that the player
// can go to now.
//     game.sources.Add({.places = &CampaignMgr::PlacesOf, .go = &CampaignMgr::GoTo});
//     for (const ItemPlace& place : ItemSources::Of("Blade_1")) ...
namespace kelmor
{

struct ItemPlace
{
    std::string link; // passed to `go` of the feature that added the place
    std::string icon;
    Text description;
    bool linkable = false; // whether the player can go there now
    std::string dropRateDesc, campaignNo;
    // Whether it can be obtained without a fight, and whether the player has unlocked this.
    bool raidable = false, raidUnlock = false;
    Price cost1{}, cost2{}; // the cost of doing this once
};

struct ItemSource
{
    std::vector<ItemPlace> (*places)(std::string_view item) = nullptr;
    bool (*go)(const std::string& link) = nullptr;   // false if the link belongs to another feature
    bool (*raid)(const std::string& link) = nullptr; // likewise; null if nothing can be obtained without a fight
};

class ItemSources
{
public:
    void Add(const ItemSource& source);
    static std::vector<ItemPlace> Of(std::string_view item);
    static void GoTo(const std::string& link);
    static void Raid(const std::string& link);
    inline static Event<std::string> OnRaided; // the link; the player has seen what it brought
};

} // namespace kelmor
