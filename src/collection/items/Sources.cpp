#include "collection/items/Sources.h"

#include <algorithm>

namespace kelmor
{

static std::vector<ItemSource>& Sources()
{
    static std::vector<ItemSource> sources;
    return sources;
}

void ItemSources::Add(const ItemSource& source) { Sources().push_back(source); }

std::vector<ItemPlace> ItemSources::Of(std::string_view item)
{
    for (const ItemSource& source : Sources())
        if (auto places = source.places(item); !places.empty()) return places;
    return {};
}

void ItemSources::GoTo(const std::string& link)
{
    std::ranges::any_of(Sources(), [&](const ItemSource& source) { return source.go(link); });
}

void ItemSources::Raid(const std::string& link)
{
    std::ranges::any_of(Sources(), [&](const ItemSource& source) { return source.raid && source.raid(link); });
}

} // namespace kelmor
