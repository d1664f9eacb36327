#include "core/BattleProgressContextLock.h"

#include "config/Session.h"
#include "engine/Engine.h"

#include <optional>

namespace kelmor
{
namespace
{
constexpr double kLongest = 3; // seconds of game time
struct State
{
    std::optional<double> lockedAt;
    std::function<bool()> isAnswered;
};
Session<State> s;
} // namespace

void BattleProgressContextLock::SetLock(bool lock) { *s = {.lockedAt = lock ? std::optional(Clock::Game()) : std::nullopt}; }
void BattleProgressContextLock::FreeWhen(std::function<bool()> isAnswered) { s->isAnswered = std::move(isAnswered); }
bool BattleProgressContextLock::IsLocked()
{
    return s->lockedAt && Clock::Game() - *s->lockedAt < kLongest && !(s->isAnswered && s->isAnswered());
}

} // namespace kelmor
