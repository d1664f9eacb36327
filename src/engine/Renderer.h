#pragma once

#include "engine/Listed.h"
#include "engine/Material.h"
#include "engine/Object.h"
#include "engine/Space.h"

namespace kelmor
{

// What an object looks like in the world. Without models that is a simple solid that tells what stands where: its form,
// its colour, a picture that names it.
class Renderer : public Component, public Listed<Renderer>
{
    COMPONENT(Renderer)

    enum class Form
    {
        Nothing, // bounds only
        Box,
        Ball,
        Figure, // somebody: a playing piece with a portrait, or a plain one without
        House,
        Tree, // a conifer
        Oak,  // any other one, and bushes
        Rock,
        Crystal,
        Ground, // flat, as large as its size says
        Disc,   // likewise, and round
        Way,    // flat, along its outline, as wide as its size says; its edges are in the second colour
        Land,   // flat, within its outline; the second colour is a border as wide as its size says, or a cliff as high
        Water,  // likewise
        Hall,   // a long roof with gables
        Tower,  // round, with a pointed roof
        Keep,   // square, with battlements
        Wall,   // lower, without windows
        Drum,   // round and flat on top
        Dome,
        Tent,
        Ruin,
        Banner
    };
    struct Look
    {
        Form form = Form::Box;
        Vec3 size{1};                // upwards from the object's place
        std::string emblem{};        // the name of a picture
        std::string caption{};       // written over it
        Color color = kWhite;        // white: the form's own; a material's comes first
        Color trim = kWhite;         // of roofs, flags and the like
        std::vector<Vec2> outline{}; // x and z of a few points; what runs through them bends
        bool operator==(const Look&) const = default;
        using Members =
            MemberList<&Look::form, &Look::size, &Look::emblem, &Look::caption, &Look::color, &Look::trim, &Look::outline>;
    };
    const Look& GetLook() const { return m_look; }
    void SetLook(const Look& look);

    bool castsShadow = true, receivesShadow = true;
    Bounds GetBounds() const; // in the world

    // By place in the list. Shared ones look the same everywhere; an own one is copied at first use.
    std::size_t MaterialCount() const { return m_materials.size(); }
    MaterialPtr SharedMaterial(std::size_t place = 0) const;
    MaterialPtr OwnMaterial(std::size_t place = 0);
    void SetMaterial(MaterialPtr material, std::size_t place = 0);

    // Values of this object alone, over those of its materials: cheaper than an own material.
    const MaterialValues& Overrides() const { return m_overrides; }
    void SetOverrides(MaterialValues values);
    void Override(MaterialKey key, MaterialValues::Value value);
    Color MainColor() const;
    std::uint32_t Changes() const { return m_changes; } // another number whenever one of these values may have changed

    static std::uint32_t Looks(); // another number whenever one of them may look different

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
        Sun, // shines along its object's z
        Point,
        Spot
    };
    Kind kind = Kind::Sun;
    Color color = kWhite;
    float strength = 1;
    float range = 10;
    float angle = 30; // of a spot
    LayerMask layers = kAllLayers;

    static const std::vector<Light*>& All(); // the active ones

protected:
    void Enabled() override;
    void Disabled() override;
};

class Camera;

// What the whole scene shares.
struct SceneLook
{
    Color ambient = Color::Hex(0x9FB0C8);
    bool fog = false;
    Color fogColor = Color::Hex(0x9DB4CC);
    float fogStart = 30, fogEnd = 300;
    float shadowDistance = 150;

    static SceneLook& Current();
    static SceneLook Of(const Camera& camera); // a stage has its own
    // How much care the machine can afford, whatever the scene.
    enum class Detail
    {
        Low,   // edges stay rough, and what moves throws no shadow
        Usual, // smooth once the picture rests
        Full   // always smooth
    };
    inline static Detail detail = Detail::Usual;
};

// A scene's own air, while it is there; of several the last one. Of a stage it is seen only by the stage's camera.
class Atmosphere : public Component
{
    COMPONENT(Atmosphere)
    Color ambient = SceneLook().ambient, fogColor = SceneLook().fogColor;
    float fogStart = 0, fogEnd = 0; // no fog unless the second is larger
    float shadowDistance = SceneLook().shadowDistance;
    SceneLook Look() const;

protected:
    void Enabled() override;
    void Disabled() override;
};

// A colour over all that its camera shows: flashes, the dark round a close-up.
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
