#include "app/LessonFinger.h"

#include "config/Session.h"
#include "core/Lessons.h"
#include "engine/Engine.h"
#include "engine/Input.h"
#include "tutorial/overlay/GamePanelTutorial.h"
#include "ui/GameUI.h"

namespace kelmor
{
namespace
{
constexpr double kPause = 0.5, kTouch = 0.1, kDrag = 0.6; // seconds

struct State
{
    bool isDown = false;
    Vec2 from{0}, to{0};
    double since = 0; // the last touch began or ended
};
Session<State> s;
} // namespace

bool FollowLesson()
{
    const double now = Clock::Real(), passed = now - s->since;
    if (s->isDown) {
        const double length = s->from == s->to ? kTouch : kDrag;
        Input::Move(0, glm::mix(s->from, s->to, static_cast<float>(std::min(passed / length, 1.0))));
        if (passed < length) return true;
        Input::Release(0);
        s->isDown = false;
        s->since = now;
        return true;
    }
    const GamePanelTutorial* panel = GamePanelTutorial::Ins();
    const auto wanted = panel ? panel->Wanted() : std::nullopt;
    // Battles continue without taps.
    const std::string screen = GameUI::CurrentScreen();
    if (!wanted) return Lessons::IsTeaching() && (screen == "CombatDeploy" || screen == "CombatNew");
    constexpr float kElsewhere = 40; // pixels
    if (glm::distance(std::exchange(s->from, wanted->first), wanted->first) > kElsewhere) s->since = now;
    if (now - s->since < kPause) return true;
    Input::Press(0, wanted->first);
    *s = {.isDown = true, .from = wanted->first, .to = wanted->second, .since = now};
    return true;
}

} // namespace kelmor
