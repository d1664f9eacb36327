#pragma once

#include <string>
#include <string_view>

namespace kelmor
{

// Where tests, benches and the practice server find the project's own files: SourceFolder("data/sheets").
// Asked at run time: a path inside the compiler's command would keep clones from sharing what they have compiled.
std::string SourceFolder(std::string_view below);

} // namespace kelmor
