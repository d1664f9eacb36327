#include "config/Configurations.h"
#include "config/ServerTime.h"
#include "core/Nodes.h"
#include "core/Restart.h"
#include "player/PlayerMgr.h"
#include "proto/player.pb.h"
#include "server/Chat.h"
#include "server/Time.h"
#include "social/chat/ChatDialogs.h"
#include "social/chat/ChatMessageMonitor.h"
#include "social/chat/ChatSessions.h"
#include "social/chat/GamePanelChat.h"
#include "support/GameTest.h"
#include "ui/hud/GameUICommon.h"

#include <gmock/gmock.h>

namespace kelmor
{
namespace
{

using practice::Chat;
using testing::AllOf, testing::Contains, testing::Not;

struct ChatGameTest : GameTest
{
    ChatGameTest() { practice::s_saidTime = 1'800'000'000; } // the game's clock outlives each test: it shall not go back
    ~ChatGameTest() override { WallClock::FollowDevice(); }
    static std::string Heard(const std::string& name)
    {
        std::string texts;
        for (const MsgInfoPtr& message : ChatMgr::Instance().GetMessageLog())
            if (message->senderName == name) texts += message->Words() + "|";
        return texts;
    }
    void Grow()
    {
        server.With("player", [](practice::Player& me) { me.Change<practice::MSG_PLAYER_DATA_RSP>().level = 9; });
    }
    // A message from a resident, private or public.
    void LetSpeak(const char* name, const char* words, bool isPrivate)
    {
        server.With("player", [&](practice::Player& me) {
            me.World().Everybody();
            const practice::Player& who = *me.World().FindByName(name);
            Chat::Say(isPrivate ? Chat::To(me) : Chat::Everybody(me.World()), who, words);
        });
        ChatMgr::Instance().Ping();
        Run(3);
    }
    static std::vector<std::string> Lines()
    {
        std::vector<std::string> texts;
        for (const auto* line : Object::FindAll<UIChatMessage>()) texts.push_back(line->labelMsg->GetText());
        return texts;
    }
    static bool IsMarked()
    {
        const Object* mark = GameUICommon::Current()->buttonChat->GetObject().Child("notice");
        return mark && mark->Get<UINotice>()->Shows();
    }
};

TEST_F(ChatGameTest, TorvaldGreetsAndEddaAnswersAlsoAfterARestart)
{
    ASSERT_TRUE(EnterCity());
    practice::s_saidTime += 5;
    ASSERT_TRUE(Wait("the greeting", [] { return !Heard("Torvald").empty(); }, 600));
    std::string edda;
    server.With("player", [&](practice::Player& me) { edda = me.World().FindByName("Edda")->Id(); });
    ChatSessions::Say(edda, "<P>Who beats Borek?");
    ChatMgr::Instance().Ping();
    Frame();
    practice::s_saidTime += 5;
    ASSERT_TRUE(Wait("the answer", [] { return Heard("Edda").find("Gisla") != std::string::npos; }, 600));
    Restart("a test");
    ASSERT_TRUE(Wait("the restart", [] { return !ChatMgr::Exists(); }));
    ASSERT_TRUE(Reach("Manor"));
    ASSERT_TRUE(Press("buttonChat"));
    ASSERT_TRUE(Press("tabPrivate"));
    const auto seen = [] { return !Object::FindAll<UIChatSession>().front()->labelTime->GetText().empty(); };
    EXPECT_TRUE(Wait("when Edda was last there", seen));
    ASSERT_TRUE(Press("UIChatSession"));
    Run(1);
    EXPECT_THAT(Lines(), testing::UnorderedElementsAre(testing::HasSubstr("Gisla"), "Who beats Borek?"));
}

TEST_F(ChatGameTest, AFightThatSomebodyShowsCanBeWatched)
{
    ASSERT_TRUE(EnterCity());
    practice::s_saidTime += 425;
    ASSERT_TRUE(Wait("Ysolde's fight", [] { return Heard("Ysolde").find("<instant_replay:") != std::string::npos; }, 3000));
    ASSERT_TRUE(Press("buttonChat"));
    ASSERT_TRUE(Press("UIChatMessage")); // the latest
    ASSERT_TRUE(Press("Yes"));
    ASSERT_TRUE(Reach("CombatNew"));
    EXPECT_FALSE(GameUICommon::Current()->ChatPanelActive());
}

TEST_F(ChatGameTest, TheOthersCloseUpWhenALineFades)
{
    WallClock::Follow(DateTime::FromUnix(practice::s_saidTime)); // counts the frames
    ASSERT_TRUE(EnterCity());
    Configuration().Load("ReceivedRareItemDisappearTime=6\n", "test");
    ASSERT_TRUE(Wait("the chat", [] { return ChatMgr::Instance().IsWorking(); }));
    ASSERT_TRUE(Press("buttonChat"));
    LetSpeak("Ysolde", "<received_rare_item:Ysolde:CHAT_SEND:1>", false);
    const std::string line = Text("GIFTBOX_RECEIVED", {"Ysolde", Text("CHAT_SEND").Shown(), "1"}).Shown();
    EXPECT_THAT(Lines(), Contains(line));
    Run(7);
    EXPECT_THAT(Lines(), Not(Contains(line)));
}

// Also as the first thing that the player does in the chat. Screens that have no room for the chat button don't get it.
TEST_F(ChatGameTest, ATalkBeginsFromAnotherScreen)
{
    ASSERT_TRUE(EnterCity());
    ASSERT_TRUE(SwitchIn(ContextNodeType::PlayerCenter));
    ASSERT_TRUE(Reach("PlayerCenter"));
    GameUICommon& hud = *GameUICommon::Current();
    hud.ChatToSomeone({.userId = "777", .userName = "Ysolde", .level = 30});
    Run(1);
    EXPECT_EQ(Object::FindAll<GamePanelChat>().front()->Window(), ChatWindowType::Session);
    hud.SetChatPanel(false);
    EXPECT_FALSE(hud.buttonChat->GetObject().IsActiveSelf());
}

TEST_F(ChatGameTest, APrivateWordIsMarkedReadAndAnswered)
{
    Grow();
    ASSERT_TRUE(EnterCity());
    ASSERT_TRUE(Wait("the chat", [] { return ChatMgr::Instance().IsWorking(); }));
    EXPECT_FALSE(IsMarked());
    LetSpeak("Ysolde", "You fight well.", true);
    EXPECT_TRUE(IsMarked());
    ASSERT_TRUE(Press("buttonChat"));
    ASSERT_TRUE(Press("tabPrivate"));
    ASSERT_TRUE(Press("UIChatSession"));
    Run(1);
    EXPECT_THAT(Lines(), testing::ElementsAre("You fight well."));
    EXPECT_FALSE(ChatMessageMonitor::Instance().HasUnreadPrivate());
    ASSERT_TRUE(Type("input", "Thank you"));
    ASSERT_TRUE(Press("buttonSend"));
    Run(1);
    EXPECT_THAT(Lines(), testing::UnorderedElementsAre("You fight well.", "Thank you"));

    const UIInput& input = *Object::FindAll<GamePanelChat>().front()->input;
    ASSERT_TRUE(Type("input", "Between us: "));
    ASSERT_TRUE(Press("tabWorld"));
    EXPECT_EQ(input.Value(), "") << "private words aren't for everybody";
    EXPECT_FALSE(Object::FindAll<GamePanelChat>().front()->buttonSend->IsClickable());
    ASSERT_TRUE(Type("input", "Hello"));
    ASSERT_TRUE(Press("buttonSend"));
    ASSERT_TRUE(Type("input", "all"));
    ASSERT_TRUE(Press("buttonSend"));
    Run(0.5);
    EXPECT_THAT(Lines(), AllOf(Contains("Hello"), Not(Contains("all"))));
    EXPECT_EQ(input.Value(), "all"); // too fast: it stays there

    // Messages of a blocked player are hidden, and shown again after unblocking.
    LetSpeak("Ysolde", "I am not tired.", false);
    EXPECT_THAT(Lines(), Contains("I am not tired."));
    ASSERT_TRUE(Press("playerPortrait"));
    ASSERT_TRUE(Press("buttonBlock"));
    ASSERT_TRUE(Press("Yes"));
    Run(1);
    EXPECT_THAT(Lines(), Not(Contains("I am not tired.")));
    PlayerMgr::Instance().RemoveUserFromLoaclBlackList(PlayerMgr::Instance().GetBlackInfo().begin()->first);
    ChatMgr::NotifyChatSettingChanged();
    Run(0.5);
    EXPECT_THAT(Lines(), Contains("I am not tired."));

    // The back key and blocking a player close the private chat, but not the panel.
    const auto window = [] { return Object::FindAll<GamePanelChat>().front()->Window(); };
    ASSERT_TRUE(Press("tabPrivate"));
    ASSERT_TRUE(Press("UIChatSession"));
    EXPECT_EQ(input.Value(), "Between us: ");
    ASSERT_TRUE(Do({"tabWorld", "tabPrivate"}));
    EXPECT_EQ(window(), ChatWindowType::Session) << "the open talk is still there";
    ASSERT_TRUE(Do({"ChatClose", "buttonChat"}));
    EXPECT_EQ(window(), ChatWindowType::Session);
    PressKey(Key::Back);
    Run(0.5);
    EXPECT_EQ(window(), ChatWindowType::Sessions);
    ASSERT_TRUE(Press("UIChatSession"));
    GameDialogRemoteUserMenu::Open(ChatSessions::Current(), true);
    ASSERT_TRUE(Press("buttonBlock"));
    ASSERT_TRUE(Press("Yes"));
    Run(1);
    EXPECT_EQ(window(), ChatWindowType::Sessions);

    PressKey(Key::Back);
    Run(1);
    EXPECT_FALSE(GameUICommon::Current()->ChatPanelActive());
}

} // namespace
} // namespace kelmor
