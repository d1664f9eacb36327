#pragma once

#include "engine/AnimationPlayer.h"
#include "engine/Color.h"
#include "engine/Puppet.h"

#include <array>
#include <map>

namespace kelmor
{

class Renderer;

// How a figure is built, as its template tells it. A part names the joint on which it turns and, indented, the solids on it
// and the parts that hang on it:
//     [Figure]
//         colors:
//             skin: E6BE94
//         parts:
//             Trunk: 0 0.62 0
//                 prism: side size 0.6 0.55 0.45 top 0.45 0.35 sides 8
//                 Head: 0 0.5 0 turn 10 0 0
//                     ball: skin at 0 0.3 0 size 0.55
//                     prism: steel*0.8 at 0.2 0.5 0 size 0.1 0.4 top 0 turn 0 0 -20 mirrored
// Solids: prism, ball (about its middle) and ring (upright, facing forward). They begin with a colour of the list, "side",
// "trim" or six digits, and a shade behind "*"; above 1 it is lighter. Then, in any order:
//     at X Y Z     where its foot or middle is        size W H D   H and D are W unless said; of a ring D is its depth
//     top W D      of a prism; 0 makes a point        sides N      4 is a block
//     band B       how broad the ring's rim is        turn X Y Z   degrees, about "at"
//     mirrored     a second one on the other side
// A template that begins with another one adds to its parts. "bare: yes" in a part takes away what it had.
struct FigurePlan
{
    struct Part
    {
        std::string name, parent, joint;
        std::vector<std::string> solids;
    };
    std::vector<Part> parts; // parents first
    Part* Find(std::string_view name);
};
bool ReadField(const FieldText& text, FigurePlan& plan);
bool ReadField(const FieldText& text, std::map<std::string, Color>& colors);

// Figures that are told alike share it.
struct FigureShape : PuppetShape
{
    using Poses = std::vector<Puppet::Pose>;
    // All parts' poses at 30 moments of each second, worked out at first use.
    const Poses& Motion(const AnimationClip& clip) const;
    static constexpr float kMoments = 30;

    std::vector<Quat> rests; // of the parts, while nothing turns them
    mutable std::map<std::uint32_t, Poses> motions;
};

// Somebody who can be seen: built by a plan, moved by what plays on this object or above it, coloured by a renderer beside it.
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
    std::uint32_t m_looks = 0;          // of the renderer, when it was last asked
    AnimationPlayer::Moment m_now;      // as shown
    std::vector<Puppet::Pose> m_before; // it glides from these into another movement
    double m_since = 0;
};

} // namespace kelmor
