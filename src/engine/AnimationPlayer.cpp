#include "engine/AnimationPlayer.h"

#include "engine/Engine.h"
#include "engine/Object.h"

#include <algorithm>

namespace kelmor
{
namespace
{
std::vector<AnimationPlayer*> s_players; // null: disabled while the players are being advanced
bool s_isAdvancing = false;
} // namespace

void AnimationPlayer::Enabled()
{
    s_players.push_back(this);
    Engine::AddToFrame(FrameStep::Animation, &AnimationPlayer::AdvanceAll);
}

void AnimationPlayer::Disabled()
{
    const auto own = std::ranges::find(s_players, this);
    if (s_isAdvancing)
        *own = nullptr;
    else
        s_players.erase(own);
}

void AnimationPlayer::AdvanceAll()
{
    const auto seconds = static_cast<float>(Clock::Frame());
    s_isAdvancing = true;
    const std::size_t count = s_players.size(); // players added now begin in the next frame
    for (std::size_t i = 0; i < count; ++i) {
        AnimationPlayer* player = s_players[i];
        if (!player) continue;
        try {
            player->Advance(seconds);
        } catch (...) {
            LogFailure("an animation");
        }
    }
    s_isAdvancing = false;
    std::erase(s_players, nullptr);
}

void AnimationPlayer::Announce(Object& model, const AnimationClip::Event& event)
{
    model.Tell(event.message, event.text.empty() ? nullptr : &event.text);
}

} // namespace kelmor
