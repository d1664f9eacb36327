#pragma once

#include "server/Player.h"

#include <map>
#include <memory>

// A group of players, and the data that they share.
//     StandingBoss& boss = player.World().Change<StandingBoss>();          a record of proto/practice.proto
//     const War& war = player.World().Get<War>(id);                        one of several with this type
namespace kelmor::practice
{

class World
{
public:
    World(Players& players, int group, std::string folder);
    World(const World&) = delete;

    // Returns an empty record if there is none.
    template <class Record>
    const Record& Get(const std::string& name = {})
    {
        static const Record empty{};
        const Shelf* shelf = Find(Record::kTable, name);
        return shelf ? *static_cast<const Record*>(shelf->record->Record()) : empty;
    }
    // Changes are written to disk before the answer is sent, together with those of accounts.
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
    std::vector<std::string> Names() const // of the stored records
    {
        return Names(Record::kTable);
    }

    Player* Find(const std::string& id) const; // null if there is none, or if its file can't be read
    bool Has(const std::string& id) const;     // whether the account exists, even if it can't be read
    Player* FindByName(const std::string& name) const;
    bool IsTaken(const std::string& name) const; // also by an account whose file can't be read
    Player& Make(const std::string& name);
    // All players, with the residents, who are created at the first call. Valid until a player is created.
    const std::vector<Player*>& Everybody();
    // Calls Player::TellLater for all players.
    void Tell(MessageId question);

    int Group() const { return m_group; }
    void CatchUp();      // processes what has become due; called at each request, and every second during a chat
    static bool Lives(); // whether time passes; in a test only once it sets the time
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
