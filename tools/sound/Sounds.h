#pragma once

#include "Track.h"

#include <functional>

namespace sounds
{

// A phone plays hardly anything below 500 Hz. So each sound that is heard alone also needs something above.
struct Sound
{
    std::string name;
    double seconds;
    std::function<void(Track&)> play;
    float level = 0.8f;
    bool repeats = false, stereo = false;
};

// All that the game plays.
std::vector<Sound> All();
void AddTaps(std::vector<Sound>& all);
void AddBattle(std::vector<Sound>& all);
void AddArmies(std::vector<Sound>& all);
void AddPlaces(std::vector<Sound>& all);
void AddMusic(std::vector<Sound>& all);

Track Make(const Sound& sound);

} // namespace sounds
