/*
 * Checks what reaches the log and in what shape: text, call stack, level, and entries from other
 * threads or from inside a hook. The tests write messages, or let a component fail in its Update,
 * and then read the entries that the fixture has gathered in log.
 */
#include "support/EngineTest.h"

#include <fcntl.h>
#include <thread>
#include <unistd.h>

namespace kelmor
{
namespace
{
class LogTest : public EngineTest
{
protected:
    // The level outlasts a test, and a raised one would silence the tests that follow.
    ~LogTest() override { SetLogLevel(0); }
};

class Careless : public Component
{
    PLAIN_COMPONENT(Careless)
    Ref<Object> gone;
    void Update() override
    {
        // A reference that was never set equals nullptr, so each update makes the failing call.
        if (gone == nullptr) UseIt();
    }
    // UseIt has to stay on the very next line, because the test looks for this number in the
    // stack.
    static constexpr int kUseLine = __LINE__ + 1;
    void UseIt() { gone->SetActive(false); }
};

TEST_F(LogTest, TellsWhereAnErrorCameFrom)
{
    const int line = __LINE__ + 1;
    LogError("no {}", "sugar");
    LogWarning("little sugar");
    ASSERT_EQ(log.size(), 2u);
    EXPECT_EQ(log[0].text, "no sugar");
    EXPECT_NE(log[0].stack.Text().find(fmt::format("(tests/engine/LogTest.cpp:{})", line)), std::string::npos)
        << log[0].stack.Text();

    EXPECT_TRUE(log[0].stack.Text().starts_with("TestBody")) << "the log leaves itself out";
    EXPECT_TRUE(log[1].stack.IsEmpty());
}

TEST_F(LogTest, TellsWhereADeadReferenceWasUsed)
{
    Object::Make("Careless").Add<Careless>();
    Frame();
    Frame();
    ASSERT_FALSE(log.empty());
    EXPECT_EQ(log[0].text, "Careless on 'Careless': call through a dead reference to Object");
    EXPECT_NE(log[0].stack.Text().find(fmt::format("(tests/engine/LogTest.cpp:{})", Careless::kUseLine)), std::string::npos)
        << log[0].stack.Text();
}

TEST_F(LogTest, GoesOnWhenNobodyCanReadIt)
{
    // Writing to /dev/full fails as on a full disk. The real stderr is kept in terminal and put
    // back before any check can report.
    const int terminal = dup(STDERR_FILENO), full = open("/dev/full", O_WRONLY | O_CLOEXEC);
    dup2(full, STDERR_FILENO);
    EXPECT_NO_THROW(LogWarning("into the void"));
    dup2(terminal, STDERR_FILENO);
    close(terminal);
    close(full);
    EXPECT_EQ(log.size(), 1u);
}

TEST_F(LogTest, BringsAWorkersWordsWithTheNextFrame)
{
    // After join the message has surely been written, so the empty log below shows that it waits
    // for the frame and isn't merely late.
    std::thread([] { LogWarning("from afar"); }).join();
    EXPECT_TRUE(log.empty());
    Frame();
    ASSERT_EQ(log.size(), 1u);
    EXPECT_EQ(log[0].text, "from afar");
}

TEST_F(LogTest, HooksDontFeedOnThemselves)
{
    int heard = 0;
    // The message from inside the hook doesn't call the hook again, and the exception doesn't
    // leave LogError. Three calls of LogError leave two entries.
    const int hook = AddLogHook([&heard](const LogEntry&) {
        ++heard;
        LogError("while reporting");
        throw std::runtime_error("a broken hook");
    });
    LogError("once");
    RemoveLogHook(hook);
    LogError("unheard");
    EXPECT_EQ(heard, 1);
    EXPECT_EQ(log.size(), 2u) << "the others go on";
}

TEST_F(LogTest, IsFilteredByLevel)
{
    SetLogLevel(2);
    const auto costly = [] {
        ADD_FAILURE() << "built for nobody";
        return 1;
    };
    // The arguments of LogWarning are evaluated before it can filter, so only the question
    // beforehand spares the work of costly().
    if (LogWanted(LogKind::Warning)) LogWarning("{}", costly());
    LogWarning("no");
    LogError("yes");
    SetLogLevel(3);
    LogError("no");
    EXPECT_EQ(log.size(), 1u);
}
} // namespace
} // namespace kelmor
