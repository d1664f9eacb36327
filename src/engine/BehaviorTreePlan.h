#pragma once

#include "engine/BehaviorTree.h"
#include "engine/Bundle.h"

namespace kelmor
{

// What the file of a tree says. Written as
//     Watchman
//         flags: Alarm, Asleep              its variables; also "numbers", "points" and "references".
//         global flags: Festival            one for all trees
//         reactive selector
//             sequence
//                 if: Alarm and not IsTired
//                 set: Asleep no
//                 Run                       a task, with its inputs below
//                     speed: 2
//             wait: 3
//
//     sequence    one after the other, until one fails
//     selector    one after the other, until one succeeds
//     reactive    asks the conditions before what is under way again in each step. As soon as one of them answers otherwise
//                 it breaks off what is under way and goes on there.
//     parallel    all at once, until one fails or all have succeeded
//     repeat      for ever, or "repeat 3"
//     invert      success is failure
//     succeed     whatever comes of it
//     if          flags and conditions with "not", "and", "or"; "and" binds more tightly
//     wait        seconds, or "forever"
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
        bool isCondition = false;     // nothing but conditions
        int end = 0;                  // behind the last one below it
        int line = 0;                 // of the file
        int variable = -1;            // Set, Flag
        float number = 0;             // seconds, times; 0: for ever
        TreeValue value{};            // Set
        const TreeLeaf::Kind* leaf{}; // Leaf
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
    std::vector<Node> nodes; // each before those below it
    std::vector<Variable> variables;
    int Find(Name variable) const; // -1: none

    static std::shared_ptr<const TreePlan> From(const AssetPtr& asset); // null without one
    static std::optional<Vec3> ReadPoint(std::string_view text);
};

// Of the game's own resources, read once as long as somebody holds it. Null if there is none.
std::shared_ptr<const TreePlan> FindTree(std::string_view path);

inline constexpr std::string_view kTreeKind = "BehaviorTree"; // of ".tree" files

} // namespace kelmor
