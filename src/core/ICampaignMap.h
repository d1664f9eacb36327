#pragma once

#include "proto/shared.pb.h"

#include <string>

namespace kelmor
{

struct ResCampaignInfo; // a row of the campaign's own sheet

// What the way there has to know of the campaign map. The campaign mode's manager is one.
class ICampaignMap
{
public:
    struct Chapter
    {
        int number = -1; // below 1: none
        proto::CampaignDifficulty difficulty = proto::CampaignDifficultyNormal;
    };

    virtual ~ICampaignMap() = default;
    virtual bool IsRegionView() const = 0; // a chapter is shown, not the whole world
    virtual int RegionNo() const = 0;      // which one
    virtual int ChapterFlag() const = 0;   // how far the player has come
    virtual proto::CampaignDifficulty SelectedDifficulty() const = 0;
    // The chapter that is shown, or the first one instead of the whole world.
    Chapter Shown() const { return IsRegionView() ? Chapter{RegionNo(), SelectedDifficulty()} : Chapter{1}; }
    virtual Chapter LastNode() const { return {}; }                                 // where the next battle waits, if one does
    virtual bool CanDoCampaign(const std::string& /*node*/) const { return false; } // the way to it is fought free

    virtual Chapter SetupCampaign(const ResCampaignInfo& node) = 0; // makes it the current one; where it is
    // The only way into a chapter, or to the whole world (0). What is shown sinks; while another world is shown, the map
    // begins there once it stands. The place on the stack knows it: one comes back to what one has left. Whoever goes back or
    // elsewhere on the way there ends it.
    virtual void GoTo(int chapter, proto::CampaignDifficulty difficulty, bool immediately = true) = 0;
};

} // namespace kelmor
