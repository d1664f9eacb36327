#include "AnsaTest.h"
#include "SourceFolder.h"
#include "engine/Files.h"
#include "engine/Text.h"
#include "proto/Table.h"
#include "proto/battle.pb.h"
#include "server/Handler.h"
#include "server/RecordJson.h"

#include <filesystem>
#include <random>

namespace kelmor::practice
{

namespace
{

using Json = nlohmann::json;
using proto::Field;
using proto::Kind;
using proto::Label;

// A client that sends random requests with names and numbers from answers and sheets, mostly in fields where they fit.
class Cheater
{
public:
    explicit Cheater(unsigned seed) : m_random(seed) {}

    void Hear(const Json& told, const std::string& member = {}, const std::string& list = {})
    {
        if (told.is_object())
            for (const auto& [name, value] : told.items()) Hear(value, name, member);
        else if (told.is_array())
            for (const Json& value : told) Hear(value, member, member);
        else if (told.is_string() || told.is_number_integer())
            for (const std::string& kind : {member, list}) Remember(m_words[{ToLower(kind), told.is_string()}], told);
    }
    void ReadSheet(const std::filesystem::path& path)
    {
        constexpr std::size_t kKeys = 4; // keys are in the first columns
        const std::vector<std::string> lines = Split(ReadFile(path.string()).value_or(""), '\n');
        const std::vector<std::string> columns = Split(lines.front(), ',');
        for (const std::string& line : lines) {
            const std::vector<std::string> cells = Split(line, ',');
            for (std::size_t i = 1; i < std::min({cells.size(), columns.size(), kKeys}); ++i)
                if (!cells[i].empty()) Hear(cells[i], columns[i].substr(0, columns[i].find(' ')), path.stem().string());
        }
    }

    Json Say(const proto::RecordTable& table, int depth = 0)
    {
        Json record = Json::object();
        for (const Field& field : table.fields) {
            if (field.label != Label::Required && (Below(4) == 0 || (field.kind == Kind::Record && depth > 2))) continue;
            Json& member = record[field.name] = field.label == Label::Repeated ? Json::array() : Value(field, depth);
            if (field.label == Label::Repeated)
                for (std::size_t count = Below(6); count > 0; --count) member.push_back(Value(field, depth));
        }
        return record;
    }
    std::size_t Below(std::size_t end) { return m_random() % end; }

private:
    void Remember(std::vector<Json>& words, const Json& word)
    {
        constexpr std::size_t kMost = 300;
        words.push_back(word);
        if (words.size() > kMost) words.erase(words.begin() + static_cast<std::ptrdiff_t>(Below(kMost)));
    }
    // A value for "heroDefId" may come from "hero" or "heroInfo". The latest one is preferred.
    Json Word(std::string_view member, bool isText)
    {
        const auto end = std::find_if(member.begin() + 1, member.end(), [](char sign) { return sign < 'a'; });
        const std::string stem = ToLower(std::string(member.begin(), end)).substr(0, 5);
        std::vector<const std::vector<Json>*> fitting;
        for (const auto& [kind, words] : m_words)
            if (kind.second == isText && (kind.first.find(stem) != std::string::npos || Below(60) == 0))
                fitting.push_back(&words);
        if (fitting.empty()) return isText ? Json("nothing") : Json(1);
        const std::vector<Json>& words = *fitting[Below(fitting.size())];
        return Below(2) == 0 ? words.back() : words[Below(words.size())];
    }
    Json Value(const Field& field, int depth)
    {
        using Int = std::numeric_limits<std::int32_t>;
        constexpr std::int64_t kOdd[]{-1, 0, 1, 1, 2, 3, 10, 1000, Int::max(), Int::min()};
        if (field.kind == Kind::Record) return Say(*field.record, depth + 1);
        if (field.kind == Kind::Enum) return std::string(field.enumeration->names[Below(field.enumeration->names.size())].name);
        if (field.kind == Kind::Bool) return Below(4) == 0;
        if (field.kind == Kind::Float) return Below(2) == 0 ? 0.5 : -1e9;
        if (field.kind > Kind::Enum) return Word(field.name, true);
        const Json number = Below(3) == 0 ? Json(kOdd[Below(std::size(kOdd))]) : Word(field.name, false);
        return field.kind == Kind::Int64 || std::in_range<std::int32_t>(number.get<std::int64_t>()) ? number : Json(1);
    }

