#pragma once

#include "engine/Singleton.h"

#include <string>

namespace kelmor
{

class Player;

// The local player's data for panels. Other currencies are read from Player.
struct UIPlayerInfo
{
    std::string name;
    int level = 0;
    int expCurrent = 0, expTotal = 0; // within the current level
    std::string icon, frameIcon;
    int rating = 0;
    std::string allianceName;
    int gemCurrency = 0;
    std::string playerID;

    static UIPlayerInfo Of(const Player& player);
    bool operator==(const UIPlayerInfo&) const = default;
};

class IPlayerInfoProvider
{
public:
    virtual ~IPlayerInfoProvider() = default;
    virtual UIPlayerInfo PlayerInfo() const = 0;
    Event<> onPlayerInfoChanged;
};

class PlayerSnapshot : public Singleton<PlayerSnapshot>, public IPlayerInfoProvider
{
    PLAIN_COMPONENT(PlayerSnapshot)
public:
    UIPlayerInfo PlayerInfo() const override; // empty while there is no player

private:
    void Created() override;
    void Changed() { onPlayerInfoChanged(); }
};

} // namespace kelmor
