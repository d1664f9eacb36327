#pragma once

#include "engine/ui/UIWidget.h"
#include "proto/ability.pb.h"

#include <vector>

namespace kelmor
{

// A buff that is shown in an army's HUD.
struct UICombatBuffInfo
{
    proto::AbilityBuffStat buffStat{}; // buffs of the same stat share an icon
    std::string icon;
    int id = 0;
    bool isDebuff = false;
    bool isPartners = false; // the buff belongs to the boss's partner
    float time = 0;          // how long it lasts, in seconds
    double shownFrom = 0;    // of the game's clock
};

// A buff's icon, green if it helps and red if it harms, with the number of equal buffs.
class UICombatBuffHUD : public UIWidget
{
    PLAIN_COMPONENT(UICombatBuffHUD)
    void SetBuff(const UICombatBuffInfo& buff, int count); // pops up when it is another one, or one more
    bool IsBuff() const { return !m_isDebuff; }

    // The latest of each kind and how many there are: what helps before what harms, what ends first before the rest.
    struct Stack
    {
        const UICombatBuffInfo* buff;
        int count;
    };
    static std::vector<Stack> StacksOf(const std::vector<const UICombatBuffInfo*>& active);

private:
    void Draw(Canvas& canvas, const Rect& area) const override;
    float Spill() const override { return 4; }
    std::string m_icon;
    int m_count = 0;
    bool m_isDebuff = false;
};

} // namespace kelmor
