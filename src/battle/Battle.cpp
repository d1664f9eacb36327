#include "battle/Battle.h"

#include "config/Session.h"
#include "engine/Event.h"
#include "engine/Log.h"
#include "engine/Numbers.h"

#include <array>

namespace kelmor
{
namespace
{
Session<Battle> s_battle;

struct Works
{
    std::array<void (*)(), kBattleSteps> updates{};
    std::vector<void (*)()> resets, begins;
};
Works& AllWorks()
{
    static Works works;
    return works;
}
} // namespace

Battle& Battle::Current() { return *s_battle; }

Battle& Battle::Enter()
{
    BattleWork::ResetAll();
    *s_battle = {};
    return *s_battle;
}

BattleWork::BattleWork(BattleStep step, void (*update)(), void (*reset)(), void (*begin)())
{
    if (update) {
        auto& place = AllWorks().updates[static_cast<std::size_t>(step)];
        if (place) LogError("two works for the battle's step {}", EnumName(step));
        place = update;
    }
    if (reset) AllWorks().resets.push_back(reset);
    if (begin) AllWorks().begins.push_back(begin);
}

void BattleWork::UpdateAll()
{
    for (void (*update)() : AllWorks().updates) {
        if (!update) continue;
        try {
            update();
        } catch (...) {
            LogFailure("the battle's frame");
        }
    }
}

void BattleWork::BeginAll()
{
    s_battle->isOver = false;
    for (void (*begin)() : AllWorks().begins) begin();
}

void BattleWork::ResetAll()
{
    for (void (*reset)() : AllWorks().resets) reset();
}

} // namespace kelmor
