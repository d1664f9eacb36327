#pragma once

#include "ui/Dialog.h"

#include <functional>

// Opens dialogs of other features. If the feature isn't registered, only a message is logged.
namespace kelmor
{

struct UIMailEditInfo
{
    std::string toUserId, receiverStr; // receiverStr: the name to show
    bool ToGroup = false;              // sends it to the whole alliance
    std::string subject, content;
    std::function<void(const UIMailEditInfo&)> sendCallback{}; // receives the text; empty: it is sent as mail
};
void OpenMailEdit(UIMailEditInfo info, const std::string& context = "");
void SendAllianceMailMessage(const UIMailEditInfo& mail);

// Presents a new hero or tower. From three stars on, the animation is longer, unless it comes from a relic or the player
// already owned it.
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
