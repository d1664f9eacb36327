#include "server/LogIns.h"

#include "engine/Find.h"
#include "engine/Numbers.h"
#include "engine/Random.h"
#include "engine/Text.h"
#include "proto/letters.pb.h"
#include "proto/player.pb.h"
#include "server/OutsideUsers.h"
#include "server/Residents.h"
#include "server/World.h"

#include <nlohmann/json.hpp>

namespace kelmor::practice
{

namespace
{

using Json = nlohmann::ordered_json;

HttpReply Reply(const Json& document)
{
    return {.type = "application/json", .body = document.dump(-1, ' ', false, Json::error_handler_t::replace)};
}

struct Group
{
    int id;
    std::string name;
};

std::vector<Group> ReadGroups(const std::string& text)
{
    std::vector<Group> groups;
    for (const std::string& entry : Split(text, ',')) {
        const std::size_t sign = entry.find('=');
        const auto id = Parse<int>(entry.substr(0, sign));
        if (id && *id > 0 && *id < 1000 && sign != entry.npos) groups.push_back({*id, entry.substr(sign + 1)});
    }
    if (groups.empty()) groups.push_back({1, "Practice"});
    return groups;
}

Json Choice(const Player& player)
{
    const MsgPlayerDataRsp& data = player.Get<MSG_PLAYER_DATA_RSP>();
    return {{"playerName", std::string(data.name)},
            {"playerLevel", data.level},
            {"puid", player.LogIn().name},
            {"password", player.LogIn().password}};
}

} // namespace

Player& LogIns::Account(const std::string& name) { return Account(ReadGroups(m_settings.groups).front().id, name); }

Player& LogIns::Account(int group, const std::string& name)
{
    Player* known = m_players.Find(group, name);
    return known ? *known : m_players.Create(group, {.name = name});
}

// Finds or creates the account. Throws the answer to send if there is none to log in to.
Player& LogIns::Identify(const HttpRequest& request)
{
    const auto groups = ReadGroups(m_settings.groups);
    const auto asked = Parse<int>(request.Query("groupId", std::to_string(groups.front().id)));
    const auto* group = FindIn(groups, asked.value_or(0), &Group::id);
    if (!group) throw std::runtime_error("There is no such server group");

    const std::string name = request.Query("username"), password = request.Query("key");
    if (name.empty()) {
        const std::string device = request.Query("guid");
        if (device.empty()) throw std::runtime_error("Neither an account nor a device is named");
        // An account bound to an outside service can be used on every device.
        const std::string provider = request.Query("auth_provider"), user = request.Query("snsid");
        const bool isKnown = IsOutsideUser(provider, user, request.Query("auth_data"));
        for (const OutsideBinding& one : m_players.World(group->id).Get<AccountDesk>().bindings)
            if (isKnown && one.provider == provider && one.user == user)
                if (Player* player = m_players.Find(one.player)) return *player;
        std::string& issued = m_issued[device];
        Player* player = m_players.Find(issued);
        if (!player) player = &m_players.Create(group->id, {.name = Random::Guid(), .password = Random::Guid()});
        issued = player->Id();
        if (isKnown) player->World().Change<AccountDesk>().bindings.push_back({provider, user, player->Id()});
        return *player;
    }
    Player* player = m_players.Find(group->id, name);
    if (!player) {
        if (IsSimulated(name)) throw std::runtime_error("This name is taken");
        return m_players.Create(group->id, {.name = name, .password = password});
    }
    m_players.ReadAgain(*player);
    if (player->LogIn().password != password) throw std::runtime_error("Wrong password");
    return *player;
}

HttpReply LogIns::LogIn(const HttpRequest& request)
try {
    m_players.ReadDamaged();
    Player& player = Identify(request);
    const Credentials& logIn = player.LogIn();
    if (logIn.banned) return Reply({{"result", "ban"}});
    if (!logIn.redirect.empty() && logIn.redirect != "http://" + request.host + "/game/")
        return Reply({{"redirect", logIn.redirect}});
    if (!logIn.conflict.empty()) {
        Player& other = Account(player.Group(), logIn.conflict);
        if (request.Query("connect") != "true")
            return Reply(
                {{"result", "conflict"}, {"data", Json{{"accountA", Choice(player)}, {"accountB", Choice(other)}}.dump()}});
        other.ChangeLogIn().conflict.clear();
        player.ChangeLogIn().conflict.clear();
    }

    const Session& session = m_exchange.Open(player, request.cookie);
    Json answer{{"result", "success"},        {"id", player.Id()},  {"session", session.id},
                {"session_key", session.key}, {"puid", logIn.name}, {"version", m_settings.codeVersion}};
    const auto add = [&](const char* key, const std::string& value) {
        if (!value.empty()) answer[key] = value;
    };
    add("password", logIn.password);
    for (const OutsideBinding& one : player.World().Get<AccountDesk>().bindings) {
        if (one.player != player.Id()) continue;
        if (one.provider == "FACEBOOK") add("facebookSnsId", one.user);
        if (one.provider == "GOOGLE_PLAY") add("googleSnsId", one.user);
    }
    add("app_version", m_settings.version), add("app_link", m_settings.link);
    add("app_version_min", m_settings.versionMin), add("app_version_max", m_settings.versionMax);
    add("asset_version", m_settings.assetVersion), add("asset_update", m_settings.assetUpdate);
    HttpReply reply = Reply(answer);
    reply.headers.emplace_back("Set-Cookie", "session=" + session.id);
    return reply;
} catch (const std::exception& trouble) {
    return Reply({{"result", trouble.what()}});
}

HttpReply LogIns::Groups() const
{
    Json groups = Json::array();
    for (const auto& [id, name] : ReadGroups(m_settings.groups))
        groups.push_back({{"key", std::to_string(id)}, {"id", std::to_string(id)}, {"name", name}});
    return Reply({{"groups", groups}, {"lastGroupId", ""}});
}

} // namespace kelmor::practice
