#pragma once

#include "server/Player.h"

#include <map>
#include <memory>

// One group of players: what belongs to nobody alone, and who lives there.
//     StandingBoss& boss = player.World().Change<StandingBoss>();          a record of proto/practice.proto
//     const War& war = player.World().Get<War>(id);                        one of several
namespace kelmor::practice
{

class World
{
public:
    World(Players& players, int group, std::string folder);
    World(const World&) = delete;

    // An empty record while there is none.
    template <class Record>
    const Record& Get(const std::string& name = {})
    {
        static const Record empty{};
        const Shelf* shelf = Find(Record::kTable, name);
        return shelf ? *static_cast<const Record*>(shelf->record->Record()) : empty;
    }
    // Kept like an account: it is on the disk before the answer leaves, together with what has changed of accounts.
    template <class Record>
    Record& Change(const std::string& name = {})
    {
        return *static_cast<Record*>(Make(Record::kTable, name).record->Record());
    }
    template <class Record>
    void Drop(const std::string& name = {})
    {
        Make(Record::kTable, name).isGone = true;
    }
    template <class Record>
    std::vector<std::string> Names() const // of those that are kept
    {
        return Names(Record::kTable);
    }

    Player* Find(const std::string& id) const; // none for an id that nobody has
    Player* FindByName(const std::string& name) const;
    Player& Make(const std::string& name);
    // Residents included, who move in when they are first asked for. Holds until somebody is made.
    const std::vector<Player*>& Everybody();
    // To everybody who plays: see Player::TellLater.
    void Tell(MessageId question);

    int Group() const { return m_group; }
    void CatchUp();      // at each request: what has happened since the last one
    static bool Lives(); // a test's stands still until somebody says what time it is
    inline static bool s_lives = false;

private:
    friend class Players;
    struct Shelf
    {
        const RecordTable* table = nullptr;
        std::unique_ptr<CarriedRecord, void (*)(CarriedRecord*)> record{nullptr, [](CarriedRecord*) {}};
        bool changed = false, isGone = false;
    };
    static Shelf Empty(const RecordTable& table);
    Shelf* Find(const RecordTable& table, const std::string& name);
    Shelf& Make(const RecordTable& table, const std::string& name);
    std::vector<std::string> Names(const RecordTable& table) const;
    std::string PathOf(const std::string& key) const;

    Players& m_players;
    const int m_group;
    const std::string m_folder;
    std::map<std::string, Shelf> m_shelves; // "StandingBoss", "War-12"
    std::vector<Player*> m_everybody;
    bool m_isCatchingUp = false;
};

} // namespace kelmor::practice
