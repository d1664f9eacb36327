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
    std::string link; // for whoever named it: go there
    std::string icon;
    Text description;
    bool linkable = false; // the player may go there now
    std::string dropRateDesc, campaignNo;
    bool raidable = false, raidUnlock = false; // it can be fetched without a fight; the player may do so already
    Price cost1{}, cost2{};                    // what that takes, once
};

struct ItemSource
{
    std::vector<ItemPlace> (*places)(std::string_view item) = nullptr;
    bool (*go)(const std::string& link) = nullptr;   // false: it isn't a place of theirs
    bool (*raid)(const std::string& link) = nullptr; // the same; null: nothing can be fetched there
};

class ItemSources
{
public:
    void Add(const ItemSource& source);
    static std::vector<ItemPlace> Of(std::string_view item);
    static void GoTo(const std::string& link);
    static void Raid(const std::string& link);
};

} // namespace kelmor
