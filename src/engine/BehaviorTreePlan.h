#pragma once

#include "engine/BehaviorTree.h"
#include "engine/Bundle.h"

namespace kelmor
{

// The parsed file of a behaviour tree. Example:
//     Watchman
//         flags: Alarm, Asleep              variables; also "numbers", "points" and "references"
//         global flags: Festival            shared by all trees
//         reactive selector
//             sequence
//                 if: Alarm and not IsTired
//                 set: Asleep no
//                 Run                       a task, followed by its inputs
//                     speed: 2
//             wait: 3
//
//     sequence    runs its children in order until one fails
//     selector    runs its children in order until one succeeds
//     reactive    tests the conditions before the running child again in each step. If a result has changed,
//                 aborts the running child and continues from that condition.
//     parallel    runs all children at once until one fails or all have succeeded
//     repeat      repeats without end; "repeat 3": three times
//     invert      swaps success and failure
//     succeed     always succeeds
//     if          tests flags and conditions with "not", "and", "or"; "and" binds more tightly
//     wait        in seconds, or "forever"
struct TreePlan
{
    enum class Kind : unsigned char
    {
        Sequence,
        Selector,
        Parallel,
        Repeat,
        Invert,
        Succeed,
        Wait,
        Set,
        Flag,
        Leaf
    };
    struct Input
    {
        std::string name, value;
        int line;
    };
    struct Node
    {
        Kind kind;
        bool isReactive = false;
        bool isCondition = false;     // it and its children are all conditions
        int end = 0;                  // index after its last descendant
        int line = 0;                 // in the file
        int variable = -1;            // for Set and Flag
        float number = 0;             // seconds or repetitions; 0: without end
        TreeValue value{};            // for Set
        const TreeLeaf::Kind* leaf{}; // for Leaf
        std::string name{};
        std::vector<Input> inputs{};
    };
    struct Variable
    {
        Name name;
        TreeValue start;
        bool isGlobal;
    };

    AssetPtr asset;
    std::vector<Node> nodes; // parents before their children
    std::vector<Variable> variables;
    int Find(Name variable) const; // -1 if there is none

    static std::shared_ptr<const TreePlan> From(const AssetPtr& asset); // null if the asset is null
    static std::optional<Vec3> ReadPoint(std::string_view text);
};

// Returns a tree from the game's own resources, or null if there is none. It is cached while in use.
std::shared_ptr<const TreePlan> FindTree(std::string_view path);

inline constexpr std::string_view kTreeKind = "BehaviorTree"; // kind of ".tree" files

} // namespace kelmor
