#pragma once

#include <string>
#include <vector>

namespace kelmor
{

// What a player would stumble over in the interface as it stands: letters too small for a phone, texts that are cut off, that
// lie beyond the picture, under something or one over the other, a key in place of its text, what is smaller than a thumb and
// to be tapped. A line for each, with what it is about.
std::vector<std::string> FindFlaws();

} // namespace kelmor
