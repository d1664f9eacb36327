#pragma once

#include <string>

namespace kelmor
{

// Bundles as they are worked on, each in a folder of its own: no server is asked and nobody has to load them. For pictures,
// measurements and tests.
//     UseLooseBundles(GameFolder() + "/bundles");
void UseLooseBundles(const std::string& folder);

} // namespace kelmor
