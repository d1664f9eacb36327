#pragma once

#include "engine/Listed.h"
#include "engine/Object.h"
#include "engine/draw/SolidBuilder.h"

#include <memory>

namespace kelmor
{

// The shared shape of models that look the same: parts that rotate about their joints, and the faces on them.
//     PuppetShape shape;
//     const int trunk = shape.AddPart("Trunk", -1, {0, 0.7f, 0});
//     const int arm = shape.AddPart("ArmRight", trunk, {0.3f, 0.4f, 0});
//     SolidBuilder build;                                     // relative to the part; its joint is at 0
//     build.Block({0, -0.5f, 0}, {0.14f, 0.5f, 0.14f}, kSkin, true);
//     shape.AddFaces(arm, build.faces);
struct PuppetShape
{
    enum class Dye : unsigned char
    {
        Own,  // the face's own colour
        Side, // the colour that marks friend or foe, with the face's brightness
        Trim  // the same for the second colour
    };
    struct Part
    {
        std::string name;
        int parent; // index of an earlier part; -1: the object itself
        Vec3 joint; // relative to its parent
    };
    struct Face : SolidFace
    {
        int part;
        Dye dye;
    };
    int AddPart(std::string name, int parent, const Vec3& joint);
    void AddFaces(int part, const std::vector<SolidFace>& faces, Dye dye = Dye::Own);
    int Find(std::string_view part) const; // -1 if there is none

    std::vector<Part> parts; // parents before their children
    std::vector<Face> faces;
    float reach = 1; // largest distance of a corner from the object in any pose
};

// One model with a pose and a look. All puppets are drawn together.
class Puppet : public Component, public Listed<Puppet>
{
    COMPONENT(Puppet)

    struct Pose
    {
        Quat turn{1, 0, 0, 0};
        Vec3 shift{0};
        float size = 1;
    };
    void SetShape(std::shared_ptr<const PuppetShape> shape);
    const std::shared_ptr<const PuppetShape>& Shape() const { return m_shape; }

    // One for each part. Call Moved after changing them.
    std::vector<Pose>& Poses() { return m_poses; }
    const std::vector<Pose>& Poses() const { return m_poses; }
    void Moved();
    Matrix PartInWorld(int part) const; // for objects that the puppet holds

    struct Look
    {
        Color side = Color::Hex(0x2B73FF), trim = kWhite;
        Color tint = kClear; // its alpha is the strength of the tint
        float solidity = 1;  // below 1: the model dissolves in grains
        bool operator==(const Look&) const = default;
    };
    const Look& GetLook() const { return m_look; }
    void SetLook(const Look& look);
    bool castsShadow = true;

    // Returns a number that changes whenever a puppet has moved or looks different. Puppets update their poses only when this
    // is called.
    static std::uint32_t Changes();
    std::uint32_t OwnChanges(); // the same for this puppet

protected:
    virtual void TakePose() {} // updates the pose; does nothing if it hasn't changed
    void Enabled() override;
    void Disabled() override;

private:
    friend class WorldPainter;
    std::shared_ptr<const PuppetShape> m_shape;
    std::vector<Pose> m_poses;
    Look m_look;
    std::uint32_t m_changes = 0;
    void Tell();
};

// Calculates the world positions of all parts into the caller's buffer.
void PlaceParts(const PuppetShape& shape, std::span<const Puppet::Pose> poses, const Matrix& object,
                std::vector<Matrix>& places);

} // namespace kelmor
