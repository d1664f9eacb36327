#include "server/Mail.h"
#include "app/OnlyTap.h"
#include "engine/Localisation.h"
#include "server/Handler.h"
#include "server/World.h"
#include "social/mail/GameScreenMail.h"
#include "social/mail/MailMgr.h"
#include "social/mail/MailText.h"
#include "support/GameTest.h"
#include "support/PlayerTest.h"
#include "ui/Dialog.h"
#include "ui/Notices.h"
#include "ui/Shortcuts.h"

namespace kelmor
{
using namespace proto;

namespace
{

class MailTextTest : public PlayerTest
{
protected:
    MailTextTest() { Localisation::Add("English", "T/GIFT = {0} brings {1}.\nT/PLAIN = Hello\nT/TWO = {0} and {1}\n"); }
};

TEST_F(MailTextTest, WhatLettersSay)
{
    const std::pair<const char*, const char*> cases[] = {
        {"T/GIFT#${hero=HC001}#3", "Harl brings 3."},
        {"T/GIFT#T/PLAIN#x", "Hello brings x."},
        {"T/GIFT#${hero=Nobody}#${only this}", "hero=Nobody brings only this."},
        {"T/GIFT#${ac=AC1}#${ac=first}", "The Meadows brings ${ac=first}."}, // one argument that breaks is shown as it came
        {"T/GIFT#${dungeon=goblins}#${randomdungeon=nowhere}", "The Hoard brings randomdungeon=nowhere."},
        {"T/GIFT#${dailychallenge=none}#1", "dailychallenge=none brings 1."},
        {"T/TWO#alone", "{0} and {1}"},
        {"T/PLAIN", "Hello"},
        {"No key at #1", "No key at #1"},
        {"T/PLAIN#3", "T/PLAIN#3"}, // there is no place for it
    };
    for (const auto& [written, read] : cases) {
        EXPECT_EQ(LocalizeMail(written), read) << written;
        EXPECT_EQ(LocalizeMail(written).find('<'), std::string::npos);
    }
}

TEST_F(MailTextTest, WhoWrites)
{
    const auto letter = [](const char* sender, int id) {
        return Mail{.mailId = id, .senderId = sender, .title = "T/PLAIN", .text = "[F0D53E]gold"};
    };
    MailMgr& mails = MailMgr::Instance();
    mails.ReloadMails({letter("100", 1), letter("4294967298", 2), letter("77", 3)}); // the second one is no game master
    EXPECT_EQ(mails.GetMailList()[0].sender.Shown(), "The city");
    EXPECT_EQ(mails.GetMailList()[0].title.Shown(), "Hello");
    EXPECT_EQ(mails.GetMailList()[1].sender.Shown(), "User4294967298");
    EXPECT_EQ(mails.GetMailList()[1].title.Shown(), "T/PLAIN") << "players' words are words";
    EXPECT_TRUE(mails.GetMailDetail(2)->replyable);
    EXPECT_FALSE(mails.GetMailDetail(1)->replyable);
    EXPECT_TRUE(mails.GetMailDetail(2)->body.IsPlain());
    IdNameMapping pim{.userId = "77", .userName = "4294967298"};
    PlayerMgr::onNameCacheUpdated({pim});
    EXPECT_EQ(mails.GetMailList()[2].sender.Shown(), "4294967298");
    EXPECT_EQ(mails.GetMailList()[1].sender.Shown(), "User4294967298") << "whoever is called like another's number";
}

// The server wouldn't let the player throw it away.
TEST_F(MailTextTest, ALetterWhoseTimeIsUpIsGone)
{
    MailMgr& mails = MailMgr::Instance();
    const std::int64_t now = KUtility::NowMilliSec();
    mails.ReloadMails({{.mailId = 1, .senderId = "77", .expireTime = now + 5000},
                       {.mailId = 2, .senderId = "77"},
                       {.mailId = 3, .senderId = "77", .expireTime = now + 2000}});
    const auto left = [&] {
        std::vector<int> ids;
        for (const Mail& mail : mails.GetMails()) ids.push_back(mail.mailId);
        return ids;
    };
    Run(3.5);
    EXPECT_EQ(left(), (std::vector{1, 2}));
    Run(3);
    EXPECT_EQ(left(), std::vector{2});
}

TEST_F(MailTextTest, ADraftWaitsForItsReceiver)
{
    std::string sent;
    const auto editor = [&](const char* receiver) -> const GameDialogMailEdit& {
        GameUI::CloseDialog("MailEdit");
        Run(0.5);
        ShowDialog("MailEdit", UIMailEditInfo{.toUserId = receiver,
                                              .receiverStr = "Pim",
                                              .subject = "Hello",
                                              .sendCallback = [&](const UIMailEditInfo& mail) { sent = mail.content; }});
        Run(0.5);
        return *root->GetObject().GetBelow<GameDialogMailEdit>();
    };
    editor("1").content->Set("Dear aunt");
    EXPECT_EQ(editor("2").content->Value(), "");
    editor("1").btnSend->GetObject().Tell(OnClick_);
    EXPECT_EQ(sent, "Dear aunt");
    EXPECT_EQ(editor("1").content->Value(), "");
}

class MailTest : public GameTest
{
protected:
    MailTest()
    {
        server.With("player", [](practice::Player& me) {
            for (const char* node : {"C1_E1_Normal", "C1_E2_Normal", "C1_E3_Normal"})
                me.Change<MSG_PLAYER_DATA_RSP>().campaignHistory.push_back({.name = node, .score = 100, .playCount = 1});
        });
    }
    void Write(const char* title, std::vector<GameThingInfo> things)
    {
        server.With("player", [&](practice::Player& me) { practice::Post(me, {.title = title, .attachments = things}); });
    }
    testing::AssertionResult OpenMailbox()
    {
        if (const auto done = EnterCity(); !done) return done;
        return TakeSteps({{"buttonTopRightMenu"}, {"MailBox", "Mail"}});
    }
    static int Has(const char* item) { return PlayerMgr::GetLocalPlayer()->ItemCount(item); }
    static MailMgr& Mails() { return MailMgr::Instance(); }
};

TEST_F(MailTest, AllGiftsAreTakenButTheOneThatIsRefused)
{
    for (const char* key : {"ChestBronzeKey", "ChestSilverKey", "ChestGoldKey"})
        Write(key, {{.thing = GameItem, .count = 2, .key = key}});
    Write("only words", {});
    ASSERT_TRUE(OpenMailbox());
    EXPECT_TRUE(Notices::Has("Mail"));
    Run(1);
    const int read = server.Count(MSG_MAIL_OP_REQ);
    EXPECT_EQ(read, 1) << "the latest lies open";
    const int bronze = Has("ChestBronzeKey"), gold = Has("ChestGoldKey");
    server.Next({.on = "MSG_MAIL_OP_REQ", .skip = 1, .refuse = SYSTEM});
    ASSERT_TRUE(Press("MailClaimAll"));
    ASSERT_TRUE(Wait(
        "the gifts",
        [] {
            TapOnlyButton();
            return Mails().GetMails().size() == 2;
        },
        30));
    Run(2);
    EXPECT_EQ(server.Count(MSG_MAIL_OP_REQ), read + 2) << "and one that was refused";
    EXPECT_EQ(Has("ChestBronzeKey"), bronze + 2);
    EXPECT_EQ(Has("ChestGoldKey"), gold + 2);
    ASSERT_TRUE(Press("MailClaimAll"));
    ASSERT_TRUE(Wait(
        "the last one",
        [] {
            TapOnlyButton();
            return Mails().GetMails().size() == 1;
        },
        30));
}

TEST_F(MailTest, OneIsReadOnceAndThrownAwayUnlessItHoldsSomething)
{
    Write("a", {{.thing = GameHero, .count = 1, .key = "HC001"}});
    Write("b", {});
    ASSERT_TRUE(OpenMailbox());
    const int kept = Mails().GetMails().front().mailId, thrown = Mails().GetMails().back().mailId;
    ASSERT_TRUE(Press("Mail_" + std::to_string(thrown)));
    ASSERT_TRUE(Press("Mail_" + std::to_string(thrown)));
    Run(1);
    EXPECT_EQ(server.Count(MSG_MAIL_OP_REQ), 1);
    Mails().DeleteMail(kept);
    Mails().DeleteMail(thrown);
    Run(1);
    ASSERT_EQ(Mails().GetMails().size(), 1u);
    EXPECT_EQ(Mails().GetMails().front().mailId, kept);
    const int stones = Has("Wildcard_Hero");
    Mails().ClaimMail(kept);
    ASSERT_TRUE(Wait("the gain", [] { return Mails().GetMails().empty(); }));
    EXPECT_GT(Has("Wildcard_Hero"), stones) << "Harl is there already";
}

// The player clears old letters, and the newest stays.
TEST_F(MailTest, AfterAnOldLetterTheNextOldOneLiesOpen)
{
    for (const char* title : {"oldest", "older", "old", "new"}) Write(title, {});
    ASSERT_TRUE(OpenMailbox());
    const auto titles = [] {
        std::string all;
        for (const Mail& mail : Mails().GetMails()) all += mail.title + " ";
        return all;
    };
    ASSERT_TRUE(Press("Mail_" + std::to_string(Mails().GetMails()[1].mailId)));
    for (const char* left : {"oldest old new ", "old new "}) {
        ASSERT_TRUE(Press("btnDelete"));
        ASSERT_TRUE(Press("Yes"));
        EXPECT_TRUE(Wait("the letter's end", [&] { return titles() == left; })) << titles();
        Run(0.5);
    }
    for (const UIMailItemInfo& mail : Object::FindAll<GameScreenMail>().front()->mailRoot->Records()) EXPECT_TRUE(mail.read);
}

TEST_F(MailTest, SomebodyAnswersAMinuteLater)
{
    practice::World::s_lives = true;
    ASSERT_TRUE(EnterCity());
    std::string ruadan;
    server.With("player", [&](practice::Player& me) {
        me.World().Everybody();
        ruadan = me.World().FindByName("Ruadan")->Id();
    });
    SendAllianceMailMessage({.toUserId = ruadan, .subject = "I am not your aunt", .content = "But hello!"});
    Run(1);
    KNetworkClient::Instance().RequestGm("pass", "75");
    Run(1);
    Mails().OpenMailbox();
    ASSERT_TRUE(Reach("Mail"));
    ASSERT_EQ(Mails().GetMails().size(), 1u);
    EXPECT_EQ(Mails().GetMails().front().senderId, ruadan);
    ASSERT_TRUE(Wait("his name", [] { return Mails().GetMailList().front().sender.Shown() == "Ruadan"; }));
    EXPECT_TRUE(Mails().GetMailDetail(Mails().GetMails().front().mailId)->replyable);
    practice::World::s_lives = false;
}

} // namespace
} // namespace kelmor
