#pragma once

#include "core/Ask.h"
#include "social/quests/Goals.h"

namespace kelmor
{

// "Go!": leads to where a goal is reached. False if there is no such place, or it is still locked; the player has been told
// then.
bool GoToGoal(const Goal& goal);

// An arrow at the way to the campaign, for some seconds or until the player goes there. It waits until the city shows.
void PointAtCampaign();

} // namespace kelmor
