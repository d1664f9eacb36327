#include "engine/BehaviorTree.h"
#include "engine/Files.h"
#include "support/EngineTest.h"

#include <fstream>

namespace kelmor
{
namespace
{
std::string s_done; // "+a" begins, "-a" ends

class Watchman : public Component
{
    PLAIN_COMPONENT(Watchman)
    bool isTired = false;
    bool IsTired() const { return isTired; }
};
const TaskFunction<&Watchman::IsTired> s_isTired{"IsTired"};

struct Errand
{
    std::string name;
    int steps = 1;
    bool succeeds = true;
    int left = 0;
    void Start(Watchman&)
    {
        s_done += "+" + name;
        left = steps;
    }
    TaskStatus Tick(Watchman&)
    {
        if (--left > 0) return TaskStatus::Running;
        return succeeds ? TaskStatus::Success : TaskStatus::Failure;
    }
    void End(Watchman&) { s_done += "-" + name; }
};
const TreeTask<Errand, &Errand::name, &Errand::steps, &Errand::succeeds> s_errand{"Errand"};

struct Broken
{
    TaskStatus Tick(Watchman&) { throw std::runtime_error("fell over"); }
};
const TreeTask<Broken> s_broken{"Broken"};

class BehaviorTreeTest : public EngineTest
{
protected:
    BehaviorTreeTest()
    {
        s_done.clear();
        SetResourceFolder(folder.path);
    }
    // Short names for errands: "a 3" takes three steps, "a 1 fails" one.
    BehaviorTree& Make(const std::string& text)
    {
        std::filesystem::create_directories(folder.path + "/resources");
        std::string whole = "Watchman\n    flags: Alarm, Busy\n";
        for (const std::string& line : SplitLines(text)) {
            const std::size_t indent = line.find_first_not_of(' ');
            if (indent == line.npos) continue;
            const std::vector<std::string> words = Split(line.substr(indent), ' ');
            const std::string blanks = "    " + line.substr(0, indent);
            if (words[0].size() != 1)
                whole += "    " + line + "\n";
            else
                whole += fmt::format("{0}Errand\n{0}    name: {1}\n{0}    steps: {2}\n{0}    succeeds: {3}\n", blanks, words[0],
                                     words[1], words.size() > 2 ? "no" : "yes");
        }
        std::ofstream(folder.path + "/resources/test.tree") << whole;
        SetResourceFolder(folder.path);
        Object& object = Object::Make("Watchman");
        man = object.Add<Watchman>();
        auto& tree = object.Add<BehaviorTree>();
        tree.AutoUpdate = false;
        tree.Use("test", *man);
        return tree;
    }
    static std::string Steps(BehaviorTree& tree, int count)
    {
        s_done.clear();
        for (int i = 0; i < count; ++i) {
            tree.Tick(1);
            s_done += '|';
        }
        return s_done;
    }
    Ref<Watchman> man;
};

TEST_F(BehaviorTreeTest, EachKindOfBranchGoesItsWay)
{
    const std::pair<const char*, const char*> cases[]{
        {"sequence\n    a 1\n    b 2\n    c 1 fails\n    d 1", "+a-a+b|-b+c-c|+a-a+b|"},
        {"selector\n    a 1 fails\n    b 1\n    c 1", "+a-a+b-b|+a-a+b-b|+a-a+b-b|"},
        {"parallel\n    a 1\n    b 2", "+a-a+b|-b|+a-a+b|"},
        {"parallel\n    a 3\n    b 2 fails", "+a+b|-b-a|+a+b|"},
        {"sequence\n    repeat 2\n        a 1\n    b 1", "+a-a|+a-a+b-b|+a-a|"},
        {"sequence\n    invert\n        a 1 fails\n    b 1", "+a-a+b-b|+a-a+b-b|+a-a+b-b|"},
        {"sequence\n    succeed\n        a 1 fails\n    b 1", "+a-a+b-b|+a-a+b-b|+a-a+b-b|"},
        {"sequence\n    wait: 2\n    a 1", "||+a-a|"},
        {"sequence\n    a 1\n    wait: forever", "+a-a|||"},
        {"sequence\n    if: not Alarm and not IsTired\n    set: Alarm yes\n    a 1", "+a-a|||"},
        {"sequence\n    if: Alarm and IsTired or not Busy\n    a 1", "+a-a|+a-a|+a-a|"}};
    for (const auto& [text, expected] : cases) EXPECT_EQ(Steps(Make(text), 3), expected) << text;
    EXPECT_EQ(Count(LogKind::Error), 0);
}

TEST_F(BehaviorTreeTest, WhatIsMoreUrgentBreaksOffTheRest)
{
    BehaviorTree& tree = Make("reactive selector\n"
                              "    sequence\n        if: Alarm\n        set: Alarm no\n        a 2\n"
                              "    reactive sequence\n        if: not IsTired\n        b 9\n"
                              "    c 9");
    EXPECT_EQ(Steps(tree, 2), "+b||");
    tree.Set("Alarm", true);
    EXPECT_EQ(Steps(tree, 3), "-b+a|-a|+b|");
    EXPECT_FALSE(tree.IsSet("Alarm"));
    man->isTired = true;
    EXPECT_EQ(Steps(tree, 2), "-b+c||") << "its own condition holds no longer";
    EXPECT_EQ(tree.Doing(), "Errand");
    man->isTired = false;
    EXPECT_EQ(Steps(tree, 1), "-c+b|");
}

TEST_F(BehaviorTreeTest, WhatHasFailedWaitsUntilItsConditionsTurn)
{
    BehaviorTree& tree = Make("reactive selector\n    sequence\n        if: Alarm\n        a 1 fails\n    b 9");
    tree.Set("Alarm", true);
    EXPECT_EQ(Steps(tree, 3), "+a-a+b|||");
    tree.Set("Alarm", false);
    EXPECT_EQ(Steps(tree, 1), "|");
    tree.Set("Alarm", true);
    EXPECT_EQ(Steps(tree, 2), "-b+a-a+b||");
}

TEST_F(BehaviorTreeTest, AConditionIsAskedOnceInAStep)
{
    BehaviorTree& tree = Make(
        "reactive selector\n    sequence\n        ConditionBoolChanged\n            compareBool: Alarm\n        a 1\n    b 9");
    EXPECT_EQ(Steps(tree, 1), "+b|");
    tree.Set("Alarm", true);
    EXPECT_EQ(Steps(tree, 2), "-b+a-a|+b|") << "who has broken something off also goes on";
}

TEST_F(BehaviorTreeTest, WhateverEndsATreeEndsItsTasks)
{
    BehaviorTree& tree = Make("parallel\n    a 9\n    b 9");
    Steps(tree, 1);
    s_done.clear();
    tree.Stop();
    EXPECT_EQ(s_done, "-a-b");
    Steps(tree, 1);
    s_done.clear();
    tree.SetEnabled(false);
    tree.SetEnabled(true);
    EXPECT_EQ(s_done, "-a-b");
    Steps(tree, 1);
    s_done.clear();
    tree.GetObject().DestroyNow();
    EXPECT_EQ(s_done, "-a-b");
}

TEST_F(BehaviorTreeTest, ATaskThatThrowsIsToldAndTheTreeBeginsAnew)
{
    BehaviorTree& tree = Make("parallel\n    a 9\n    sequence\n        wait: 1\n        Broken");
    EXPECT_EQ(Steps(tree, 3), "+a|-a|+a|");
    EXPECT_EQ(Count(LogKind::Exception), 1);
}

TEST_F(BehaviorTreeTest, FilesAreReadWithCare)
{
    for (const char* text : {"Fly", "if: Alarm and", "if: Errand", "set: Alarm 3", "set: Nobody yes", "wait: -1", "sequence",
                             "invert\n    a 1\n    b 1", "Errand\n    speed: 3", "Errand\n    steps: many"}) {
        log.clear();
        Make(text);
        EXPECT_GT(Count(LogKind::Error), 0) << text;
    }
}

} // namespace
} // namespace kelmor
