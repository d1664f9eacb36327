#include "core/Game.h"
#include "core/Nodes.h"
#include "net/Answers.h"
#include "player/Lock.h"
#include "social/mail/GameScreenMail.h"
#include "ui/GameUI.h"
#include "ui/Notices.h"
#include "ui/hud/HudButtons.h"

namespace kelmor
{
using namespace proto;

namespace
{
constexpr Lock kOpen{.nodeIfSet = "MailUnlock"};

std::vector<Mail> SampleLetters()
{
    std::vector<Mail> mails;
    const auto write = [&](const char* icon, const char* sender, const char* title, const char* text) -> Mail& {
        const auto id = static_cast<int>(mails.size()) + 1;
        return mails.emplace_back(Mail{.mailId = id,
                                       .senderId = "100",
                                       .sender = sender,
                                       .icon = icon,
                                       .title = title,
                                       .sendTime = KUtility::NowMilliSec() - (8 - id) * 20'000'000,
                                       .readed = id < 5,
                                       .text = text});
    };
    write("portrait_gisla", "HERO/GISLA", "Careful with that barrel", "It isn't beer.");
    write("icon_player_03", "Ysolde", "Thank you for the help", "Next time I help you.").senderId = "10010000099";
    write("portrait_harl", "HERO/HARL", "A new shield, at last", "Come and hit it.");
    write("portrait_runa", "HERO/RUNA", "The old oak speaks", "He says little.");
    write("icon_player_02", "Torvald", "Shall we march together?", "On Sunday.").senderId = "10010000098";
    write("portrait_maren", "HERO/MAREN", "For the strongest of the week", "You know who.").expireTime =
        KUtility::NowMilliSec() + 290'000;
    Mail& news = write("portrait_jorun", "HERO/JORUN", "News from the pass",
                       "The snow is gone and the road is open again. I met three traders and one bear. The bear was the "
                       "friendlier one.\n\nI have put aside what they left. Spend it before Harl hears of it.");
    news.link = "https://example.org";
    for (const GameThing thing : {GameGoldCurrency, GameGemCurrency, GameFoodCurrency, GameAbilityCurrency, GamePvpTicket})
        news.attachments.push_back({.thing = thing, .count = 30});
    for (const char* key : {"ChestBronzeKey", "ChestSilverKey", "ChestGoldKey"})
        news.attachments.push_back({.thing = GameItem, .count = 2, .key = key});
    return mails;
}
} // namespace

const Feature mail = [](Game& game) {
    game.answers.On(MSG_MAIL_LIST_RSP, &MailMgr::HandleMailListRsp);
    game.answers.On(MSG_MAIL_OP_RSP, &MailMgr::HandleMailOpRsp);
    game.answers.On(MSG_GAME_DATA_UPDATE_NTY, &MailMgr::HandleDataUpdate);
    game.notices.Add("Mail", [] { return kOpen.IsOpen() && MailMgr::GetMailNotice(); }, "Menu");
    HudButtons::Of(HudButton::Mail) = {
        .press = [] { MailMgr::Instance().OpenMailbox(); }, .isShown = [] { return kOpen.IsOpen(); }, .notice = "Mail"};
    game.screens.Add<GameScreenMail>("Mail", {.prefab = "Game/screen_mail", .indoors = true, .place = "gate"}).sample = [] {
        MailMgr::Instance().ReloadMails(SampleLetters());
        MailMgr::Instance().letterToOpen = MailMgr::Instance().GetMails().back().mailId;
        GameUI::SwitchWhenIdle("Mail", MailMgr::Instance());
    };
    game.nodes.Add(ContextNodeType::Mail, {.passby = &MailMgr::Instance});
    game.dialogs.Add<GameDialogMailEdit>("MailEdit", {.priority = 70, .prefab = "Game/dialog_mailedit"}).sample = [] {
        OpenMailEdit({.toUserId = "1", .receiverStr = "Pim", .subject = "To my dear aunt"});
    };
};

} // namespace kelmor
