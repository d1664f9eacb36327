#pragma once

#include "config/Configurations.h"
#include "proto/shared.pb.h"

#include <string>

// Data from other modes for the campaign's map. For temporary places, see ui/Entrances.h.
namespace kelmor
{

// How many steps the chest on the map grows in.
inline const Setting<int> kIdleStages{"IdleTimeStageCount", 6};

// The rewards that heroes collect while the player is offline.
class IIdleReward
{
public:
    virtual ~IIdleReward() = default;
    virtual bool IsLastAttacked(const std::string& node) const = 0; // whether the reward is collected at this node
    virtual bool HasIdleInfo(int chapter) const = 0;                // whether a reward can be claimed in this chapter
    virtual bool HasIdleInfo(int chapter, proto::CampaignDifficulty difficulty) const = 0;
    virtual int ChestCount(const std::string& chapterName) const = 0; // 0 to kIdleStages, for the displayed difficulty
    virtual bool CanClaim() const = 0;
    virtual void Claim() = 0;
    virtual void ShowInfo() = 0; // used while nothing can be claimed yet
};

struct MapFeatures
{
    inline static IIdleReward* s_idle = nullptr; // null: there is none yet
    // Whether another mode, such as a dungeon, has news in this chapter. Modes with a button in the HUD, such as hourly bosses,
    // don't count.
    static bool HasNews(int chapter);
};

} // namespace kelmor
