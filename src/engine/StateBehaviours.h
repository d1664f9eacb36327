#pragma once

#include "engine/AnimatorController.h"

namespace kelmor
{

// Lets animation controllers use a behaviour by its name.
//     const KnownBehaviour<AnimSoundEvent> soundEvent{"AnimSoundEvent"};
template <class Behaviour>
struct KnownBehaviour
{
    explicit KnownBehaviour(std::string_view name)
    {
        StateBehaviour::Register(name, []() -> std::unique_ptr<StateBehaviour> { return std::make_unique<Behaviour>(); });
    }
};

} // namespace kelmor
