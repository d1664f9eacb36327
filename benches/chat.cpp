#include "SourceFolder.h"
#include "support/Bench.h"
#include "support/Frames.h"
#include "support/PlayerAtHome.h"

#include "config/Configurations.h"
#include "engine/Files.h"
#include "engine/Random.h"
#include "net/KNetworkClient.h"
#include "player/PlayerMgr.h"
#include "social/chat/ChatMgr.h"
#include "social/chat/GamePanelChat.h"
#include "social/chat/PrivateChatHistory.h"
#include "ui/GameUI.h"
#include "ui/hud/GameUICommon.h"

#include <filesystem>
#include <fmt/format.h>

using namespace kelmor;

namespace
{
int s_said = 0;

// Passes new messages to the chat, as the chat service does.
void Hear(int count)
{
    IChatListener& chat = ChatMgr::Instance();
    for (int i = 0; i < count; ++i)
        chat.OnMessage(
            {.type = "normal",
             .id = std::to_string(++s_said),
             .address = fmt::format("Person{}@localhost", s_said % 50),
             .body = ChatBodyInfo{.msg = "<P>Whoever has come over the pass tonight has earned a bowl of soup."}.Write()});
}
} // namespace

// The chat with many messages.
int main()
{
    PlayerAtHome();
    const std::string folder = std::filesystem::temp_directory_path() / "bench_chat";
    std::filesystem::remove_all(folder);
    Files::SetFolders(folder + "/data", folder + "/keys");
    std::string people;
    for (int i = 0; i < 50; ++i) people += fmt::format("{}Person{}", i ? "," : "", i);
    Configuration().Load("ChatSpecialSenders=" + people + "\nChatMessageMaxLog=300\n", "bench");

    ChatMgr::Instance();
    LaidOutFrames(2);
    const auto [idle, busy] = Fastest([] { LaidOutFrames(1); }, [] { Hear(1000), LaidOutFrames(1); });
    Show("1,000 messages from 50 people", (busy - idle) * 1e3, "ms", AtMost(5));

    UIRoot& root = Object::Make("UI Root").Add<UIRoot>();
    Object::Make("UI").Add<GameUIObjects>().MainUI.push_back(root);
    GameUICommon::Begin();
    GamePanelChat::Begin();
    GameUICommon* hud = GameUICommon::Current();
    LaidOutFrames(60);
    const auto [closed, one] = Fastest([] { LaidOutFrames(1); }, [] { Hear(1), LaidOutFrames(1); });
    Show("one more, while only the button pulses", (one - closed) * 1e3, "ms", AtMost(0.3));
    hud->SetChatPanel(true);
    LaidOutFrames(60);
    const auto [still, more, burst] =
        Fastest([] { LaidOutFrames(1); }, [] { Hear(1), LaidOutFrames(1); }, [] { Hear(100), LaidOutFrames(1); });
    Show("one more under 300 lines", (more - still) * 1e3, "ms", AtMost(0.2));
    Show("a hundred at once, laid out together", (burst - still) * 1e3, "ms", AtMost(12));
    const auto [opened] = Fastest([&] {
        hud->SetChatPanel(false);
        hud->SetChatPanel(true);
        LaidOutFrames(1);
    });
    Show("the panel opens", opened * 1e3, "ms", AtMost(10));

    const std::string line = ToJson(SaveChatMsg{.msg = "<P>Whoever has come over the pass tonight has earned a bowl of soup.",
                                                .time = 1'800'000'000,
                                                .uid = Random::Guid(),
                                                .fromid = "10010000001",
                                                .fromname = "Torvald",
                                                .fromlv = 48})
                                 .Write() +
                             "\n";
    std::string history;
    for (int i = 0; i < 10000; ++i) history += line;
    PrivateChatHistory::Init("ansa");
    const auto [read] = Fastest([&] { // the first reading shortens it
        Files::Replace("ansa_chat_history.json", history);
        Use(PrivateChatHistory::ParesHistoryFromJson().size());
    });
    const auto [write] = Fastest([&] { Files::Replace("ansa_chat_history.json", history); });
    Show("10,000 stored lines", (read - write) * 1e3, "ms", AtMost(20));
    std::filesystem::remove_all(folder);
    return Verdict();
}
