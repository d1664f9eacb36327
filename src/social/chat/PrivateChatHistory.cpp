#include "social/chat/PrivateChatHistory.h"

#include "config/Configurations.h"
#include "config/Days.h"
#include "config/ServerTime.h"
#include "config/Session.h"
#include "engine/Files.h"
#include "engine/Find.h"
#include "engine/Log.h"
#include "engine/Numbers.h"
#include "engine/Text.h"
#include "net/PlayerMessage.h"
#include "player/PlayerMgr.h"

#include <algorithm>
#include <map>
#include <set>

namespace kelmor
{

namespace
{
const Setting<int> kKept{"PrivateChatKeptLines", 100}; // of each partner

struct State
{
    std::string account;         // empty before the log-in: nothing is kept
    std::set<std::string> saved; // partners that are already in the file
    bool isRead = false;         // so the set above knows them all
    std::string History() const { return account + "_chat_history.json"; }
    std::string Friends() const { return account + "_friend_list.json"; }
};
Session<State> s;

// The value of a text in a line that ToJson has written. Quotes in what people say are escaped there, so it isn't mistaken
// for theirs; reading all of a long history would take ten times as long.
std::string_view Peek(std::string_view line, std::string_view start)
{
    const std::size_t from = line.find(start);
    if (from == line.npos) return {};
    const std::string_view rest = line.substr(from + start.size());
    return rest.substr(0, rest.find('"'));
}
std::string_view PartnerOf(std::string_view line)
{
    const std::string_view sender = Peek(line, "\"fromid\":\"");
    return sender.empty() ? Peek(line, "\"toid\":\"") : sender;
}

std::string WithBreaks(const std::vector<std::string_view>& lines)
{
    std::string text;
    for (const std::string_view line : lines) (text += line) += '\n';
    return text;
}

template <class Gone>
void RemoveLines(const std::string& file, Gone isGone)
{
    const std::vector<std::string> lines = Files::ReadLines(file);
    std::vector<std::string_view> left;
    std::ranges::copy_if(lines, std::back_inserter(left),
                         [&](const std::string& line) { return !line.empty() && !isGone(line); });
    if (left.size() == lines.size()) return;
    left.empty() ? Files::Delete(file) : Files::Replace(file, WithBreaks(left));
}

std::vector<SaveFriendInfo> ReadFriends()
{
    std::vector<SaveFriendInfo> friends;
    for (const std::string& line : Files::ReadLines(s->Friends())) {
        if (line.empty()) continue;
        if (auto info = FromJson<SaveFriendInfo>(Json::Read(line)))
            friends.push_back(std::move(*info));
        else
            LogWarning("Failed to parse jsonString to Save Friend Info: {}", line);
    }
    s->isRead = true;
    for (const SaveFriendInfo& info : friends) s->saved.insert(info.uid);
    return friends;
}

void Save(SaveChatMsg line)
{
    if (s->account.empty()) return;
    if (line.toIcon.empty() || line.toIconF.empty()) line.toIcon.clear(), line.toIconF.clear(); // a pair or none
    line.time = KUtility::NowTimestamp();
    Files::Append(s->History(), ToJson(line).Write());
}

// Asks the server to remember the partner, if it doesn't yet.
void AskToAdd(const std::string& partner)
{
    const std::vector<std::string>& friends = Me().friendList;
    if (!Contains(friends, partner)) PlayerMessage::sendSaveFriendReq(partner, friends.size());
}

MsgInfoPtr Restore(SaveChatMsg&& line)
{
    auto message = std::make_shared<MsgInfo>();
    message->source = MessageSource::Player;
    message->history = true;
    message->time = KUtility::realtimeSinceStartup() - static_cast<double>(KUtility::NowTimestamp() - line.time);
    message->uid = std::move(line.uid);
    message->msg = std::move(line.msg);
    message->from = message->sender = std::move(line.fromid);
    message->senderName = std::move(line.fromname);
    message->senderLevel = line.fromlv;
    message->senderAllianceName = std::move(line.fromaname);
    message->to = std::move(line.toid);
    message->toName = std::move(line.toname);
    message->toLevel = line.tolv;
    message->toAllianceName = std::move(line.toaname);
    message->senderPortrait = std::move(line.toIcon);
    message->senderPortraitFrame = std::move(line.toIconF);
    message->line.sender = message->from;
    message->line.time = line.time;
    message->link = message->IsTyped() ? nullptr : ChatLink::Read(message->msg, message->line);
    return message;
}
} // namespace

void PrivateChatHistory::Init(const std::string& puid)
{
    *s = {};
    s->account = puid;
}

bool PrivateChatHistory::InitFriend()
{
    if (s->account.empty()) return false;
    ReadFriends();
    for (const std::string& id : Me().friendList)
        if (!s->saved.contains(id)) PlayerMgr::Instance().GetInfoById(id);
    return true;
}

// ---- what is said

void PrivateChatHistory::HandleOnMessageReceived(const MsgInfoPtr& message)
{
    if (message->source != MessageSource::Player || message->special || message->from.empty()) return;
    const proto::IdNameMapping* card = PlayerMgr::Instance().GetInfoById(message->from);
    if (card) {
        message->senderPortrait = card->portrait;
        message->senderPortraitFrame = card->portraitFrame;
    }
    Save({.msg = message->msg,
          .uid = message->uid,
          .fromid = message->from,
          .fromname = message->senderName,
          .fromlv = message->senderLevel,
          .fromaname = message->senderAllianceName,
          .toIcon = message->senderPortrait,
          .toIconF = message->senderPortraitFrame});
    if (card)
        SaveFriend(*card);
    else if (!s->account.empty())
        AskToAdd(message->from);
}

void PrivateChatHistory::SaveSendMessage(const MsgInfo& message)
{
    const proto::IdNameMapping* card = PlayerMgr::Instance().GetInfoById(message.to);
    static const proto::IdNameMapping unknown;
    const proto::IdNameMapping& to = card ? *card : unknown;
    const bool isKnown = !(std::string(to.portrait) + std::string(to.portraitFrame) + std::string(to.allianceName)).empty();
    Save({.msg = message.msg,
          .uid = message.uid,
          .toid = message.to,
          .toname = message.toName,
          .toaname = to.allianceName,
          .tolv = isKnown ? message.toLevel : 0,
          .toIcon = to.portrait,
          .toIconF = to.portraitFrame});
    if (card) SaveFriend(*card);
}

std::vector<MsgInfoPtr> PrivateChatHistory::ParesHistoryFromJson()
{
    if (s->account.empty()) return {};
    const std::string text = Files::Read(s->History()).value_or("");
    std::vector<std::string_view> lines;
    for (std::string_view rest = text; !rest.empty();) {
        const std::size_t end = std::min(rest.find('\n'), rest.size());
        std::string_view line = rest.substr(0, end);
        if (line.ends_with('\r')) line.remove_suffix(1);
        if (!line.empty()) lines.push_back(line);
        rest.remove_prefix(std::min(end + 1, rest.size()));
    }

    std::map<std::string_view, int> found; // lines found for each partner, beginning at the end
    std::vector<std::string_view> newest;
    for (auto line = lines.rbegin(); line != lines.rend(); ++line)
        if (const auto partner = PartnerOf(*line); !partner.empty() && found[partner]++ < kKept) newest.push_back(*line);
    std::ranges::reverse(newest);
    if (newest.empty() && !text.empty())
        Files::Delete(s->History());
    else if (lines.size() > newest.size() * 2)
        Files::Replace(s->History(), WithBreaks(newest));

    std::vector<MsgInfoPtr> messages;
    for (const std::string_view line : newest) {
        auto read = FromJson<SaveChatMsg>(Json::Read(line));
        if (!read || read->Partner().empty())
            LogWarning("Failed to parse a line of the private chat's history");
        else
            messages.push_back(Restore(std::move(*read)));
    }
    return messages;
}

// ---- partners

void PrivateChatHistory::SaveFriend(const proto::IdNameMapping& partner)
{
    if (s->account.empty() || partner.userId == Me().UserId()) return;
    if (!s->isRead) ReadFriends();
    if (s->saved.insert(partner.userId).second)
        Files::Append(s->Friends(), ToJson(SaveFriendInfo{.uid = partner.userId,
                                                          .uName = partner.userName,
                                                          .ulv = partner.level,
                                                          .uIcon = partner.portrait,
                                                          .uIconF = partner.portraitFrame,
                                                          .aName = partner.allianceName})
                                        .Write());
    AskToAdd(std::string(partner.userId));
}

std::vector<SaveFriendInfo> PrivateChatHistory::InitFriendList()
{
    if (s->account.empty()) return {};
    if (!s->isRead) ReadFriends();
    for (const std::string& id : Me().friendList)
        if (const proto::IdNameMapping* card = PlayerMgr::Instance().GetInfoById(id)) SaveFriend(*card);
    std::vector<SaveFriendInfo> friends = ReadFriends();
    for (const SaveFriendInfo& info : friends) PlayerMgr::Instance().GetInfoById(info.uid); // names may have changed
    return friends;
}

void PrivateChatHistory::RemoveMessage(const std::string& uid)
{
    if (!s->account.empty()) RemoveLines(s->History(), [&](std::string_view line) { return Peek(line, "\"uid\":\"") == uid; });
}

void PrivateChatHistory::UpdateHistory(const std::string& userId)
{
    if (!s->account.empty()) RemoveLines(s->History(), [&](std::string_view line) { return PartnerOf(line) == userId; });
}

void PrivateChatHistory::RemoveFriend(const std::string& userId)
{
    if (s->account.empty()) return;
    s->saved.erase(userId);
    RemoveLines(s->Friends(), [&](std::string_view line) { return Peek(line, "\"uid\":\"") == userId; });
}

// ---- likes: "777;20447", with the day

namespace
{
std::string LikeFile() { return s->account + "_chat_like.json"; }
int Today() { return UserDays().Today(); }
} // namespace

void MgrLikeTwice::SaveLikeUser(const std::string& user)
{
    if (!user.empty() && !s->account.empty()) Files::Append(LikeFile(), user + ";" + std::to_string(Today()));
}

void MgrLikeTwice::InitLikeList()
{
    if (s->account.empty()) return;
    const auto isOld = [](std::string_view line) {
        const std::size_t sign = line.find(';');
        return sign == line.npos || Parse<int>(line.substr(sign + 1)) != Today();
    };
    RemoveLines(LikeFile(), isOld);
    for (const std::string& line : Files::ReadLines(LikeFile()))
        PlayerMgr::Instance().UpdateLoaclDailyLikeList(line.substr(0, line.find(';')));
}

} // namespace kelmor
