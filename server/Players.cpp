#include "server/Players.h"

#include "engine/Files.h"
#include "engine/Numbers.h"
#include "engine/Random.h"
#include "proto/Record.h"
#include "proto/Table.h"
#include "server/RecordJson.h"
#include "server/Time.h"

#include <filesystem>
#include <fmt/format.h>
#include <nlohmann/json.hpp>

namespace kelmor::practice
{

namespace
{

// The client reads the group from the user id.
constexpr std::int64_t kFirstId = 10'000'000'000, kIdsOfAGroup = 10'000'000;

int GroupOf(std::int64_t id) { return static_cast<int>((id - kFirstId) / kIdsOfAGroup); }

constexpr const char* kUnfinished = "/unfinished";

// Writes a file; deletes it if the text is empty.
void Put(const std::string& path, const std::string& text)
{
    std::error_code trouble;
    if (text.empty()) std::filesystem::remove(path, trouble);
    if (text.empty() ? static_cast<bool>(trouble) : !ReplaceFile(path, text))
        throw std::runtime_error(path + " can't be written");
}

// Completes a save that was interrupted because the process was killed.
void FinishSaving(const std::string& folder)
{
    const std::optional<std::string> text = ReadFile(folder + kUnfinished);
    if (!text) return;
    for (const auto& file : nlohmann::json::parse(*text)) Put(file.at(0), file.at(1).get_ref<const std::string&>());
    std::filesystem::remove(folder + kUnfinished);
}

std::string Quote(const std::string& text)
{
    using Json = nlohmann::json;
    return Json(text).dump(-1, ' ', false, Json::error_handler_t::replace);
}

} // namespace

int Player::Group() const { return GroupOf(*Parse<std::int64_t>(m_id)); }
const std::string& Player::BattleFolder() const { return m_all->BattleFolder(); }
Player* Player::Other(const std::string& id) const { return m_all->Find(id); }
World& Player::World() const { return m_all->World(Group()); }

Players::Players(const std::string& folder, std::string startFolder)
    : m_folder(folder + "/players"), m_battleFolder(folder + "/battles"), m_worldFolder(folder + "/world"),
      m_start(std::move(startFolder))
{
    std::filesystem::create_directories(m_folder);
    std::filesystem::create_directories(m_battleFolder);
    std::filesystem::create_directories(m_worldFolder);
    FinishSaving(m_worldFolder);
    s_passed = 0;
    for (const auto& folder : std::filesystem::directory_iterator(m_worldFolder))
        if (const auto group = Parse<int>(folder.path().filename().string())) World(*group);
    for (const auto& file : std::filesystem::directory_iterator(m_folder)) {
        if (file.path().extension() != ".json") continue; // an incomplete file of a killed process
        const std::string name = file.path().stem().string();
        const std::size_t dash = name.find('-');
        const auto id = Parse<std::int64_t>(name.substr(0, dash));
        if (dash == name.npos || !id) continue;
        const Key key{GroupOf(*id), name.substr(dash + 1)};
        m_known[name.substr(0, dash)] = key;
        m_ids[key] = name.substr(0, dash);
    }
}

std::string Players::PathOf(const Player& player) const
{
    return fmt::format("{}/{}-{}.json", m_folder, player.m_id, m_known.at(player.m_id).second);
}

Player* Players::Find(const std::string& id)
{
    if (!m_known.contains(id)) return nullptr;
    std::unique_ptr<Player>& player = m_players[id];
    if (!player) {
        auto read = std::make_unique<Player>();
        read->m_all = this;
        read->m_id = id;
        ReadAgain(*read);
        player = std::move(read);
    }
    return player.get();
}

Player* Players::Find(int group, std::string_view name)
{
    const auto found = m_ids.find({group, EncodeFileName(name)});
    return found == m_ids.end() ? nullptr : Find(found->second);
}

Player& Players::Create(int group, Credentials logIn)
{
    const std::int64_t first = kFirstId + group * kIdsOfAGroup;
    const auto after = m_known.lower_bound(std::to_string(first + kIdsOfAGroup));
    const std::int64_t last = after == m_known.begin() ? first : std::max(first, *Parse<std::int64_t>(std::prev(after)->first));

    auto player = std::make_unique<Player>();
    player->m_all = this;
    player->m_id = std::to_string(last + 1);
    player->m_logIn = std::move(logIn);
    m_start.Give(*player);
    player->m_changed = true;

    World(group).m_everybody.clear();
    const Key key{group, EncodeFileName(player->m_logIn.name)};
    m_known[player->m_id] = key;
    m_ids[key] = player->m_id;
    return *(m_players[player->m_id] = std::move(player));
}

std::vector<Player*> Players::OfGroup(int group)
{
    std::vector<Player*> players;
    for (const auto& [key, id] : m_ids)
        if (key.first == group) players.push_back(Find(id));
    return players;
}

void Players::ReadAgain(Player& player)
{
    const std::string path = PathOf(player);
    const std::optional<std::string> text = ReadFile(path);
    if (!text) throw std::runtime_error(path + " can't be read");
    try {
        const auto file = nlohmann::json::parse(*text);
        player.m_logIn = {.name = file.at("name"),
                          .password = file.value("password", ""),
                          .banned = file.value("banned", false),
                          .redirect = file.value("redirect", ""),
                          .conflict = file.value("conflict", "")};
        player.m_records = FromJson(file.at("records"));
        player.m_given = file.value("given", std::set<std::string>{});
    } catch (const std::exception& trouble) {
        throw std::runtime_error(path + ": " + trouble.what());
    }
    m_start.Give(player);
}

World& Players::World(int group) { return m_worlds.try_emplace(group, *this, group, m_worldFolder).first->second; }

void Players::CatchUp()
{
    for (auto& [group, world] : m_worlds) world.CatchUp();
}

std::string Players::Print(const Player& player)
{
    const Credentials& logIn = player.m_logIn;
    return fmt::format("{{\"name\": {}, \"password\": {},\n\"banned\": {}, \"redirect\": {}, \"conflict\": {},\n"
                       "\"given\": {},\n\"records\": {}}}\n",
                       Quote(logIn.name), Quote(logIn.password), logIn.banned, Quote(logIn.redirect), Quote(logIn.conflict),
                       nlohmann::json(player.m_given).dump(), ToJson(player.m_records));
}

void Players::Save()
{
    std::vector<std::pair<std::string, std::string>> files; // path, text
    std::vector<bool*> changed;
    for (const auto& [id, player] : m_players) {
        if (!player) continue;
        if (!player->m_hasClient) player->m_outbox.clear(); // a client requests everything when it logs in
        if (!player->m_changed) continue;
        files.emplace_back(PathOf(*player), Print(*player));
        changed.push_back(&player->m_changed);
    }
    for (auto& [group, world] : m_worlds) {
        for (auto& [key, shelf] : world.m_shelves) {
            if (!shelf.changed) continue;
            const RecordTable& table = *shelf.table;
            files.emplace_back(world.PathOf(key),
                               shelf.isGone ? "" : ToJson(proto::wire::Write(shelf.record->Record(), table), table));
            changed.push_back(&shelf.changed);
        }
    }
    if (files.empty()) return;
    // All files of a save are listed here first, so that it can be completed if the process is killed between two of them.
    // Otherwise a player could be paid twice, or never.
    if (files.size() > 1) {
        constexpr auto kReplaced = nlohmann::json::error_handler_t::replace;
        Put(m_worldFolder + kUnfinished, nlohmann::json(files).dump(-1, ' ', false, kReplaced));
    }
    for (const auto& [path, text] : files) Put(path, text);
    if (files.size() > 1) std::filesystem::remove(m_worldFolder + kUnfinished);
    for (bool* one : changed) *one = false;
    for (auto& [group, world] : m_worlds) std::erase_if(world.m_shelves, [](const auto& shelf) { return shelf.second.isGone; });
}

} // namespace kelmor::practice
