#pragma once

#include "engine/Listed.h"
#include "engine/Material.h"
#include "engine/Object.h"
#include "engine/Space.h"

namespace kelmor
{

// The look of an object in the world. Where there is no model, this is a simple solid with a form, a colour and a picture.
class Renderer : public Component, public Listed<Renderer>
{
    COMPONENT(Renderer)

    enum class Form
    {
        Nothing, // bounds only
        Box,
        Ball,
        Figure, // a character: a playing piece, with a portrait if there is one
        House,
        Tree, // a conifer
        Oak,  // any other tree, or a bush
        Rock,
        Crystal,
        Ground, // flat, with the given size
        Disc,   // the same, but round
        Way,    // flat, along the outline; size: its width; trim: the colour of its edges
        // Flat, inside the outline; trim: the colour of its border or cliff; size: the border's width or the cliff's height.
        Land,
        Water, // the same for water
        Hall,  // a long roof with gables
        Tower, // round, with a pointed roof
        Keep,  // square, with battlements
        Wall,  // lower, without windows
        Drum,  // round and flat on top
        Dome,
        Tent,
        Ruin,
        Banner
    };
    struct Look
    {
        Form form = Form::Box;
        Vec3 size{1};                // the object's position is at the centre of the bottom
        std::string emblem{};        // name of a picture
        std::string caption{};       // drawn above it
        Color color = kWhite;        // white: the form's default; a material's colour takes precedence
        Color trim = kWhite;         // for roofs, flags and similar parts
        std::vector<Vec2> outline{}; // x and z of the points of a smooth curve
        bool operator==(const Look&) const = default;
        using Members =
            MemberList<&Look::form, &Look::size, &Look::emblem, &Look::caption, &Look::color, &Look::trim, &Look::outline>;
    };
    const Look& GetLook() const { return m_look; }
    void SetLook(const Look& look);

    bool castsShadow = true, receivesShadow = true;
    Bounds GetBounds() const; // in world space

    // Materials by index. Shared materials affect all objects that use them. An own material is created at first use as a copy.
    std::size_t MaterialCount() const { return m_materials.size(); }
    MaterialPtr SharedMaterial(std::size_t place = 0) const;
    MaterialPtr OwnMaterial(std::size_t place = 0);
    void SetMaterial(MaterialPtr material, std::size_t place = 0);

    // Values for this object only. They take precedence over its materials, and need less memory than an own material.
    const MaterialValues& Overrides() const { return m_overrides; }
    void SetOverrides(MaterialValues values);
    void Override(MaterialKey key, MaterialValues::Value value);
    Color MainColor() const;
    std::uint32_t Changes() const { return m_changes; } // changes whenever one of these values may have changed

    static std::uint32_t Looks(); // changes whenever any renderer may look different

protected:
    void FieldsSet() override;
    void Enabled() override;
    void Disabled() override;

private:
    void Changed();
    Look m_look;
    std::vector<MaterialPtr> m_materials;
    std::vector<bool> m_isOwn;
    MaterialValues m_overrides;
    std::uint32_t m_changes = 1;
};

class Light : public Component
{
    COMPONENT(Light)

    enum class Kind
    {
        Sun, // shines along its object's z axis
        Point,
        Spot
    };
    Kind kind = Kind::Sun;
    Color color = kWhite;
    float strength = 1;
    float range = 10;
    float angle = 30; // of a spotlight, in degrees
    LayerMask layers = kAllLayers;

    static const std::vector<Light*>& All(); // active lights

protected:
    void Enabled() override;
    void Disabled() override;
};

class Camera;

// The light, fog and sky shared by a whole scene.
struct SceneLook
{
    Color ambient = Color::Hex(0x9FB0C8);
    bool fog = false;
    Color fogColor = Color::Hex(0x9DB4CC);
    float fogStart = 30, fogEnd = 300;
    float shadowDistance = 150;

    static SceneLook& Current();
    static SceneLook Of(const Camera& camera); // a stage has its own look
    // Quality of the picture, depending on the speed of the device.
    enum class Detail
    {
        Low,   // rough edges; moving objects cast no shadows
        Usual, // smooth edges only while the camera rests
        Full   // always smooth edges
    };
    inline static Detail detail = Detail::Usual;
};

// Overrides the look of the scene while it is active. If there are several, the last one is used. On a camera's stage it
// affects only that camera.
class Atmosphere : public Component
{
    COMPONENT(Atmosphere)
    Color ambient = SceneLook().ambient, fogColor = SceneLook().fogColor;
    float fogStart = 0, fogEnd = 0; // no fog if fogEnd isn't larger than fogStart
    float shadowDistance = SceneLook().shadowDistance;
    SceneLook Look() const;

protected:
    void Enabled() override;
    void Disabled() override;
};

// Covers everything that its camera shows with a colour, for flashes or dark borders.
class ScreenOverlay : public Component
{
    COMPONENT(ScreenOverlay)

    enum class Blend
    {
        Over,
        Add,
        Multiply,
        Screen
    };
    Blend blend = Blend::Add;
    float strength = 0; // 0 to 1
    Color color = kWhite;
};

} // namespace kelmor
