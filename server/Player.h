#pragma once

#include "proto/envelope.pb.h"
#include "proto/error_code.pb.h"
#include "proto/message_id.pb.h"
#include "proto/shared.pb.h"

#include <deque>
#include <set>
#include <string>
#include <type_traits>
#include <vector>

namespace kelmor::practice
{

using namespace proto; // the server's language

template <MessageId id>
using RecordOf = typename BodyOf<id>::Record;

class Players;
class World;

// What is needed to log in to an account.
struct Credentials
{
    std::string name;
    std::string password; // set by the first log-in or by the server
    bool banned = false;
    std::string redirect; // address of the game server to which the account has moved
    std::string conflict; // name of another account; the player has to choose between the two
};

// An account. The server stores the same records that it sends to the client:
//     player.Change<MSG_PLAYER_DATA_RSP>().level = 5;
//     player.Send<MSG_PLAYER_DATA_RSP>(player.Get<MSG_PLAYER_DATA_RSP>());
class Player
{
public:
    const std::string& Id() const { return m_id; }
    int Group() const;
    Player* Other(const std::string& id) const; // null if there is no such account
    practice::World& World() const;             // data shared by all players of the same group
    const std::string& BattleFolder() const;    // battle logs of all players; they are too large for the accounts
    const Credentials& LogIn() const { return m_logIn; }
    Credentials& ChangeLogIn()
    {
        m_changed = true;
        return m_logIn;
    }

    // Returns an empty record if the account has none.
    template <MessageId id>
    const RecordOf<id>& Get() const
    {
        static const RecordOf<id> empty{};
        const auto* record = m_records.Find(BodyOf<id>::kField);
        return record ? *record : empty;
    }
    // Changes are written to disk before the client gets its answer.
    template <MessageId id>
    RecordOf<id>& Change()
    {
        m_changed = true;
        return m_records.Make(BodyOf<id>::kField);
    }

    // All records of the account.
    const MessageBody& Records() const { return m_records; }
    MessageBody& ChangeRecords()
    {
        m_changed = true;
        return m_records;
    }

    // Sends a record to this player's client: with the answer to the current batch if it is the player's own, otherwise with
    // the player's next answer. Until the handler ends, the returned record can still be changed:
    //     MsgOpenChestRsp& answer = player.Send<MSG_OPEN_CHEST_RSP>({});
    //     answer.rewards = player.Give(loot.things);           the updates for them follow the answer
    template <MessageId id>
    RecordOf<id>& Send(RecordOf<id> record)
    {
        return Send(id).body.Make().Make(BodyOf<id>::kField) = std::move(record);
    }
    MsgProto& Send(MessageId id)
    {
        MsgProto& message = m_outbox.emplace_back();
        message.header.Make().id = id;
        return message;
    }

    // If the player is online, the next answer also brings the answer to this request, with the data of that moment. Repeated
    // calls have no further effect. Players who log in later request everything anyway.
    void TellLater(MessageId question)
    {
        if (m_plays) m_questions.insert(question);
    }
    bool Plays() const { return m_plays; } // whether the client has received the player's data since the log-in

    // Gives currencies, experience, items, runes, heroes, troops or towers. Returns what the player really received: a hero
    // that the player already owns becomes stones.
    //     if (!player.Take({{.thing = GameGemCurrency, .count = 50}})) return player.Refuse(PLAYER_GEM_CURRENCY_NOT_ENOUGH);
    //     player.Give(mail.attachments);
    // Sends no update if the client has already applied the request itself, because it may have made further changes since.
    // References to the player's records stay valid, except those to items and runes if a new one is added.
    std::vector<GameThingInfo> Give(std::vector<GameThingInfo> things);
    bool Take(const std::vector<GameThingInfo>& things)
    {
        return Add(things, -1);
    } // false if something is lacking; then nothing is taken
    bool Has(const std::vector<GameThingInfo>& things) const;
    // Like Give, but always sends the update, because the client can't know random rewards.
    std::vector<GameThingInfo> Surprise(std::vector<GameThingInfo> things);

    // Answers with an error. Check first and change data afterwards, because changes aren't undone.
    void Refuse(ErrorCode code) { m_refusal = code; }

private:
    friend class Players;
    friend class Exchange;
    friend class Start;
    friend void PrepareEntry(Player&);
    bool Add(const std::vector<GameThingInfo>& things, int sign);
    void TellPurse(MsgPlayerDataRsp& data, const std::vector<GameThingInfo>& things);

    Players* m_all = nullptr;
    std::string m_id;
    Credentials m_logIn;
    MessageBody m_records;
    std::set<std::string> m_given; // marks of the start data already received
    bool m_changed = false;
    bool m_hasClient = false;
    std::deque<MsgProto> m_outbox; // a deque, so that references to its records stay valid
    std::set<MessageId> m_questions;
    bool m_plays = false;
    int m_day = 0; // the player's own day at the last request
    ErrorCode m_refusal = NONE;
    bool m_isAhead = false; // the client has already applied the current request
};

} // namespace kelmor::practice
