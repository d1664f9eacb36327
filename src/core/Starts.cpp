#include "core/Starts.h"

#include "engine/Log.h"

namespace kelmor
{

Outcome<bool> Starts::Run(std::string_view name) const
{
    const auto found = m_works.find(name);
    if (found == m_works.end()) return {};
    try {
        return found->second();
    } catch (...) {
        LogFailure(fmt::format("start of {}", name));
        return {};
    }
}

} // namespace kelmor
