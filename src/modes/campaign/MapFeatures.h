#pragma once

#include "proto/shared.pb.h"

#include <string>

// What other modes tell the campaign's map. Places that stand there for a while: ui/Entrances.h.
namespace kelmor
{

// What the player's heroes collect while he is away.
class IIdleReward
{
public:
    virtual ~IIdleReward() = default;
    virtual bool IsLastAttacked(const std::string& node) const = 0; // it is collected there
    virtual bool HasIdleInfo(int chapter) const = 0;                // it waits in this chapter
    virtual bool HasIdleInfo(int chapter, proto::CampaignDifficulty difficulty) const = 0;
    virtual int ChestCount(const std::string& chapterName) const = 0; // at the shown difficulty
    virtual bool CanClaim() const = 0;
    virtual void Claim() = 0;
    virtual void ShowInfo() = 0; // while there is nothing to claim yet
};

struct MapFeatures
{
    inline static IIdleReward* s_idle = nullptr; // null: there is none yet
    // A chapter that was opened by another mode, such as a dungeon, wants to be seen. Whoever has a button in the HUD, as
    // the bosses of every other hour have, doesn't count.
    static bool HasNews(int chapter);
};

} // namespace kelmor
