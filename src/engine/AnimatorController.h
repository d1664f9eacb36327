#pragma once

#include "engine/Message.h"
#include "engine/Name.h"
#include "engine/Vector.h"

#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace kelmor
{

class Animator;
class FieldText;
struct Asset;
struct LayoutLine;

// The length and the events of a movement, and optionally its frames. Battles depend on the events.
struct AnimationClip
{
    struct Event
    {
        MessageNumber message; // sent to the model's object
        float time;
        std::string text{}; // the message's argument; empty if it has none
    };
    // Rotation (in degrees) and position of one part of the body.
    struct Key
    {
        float time;
        Vec3 value;
    };
    struct Track
    {
        Name part;
        std::vector<Key> turns{}, shifts{};
    };
    Name name;
    float length = 1;
    bool loops = false;
    bool swings = false;         // forwards, then backwards; like `pace` only used where single frames are shown
    float pace = 1;              // speed; negative: backwards
    std::vector<Event> events{}; // sorted by time
    std::vector<Track> tracks{};
    std::uint32_t number = 0; // unique among all clips that were read

    // Visits the events after `from` up to and including `to`. Events at 0 are only visited at the beginning of a cycle. The
    // handler may do anything to the object.
    template <class Tell>
    void Between(double from, double to, Tell tell) const
    {
        constexpr double kRounding = 1e-6; // many short frames must give the same events as a few long ones
        for (const Event& event : events)
            if ((event.time > from + kRounding || (event.time <= 0 && from <= 0)) && event.time <= to + kRounding) tell(event);
    }
};

// Something that a state does in addition to playing its clip. All users of the controller share one instance.
//     Idle
//         [RandomNumAnimBehavior]
//             nameString: Attack
class StateBehaviour
{
public:
    virtual ~StateBehaviour() = default;
    // False if the field doesn't exist or can't have this value.
    virtual bool Set(std::string_view field, std::string_view value) = 0;
    virtual void Entered(Animator&) const {}
    virtual void Updated(Animator&, float share, float length) const {} // share: how much of the clip has been played
    virtual void Left(Animator&) const {}

    using Make = std::unique_ptr<StateBehaviour> (*)();
    static void Register(std::string_view name, Make make);
};

// Describes a model's animations: parameters, states, the transitions between them ("ways"), and clips. Example of a file:
//     Commander
//         triggers: Die, MoveStart
//         flags: Move
//         states
//             any
//                 ways:                       tested in this order, before those of the current state
//                     - Die when Die
//             Idle                            the first state is the initial one
//             Locomotion
//                 ways:
//                     - Idle when not Move
//         clips
//             Locomotion
//                 length: 1
//                 loops: yes
//                 events: 0 ANM_LocomotionEnter, 0.25 SND_Footstep, 0.5 PlaySoundEvent default_click
//                 LegLeft: 0 35 0 0, 0.5 -35 0 0, 1 35 0 0
// With the line "like: characters/Commander" a controller inherits everything from that one and replaces what it defines
// itself. Clips can inherit in the same way.
struct AnimatorController
{
    enum class Kind : unsigned char
    {
        Flag,
        Trigger, // stays set until a transition uses it or it is reset
        Number,
        Whole
    };
    struct Parameter
    {
        Name name;
        Kind kind;
    };
    struct Test
    {
        enum class Is : unsigned char
        {
            Set,
            NotSet,
            Equal,
            Above,
            Below,
            Over // the clip has ended
        };
        Is is;
        int parameter = -1;
        float value = 0;
    };
    struct Way
    {
        int to; // index of a state
        std::vector<Test> tests;
        bool byTrigger = false; // only such transitions can restart the current state
    };
    struct State
    {
        Name name;
        int clip = -1; // the clip with the state's name, unless the file names another one
        std::vector<Way> ways{};
        std::vector<std::shared_ptr<const StateBehaviour>> behaviours{};
        bool leavesByAny = true;
    };
    struct Layer
    {
        std::vector<State> states;
        std::vector<Way> fromAny;
    };

    std::shared_ptr<const Asset> asset; // the file
    std::vector<Parameter> parameters;
    std::vector<Layer> layers; // one for each "states" section
    std::vector<AnimationClip> clips;

    int Parameter(Name name) const; // -1 if there is none
    const AnimationClip* Clip(Name name) const;

    // Null if the asset is null.
    static std::shared_ptr<const AnimatorController> From(const std::shared_ptr<const Asset>& asset);
};
using AnimatorControllerPtr = std::shared_ptr<const AnimatorController>;

// Returns a controller from the game's own resources, or null if there is none. It is cached while in use.
AnimatorControllerPtr FindController(std::string_view path);
bool ReadField(const FieldText& text, AnimatorControllerPtr& found); // the text is the path

inline constexpr std::string_view kControllerKind = "AnimatorOverrideController"; // kind of ".controller" files

} // namespace kelmor
