#include "engine/Background.h"
#include "engine/Device.h"
#include "engine/Preferences.h"
#include "engine/SecretStore.h"
#include "support/EngineTest.h"

#include <csignal>
#include <set>
#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

using namespace kelmor;

namespace
{
using FilesTest = EngineTest;
using LongFiles = EngineTest;

std::set<std::string> AllFilesBelow(const std::string& folder)
{
    std::set<std::string> files;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(folder))
        if (entry.is_regular_file()) files.insert(entry.path());
    return files;
}

TEST_F(FilesTest, NoNameLeadsOutOfTheFolder)
{
    const std::string longName(400, 'x');
    const std::vector<std::string> names = {
        "plain.json", "../../up", "/etc/passwd",          "a/b",          "a%2Fb",  "",
        ".",          "..",       std::string("a\0b", 3), "naïve\nbreak", longName, longName + "y"};
    for (const std::string& name : names) ASSERT_TRUE(Files::Replace(name, "this is " + name)) << name;
    for (const std::string& name : names) EXPECT_EQ(Files::Read(name), "this is " + name);
    const auto files = AllFilesBelow(folder.path);
    EXPECT_EQ(files.size(), names.size());
    for (const std::string& file : files)
        EXPECT_EQ(std::filesystem::path(file).parent_path(), folder.path + "/data/files") << file;
}

TEST_F(FilesTest, LinesAreAppendedWholeAndReadWithAnyBreak)
{
    Files::Replace("chat", "one\r\ntwo\rthree\n{\"half a li"); // as a kill may leave it
    EXPECT_TRUE(Files::Append("chat", "four\nfive"));
    EXPECT_EQ(Files::ReadLines("chat"), (std::vector<std::string>{"one", "two", "three", "{\"half a li", "four five"}));
    EXPECT_TRUE(Files::Delete("chat"));
    EXPECT_TRUE(Files::Delete("chat"));
    EXPECT_FALSE(Files::Exists("chat"));
    EXPECT_TRUE(Files::ReadLines("chat").empty());
}

TEST_F(FilesTest, PreferencesSurviveARestart)
{
    Preferences::SetText("name", "Löwe \"\n");
    Preferences::SetInt("coins", -9007199254740993);
    Preferences::SetNumber("volume", 3);
    Preferences::SetText("gone", "x");
    Preferences::Delete("gone");
    Preferences::Save();
    Preferences::SetInt("coins", 7); // never saved
    ReadAnew();
    EXPECT_EQ(Preferences::GetText("name"), "Löwe \"\n");
    EXPECT_EQ(Preferences::GetInt("coins"), -9007199254740993);
    EXPECT_EQ(Preferences::GetNumber("volume"), 3);
    EXPECT_FALSE(Preferences::Has("gone"));
    EXPECT_EQ(Preferences::GetInt("name", 5), 5) << "a value of another kind counts as absent";

    const std::string file = folder.path + "/data/preferences.json";
    struct stat before, after;
    stat(file.c_str(), &before);
    Preferences::SetNumber("volume", 3);
    Preferences::Save();
    stat(file.c_str(), &after);
    EXPECT_EQ(before.st_ino, after.st_ino) << "nothing has changed, nothing is written";
}

TEST_F(FilesTest, DamagedPreferencesStartAnewAndAreKeptAside)
{
    const std::string file = folder.path + "/data/preferences.json";
    ReplaceFile(file, "{\"coins\": 3, \"na");
    ReadAnew();
    EXPECT_EQ(Preferences::GetInt("coins", 1), 1);
    EXPECT_EQ(Count(LogKind::Error), 1);
    Preferences::SetInt("coins", 2);
    EXPECT_TRUE(Preferences::Save());
    EXPECT_EQ(ReadFile(file + ".damaged"), "{\"coins\": 3, \"na");
}

