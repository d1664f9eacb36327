#include "server/Players.h"

#include "engine/Files.h"
#include "engine/Log.h"
#include "engine/Numbers.h"
#include "engine/Random.h"
#include "proto/Record.h"
#include "proto/Table.h"
#include "proto/practice.pb.h"
#include "server/RecordJson.h"
#include "server/Time.h"

#include <algorithm>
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
Player* Player::Other(const std::string& id) const { return m_all->FindReadable(id); }
World& Player::World() const { return m_all->World(Group()); }

Players::Players(const std::string& folder, std::string startFolder)
    : m_folder(folder + "/players"), m_battleFolder(folder + "/battles"), m_worldFolder(folder + "/world"),
      m_start(std::move(startFolder))
{
    std::filesystem::create_directories(m_folder);
    std::filesystem::create_directories(m_battleFolder);
    std::filesystem::create_directories(m_worldFolder);
    FinishSaving(m_worldFolder);
    s_passed = s_held = 0;
    for (const auto& folder : std::filesystem::directory_iterator(m_worldFolder))
        if (const auto group = Parse<int>(folder.path().filename().string())) World(*group);
    std::vector<std::string> names;
    for (const auto& file : std::filesystem::directory_iterator(m_folder))
        if (file.path().extension() == ".json") // others are incomplete files of a killed process
            names.push_back(file.path().stem().string());
    // Of several files with the same id, the one with the shortest name is the account. The others are copies made by hand.
    std::ranges::sort(names, {}, [](const std::string& name) { return std::pair(name.size(), name); });
    for (const std::string& name : names) {
        const std::size_t dash = name.find('-');
        const auto id = Parse<std::int64_t>(name.substr(0, dash));
        if (dash == name.npos || !id) continue;
        const Key key{GroupOf(*id), name.substr(dash + 1)};
        const auto [known, isNew] = m_known.emplace(name.substr(0, dash), key);
        if (isNew)
            m_ids[key] = known->first;
        else
            LogWarning("{}/{}.json is ignored: the account is {}-{}.json", m_folder, name, known->first, known->second.second);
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
    } else if (m_damaged.contains(id)) {
        ReadAgain(*player);
    }
    return player.get();
}

Player* Players::Find(int group, std::string_view name) { return Find(IdOf(group, name)); }

Player* Players::FindReadable(const std::string& id)
try {
    return m_damaged.contains(id) ? nullptr : Find(id);
} catch (const std::exception&) { // logged below
    return nullptr;
}

std::string Players::IdOf(int group, std::string_view name) const
{
    const auto found = m_ids.find({group, EncodeFileName(name)});
    return found == m_ids.end() ? "" : found->second;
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
        if (key.first == group)
            if (Player* player = FindReadable(id)) players.push_back(player);
    return players;
}

void Players::ReadDamaged()
{
    for (auto& [group, world] : m_worlds) world.m_everybody.clear();
    for (const std::string& id : std::set(m_damaged)) {
        try {
            Find(id);
        } catch (const std::exception&) { // still damaged
        }
    }
}

void Players::ReadAgain(Player& player)
try {
    if (player.m_changed && !m_damaged.contains(player.m_id)) return; // not saved yet: the disk was full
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
    m_damaged.erase(player.m_id);
} catch (const std::exception& trouble) {
    if (m_damaged.insert(player.m_id).second) LogError("{}", trouble.what());
    throw;
}

World& Players::World(int group) { return m_worlds.try_emplace(group, *this, group, m_worldFolder).first->second; }

void Players::CatchUp()
{
    for (auto& [group, world] : m_worlds) world.CatchUp();
}

void Players::HoldClock()
{
    if (s_saidTime != 0) return;
    int lived = 0; // all worlds share the clock
    for (auto& [group, world] : m_worlds) lived = std::max<int>(lived, world.Get<WorldClock>().lived);
    const int plain = Present() - s_held, away = Present() - lived;
    int held = plain >= lived ? 0 : std::max<int>(s_held, lived - plain);
    // Half of each absence makes up for the difference. Otherwise it would last for as long as somebody plays every day.
    constexpr int kHour = 3600;
    if (away > kHour) held = std::max(held - away / 2, 0);
    s_held = held;
    for (auto& [group, world] : m_worlds)
        if (world.Get<WorldClock>().held != held) world.Change<WorldClock>().held = held;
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
        if (!player->m_hasClient) player->m_outbox.clear();         // a client requests everything when it logs in
        if (!player->m_changed || m_damaged.contains(id)) continue; // a damaged file stays as it is, to be repaired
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
