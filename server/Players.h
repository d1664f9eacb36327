#pragma once

#include "server/Start.h"
#include "server/World.h"

#include <map>
#include <memory>
#include <string>
#include <string_view>

// All accounts, one file for each. Files are read again at every log-in, so changes made by hand take effect then. An account
// whose file can't be read doesn't exist for the others until the file is repaired.
namespace kelmor::practice
{

class Players
{
public:
    Players(const std::string& folder, std::string startFolder);
    const std::string& BattleFolder() const { return m_battleFolder; }

    // For the account's own player. Null if there is no such account. Throws if its file can't be read.
    Player* Find(const std::string& id);
    Player* Find(int group, std::string_view name); // names are unique within a group
    // For everybody else. Null also if the file can't be read, which is logged once.
    Player* FindReadable(const std::string& id);
    std::string IdOf(int group, std::string_view name) const;              // empty if there is no such account
    bool Has(const std::string& id) const { return m_known.contains(id); } // also if it can't be read
    Player& Create(int group, Credentials logIn);
    std::vector<Player*> OfGroup(int group); // without those that can't be read

    practice::World& World(int group);
    void CatchUp();   // processes what has become due in all worlds
    void HoldClock(); // keeps the server's clock from going back with the machine's

    // Throws if the file can't be read. The file then stays unchanged. Does nothing while changes wait to be saved.
    void ReadAgain(Player& player);
    void ReadDamaged(); // finds repaired files; called at each log-in
    // Writes all changes, or none if a file can't be written. The error names that file.
    void Save();

private:
    using Key = std::pair<int, std::string>; // group, and the name as used in the file name
    std::string PathOf(const Player& player) const;
    static std::string Print(const Player& player);

    const std::string m_folder, m_battleFolder, m_worldFolder;
    Start m_start;
    std::map<std::string, Key> m_known; // by id
    std::map<Key, std::string> m_ids;
    std::map<std::string, std::unique_ptr<Player>> m_players; // those loaded so far
    std::set<std::string> m_damaged;                          // ids of accounts whose file couldn't be read
    std::map<int, practice::World> m_worlds;
};

} // namespace kelmor::practice
