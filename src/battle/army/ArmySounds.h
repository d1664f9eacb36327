#pragma once

#include <string_view>

namespace kelmor
{

class Army;

// The sounds of an army. A sound's name consists of the unit type, the event and the number of soldiers:
// "fx_infantry_die_small".
class ArmySounds
{
public:
    // An empty name plays nothing. The preset determines the sound's range and its mixer group.
    static void Play(const Army& army, std::string_view sound, std::string_view preset = "Movement");
    static void PlayUnplaced(std::string_view sound); // also heard if the model is hidden meanwhile
    static void GetHit(const Army& army);
    static void Fall(const Army& army, int soldiers);
    static void Thrown(const Army& army, int soldiers);
    static void Cheer(const Army& army);
    static void BeginStun(const Army& army); // sounds until it ends
    static void EndStun(const Army& army);
    static void Footstep(const Army& army); // of its leader
    static void LeaderFalls(const Army& army);
    static void LeaderCheers(const Army& army);

    static std::string_view SizeName(int soldiers); // by the sheet "UnitSizes"
};

} // namespace kelmor
