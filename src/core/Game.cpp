#include "core/Game.h"

#include <algorithm>
#include <string_view>
#include <vector>

namespace kelmor
{
namespace
{
// Leaves out the project's folder: compiled files may come from another clone through the compiler's cache.
std::string_view InProject(std::string_view file)
{
    const std::size_t source = file.rfind("/src/") + 1, test = file.rfind("/tests/") + 1; // 0 if there is none
    return file.substr(std::max(source, test));
}
} // namespace

void Feature::RegisterAll(Game& game)
{
    std::vector<const Feature*> all;
    for (const Feature* feature = s_first; feature; feature = feature->m_next) all.push_back(feature);
    std::ranges::sort(all, {}, [](const Feature* feature) { return InProject(feature->m_file); });
    for (const Feature* feature : all) feature->m_register(game);
}

} // namespace kelmor
