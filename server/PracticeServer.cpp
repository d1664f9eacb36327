#include "server/PracticeServer.h"

#include "SourceFolder.h"
#include "engine/Files.h"
#include "engine/Find.h"
#include "engine/Numbers.h"
#include "engine/Text.h"
#include "engine/Web.h"
#include "proto/Confirmed.h"
#include "proto/Record.h"
#include "proto/player.pb.h"
#include "server/ChatDoor.h"
#include "server/Command.h"
#include "server/Exchange.h"
#include "server/LogIns.h"
#include "server/Residents.h"
#include "server/Sheet.h"

#include <array>
#include <filesystem>
#include <fmt/format.h>
#include <mutex>
#include <nlohmann/json.hpp>

namespace kelmor::practice
{

namespace
{

constexpr std::size_t kLargestRequest = 8 << 20;
constexpr double kNever = 1e9;

using Json = nlohmann::ordered_json;

HttpReply Text(std::string text, int status = 200) { return {.status = status, .type = "text/plain", .body = std::move(text)}; }
HttpReply Document(const Json& document) { return {.type = "application/json", .body = document.dump()}; }

} // namespace

class PracticeServer::Desk final : private ChatHost
{
public:
    explicit Desk(Options options)
        : m_options(std::move(options)), m_players(m_options.data, SourceFolder("server/start")),
          m_exchange(m_players, m_settings, [this](const std::string& line) { Log(line); }),
          m_logIns(m_players, m_exchange, m_settings), m_chat(*this, m_options.data + "/chat.json"),
          m_door(m_options.port, kLargestRequest, [this](HttpRequest&& request) { return Answer(request); })
    {
        const std::lock_guard lock(mutex);
        m_settings.chat = Chat::s_address = m_chat.Address();
    }

    std::string Root() const { return fmt::format("http://127.0.0.1:{}/", m_door.Port()); }

    std::mutex mutex;

private:
    void Log(const std::string& line) const
    {
        if (m_options.log) m_options.log(line);
    }

    HttpReply Answer(const HttpRequest& request)
    {
        std::unique_lock lock(mutex, std::defer_lock);
        const auto fail = [&](const std::exception& trouble, int status) {
            Log(request.path + ": " + trouble.what());
            return Text(trouble.what(), status);
        };
        HttpReply reply;
        try {
            // Batches are read before the lock is taken, so that a large one delays nobody else.
            const bool isBatch = request.method == "POST" && request.path == "/game/";
            const MsgSet batch = isBatch ? Exchange::Read(request.body) : MsgSet();
            lock.lock();
            reply = isBatch ? Batch(request, batch) : Serve(request);
        } catch (const std::exception& trouble) {
            if (!lock) lock.lock();
            reply = fail(trouble, 400);
        }
        try {
            Settle(); // write to disk before the answer is sent
        } catch (const std::exception& trouble) {
            reply = fail(trouble, 500);
        }
        return reply;
    }
    void Settle()
    {
        // Take the messages before saving. If the changes can't be saved, the messages about them are dropped.
        std::vector<Chat::Line> said = Chat::Take();
        m_players.Save();
        m_chat.Speak(std::move(said));
    }

    // ---- called by the chat server, in its thread

    bool IsOpen(const std::string& user, const std::string& session) override
    {
        const std::lock_guard lock(mutex);
        return m_exchange.IsOpen(user, session);
    }
    bool MayEnter(const std::string& user, const std::string& room) override
    {
        const std::lock_guard lock(mutex);
        const Player* player = m_players.FindReadable(user);
        if (!player) return false;
        if (room.starts_with('a'))
            return player->Get<MSG_PLAYER_DATA_RSP>().allianceId > 0 &&
                   room == Chat::Alliance(player->Get<MSG_PLAYER_DATA_RSP>().allianceId);
        for (int channel = 1; channel <= Chat::kWorldChannels; ++channel) // no others, because rooms stay once entered
            if (room == Chat::Everybody(player->World()) + std::to_string(channel) ||
                room == Chat::Tv(player->World(), channel))
                return true;
        return false;
    }
    bool MayWait(const std::string& user) override
    {
        const std::lock_guard lock(mutex);
        const Player* player = m_players.FindReadable(user);
        return player && !FindResident(*player);
    }
    void Hear(const std::string& user, const std::string& room, const std::string& words) override
    {
        Attend([&] {
            if (Player* player = m_players.Find(user)) ChatEar::Tell(*player, room, words);
        });
    }
    void Live() override
    {
        Attend([&] { m_players.CatchUp(); });
    }
    std::optional<Fault> Meet(const std::string& path) override
    {
        const std::lock_guard lock(mutex);
        return m_faults.Meet(path, {});
    }
    template <class Work>
    void Attend(Work work)
    {
        const std::lock_guard lock(mutex);
        try {
            work();
            Settle();
        } catch (const std::exception& trouble) {
            Log(std::string("chat: ") + trouble.what());
        }
    }

