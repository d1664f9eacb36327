#pragma once

#include <string>

namespace kelmor
{

// Uses bundles from folders, as during development. They needn't be downloaded or loaded. For pictures, benchmarks and tests.
//     UseLooseBundles(GameFolder() + "/bundles");
void UseLooseBundles(const std::string& folder);

} // namespace kelmor
