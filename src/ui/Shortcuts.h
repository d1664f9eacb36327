#pragma once

#include "ui/Dialog.h"

#include <functional>

// Dialogs of one feature that others open, too. As long as it isn't there, the log says so and nothing else happens.
namespace kelmor
{

struct UIMailEditInfo
{
    std::string toUserId, receiverStr; // receiverStr: as the player reads it
    bool ToGroup = false;              // to the whole alliance instead
    std::string subject, content;
    std::function<void(const UIMailEditInfo&)> sendCallback{}; // with what the player wrote; none: it is sent as mail
};
void OpenMailEdit(UIMailEditInfo info, const std::string& context = "");
void SendAllianceMailMessage(const UIMailEditInfo& mail);

// A new hero or tower is revealed; from three stars on with more ado, unless it comes from a relic or was there before.
template <class Summoned>
auto OpenHeroSummonedDialog(Summoned info, const std::string& context = "")
{
    const bool isPlain = info.star < 3 || info.chestRelic;
    return ShowDialog(isPlain ? "HeroSummoned" : "HeroSummonedEx", std::move(info), context);
}
template <class Summoned>
auto OpenTowerSummonedDialog(Summoned info, const std::string& context = "")
{
    const bool isPlain = info.star < 3 || info.towerUpgraded || info.chestRelic;
    return ShowDialog(isPlain ? "TowerSummoned" : "TowerSummonedEx", std::move(info), context);
}

} // namespace kelmor
