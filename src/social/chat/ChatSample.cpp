#include "social/chat/ChatSample.h"

#include "config/ServerTime.h"
#include "player/PlayerMgr.h"
#include "social/chat/ChatSessions.h"
#include "social/chat/GamePanelChat.h"
#include "ui/hud/GameUICommon.h"

namespace kelmor
{

namespace
{
struct Person
{
    const char *id, *name, *alliance, *portrait;
    int level;
};
constexpr Person kPeople[]{{"s1", "Torvald", "Lantern Bearers", "icon_player_02", 48},
                           {"s2", "Ysolde", "Lantern Bearers", "icon_player_03", 46},
                           {"s3", "Perrin", "The Long Table", "icon_player_04", 18}};

void Say(const Person& who, MessageSource source, std::string text, double age)
{
    auto message = std::make_shared<MsgInfo>();
    message->source = source;
    message->from = message->sender = who.id;
    message->msg = std::move(text);
    message->uid = std::to_string(age);
    message->time = KUtility::realtimeSinceStartup() - age;
    message->line.sender = message->from;
    message->line.time = KUtility::NowSecond();
    message->link = message->IsTyped() ? nullptr : ChatLink::Read(message->msg, message->line);
    message->FillSenderInfo(*PlayerMgr::Instance().GetInfoById(who.id));
    source == MessageSource::Player ? ChatSessions::Hear(message) : ChatMgr::Instance().DispatchMessage(message);
}
} // namespace

ChatSample::ChatSample()
{
    for (const Person& who : kPeople) {
        proto::IdNameMapping card{.userId = who.id,
                                  .userName = who.name,
                                  .level = who.level,
                                  .allianceName = who.alliance,
                                  .portrait = who.portrait,
                                  .activetime = KUtility::NowMilliSec()};
        PlayerMgr::Instance().UpdateIdNameCache(card);
    }
    Me().allianceId = 7;
    GamePanelChat::Begin();
    const auto& [torvald, ysolde, perrin] = kPeople;
    using enum MessageSource;
    Say(torvald, World,
        "<P>Somebody new at the gate! Come in and warm your hands. Whoever has come over the pass tonight has earned "
        "a bowl of soup, and a story goes with it.",
        4000);
    Say(perrin, World, "<recruit:There is a chair free:J:The Long Table>", 300);
    Say(ysolde, World, "<hero:HC010:4:Ysolde:MSG_HERO_EVOLVE:30:28:20:12:46>", 200);
    Say(ysolde, World, "<replay:s2:1>Ysolde against Brann", 90);
    Say(perrin, World, "<P>Help! … No, it's all right.", 5);
    Say(torvald, Alliance, "<P>The guard changes at eight.", 700);
    Say(perrin, Alliance, "<P>I'll be late.", 20);
    ChatSessions::All();
    Say(ysolde, Player, "<P>You fight well. For a beginner.", 400);
    Say(torvald, Player, "<P>How is your team?", 100);
}

ChatSample::~ChatSample()
{
    if (GameUICommon* hud = GameUICommon::Current()) hud->SetChatPanel(false);
    ChatMgr::Instance().GetObject().DestroyNow();
}

const std::vector<std::string>& ChatSample::Windows()
{
    static const std::vector<std::string> windows{"World", "Alliance", "Sessions", "Session", "Bar"};
    return windows;
}

void ChatSample::Show(const std::string& window)
{
    GameUICommon* hud = GameUICommon::Current();
    if (!hud) return;
    hud->SetChatPanel(window != "Bar");
    if (window == "Bar") {
        hud->SetChatInfoBar(ChatPosition::Bottom);
        return Say(kPeople[1], MessageSource::World, "<P>Second place is for people who are tired. I am not tired.", 0);
    }
    auto* panel = Object::FindAll<GamePanelChat>().front();
    if (window == "Session") ChatSessions::SetCurrent("s1");
    panel->SwitchTo(window == "World"      ? ChatWindowType::World
                    : window == "Alliance" ? ChatWindowType::Alliance
                    : window == "Sessions" ? ChatWindowType::Sessions
                                           : ChatWindowType::Session);
}

} // namespace kelmor
