#pragma once

#include "core/Ask.h"
#include "social/quests/Goals.h"

namespace kelmor
{

// Opens the place where a goal can be reached. False if there is no such place or it is locked; the player has been told then.
bool GoToGoal(const Goal& goal);

// Shows an arrow at the campaign's button, for some seconds or until the player opens the campaign. Waits until the city is
// visible.
void PointAtCampaign();

} // namespace kelmor
