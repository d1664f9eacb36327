#pragma once

namespace kelmor
{

// From now on what features play by platform/Sound.h is heard.
void StartSounds();

} // namespace kelmor
