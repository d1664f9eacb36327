#include "core/WorldNotice.h"

namespace kelmor
{

WorldChat* WorldChat::s_current = nullptr;

void SendWorldNotify(std::string_view type, const std::vector<std::string>& values)
{
    if (WorldChat::s_current) WorldChat::s_current->SendWorldNotify(ContructData(type, values));
}

} // namespace kelmor