    std::mt19937 m_random;
    std::map<std::pair<std::string, bool>, std::vector<Json>> m_words; // by the member or list in which they stood; texts?
};

} // namespace

class LongCheaterTest : public AnsaTest, public testing::WithParamInterface<unsigned>
{
protected:
    LongCheaterTest() : AnsaTest({}), cheater(GetParam())
    {
        for (const auto& sheet : std::filesystem::directory_iterator(SourceFolder("data/sheets")))
            if (sheet.is_regular_file()) cheater.ReadSheet(sheet.path());
        server.With("practice", [](Player& player) {
            MsgPlayerDataRsp& data = player.Change<MSG_PLAYER_DATA_RSP>();
            data.level = 30;
            data.gemCurrency = kRich;
            data.resources.assign(ResEnd, kRich);
            for (int type = 1; type < BattleTeam_Max; ++type) {
                MemBattleTeam& team = data.battleTeam.emplace_back(MemBattleTeam{.type = static_cast<BattleTeamType>(type)});
                for (const MsgHeroInfo& hero : data.heroInfo) team.heroes.push_back({.heroId = hero.heroInfo->id});
            }
        });
    }

    MsgProto Request(const Field& field, const Json& record)
    {
        MsgProto message = client.Request(static_cast<MessageId>(field.Number()));
        message.body = FromJson({{field.name, record}});
        return message;
    }
    // Plays each started battle and reports a victory.
    void Fight(const MsgCombatInitRsp& battle)
    {
        client.Send(client.Request<MSG_COMBAT_START_REQ>({.battleId = battle.battleId}));
        const auto& fields = MessageBody::kTable.fields;
        const Field& end = *std::ranges::find(fields, std::uint32_t{MSG_COMBAT_END_REQ}, &Field::Number);
        Json report = cheater.Say(*end.record);
        report["battleId"] = std::int64_t(battle.battleId);
        report["result"] = "CombatResult_Victory";
        for (Json& status : report["heroStatus"] = cheater.Say(*end.record).value("heroStatus", Json::array()))
            status["ownedBy"] = "TEAM_ENEMY", status["hp"] = cheater.Below(2) == 0 ? 0 : -5;
        for (const MemHero& hero : battle.playerHeroes)
            report["heroStatus"].push_back({{"heroId", std::string(hero.id)}, {"hp", 100}, {"ownedBy", "TEAM_FRIEND"}});
        Hear(client.Send(Request(end, report)));
    }
    void Hear(const MsgSet& answer)
    {
        for (const MsgProto& news : answer.messages)
            if (news.body.Has()) cheater.Hear(Json::parse(ToJson(*news.body)));
    }

    static constexpr int kRich = 1'000'000;
    Cheater cheater;
    Client client;
};

TEST_P(LongCheaterTest, WhateverHeSendsIsAnsweredAndMakesHimNoRicher)
{
    client = Enter("practice");
    Hear(client.Send(client.Request<MSG_PLAYER_DATA_REQ>({.dataMask = -1})));
    std::vector<const Field*> requests;
    for (const Field& field : MessageBody::kTable.fields)
        if (const auto id = static_cast<MessageId>(field.Number()); FindHandler(id) && !EnumName(id).starts_with("TEST_"))
            requests.push_back(&field);
    for (int round = 0; round < 1000; ++round) {
        const Field& field = *requests[cheater.Below(requests.size())];
        const MsgSet answer = client.Send(Request(field, cheater.Say(*field.record)));
        ASSERT_GE(answer.messageIndex, 0) << field.name;
        Hear(answer);
        if (const auto battle = Find<MSG_COMBAT_INIT_RSP>(answer); battle && battle->battleId > 0) Fight(*battle);
    }
    server.With("practice", [](Player& player) {
        const MsgPlayerDataRsp& data = player.Get<MSG_PLAYER_DATA_RSP>();
        EXPECT_LT(data.gemCurrency, kRich + 2000) << "chests, letters and cards hold some";
        for (const std::int32_t held : data.resources) EXPECT_GE(held, 0);
    });
}

INSTANTIATE_TEST_SUITE_P(, LongCheaterTest, testing::Range(1u, 5u));

} // namespace kelmor::practice
