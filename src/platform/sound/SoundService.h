#pragma once

namespace kelmor
{

// Connects platform/Sound.h with the sound system. Before this call, no sounds are heard.
void StartSounds();

} // namespace kelmor
