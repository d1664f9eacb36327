#pragma once

#include "server/Start.h"
#include "server/World.h"

#include <map>
#include <memory>
#include <string>
#include <string_view>

// All accounts, a file for each. A file is read at every log-in, so what was changed by hand counts from the next one.
namespace kelmor::practice
{

class Players
{
public:
    Players(const std::string& folder, std::string startFolder);
    const std::string& BattleFolder() const { return m_battleFolder; }

    Player* Find(const std::string& id);
    // The same name is another player in another group. None is made.
    Player* Find(int group, std::string_view name);
    Player& Create(int group, Credentials logIn);
    std::vector<Player*> OfGroup(int group);

    practice::World& World(int group);
    void CatchUp(); // all worlds that are known

    // Throws when the file can't be understood, which is then left as it is.
    void ReadAgain(Player& player);
    // Everything that was changed, or nothing of it. A file that can't be written is named in the error.
    void Save();

private:
    using Key = std::pair<int, std::string>; // group, name as it stands in the file's name
    std::string PathOf(const Player& player) const;
    static std::string Print(const Player& player);

    const std::string m_folder, m_battleFolder, m_worldFolder;
    Start m_start;
    std::map<std::string, Key> m_known; // by id
    std::map<Key, std::string> m_ids;
    std::map<std::string, std::unique_ptr<Player>> m_players; // those asked for so far
    std::map<int, practice::World> m_worlds;
};

} // namespace kelmor::practice
