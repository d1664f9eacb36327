#pragma once

#include "engine/Color.h"

#include <functional>
#include <string>

namespace kelmor
{

class Army;
struct CombatNews;

// The texts that float up over an army: damage, healing, buffs.
//     ArmyTexts::Tell(army, news, [&](const ArmyTexts::Line& line) { PrinterOf(line.printer).Enqueue(line.text, line.color);
//     });
class ArmyTexts
{
public:
    enum class Printer // each has its size and place
    {
        Default, // basic attacks
        Active,  // other abilities, with their icon
        Critical,
        Flank,
        Buff,
        Debuff
    };
    struct Line
    {
        Printer printer;
        std::string text;
        Color color;
        std::string icon{};
    };
    static void Tell(const Army& army, const CombatNews& news, const std::function<void(const Line&)>& print);
    static Color ColorOf(int damageType);
    static Color ColorOfBuff(bool isWorse);
    inline static bool s_showsBuffs = true; // whether changes of stats are shown as words
};

} // namespace kelmor
