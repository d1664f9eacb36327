#pragma once

#include "engine/Component.h"

namespace kelmor
{

// Shows that a place needs help, such as smoke over it, in the city and on the map. Its object disappears when the player has
// won the fight there.
class CampaignTrouble : public Component
{
    COMPONENT(CampaignTrouble)
    std::string keyName; // with its difficulty

protected:
    void Created() override;

private:
    void EndIfWon();
};

} // namespace kelmor
