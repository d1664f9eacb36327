#pragma once

#include "engine/Message.h"
#include "engine/Name.h"
#include "engine/Vector.h"

#include <memory>
#include <string_view>
#include <vector>

namespace kelmor
{

class Animator;
class FieldText;
struct Asset;
struct LayoutLine;

// A movement: how long it lasts and what happens in it, with or without a picture. Battles hang on its events.
struct AnimationClip
{
    struct Event
    {
        MessageNumber message; // told to the model's object
        float time;
    };
    // How one part of a body turns (degrees) and where it goes.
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
    bool swings = false;         // to and fro; only where frames are shown one by one, as the next
    float pace = 1;              // below 0 backwards
    std::vector<Event> events{}; // in the order of time
    std::vector<Track> tracks{};
    std::uint32_t number = 0; // no two that were read bear the same

    // What lies after `from` and not after `to`; at 0 only what begins a cycle. A handler may do anything with the object.
    template <class Tell>
    void Between(double from, double to, Tell tell) const
    {
        constexpr double kRounding = 1e-6; // many short frames give the same events as a few long ones
        for (const Event& event : events)
            if ((event.time > from + kRounding || (event.time <= 0 && from <= 0)) && event.time <= to + kRounding) tell(event);
    }
};

// Something a state does, beside playing its clip. One is shared by all who use the controller.
//     Idle
//         [RandomNumAnimBehavior]
//             nameString: Attack
class StateBehaviour
{
public:
    virtual ~StateBehaviour() = default;
    virtual bool Set(std::string_view field, std::string_view value) = 0; // false: it has no such field, or not this value
    virtual void Entered(Animator&) const {}
    virtual void Updated(Animator&, float share, float length) const {} // how much of the clip has passed
    virtual void Left(Animator&) const {}

    using Make = std::unique_ptr<StateBehaviour> (*)();
    static void Register(std::string_view name, Make make);
};

// What a model can do: its parameters, its states with the ways between them, its clips. Written as
//     Commander
//         triggers: Die, MoveStart
//         flags: Move
//         states
//             any
//                 ways:                       tried in this order, and before those of the state
//                     - Die when Die
//             Idle                            the first state is where it begins
//             Locomotion
//                 ways:
//                     - Idle when not Move
//         clips
//             Locomotion
//                 length: 1
//                 loops: yes
//                 events: 0 ANM_LocomotionEnter, 0.25 SND_Footstep
//                 LegLeft: 0 35 0 0, 0.5 -35 0 0, 1 35 0 0
// One with the line "like: characters/Commander" begins with all of that one, and replaces what it names itself. A clip
// may be like another one, too.
struct AnimatorController
{
    enum class Kind : unsigned char
    {
        Flag,
        Trigger, // stays set until a way uses it or it is reset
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
            Over // the clip has come to its end
        };
        Is is;
        int parameter = -1;
        float value = 0;
    };
    struct Way
    {
        int to; // state
        std::vector<Test> tests;
        bool byTrigger = false; // only these enter a state anew that is the current one already
    };
    struct State
    {
        Name name;
        int clip = -1; // of the same name, unless it says another one
        std::vector<Way> ways{};
        std::vector<std::shared_ptr<const StateBehaviour>> behaviours{};
        bool leavesByAny = true;
    };
    struct Layer
    {
        std::vector<State> states;
        std::vector<Way> fromAny;
    };

    std::shared_ptr<const Asset> asset; // what it was read from
    std::vector<Parameter> parameters;
    std::vector<Layer> layers; // one for each "states"
    std::vector<AnimationClip> clips;

    int Parameter(Name name) const; // -1: none
    const AnimationClip* Clip(Name name) const;

    static std::shared_ptr<const AnimatorController> From(const std::shared_ptr<const Asset>& asset); // null without one
};
using AnimatorControllerPtr = std::shared_ptr<const AnimatorController>;

// Of the game's own resources, read once as long as somebody holds it. Null if there is none.
AnimatorControllerPtr FindController(std::string_view path);
bool ReadField(const FieldText& text, AnimatorControllerPtr& found); // by its path

inline constexpr std::string_view kControllerKind = "AnimatorOverrideController"; // of ".controller" files

} // namespace kelmor
