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
    std::vector<ItemPlace> all;
    for (const ItemSource& source : Sources()) std::ranges::move(source.places(item), std::back_inserter(all));
    std::ranges::stable_partition(all, &ItemPlace::linkable);
    return all;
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