    HttpReply Serve(const HttpRequest& request)
    {
        if (request.path.starts_with("/practice/")) return Control(request);
        if (request.method == "POST") return Text("Batches go to /game/", 404);
        Log(request.path);
        return Spoil(m_faults.Meet(request.path, {}), [&] { return Get(request); });
    }

    HttpReply Batch(const HttpRequest& request, const MsgSet& batch)
    {
        ++m_batches;
        std::vector<std::string> names;
        for (const MsgProto& message : batch.messages) names.push_back(EnumName(message.header->id));
        const auto fault = m_faults.Meet(request.path, names);
        constexpr std::size_t kLogged = 20;
        names.resize(std::min(names.size(), kLogged));
        const MessageHeader& first = batch.messages.front().header;
        const bool isOpen = m_exchange.IsOpen(std::string(first.userid), std::string(first.sessionid));
        if (m_options.log) Log(isOpen ? Join(names, ", ") : "A batch without a session");

        return Spoil(fault, [&]() -> HttpReply {
            if (fault && fault->expire) m_exchange.Expire(std::string(batch.messages.front().header->userid));
            if (fault && fault->fail != NONE)
                return {.body = Exchange::Failure(batch.messages.front().header->id, fault->fail)};
            const Exchange::Refusals refuse = [&](MessageId id) {
                return fault && (fault->on.empty() || fault->on == EnumName(id)) ? fault->refuse : NONE;
            };
            if (fault && fault->repeat) m_exchange.Answer(batch, refuse);
            std::string answer = m_exchange.Answer(batch, refuse);
            if (!fault || !(fault->bare || fault->mute)) return {.body = std::move(answer)};
            MsgSet set = Exchange::Read(answer);
            for (MsgProto& message : set.messages) message.body.Clear();
            if (fault->mute) set.messages.clear();
            return {.body = Write(set)};
        });
    }

    // Applies a fault to a request and its answer.
    template <class F>
    HttpReply Spoil(const std::optional<Fault>& fault, F serve)
    {
        if (!fault) return serve();
        HttpReply reply;
        if (fault->status != 0)
            reply = Text("As asked for", fault->status);
        else if (fault->answer)
            reply.body = *fault->answer;
        else if (!fault->lose)
            reply = serve();
        if (fault->garble)
            for (std::size_t i = 0; i < reply.body.size(); i += 5) reply.body[i] ^= 0x57;
        reply.cut = fault->cut;
        const double delay = fault->lose || fault->drop ? kNever : fault->delay;
        if (delay > 0) reply.headers.emplace_back(kPracticeDelayHeader, fmt::format("{}", delay));
        return reply;
    }

    HttpReply Get(const HttpRequest& request)
    {
        const std::string& path = request.path;
        if (path == "/game/login") return m_logIns.LogIn(request);
        if (path == "/game/group") return m_logIns.Groups();
        if (path == "/game/") return Text("Here I am"); // clients measure the time to this answer to choose a server
        if (path.starts_with("/gm/")) return Command(request);
        if (path == "/zendesk/login") return HelpDesk(request);
        if (path == "/status") return Document({{"status", m_settings.status}});
        if (path == "/version/android/version.txt")
            return Document({{"version", m_settings.version}, {"link_android", m_settings.link}});
        if (path == "/servers")
            return Document(Json::array({{{"name", "Practice"}, {"url", Root() + "game/"}, {"chat", m_settings.chat}}}));
        if (path.starts_with("/assets/")) return Asset(path.substr(8));
        return Text("There is nothing here", 404);
    }

