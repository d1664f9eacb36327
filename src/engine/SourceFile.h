#pragma once

#include <string_view>

namespace kelmor
{

// Returns a source file's name relative to the project's folder: "src/core/Game.cpp". That folder can't be taken from __FILE__
// of another file, because compiled files may come from other clones through the compiler's cache.
inline std::string_view InProject(std::string_view file)
{
    for (const std::string_view folder : {"/src/", "/tests/", "/server/", "/tools/", "/benches/"})
        if (const std::size_t place = file.rfind(folder); place != file.npos) return file.substr(place + 1);
    return file;
}

} // namespace kelmor
