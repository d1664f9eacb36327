#include "server/Mail.h"

#include "config/Values.h"
#include "engine/Random.h"
#include "engine/Text.h"
#include "engine/Unseen.h"
#include "proto/battle.pb.h"
#include "proto/event.pb.h"
#include "proto/letters.pb.h"
#include "server/Calendar.h"
#include "server/Deeds.h"
#include "server/Entry.h"
#include "server/Handler.h"
#include "server/Residents.h"
#include "server/Sheet.h"
#include "server/Start.h"
#include "server/Time.h"

// Mail, also used by other features to send rewards.
namespace kelmor::practice
{

namespace
{

constexpr std::int64_t kKept = 30 * 86'400'000LL; // ms

std::vector<Mail>& MailsOf(Player& player)
{
    auto& mails = player.Change<MSG_MAIL_LIST_RSP>().mails;
    std::erase_if(mails, [](const Mail& mail) { return mail.expireTime <= NowMilliseconds(); });
    return mails;
}

void TellOfMail(Player& player)
{
    const auto& mails = player.Get<MSG_MAIL_LIST_RSP>().mails;
    if (std::ranges::any_of(mails, [](const Mail& mail) { return !mail.readed; }))
        player.Send<MSG_GAME_DATA_UPDATE_NTY>({.data = GameDataSync{.newMail = true}});
}
const AtEntry shine{&TellOfMail};

const Handler<MSG_MAIL_LIST_REQ> list = [](Player& player) { player.Send<MSG_MAIL_LIST_RSP>({.mails = MailsOf(player)}); };

const Handler<MSG_MAIL_OP_REQ> act = [](Player& player, const MsgMailOpReq& request) {
    auto& mails = MailsOf(player);
    const auto mail = std::ranges::find(mails, request.mailId, &Mail::mailId);
    if (mail == mails.end()) return player.Refuse(MAIL_NOT_FOUND);
    if (request.op == MAIL_READ) {
        mail->readed = true;
        return void(player.Send<MSG_MAIL_OP_RSP>({.mailId = request.mailId, .op = MAIL_READ}));
    }
    if (request.op == MAIL_DELETE && !mail->attachments.empty()) return player.Refuse(MAIL_ATTACHMENT_EXISTS);
    player.Give(std::vector<GameThingInfo>(mail->attachments)); // this may bring further letters
    std::erase_if(mails, [&](const Mail& one) { return one.mailId == request.mailId; });
    player.Send<MSG_MAIL_OP_RSP>({.mailId = request.mailId, .op = MAIL_DELETE});
};

// ---- from one to another

constexpr int kAnswerAfter = 60; // s

Mail From(const Player& writer, std::string title, std::string text)
{
    const MsgPlayerDataRsp& data = writer.Get<MSG_PLAYER_DATA_RSP>();
    return {.senderId = writer.Id(), .icon = data.portrait, .title = title, .text = text, .frameIcon = data.portraitFrame};
}

const Handler<MSG_MAIL_SEND_REQ> write = [](Player& player, const MsgMailSendReq& request) {
    Player* reader = player.Other(request.toUserId);
    if (!reader) return player.Refuse(PLAYER_NOT_EXIST);
    if (const ErrorCode error = CheckLetter(request.title, request.text)) return player.Refuse(error);
    if (!WriteTo(*reader, player, request.title, request.text)) return player.Refuse(NOT_ENOUGH_SPACE);
    player.Send(MSG_MAIL_SEND_RSP);
};

// The phrases of simulated players, each with a style of their own.
struct Phrase
{
    std::string name;  // of the writer; "Anybody"; or "ToHisAunt", which isn't an answer
    std::string title; // of a letter that isn't an answer
    std::string text;
};
const ServerSheet<Phrase> phrases{"PracticeLetters",
                                  [](Columns<Phrase>& column) {
                                      column("Name", &Phrase::name).Key();
                                      column("Title", &Phrase::title);
                                      column("Text", &Phrase::text).Needed();
                                  },
                                  {.repeated = Repeated::Collect}};

void Answer(World& world, const Occasion&)
{
    if (world.Get<Postbag>().letters.empty()) return;
    std::vector<ExpectedLetter> waiting = std::exchange(world.Change<Postbag>().letters, {});
    for (ExpectedLetter& letter : waiting) {
        Player *writer = world.Find(letter.from), *reader = world.Find(letter.to);
        if (letter.due > Now()) {
            world.Change<Postbag>().letters.push_back(std::move(letter));
            continue;
        }
        if (!writer || !reader) continue;
        auto texts = phrases.FindAll(writer->Get<MSG_PLAYER_DATA_RSP>().name);
        if (texts.empty()) texts = phrases.FindAll("Anybody");
        if (texts.empty()) continue;
        const auto chosen = static_cast<std::size_t>(Chance(Now(), 3) * static_cast<float>(texts.size())) % texts.size();
        Post(*reader, From(*writer, letter.title, KUtility::UnescapeCSVString(texts[chosen]->text)));
    }
}
const InCalendar post{"Post", {.begin = &Answer, .step = &Answer}};

// ---- the mailbox of the practice player

void FillMailbox(Player& player)
{
    if (player.LogIn().name != Start::kPracticePlayer || !MailsOf(player).empty()) return;
    constexpr int kOld = 23;
    for (int i = 1; i <= kOld; ++i)
        Post(player, {.title = "MAIL/POWER_RANK", .readed = i % 3 != 0, .text = "MAIL/POWER_RANK_TEXT#" + std::to_string(i)});
    std::string story;
    for (int i = 0; i < 12; ++i) story += "The road went up, and then it went down, and there was a goose. ";
    Post(player, {.title = "A long story", .text = story});
    Post(player, {.title = "Soon it is gone", .expireTime = NowMilliseconds() + 300'000, .text = "In five minutes."});
    Post(player, {.title = "Have a look", .text = "It is a page.", .link = "https://example.org"});
    Mail full{.title = "Eight things", .text = "From all of us."};
    for (const GameThing thing : {GameGoldCurrency, GameGemCurrency, GameFoodCurrency, GameAbilityCurrency, GamePvpTicket})
        full.attachments.push_back({.thing = thing, .count = 30});
    for (const char* key : {"ChestBronzeKey", "ChestSilverKey", "ChestGoldKey"})
        full.attachments.push_back({.thing = GameItem, .count = 2, .key = key});
    Post(player, std::move(full));
    Post(player, {.title = "Two keys", .attachments = {{.thing = GameItem, .count = 2, .key = "ChestSilverKey"}}});
    const std::int64_t fight = player.Get<MSG_COMBAT_INIT_RSP>().battleId;
    Post(player, {.title = "You should see this", .text = "It was your last fight.", .replayBattleId = fight});
    player.World().Everybody();
    if (const Player* writer = player.World().FindByName("Perrin"))
        Post(player, From(*writer, "Hello!", "Do you know where my horse is?"));
}
const BeforeEntry practice{&FillMailbox};

// ---- letters for progress in the campaign

const Counter road{[](Player& player, const Happening& deed) {
    if (deed.kind != GAME_EVENT_TYPE_CAMPAIGN || deed.detail != kFirstVictory) return;
    if (deed.id == "C1_E3_Normal")
        Post(player, {.sender = "HERO/JORUN",
                      .icon = "portrait_jorun",
                      .title = "MAIL/POST_OPENS",
                      .text = "MAIL/POST_OPENS_TEXT",
                      .attachments = {{.thing = GameItem, .count = 2, .key = "ChestSilverKey"}}});
    if (deed.id != "C1_E6_Normal") return;
    player.World().Everybody(); // the sender may not have been created yet
    const Player* pim = player.World().FindByName("Pim");
    const Phrase* letter = phrases.Find("ToHisAunt");
    if (pim && letter) Post(player, From(*pim, letter->title, KUtility::UnescapeCSVString(letter->text)));
}};

} // namespace

Mail SignedBy(const Player& who, Mail mail)
{
    const MsgPlayerDataRsp& data = who.Get<MSG_PLAYER_DATA_RSP>();
    mail.sender = data.name;
    mail.icon = data.portrait;
    mail.frameIcon = data.portraitFrame;
    return mail;
}

void PostFrom(const std::string& resident, Player& player, Mail mail)
{
    player.World().Everybody(); // the writer may not have been created yet
    if (const Player* who = player.World().FindByName(resident)) Post(player, SignedBy(*who, std::move(mail)));
}

ErrorCode CheckLetter(std::string_view title, std::string_view text)
{
    return TrimUnseen(title).empty()                 ? MAIL_TITLE_INVALID
           : TrimUnseen(text).empty()                ? MAIL_TEXT_INVALID
           : Length16(title) > MAX_MAIL_TITLE_LENGTH ? MAIL_TITLE_TOO_LONG
           : Length16(text) > MAX_MAIL_TEXT_LENGTH   ? MAIL_TEXT_TOO_LONG
                                                     : NONE;
}

bool WriteTo(Player& reader, const Player& writer, std::string title, std::string text)
{
    if (IsPlayed(reader)) {
        constexpr int kFromOne = 20; // letters; the oldest read one makes room, because clients can't read an endless mailbox
        auto& mails = MailsOf(reader);
        if (std::ranges::count(mails, writer.Id(), &Mail::senderId) >= kFromOne) {
            const auto isRead = [&](const Mail& mail) { return mail.senderId == writer.Id() && mail.readed; };
            const auto read = std::ranges::find_if(mails, isRead);
            if (read == mails.end()) return false;
            mails.erase(read);
        }
        Post(reader, From(writer, std::move(title), std::move(text)));
        return true;
    }
    auto& letters = writer.World().Change<Postbag>().letters;
    const auto answers = [&](const ExpectedLetter& one) { return one.from == reader.Id() && one.to == writer.Id(); };
    if (std::ranges::none_of(letters, answers)) // several letters get one answer, after some time
        letters.push_back({.from = reader.Id(), .to = writer.Id(), .due = Now() + kAnswerAfter, .title = title});
    return true;
}

void Post(Player& player, Mail mail)
{
    auto& mails = MailsOf(player);
    // Never a number that was there before: a client may still hold the letter that bore it.
    mail.mailId = std::max(Now(), mails.empty() ? 0 : mails.back().mailId + 1);
    mail.sendTime = NowMilliseconds();
    if (mail.senderId.empty()) mail.senderId = std::to_string(GAMEADMIN_SYSTEM);
    if (!mail.expireTime.Has()) mail.expireTime = Present() * 1000LL + kKept; // it may be posted long after its date
    mails.push_back(std::move(mail));
    player.Send<MSG_GAME_DATA_UPDATE_NTY>({.data = GameDataSync{.newMail = true}});
}

} // namespace kelmor::practice