    // The pages that the game's help and forum buttons and the button on a hero's page open.
    static HttpReply HelpDesk(const HttpRequest& request)
    {
        const bool isForum = request.Query("returnTo") == "forum" || !request.Query("communityUrl").empty();
        return {.type = "text/html; charset=utf-8",
                .body =
                    isForum
                        ? "<!doctype html><title>Forum</title><h1>The forum</h1><p>Somebody says that Harl has a new shield."
                        : "<!doctype html><title>Help</title><h1>Help</h1><p>What does a fight lack? Better gear, another "
                          "team, or a patient finger on the abilities."};
    }

    HttpReply Command(const HttpRequest& request)
    {
        const std::string line = request.path.substr(4);
        const std::size_t slash = std::min(line.find('/'), line.size());
        Player* asking = m_exchange.ByCookie(request.cookie);
        const std::string said = RunCommand(
            line.substr(0, slash), line.substr(std::min(slash + 1, line.size())),
            [this](const std::string& id) { return m_players.Find(id); }, asking);
        return Text(asking ? "<body>" + said + "</body>" : said); // for the game's console or a terminal
    }

    HttpReply Asset(const std::string& name)
    {
        namespace fs = std::filesystem;
        // Compares the paths after resolving links and "..", so that no file outside the folder can be read.
        std::error_code trouble;
        const fs::path root = fs::canonical(m_options.assets, trouble), file = fs::canonical(root / name, trouble);
        if (!m_options.assets.empty() && !trouble && file.string().starts_with(root.string() + '/'))
            if (std::optional<std::string> bytes = ReadFile(file)) return {.body = std::move(*bytes)};
        // The address of the game server, unless the folder has a file of this name.
        if (name == "android/server.json") return Document({{"game", Root() + "game/"}, {"chat", m_settings.chat}});
        return Text("No such file", 404);
    }

    HttpReply Control(const HttpRequest& request)
    {
        if (request.path == "/practice/fault") {
            Fault fault;
            if (const std::string trouble = ReadFault(request.query, fault); !trouble.empty()) return Text(trouble, 400);
            m_faults.Next(std::move(fault));
        } else if (request.path == "/practice/calm") {
            m_faults.Calm();
        } else if (request.path == "/practice/set") {
            std::string all;
            EachSetting(m_settings, [&](const char* name, std::string& value) {
                value = request.Query(name, value);
                all += fmt::format("{}={}\n", name, value);
            });
            return Text(std::move(all));
        } else {
            return Text("The addresses are fault, calm and set", 404);
        }
        return Text("Done");
    }

