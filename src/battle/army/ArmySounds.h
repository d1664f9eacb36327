#pragma once

#include <string_view>

namespace kelmor
{

class Army;

// What an army lets hear. Names tell the kind of its people, what happens and to how many: "fx_infantry_die_small".
class ArmySounds
{
public:
    // An empty name: nothing. The preset says how far it carries, and with what it is mixed.
    static void Play(const Army& army, std::string_view sound, std::string_view preset = "Magic");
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
