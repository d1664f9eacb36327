#pragma once

#include "modes/campaign/MapFeatures.h"
#include "net/Pending.h"
#include "proto/event.pb.h"

#include <optional>

namespace kelmor
{

// A reward that grows while the player is away.
struct IdleGenInfo
{
    proto::GameThingInfo reward;
    int speed = 0, cycle = 0; // `speed` pieces in `cycle` seconds
    int Count() const;        // by now
};

// Rewards that the heroes collect while the player is away. The server sends the elapsed time and the speed; the client
// calculates the current amounts.
class IdleGenerateMgr final : public IIdleReward
{
public:
    static IdleGenerateMgr& Instance();

    static void SetNetwork(std::optional<proto::IdleGenerateNetwork> record); // none: nothing is collected
    static int GetDuration();                                                 // s since the last claim, until the chest is full
    static int LeastTime();                                                   // seconds until the reward can be claimed
    static int MaxTime();
    static std::vector<IdleGenInfo> Things();

    bool IsLastAttacked(const std::string& node) const override;
    bool HasIdleInfo(int chapter) const override;
    bool HasIdleInfo(int chapter, proto::CampaignDifficulty difficulty) const override;
    int ChestCount(const std::string& chapterName) const override;
    bool CanClaim() const override;
    void Claim() override;    // asks once, however often it is tapped
    void ShowInfo() override; // what there is so far

private:
    static bool IsIn(std::string_view chapterName);
};

} // namespace kelmor