    friend PracticeServer;
    const Options m_options;
    Settings m_settings;
    Faults m_faults;
    Players m_players;
    Exchange m_exchange;
    LogIns m_logIns;
    ChatDoor m_chat;
    int m_batches = 0;
    HttpDoor m_door; // must be last, because it answers requests as soon as it exists
};

PracticeServer::PracticeServer(Options options)
{
    ServerSheets::Use(options.sheets.empty() ? SourceFolder("data/sheets") : options.sheets, options.sheetOverride);
    World::s_lives = options.lives;
    m_desk = std::make_unique<Desk>(std::move(options));
}
PracticeServer::~PracticeServer() = default;

std::string PracticeServer::Address() const { return m_desk->Root() + "game/"; }

// Requests whose answers the player doesn't wait for. On a slow line, "Connecting" doesn't cover the page or
// the fight for them.
static std::string QuietRequests()
{
    static constexpr std::array kUnasked{
        // Sent after the log-in, on arrival in the city, and when the game comes back from the background.
        MSG_UPDATE_REAL_TIME_REQ, MSG_PLAYER_BEHAVIOUR_INFO_REQ, MSG_ALLIANCE_INFO_REQ, MSG_PREMIUM_SHOP_UPDATE_REQ,
        MSG_DAILY_BUFF_UPDATE_REQ, MSG_SPELL_REQ, MSG_WORLDBOSS_UPDATE_REQ, MSG_TENHERO_UPDATE_REQ,
        MSG_ALLIANCE_MINI_UPDATE_REQ, MSG_TOURNAMENT_UPDATE_REQ, MSG_ALLIANCE_WAR_INFO_REQ, MSG_ALLIANCE_WAR_DETAIL_REQ,
        // Sent at certain times of the day, wherever the player is.
        MSG_QUEST_UPDATE_REQ, MSG_SPECIAL_EVENT_REQ, MSG_FORTUNE_TELLER_INFO_REQ, MSG_STORE_UPDATE_REQ,
        MSG_PVP_LEADER_BOARD_REQ,
        // Sent because of news, chat messages or the course of a fight.
        MSG_ID_NAME_MAPPING_REQ, MSG_SIEGE_INFO_REQ, MSG_CLAIM_DAILY_ACTIVENESS_REWARD_REQ, MSG_COMBAT_REPLAY_SEGMENT_REQ,
        MSG_SPELL_USE_REQ, MSG_QUEST_COMPLETE_REQ, MSG_TUTORIAL_LESSON_COMPLETE, MSG_TUTORIAL_BI_STEP_COMPLETE,
        MSG_CLIENT_ERROR,
        // Repeated by open pages.
        MSG_ALLIANCE_LIST_REQ, MSG_ALLIANCE_BUFF_NTY_REQ, MSG_WORLDBOSS_RECORD_REQ, MSG_TENHERO_RECORD_REQ,
        MSG_ALLIANCE_MINI_BOSS_SETUP_REQ, MSG_SIEGE_OPPONENT_LIST_REQ, MSG_TOURNAMENT_FIELD_DETAIL_REQ,
        MSG_TV_CHANNEL_MATCH_REQ, MSG_LIKE_PLAYER_REQ,
        // Sent when a team's page opens. The tab of allies appears with the answer.
        MSG_ALLIANCE_GUARDIANS_HIREABLE_REQ};
    // Applied by the client itself, but the page shows the answer.
    static constexpr std::array kAwaited{MSG_RUNE_SOUL_BIND_REQ, MSG_RUNE_SOUL_UNBIND_REQ};
    std::string ids;
    for (const EnumEntry& entry : DeclaredNames(MessageId{}))
        if (const auto id = static_cast<MessageId>(entry.value);
            Contains(kUnasked, id) || (IsConfirmed(id) && !Contains(kAwaited, id)))
            ids += std::to_string(id) + ",";
    return ids;
}

std::string PracticeServer::ClientSettings(std::map<std::string, std::string> others) const
{
    const std::string root = m_desk->Root();
    others.merge(
        std::map<std::string, std::string>{{"GameServer", root + "game/"},
                                           {"ServerStatusAddress", root + "status"},
                                           {"VersionServer", root + "version/"},
                                           {"ServerSelectionAddress", root + "servers"},
                                           {"AssetServer", root + "assets/"},
                                           {"AssetVersionServer", root + "assets/"},
                                           {"ChatServer", m_desk->m_settings.chat},
                                           {"IgnoredMessages", QuietRequests()},
                                           {"UseBuiltinResources", m_desk->m_options.assets.empty() ? "true" : "false"}});
    std::string lines;
    for (const auto& [key, value] : others) lines += key + "=" + value + "\n";
    return lines;
}

void PracticeServer::Next(Fault fault)
{
    const std::lock_guard lock(m_desk->mutex);
    m_desk->m_faults.Next(std::move(fault));
}

void PracticeServer::Calm()
{
    const std::lock_guard lock(m_desk->mutex);
    m_desk->m_faults.Calm();
}

void PracticeServer::Set(const std::function<void(Settings&)>& change)
{
    const std::lock_guard lock(m_desk->mutex);
    change(m_desk->m_settings);
}

void PracticeServer::With(const std::string& name, const std::function<void(Player&)>& change)
{
    const std::lock_guard lock(m_desk->mutex);
    Player& player = m_desk->m_logIns.Account(name);
    player.World().CatchUp();
    change(player);
    m_desk->Settle();
}

void PracticeServer::Expire(const std::string& name)
{
    const std::lock_guard lock(m_desk->mutex);
    m_desk->m_exchange.Expire(m_desk->m_logIns.Account(name).Id());
}

int PracticeServer::Count(MessageId id) const
{
    const std::lock_guard lock(m_desk->mutex);
    return m_desk->m_exchange.Count(id);
}

int PracticeServer::Batches() const
{
    const std::lock_guard lock(m_desk->mutex);
    return m_desk->m_batches;
}

} // namespace kelmor::practice
