#pragma once

#include "engine/Color.h"
#include "engine/draw/Texture.h"

#include <memory>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

// How surfaces are to look, as the game sets it. Most of it is only recorded: what draws today knows the colour, the
// texture and little else.
namespace kelmor
{

// The name of a value, as a number: made once, beside who uses it.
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
    using Value = std::variant<float, Color, TexturePtr>;

    void Set(MaterialKey key, Value value);
    void Remove(MaterialKey key);
    void Clear() { m_values.clear(); }
    bool Has(MaterialKey key) const { return Find(key) != nullptr; }
    bool IsEmpty() const { return m_values.empty(); }

    // What isn't there, or is of another kind: 0, white, none.
    float Number(MaterialKey key) const { return Get<float>(key, 0); }
    Color GetColor(MaterialKey key) const { return Get<Color>(key, kWhite); }
    TexturePtr GetTexture(MaterialKey key) const { return Get<TexturePtr>(key, nullptr); }

private:
    const Value* Find(MaterialKey key) const;
    template <class Kind>
    Kind Get(MaterialKey key, Kind otherwise) const
    {
        const Value* value = Find(key);
        const Kind* kind = value ? std::get_if<Kind>(value) : nullptr;
        return kind ? *kind : otherwise;
    }
    std::vector<std::pair<MaterialKey, Value>> m_values; // a handful: searching beats a map
};

struct Material : MaterialValues
{
    std::string name;
    std::string shader;
    bool IsSupported() const; // whether its shader is known
};
using MaterialPtr = std::shared_ptr<Material>;

// Shaders that the game may ask for by name. All names are known until a list is set.
void SetKnownShaders(std::vector<std::string> names);

extern const MaterialKey kMainColor, kMainTexture; // "_Color", "_MainTex"

} // namespace kelmor
