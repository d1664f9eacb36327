#pragma once

#include "collection/units/HeroCards.h"
#include "engine/Event.h"

#include <optional>
#include <string_view>

// What other modes put on the campaign's map: places that stand in a chapter for a while, and the reward that waits there.
//     MapFeatures::Place("WorldBoss") = {.isTriggered = &WorldBossMgr::IsTriggered, .remainingTime = &WorldBossMgr::TimeLeft,
//                                        .open = &WorldBossMgr::OpenSetup, .onUpdate = &WorldBossMgr::OnDataUpdate};
// Said once, when the program starts. A place without its mode stays hidden.
namespace kelmor
{

struct MapPlace
{
    bool (*isTriggered)(int chapter) = nullptr;
    float (*remainingTime)() = nullptr;                                   // seconds; none: it doesn't close
    void (*open)() = nullptr;                                             // it has been tapped
    Event<>& (*onUpdate)() = nullptr;                                     // something of this may have changed
    std::optional<UIBattlePveHeroInfo> (*boss)(bool isPartner) = nullptr; // whom its statue shows; none: nobody now
    bool showsBoss = true;                                                // false: the statue stands for itself
    const char* scaleSetting = nullptr;                                   // how large the statue is
    float scale = 1;
};

// What the player's heroes collect while he is away.
class IIdleReward
{
public:
    virtual ~IIdleReward() = default;
    virtual bool IsLastAttacked(const std::string& node) const = 0; // it is collected there
    virtual bool HasIdleInfo(int chapter) const = 0;                // it waits in this chapter
    virtual int ChestCount(const std::string& chapterName) const = 0;
    virtual bool CanClaim() const = 0;
    virtual void Claim() = 0;
};

struct MapFeatures
{
    static MapPlace& Place(std::string_view kind);
    inline static IIdleReward* s_idle = nullptr; // null: there is none yet
    // A chapter that was opened by another mode, such as a dungeon, wants to be seen.
    static bool HasNews(int chapter);
};

} // namespace kelmor
