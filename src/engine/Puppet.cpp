#include "engine/Puppet.h"

#include <algorithm>
#include <glm/gtc/quaternion.hpp>

namespace kelmor
{
namespace
{
std::uint32_t s_changes = 0;
} // namespace

int PuppetShape::AddPart(std::string name, int parent, const Vec3& joint)
{
    parts.push_back({std::move(name), parent, joint});
    return static_cast<int>(parts.size()) - 1;
}

void PuppetShape::AddFaces(int part, const std::vector<SolidFace>& more, Dye dye)
{
    // Adds the distances between the joints, and from the last joint to the face.
    float joints = 0;
    for (int i = part; i >= 0; i = parts[static_cast<std::size_t>(i)].parent)
        joints += glm::length(parts[static_cast<std::size_t>(i)].joint);
    for (const SolidFace& face : more) {
        faces.push_back({face, part, dye});
        for (const Vec3& corner : face.corners) reach = std::max(reach, joints + glm::length(corner));
    }
}

int PuppetShape::Find(std::string_view part) const
{
    const auto found = std::ranges::find(parts, part, &Part::name);
    return found == parts.end() ? -1 : static_cast<int>(found - parts.begin());
}

void Puppet::Describe(Type<Self>& type) { type.Fields<&Self::castsShadow>(); }

void Puppet::SetShape(std::shared_ptr<const PuppetShape> shape)
{
    m_shape = std::move(shape);
    m_poses.assign(m_shape ? m_shape->parts.size() : 0, {});
    Tell();
}

void Puppet::Moved() { Tell(); }
void Puppet::Tell()
{
    ++m_changes;
    ++s_changes;
}
std::uint32_t Puppet::OwnChanges()
{
    TakePose();
    return m_changes;
}

void Puppet::SetLook(const Look& look)
{
    if (look == m_look) return;
    m_look = look;
    Tell();
}

void Puppet::Enabled()
{
    Enlist();
    ++s_changes;
}

void Puppet::Disabled()
{
    Strike();
    ++s_changes;
}

std::uint32_t Puppet::Changes()
{
    for (Puppet* puppet : All()) puppet->TakePose();
    return s_changes;
}

Matrix Puppet::PartInWorld(int part) const
{
    if (!m_shape || part < 0 || part >= static_cast<int>(m_poses.size())) return GetObject().ToWorld();
    std::vector<Matrix> places;
    PlaceParts(*m_shape, m_poses, GetObject().ToWorld(), places);
    return places[static_cast<std::size_t>(part)];
}

void PlaceParts(const PuppetShape& shape, std::span<const Puppet::Pose> poses, const Matrix& object,
                std::vector<Matrix>& places)
{
    places.resize(shape.parts.size());
    for (std::size_t i = 0; i < shape.parts.size(); ++i) {
        const PuppetShape::Part& part = shape.parts[i];
        const Puppet::Pose& pose = poses[i];
        Matrix own = glm::mat4_cast(pose.turn);
        own *= pose.size; // scales the three axes; the last column is set below
        own[3] = Vec4(part.joint + pose.shift, 1);
        places[i] = (part.parent < 0 ? object : places[static_cast<std::size_t>(part.parent)]) * own;
    }
}

} // namespace kelmor