// A program that does nothing but change its preferences is killed at any moment.
TEST_F(LongFiles, AKillLeavesTheOldPreferencesOrTheNew)
{
    std::int64_t latest = 0;
    for (int kill = 0; kill < 200; ++kill) {
        int saved[2];
        ASSERT_EQ(pipe(saved), 0);
        const pid_t program = fork();
        if (program == 0) {
            for (std::int64_t round = Preferences::GetInt("first") + 1;; ++round) {
                Preferences::SetInt("first", round);
                Preferences::SetText("bulk", std::string(static_cast<std::size_t>(round * 7919 % 100'000), 'x'));
                Preferences::SetInt("last", round);
                Preferences::Save();
                if (round == latest + 1 && write(saved[1], "!", 1) != 1) _exit(1);
            }
        }
        char once = 0;
        ASSERT_EQ(read(saved[0], &once, 1), 1);
        usleep(static_cast<useconds_t>(kill * 7919 % 20'000));
        ::kill(program, SIGKILL);
        waitpid(program, nullptr, 0);
        for (const int end : saved) close(end);

        ReadAnew();
        const std::int64_t round = Preferences::GetInt("first");
        ASSERT_EQ(round, Preferences::GetInt("last")) << "after kill " << kill;
        ASSERT_EQ(Preferences::GetText("bulk").size(), static_cast<std::size_t>(round * 7919 % 100'000));
        ASSERT_GT(round, latest) << "what was saved is lost";
        latest = round;
    }
    EXPECT_EQ(Count(LogKind::Error), 0);
}

TEST_F(FilesTest, SecretsAreEncryptedWithAKeyKeptApart)
{
    ASSERT_TRUE(SecretStore::Set("password", "open sesame"));
    ASSERT_TRUE(SecretStore::Set("token", "0123456789"));
    ASSERT_TRUE(SecretStore::Set("nothing", ""));
    ReadAnew();
    EXPECT_TRUE(SecretStore::Has("nothing"));
    EXPECT_FALSE(SecretStore::Has("other"));
    EXPECT_EQ(SecretStore::Get("password"), "open sesame");
    EXPECT_EQ(SecretStore::Get("other"), "");
    for (const std::string& file : AllFilesBelow(folder.path)) {
        EXPECT_EQ(ReadFile(file)->find("sesame"), std::string::npos) << file;
        struct stat facts;
        stat(file.c_str(), &facts);
        EXPECT_EQ(facts.st_mode & 0777, 0600u) << file;
    }

    // One entry can't be passed off as another.
    const std::string store = folder.path + "/data/secrets.json";
    std::string text = *ReadFile(store);
    for (const auto& [from, to] : {std::pair{"password", "PASSWORD"}, {"token", "password"}})
        text.replace(text.find(from), std::string(from).size(), to);
    ReplaceFile(store, text);
    EXPECT_EQ(SecretStore::Get("password"), "");

    SecretStore::Set("password", "again");
    std::filesystem::remove_all(folder.path + "/keys");
    EXPECT_EQ(SecretStore::Get("password"), "") << "a copy of the data alone tells nothing";
    EXPECT_FALSE(SecretStore::Has("password"));
    EXPECT_TRUE(SecretStore::Set("password", "new"));
    EXPECT_EQ(SecretStore::Get("password"), "new");
    for (const LogEntry& entry : log) EXPECT_EQ(entry.text.find("again"), std::string::npos) << entry.text;
}

TEST_F(FilesTest, BackgroundWorkIsThereInTheNextFrame)
{
    const auto failed = InBackground([]() -> int { throw std::runtime_error("no"); });
    const auto sum = InBackground([] {
        usleep(20'000);
        return 42;
    });
    EXPECT_FALSE(sum.IsDone());
    Frame();
    EXPECT_TRUE(failed.IsDone());
    EXPECT_EQ(sum.Get(), 42);
}

TEST_F(FilesTest, BackgroundWorkOfTheWorldBeforeIsForgotten)
{
    bool isTold = false;
    RunInBackground([] {}, [&] { isTold = true; });
    Engine::Begin();
    Frame();
    EXPECT_FALSE(isTold);
}

TEST_F(FilesTest, OnlyPagesAreOpened)
{
    struct Window : DeviceActions
    {
        std::vector<std::string> opened;
        bool OpenAddress(const std::string& address) override { return opened.push_back(address), true; }
    } window;
    EXPECT_FALSE(Device::OpenAddress("https://example.org/")) << "there is no window";
    Device::SetActions(&window);
    EXPECT_TRUE(Device::OpenAddress("https://example.org/?a=$(id)"));
    EXPECT_TRUE(Device::OpenAddress("market://details?id=game"));
    for (const char* bad : {"file:///etc/passwd", "javascript:alert(1)", "/bin/sh", "ssh://host", "", "--help"})
        EXPECT_FALSE(Device::OpenAddress(bad)) << bad;
    Device::SetActions(nullptr);
    EXPECT_EQ(window.opened.size(), 2u);
}
} // namespace
