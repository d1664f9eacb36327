#pragma once

namespace kelmor
{

class Picture;

// Blurs a picture. `reach` is the number of pixels on each side that flow into one. A second time makes it softer.
void Smooth(Picture& picture, int reach);

} // namespace kelmor
