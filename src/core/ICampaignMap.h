#pragma once

#include "proto/shared.pb.h"

#include <string>

namespace kelmor
{

struct ResCampaignInfo; // a row of the campaign sheet

// What navigation needs to know about the campaign map. Implemented by the campaign's manager.
class ICampaignMap
{
public:
    struct Chapter
    {
        int number = -1; // below 1: no chapter
        proto::CampaignDifficulty difficulty = proto::CampaignDifficultyNormal;
    };

    virtual ~ICampaignMap() = default;
    virtual bool IsRegionView() const = 0; // whether a chapter is shown instead of the world map
    virtual int RegionNo() const = 0;      // the chapter shown
    virtual int ChapterFlag() const = 0;   // the highest chapter that the player has reached
    virtual proto::CampaignDifficulty SelectedDifficulty() const = 0;
    // The chapter shown, or chapter 1 while the world map is shown.
    Chapter Shown() const { return IsRegionView() ? Chapter{RegionNo(), SelectedDifficulty()} : Chapter{1}; }
    virtual Chapter LastNode() const { return {}; }                                 // the chapter of the next battle
    virtual bool CanDoCampaign(const std::string& /*node*/) const { return false; } // whether the player has unlocked it

    virtual Chapter SetupCampaign(const ResCampaignInfo& node) = 0; // selects the node; returns its chapter
    // The only way to open a chapter, or the world map (0). The chapter shown before is closed. If the map isn't loaded, it
    // opens there later. The navigation stack stores the new chapter, so that going back returns to it. Another call on the way
    // there replaces this one.
    virtual void GoTo(int chapter, proto::CampaignDifficulty difficulty, bool immediately = true) = 0;
};

} // namespace kelmor
