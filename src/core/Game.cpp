#include "core/Game.h"

#include "engine/SourceFile.h"

#include <algorithm>
#include <vector>

namespace kelmor
{

void Feature::RegisterAll(Game& game)
{
    std::vector<const Feature*> all;
    for (const Feature* feature = s_first; feature; feature = feature->m_next) all.push_back(feature);
    std::ranges::sort(all, {}, [](const Feature* feature) { return InProject(feature->m_file); });
    for (const Feature* feature : all) feature->m_register(game);
}

} // namespace kelmor
