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

// How an account may be entered.
struct Credentials
{
    std::string name;
    std::string password; // as the first log-in brought it, or as the server gave it
    bool banned = false;
    std::string redirect; // the address of the game server that the account has moved to
    std::string conflict; // the name of another account: the player has to choose between the two
};

// One account. What the server knows of a player are the very records that it tells the client:
//     player.Change<MSG_PLAYER_DATA_RSP>().level = 5;
//     player.Send<MSG_PLAYER_DATA_RSP>(player.Get<MSG_PLAYER_DATA_RSP>());
class Player
{
public:
    const std::string& Id() const { return m_id; }
    int Group() const;
    Player* Other(const std::string& id) const; // none for an id that nobody has
    practice::World& World() const;             // what everybody of the same group shares
    const std::string& BattleFolder() const;    // everybody's battle logs, which are too large for an account
    const Credentials& LogIn() const { return m_logIn; }
    Credentials& ChangeLogIn()
    {
        m_changed = true;
        return m_logIn;
    }

    // An empty record while the account has none.
    template <MessageId id>
    const RecordOf<id>& Get() const
    {
        static const RecordOf<id> empty{};
        const auto* record = m_records.Find(BodyOf<id>::kField);
        return record ? *record : empty;
    }
    // It is on the disk before the client gets its answer.
    template <MessageId id>
    RecordOf<id>& Change()
    {
        m_changed = true;
        return m_records.Make(BodyOf<id>::kField);
    }

    // All of them, whatever they are.
    const MessageBody& Records() const { return m_records; }
    MessageBody& ChangeRecords()
    {
        m_changed = true;
        return m_records;
    }

    // To this player's client: with the answer to the batch at hand, or else with its next one. Until the handler ends the
    // record may be filled further:
    //     MsgOpenChestRsp& answer = player.Send<MSG_OPEN_CHEST_RSP>({});
    //     answer.rewards = player.Give(loot.things);           whose news come behind it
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

    // Who plays hears the answer to this question with his next one, as it is then, whether he has ever asked or not. Once,
    // however often it is said. Who comes later asks for everything.
    void TellLater(MessageId question)
    {
        if (m_plays) m_questions.insert(question);
    }
    bool Plays() const { return m_plays; } // he has been told what he has, since his log-in

    // Whatever somebody can be given: currencies, experience, items, runes; heroes join, soldiers enlist, towers are built.
    // Answers what it became: who is there already comes as stones.
    //     if (!player.Take({{.thing = GameGemCurrency, .count = 50}})) return player.Refuse(PLAYER_GEM_CURRENCY_NOT_ENOUGH);
    //     player.Give(mail.attachments);
    // One who has done ahead of the server what he asks for isn't told: he knows, and may have gone on since.
    // What a handler refers to in the player's records stays valid, but for items and runes when he gets a new one.
    std::vector<GameThingInfo> Give(std::vector<GameThingInfo> things);
    bool Take(const std::vector<GameThingInfo>& things) { return Add(things, -1); } // false: some is lacking, nothing is taken
    bool Has(const std::vector<GameThingInfo>& things) const;
    // What chance brings is news to everybody.
    std::vector<GameThingInfo> Surprise(std::vector<GameThingInfo> things);

    // Instead of an answer. Ask first, change afterwards: what is changed stays.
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
    std::set<std::string> m_given; // of what accounts begin with
    bool m_changed = false;
    bool m_hasClient = false;
    std::deque<MsgProto> m_outbox; // records in it stay where they are
    std::set<MessageId> m_questions;
    bool m_plays = false;
    int m_day = 0; // his own, at his last request
    ErrorCode m_refusal = NONE;
    bool m_isAhead = false; // the client has carried out already what it asks for now
};

} // namespace kelmor::practice
