#include "server/World.h"

#include "engine/Files.h"
#include "engine/Random.h"
#include "engine/Text.h"
#include "proto/Record.h"
#include "proto/Table.h"
#include "proto/practice.pb.h"
#include "server/Players.h"
#include "server/RecordJson.h"
#include "server/Time.h"

#include <filesystem>
#include <nlohmann/json.hpp>

namespace kelmor::practice
{

World::World(Players& players, int group, std::string folder)
    : m_players(players), m_group(group), m_folder(std::move(folder) + "/" + std::to_string(group))
{
    std::filesystem::create_directories(m_folder);
    s_passed = std::max<int>(s_passed, Get<WorldClock>().passed);
    s_held = std::max<int>(s_held, Get<WorldClock>().held);
}

std::string World::PathOf(const std::string& key) const { return m_folder + "/" + key + ".json"; }

static std::string KeyOf(const RecordTable& table, const std::string& name)
{
    return name.empty() ? table.name : table.name + ("-" + EncodeFileName(name));
}

World::Shelf World::Empty(const RecordTable& table) { return {&table, {table.carry(nullptr), table.drop}}; }

World::Shelf* World::Find(const RecordTable& table, const std::string& name)
{
    const std::string key = KeyOf(table, name);
    if (const auto known = m_shelves.find(key); known != m_shelves.end())
        return known->second.isGone ? nullptr : &known->second;
    const std::optional<std::string> text = ReadFile(PathOf(key));
    if (!text) return nullptr;
    Shelf shelf = Empty(table);
    try {
        proto::wire::Read(Encode(nlohmann::json::parse(*text), table), shelf.record->Record(), table);
    } catch (const std::exception& trouble) {
        throw std::runtime_error(PathOf(key) + ": " + trouble.what());
    }
    return &(m_shelves[key] = std::move(shelf));
}

World::Shelf& World::Make(const RecordTable& table, const std::string& name)
{
    Shelf* shelf = Find(table, name);
    if (!shelf) shelf = &(m_shelves[KeyOf(table, name)] = Empty(table));
    shelf->changed = true;
    return *shelf;
}

std::vector<std::string> World::Names(const RecordTable& table) const
{
    std::set<std::string> names;
    const std::string start = table.name + std::string("-");
    for (const auto& [key, shelf] : m_shelves)
        if (key.starts_with(start) && !shelf.isGone) names.insert(key.substr(start.size()));
    for (const auto& file : std::filesystem::directory_iterator(m_folder)) {
        const std::string key = file.path().stem();
        if (file.path().extension() == ".json" && key.starts_with(start) && !m_shelves.contains(key))
            names.insert(key.substr(start.size()));
    }
    return {names.begin(), names.end()};
}

Player* World::Find(const std::string& id) const { return m_players.FindReadable(id); }
bool World::Has(const std::string& id) const { return m_players.Has(id); }

Player* World::FindByName(const std::string& name) const { return Find(m_players.IdOf(m_group, name)); }
bool World::IsTaken(const std::string& name) const { return !m_players.IdOf(m_group, name).empty(); }
Player& World::Make(const std::string& name) { return m_players.Create(m_group, {.name = name, .password = Random::Guid()}); }

void World::Tell(MessageId question)
{
    for (Player* player : Everybody()) player->TellLater(question);
}

} // namespace kelmor::practice
