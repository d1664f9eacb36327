#include "core/NodeParameters.h"

#include <stdexcept>

namespace kelmor
{

NodeParameters::NodeParameters(std::initializer_list<Entry> entries)
{
    for (const Entry& entry : entries)
        if (!m_values.emplace(entry.name, entry.value).second)
            throw std::invalid_argument(std::string(entry.name) + " is given twice");
}

} // namespace kelmor
