#include "server/Exchange.h"

#include "engine/Numbers.h"
#include "engine/Random.h"
#include "proto/Confirmed.h"
#include "proto/Record.h"
#include "proto/Wire.h"
#include "proto/system.pb.h"
#include "server/Entry.h"
#include "server/Handler.h"
#include "server/RecordJson.h"
#include "server/Time.h"
#include "server/World.h"

#include <algorithm>
#include <fmt/format.h>
#include <lz4.h>

namespace kelmor::practice
{

namespace
{

constexpr std::size_t kPackAbove = 1024, kLargestBatch = 16 << 20;
constexpr std::size_t kMostMessages = 10'000; // clients send a few at a time
// Limits for requests, since many of them are stored. The longest texts are letters; the largest request sells a full bag of
// runes and has some 10,000 bytes.
constexpr std::size_t kLongestText = 10'000, kLargestRequest = 50'000;
// Bytes of answers after which a batch's other requests are refused, because clients can't read answers above 16 MB.
constexpr std::size_t kEnoughTold = 8 << 20;
constexpr std::size_t kRemembered = 256; // answer sets; a client only has a few batches on their way at a time

// Special index numbers.
constexpr std::int32_t kFailed = -1, kExpired = -2;

std::map<MessageId, AnyHandler>& Handlers()
{
    static std::map<MessageId, AnyHandler> handlers;
    return handlers;
}

std::string Versions(const Settings& settings)
{
    return settings.version + '\n' + settings.versionMin + '\n' + settings.versionMax + '\n' + settings.assetVersion + '\n' +
           settings.assetUpdate;
}

void Refuse(Player& player, MessageId id, const std::string& reason)
{
    if (IsConfirmed(id)) {
        player.Send<MSG_PRE_CALC_RSP>({.id = EnumName(id)});
    } else if (const MessageId answer = AnswerTo(id); answer != MessageId{}) {
        player.Send(answer);
    } else {
        player.Send<MSG_EXCEPTION_RSP>({.description = reason});
    }
}

std::size_t SizeOf(const MsgProto& message)
try {
    return Write(message).size();
} catch (const WireError&) { // reported when the whole answer is written
    return 0;
}

bool IsTooLarge(MessageId id, const MessageBody& body)
{
    const bool hasLog = id == MSG_COMBAT_END_REQ || id == MSG_COMBAT_REPLAY_SEGMENT_REQ;
    if (id == MSG_CLIENT_ERROR) return false;
    const std::string bytes = Write(body);
    return (bytes.size() > kLargestRequest && !hasLog) || LongestText(bytes) > kLongestText;
}

} // namespace

static std::vector<void (*)(Player&)>& Greetings()
{
    static std::vector<void (*)(Player&)> greetings;
    return greetings;
}
AtEntry::AtEntry(void (*tell)(Player&)) { Greetings().push_back(tell); }
void TellAtEntry(Player& player)
{
    for (const auto tell : Greetings()) tell(player);
}

static std::vector<void (*)(Player&)>& Preparations()
{
    static std::vector<void (*)(Player&)> preparations;
    return preparations;
}
BeforeEntry::BeforeEntry(void (*prepare)(Player&)) { Preparations().push_back(prepare); }
void PrepareEntry(Player& player)
{
    const std::size_t before = player.m_outbox.size();
    for (const auto prepare : Preparations()) prepare(player);
    if (!player.Plays()) player.m_outbox.resize(before); // the client is about to get everything anyway
}

void AddHandler(MessageId id, AnyHandler handler)
{
    if (!Handlers().emplace(id, std::move(handler)).second) throw std::logic_error("Two handlers for " + EnumName(id));
}

void ReplaceHandler(MessageId id, AnyHandler handler) { Handlers()[id] = std::move(handler); }

const AnyHandler* FindHandler(MessageId id)
{
    const auto found = Handlers().find(id);
    return found == Handlers().end() ? nullptr : &found->second;
}

const Session& Exchange::Open(const Player& player, const std::string& cookie)
{
    std::int32_t nextSet = 0;
    for (const auto& [id, session] : m_sessions)
        if (cookie == "session=" + session.id) nextSet = session.nextSet;
    Player& known = *m_players.Find(player.Id());
    known.m_hasClient = true;
    known.m_outbox.clear(); // the client will request everything
    known.m_plays = false;
    known.m_questions.clear();
    return m_sessions[player.Id()] = {
               .id = Random::Guid(), .key = Random::Guid(), .nextSet = nextSet, .told = Versions(m_settings)};
}

bool Exchange::IsOpen(const std::string& userId, const std::string& session) const
{
    const auto open = m_sessions.find(userId);
    return open != m_sessions.end() && open->second.id == session;
}

Player* Exchange::ByCookie(const std::string& cookie)
{
    for (const auto& [id, session] : m_sessions)
        if (cookie == "session=" + session.id) return m_players.Find(id);
    return nullptr;
}

MsgSet Exchange::Read(std::string_view bytes)
{
    const std::size_t received = bytes.size();
    const auto package = TryRead<MsgSetPackage>(bytes);
    std::string unpacked;
    if (package) {
        const std::string_view data = package->data;
        const std::int32_t size = package->dataSize;
        if (size <= 0 || static_cast<std::size_t>(size) > kLargestBatch) throw std::runtime_error("No batch has this size");
        unpacked.resize(static_cast<std::size_t>(size));
        if (LZ4_decompress_safe(data.data(), unpacked.data(), static_cast<int>(data.size()), size) != size)
            throw std::runtime_error("The package is damaged");
        bytes = unpacked;
    }
    MsgSet batch;
    wire::ReadUnpacked(bytes, received, &batch, MsgSet::kTable);
    if (batch.messages.empty()) throw std::runtime_error("A batch without a message");
    if (batch.messages.size() > kMostMessages) throw std::runtime_error("Too many messages in a batch");
    return batch;
}

std::string Exchange::Answer(MsgSet batch, const Refusals& refuse)
{
    const auto expired = [] { return Write(MsgSet{.messageIndex = kExpired}); };
    const MessageHeader& first = batch.messages.front().header;
    const auto open = m_sessions.find(std::string(first.userid));
    if (open == m_sessions.end()) return expired();
    Session& session = open->second;
    for (const MsgProto& message : batch.messages) {
        const MessageHeader& header = message.header;
        if (header.userid != first.userid || header.sessionid != session.id || header.sessionkey != session.key)
            return expired();
    }

    // A batch written by hand may have no index. It is always carried out.
    const bool numbered = first.messageIndex.Has();
    if (const auto known = session.answers.find(first.messageIndex); numbered && known != session.answers.end())
        return known->second;
    if (numbered && first.messageIndex <= session.forgotten) return Failure(first.id, EXCEPTION);

    Player& player = *m_players.Find(open->first);
    player.World().CatchUp();
    const int today = DaysOf(player).Today();
    if (std::exchange(player.m_day, today) != today &&
        player.Plays()) { // a new day begins like a log-in if the player is online
        PrepareEntry(player);
        TellAtEntry(player);
    }
    std::size_t told = 0, counted = 0;
    for (MsgProto& message : batch.messages) {
        for (; counted < player.m_outbox.size(); ++counted) told += SizeOf(player.m_outbox[counted]);
        const MessageId id = message.header->id, answer = AnswerTo(id);
        const auto before = static_cast<std::ptrdiff_t>(player.m_outbox.size());
        Handle(player, message, told > kEnoughTold ? Refusals([](MessageId) { return SYSTEM; }) : refuse);
        const auto isAnswer = [answer](const MsgProto& one) { return one.header->id == answer; };
        if (player.m_refusal == NONE && answer != MessageId{} &&
            std::none_of(player.m_outbox.begin() + before, player.m_outbox.end(), isAnswer))
            m_log(EnumName(id) + " failed: its handler hasn't sent " + EnumName(answer)); // the client waits for it
        player.m_plays |= id == MSG_PLAYER_DATA_REQ;
    }
    for (const MessageId question : std::exchange(player.m_questions, {})) {
        const std::size_t before = player.m_outbox.size();
        MsgProto asked{.header = MessageHeader{.id = question}};
        Handle(player, asked, refuse);
        if (player.m_refusal == NONE) continue;
        player.m_outbox.resize(before); // the client didn't send this request, so it gets no error either
        m_log(EnumName(question) + " can't be told unasked: " + EnumName(player.m_refusal));
    }

    MsgSet answer{
        .messages = {std::make_move_iterator(player.m_outbox.begin()), std::make_move_iterator(player.m_outbox.end())},
        .messageIndex = session.nextSet++};
    player.m_outbox.clear();
    // Clients ignore the versions in a refusal.
    const auto heard = std::ranges::find_if(answer.messages, [](const MsgProto& one) { return !one.header->err.Has(); });
    if (heard != answer.messages.end()) AddVersions(session, heard->header.Make());
    std::string bytes;
    try {
        bytes = Pack(answer);
    } catch (const WireError& trouble) { // the batch has been carried out, so the client needs an answer
        m_log(std::string("An answer can't be written: ") + trouble.what());
        answer.messages.clear();
        answer.messages.push_back({.header = MessageHeader{.id = MSG_EXCEPTION_RSP, .err = EXCEPTION}});
        bytes = Pack(answer);
    }
    if (numbered) {
        session.answers[first.messageIndex] = bytes;
        if (session.answers.size() > kRemembered) {
            session.forgotten = session.answers.begin()->first;
            session.answers.erase(session.answers.begin());
        }
    }
    return bytes;
}

// Adds the versions only if they have changed since they were last sent.
void Exchange::AddVersions(Session& session, MessageHeader& header) const
{
    const std::string versions = Versions(m_settings);
    if (std::exchange(session.told, versions) == versions) return;
    if (!m_settings.version.empty())
        header.version = MessageVersion{.version = m_settings.version,
                                        .link = m_settings.link,
                                        .versionMin = m_settings.versionMin,
                                        .versionMax = m_settings.versionMax};
    if (!m_settings.assetVersion.empty())
        header.asset = MessageAsset{.version = m_settings.assetVersion, .info = m_settings.assetUpdate};
}

void Exchange::Handle(Player& player, MsgProto& message, const Refusals& refuse)
{
    const MessageId id = message.header->id;
    const std::size_t before = player.m_outbox.size();
    player.m_refusal = refuse(id);
    std::string reason = "Refused";
    try {
        if (message.body.Has() && IsTooLarge(id, *message.body)) player.m_refusal = SYSTEM;
    } catch (const WireError& trouble) { // an enumeration has no valid value
        player.m_refusal = EXCEPTION;
        reason = trouble.what();
    }
    if (player.m_refusal == NONE) {
        if (const AnyHandler* handler = FindHandler(id)) {
            ++m_done[id];
            player.m_isAhead = IsDoneAhead(id);
            try {
                (*handler)(player, message.body.Make());
            } catch (const std::exception& trouble) {
                player.m_refusal = EXCEPTION;
                reason = trouble.what();
                m_log(EnumName(id) + " failed: " + reason);
            }
            player.m_isAhead = false;
        } else {
            m_log("Nobody handles " + EnumName(id));
            if (AnswerTo(id) == MessageId{}) return; // the client expects no answer
            player.m_refusal = SYSTEM;
        }
    }
    if (player.m_refusal != NONE) {
        player.m_outbox.resize(before);
        Refuse(player, id, reason);
        player.m_outbox.back().header.Make().err = player.m_refusal;
    } else if (IsConfirmed(id)) {
        // The confirmation comes before the totals that the request has sent. Otherwise the client would take the request for a
        // later change and reload its data.
        player.Send<MSG_PRE_CALC_RSP>({.id = EnumName(id)});
        std::rotate(player.m_outbox.begin() + static_cast<std::ptrdiff_t>(before), player.m_outbox.end() - 1,
                    player.m_outbox.end());
    }
}

int Exchange::Count(MessageId id) const
{
    const auto found = m_done.find(id);
    return found == m_done.end() ? 0 : found->second;
}

std::string Exchange::Failure(MessageId id, ErrorCode code)
{
    MsgSet set{.messageIndex = kFailed};
    set.messages.push_back({.header = MessageHeader{.id = id, .err = code}});
    return Write(set);
}

std::string Exchange::Pack(const MsgSet& set) const
{
    std::string bytes = Write(set);
    if (bytes.size() <= kPackAbove || m_settings.packed != "yes") return bytes;
    const auto size = static_cast<int>(bytes.size());
    std::string packed(static_cast<std::size_t>(LZ4_compressBound(size)), '\0');
    packed.resize(
        static_cast<std::size_t>(LZ4_compress_default(bytes.data(), packed.data(), size, static_cast<int>(packed.size()))));
    return Write(MsgSetPackage{.type = 1, .data = packed, .dataSize = size});
}

} // namespace kelmor::practice
