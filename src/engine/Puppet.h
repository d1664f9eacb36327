#pragma once

#include "engine/Listed.h"
#include "engine/Object.h"
#include "engine/draw/SolidBuilder.h"

#include <memory>

namespace kelmor
{

// What all bodies of one look share: parts that turn about their joints, and the faces on them.
//     PuppetShape shape;
//     const int trunk = shape.AddPart("Trunk", -1, {0, 0.7f, 0});
//     const int arm = shape.AddPart("ArmRight", trunk, {0.3f, 0.4f, 0});
//     SolidBuilder build;                                     // in the part's own frame, its joint at 0
//     build.Block({0, -0.5f, 0}, {0.14f, 0.5f, 0.14f}, kSkin, true);
//     shape.AddFaces(arm, build.faces);
struct PuppetShape
{
    enum class Dye : unsigned char
    {
        Own,  // as the face is coloured
        Side, // the cloth that tells friend from foe, in the face's shade
        Trim  // likewise
    };
    struct Part
    {
        std::string name;
        int parent; // of the parts before it; -1: the object itself
        Vec3 joint; // in its parent's frame
    };
    struct Face : SolidFace
    {
        int part;
        Dye dye;
    };
    int AddPart(std::string name, int parent, const Vec3& joint);
    void AddFaces(int part, const std::vector<SolidFace>& faces, Dye dye = Dye::Own);
    int Find(std::string_view part) const; // -1: none

    std::vector<Part> parts; // parents first
    std::vector<Face> faces;
    float reach = 1; // no corner is farther from the object, in any pose
};

// One such body. Who moves it sets the pose, and may dye, tint and fade it; it is drawn with all others at once.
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

    // Of each part; to be changed and then told.
    std::vector<Pose>& Poses() { return m_poses; }
    const std::vector<Pose>& Poses() const { return m_poses; }
    void Moved();
    Matrix PartInWorld(int part) const; // where what it holds goes

    struct Look
    {
        Color side = Color::Hex(0x2B73FF), trim = kWhite;
        Color tint = kClear; // laid over all of it, as thickly as its alpha says
        float solidity = 1;  // below 1 it dissolves, grain by grain
        bool operator==(const Look&) const = default;
    };
    const Look& GetLook() const { return m_look; }
    void SetLook(const Look& look);
    bool castsShadow = true;

    // Another number whenever one of them moved or looks different. Who draws asks, and only then they take their poses.
    static std::uint32_t Changes();
    std::uint32_t OwnChanges(); // the same for this one alone

protected:
    virtual void TakePose() {} // as it is now; nothing if that hasn't changed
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

// The parts' places in the world, in the caller's buffer.
void PlaceParts(const PuppetShape& shape, std::span<const Puppet::Pose> poses, const Matrix& object,
                std::vector<Matrix>& places);

} // namespace kelmor
