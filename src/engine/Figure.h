#pragma once

#include "engine/AnimationPlayer.h"
#include "engine/Color.h"
#include "engine/Name.h"
#include "engine/Puppet.h"

#include <array>
#include <map>

namespace kelmor
{

class Renderer;

// The structure of a figure, read from its template. A part has the position of its joint. Indented below it are its solids and
// the parts attached to it:
//     [Figure]
//         colors:
//             skin: E6BE94
//         parts:
//             Trunk: 0 0.62 0
//                 prism: side size 0.6 0.55 0.45 top 0.45 0.35 sides 8
//                 Head: 0 0.5 0 turn 10 0 0
//                     ball: skin at 0 0.3 0 size 0.55
//                     prism: steel*0.8 at 0.2 0.5 0 size 0.1 0.4 top 0 turn 0 0 -20 mirrored
// Solids are prism, ball (positioned by its centre) and ring (upright, facing forward). A colour comes first: a name from the
// list, "side", "trim" or six digits. It may be followed by "*" and a brightness; values above 1 are lighter. The remaining
// settings can have any order:
//     at X Y Z     position of the foot or centre     size W H D   H and D default to W; a ring's D is its depth
//     top W D      of a prism; 0 makes a point        sides N      4 makes a block
//     band B       width of the ring's rim            turn X Y Z   in degrees, about "at"
//     mirrored     adds a mirrored copy on the other side
// A template that is based on another one adds to its parts. "bare: yes" in a part removes the solids it had before.
struct FigurePlan
{
    struct Line
    {
        std::string text;
        Name file; // for error messages
        int number = 0;
    };
    struct Part
    {
        std::string name, parent;
        Line joint;
        std::vector<Line> solids;
    };
    std::vector<Part> parts; // parents before their children
    Part* Find(std::string_view name);
};
bool ReadField(const FieldText& text, FigurePlan& plan);
bool ReadField(const FieldText& text, std::map<std::string, Color>& colors);

// The computed shape. Figures with equal plans share it.
struct FigureShape : PuppetShape
{
    using Poses = std::vector<Puppet::Pose>;
    // The poses of all parts at 30 frames per second. They are calculated at first use.
    const Poses& Motion(const AnimationClip& clip) const;
    static constexpr float kMoments = 30;

    std::vector<Quat> rests; // rotations of the parts when no animation moves them
    mutable std::map<std::uint32_t, Poses> motions;
};

// A visible character. Its shape comes from a plan, its movement from the animation player on this object or above it, and its
// colours from the renderer on this object.
class Figure : public Puppet
{
    COMPONENT(Figure)

    FigurePlan parts;
    std::map<std::string, Color> colors;

protected:
    void FieldsSet() override;
    void Enabled() override;
    void TakePose() override;

private:
    void TakeLook(const Renderer& renderer);
    std::shared_ptr<const FigureShape> m_figure;
    Ref<AnimationPlayer> m_player;
    Ref<Renderer> m_renderer;
    std::uint32_t m_looks = 0;          // version of the renderer's settings at the last check
    AnimationPlayer::Moment m_now;      // as displayed
    std::vector<Puppet::Pose> m_before; // start of the blend into the current movement
    double m_since = 0;
};

} // namespace kelmor
