#include "core/BattleProgressContextLock.h"

#include "config/Session.h"
#include "engine/Engine.h"

#include <optional>

namespace kelmor
{
namespace
{
constexpr double kLongest = 3; // seconds of the game
struct State
{
    std::optional<double> lockedAt;
};
Session<State> s;
} // namespace

void BattleProgressContextLock::SetLock(bool lock) { s->lockedAt = lock ? std::optional(Clock::Game()) : std::nullopt; }
bool BattleProgressContextLock::IsLocked() { return s->lockedAt && Clock::Game() - *s->lockedAt < kLongest; }

} // namespace kelmor
