#pragma once

#include "engine/Color.h"

#include <memory>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

// Materials as the game sets them. Most values are only stored: the present renderer uses the colour and few others.
namespace kelmor
{

// The name of a value, converted to a number. Create it once, beside the code that uses it.
//     static const MaterialKey kOutline{"_OutlineColor"};
class MaterialKey
{
public:
    explicit MaterialKey(std::string_view name);
    bool operator==(const MaterialKey&) const = default;

private:
    int m_number;
};

class MaterialValues
{
public:
    using Value = std::variant<float, Color>;

    void Set(MaterialKey key, Value value);
    bool Has(MaterialKey key) const { return Find(key) != nullptr; }

    // Returns 0 or white if the value is missing or of another kind.
    float Number(MaterialKey key) const { return Get<float>(key, 0); }
    Color GetColor(MaterialKey key) const { return Get<Color>(key, kWhite); }

private:
    const Value* Find(MaterialKey key) const;
    template <class Kind>
    Kind Get(MaterialKey key, Kind otherwise) const
    {
        const Value* value = Find(key);
        const Kind* kind = value ? std::get_if<Kind>(value) : nullptr;
        return kind ? *kind : otherwise;
    }
    std::vector<std::pair<MaterialKey, Value>> m_values; // a few entries, so a search is faster than a map
};

struct Material : MaterialValues
{
    std::string name;
    std::string shader;
    bool IsSupported() const; // whether its shader is known
};
using MaterialPtr = std::shared_ptr<Material>;

// Not used yet: sets the shaders that a device supports. Before this call, all names are accepted.
void SetKnownShaders(std::vector<std::string> names);

extern const MaterialKey kMainColor; // "_Color"

} // namespace kelmor
