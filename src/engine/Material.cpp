#include "engine/Material.h"

#include <algorithm>
#include <map>

namespace kelmor
{

const MaterialKey kMainColor{"_Color"};

namespace
{
std::vector<std::string>& KnownShaders()
{
    static std::vector<std::string> names;
    return names;
}
} // namespace

MaterialKey::MaterialKey(std::string_view name)
{
    static std::map<std::string, int, std::less<>> numbers;
    const auto found = numbers.find(name);
    m_number = found != numbers.end() ? found->second : numbers.emplace(name, static_cast<int>(numbers.size())).first->second;
}

const MaterialValues::Value* MaterialValues::Find(MaterialKey key) const
{
    for (const auto& [known, value] : m_values)
        if (known == key) return &value;
    return nullptr;
}

void MaterialValues::Set(MaterialKey key, Value value)
{
    for (auto& [known, old] : m_values)
        if (known == key) {
            old = value;
            return;
        }
    m_values.emplace_back(key, value);
}

void SetKnownShaders(std::vector<std::string> names) { KnownShaders() = std::move(names); }

bool Material::IsSupported() const
{
    const auto& known = KnownShaders();
    return known.empty() || std::find(known.begin(), known.end(), shader) != known.end();
}

} // namespace kelmor
