#include "battle/CommandRunner.h"

#include "battle/Battle.h"
#include "battle/CombatCommandSender.h"
#include "battle/CombatObjMgr.h"
#include "battle/CommandBase.h"
#include "battle/ICombatObject.h"
#include "battle/LogBounds.h"
#include "config/Session.h"
#include "engine/Engine.h"
#include "engine/Event.h"
#include "engine/Log.h"
#include "engine/Numbers.h"
#include "proto/Record.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <deque>

namespace kelmor
{
using namespace proto;

namespace
{
constexpr float kPatience = 0.5f;     // seconds that a command may wait for its precondition
constexpr double kFarAhead = 60;      // the longest accepted pause between two commands of a log
constexpr double kLongest = 1800;     // seconds of a whole log; later commands run at this time
constexpr int kVersion = 1;           // of logs
constexpr char kCommandsField = 0x12; // field 2, with a length: how a log holds its commands

struct State
{
    std::deque<std::string> blocks;        // of encoded commands, which stay where they are: no frame pays for a larger place
    std::deque<std::string_view> commands; // serialized, as in a log
    std::size_t cursor = 0;                // the first that hasn't run
    int sequence = 1, lastHeroId = 0;
    float time = 0;
    bool replayStarted = false;
    MsgCombatCommandSetHeader header;
};
Session<State> s;

void Reset()
{
    CombatCommandSender::Close(); // it needs the last battle's log
    *s = {};
}
const BattleWork s_work{BattleStep::Commands, &CommandRunner::Update, &Reset};

// A buff that raises the maximum health also heals by its amount. The fight's end takes the amount back before the buffs end:
// otherwise armies that keep their wounds would be healed by each fight.
void TakeBackExtraHealth()
{
    for (ICombatObject* fighter : CombatObjMgr::GetFighters()) {
        ArmyStats& stats = fighter->ICO_Stats;
        const int extra = Truncate(stats.GetStatValue(ABS_MaxHp) - stats.GetStatValueNoBuffs(ABS_MaxHp)),
                  now = stats.CurrentHp();
        if (fighter->ICO_IsAlive() && extra > 0) stats.SetCurrentHp(std::max(now - extra, std::min(now, 1)));
    }
}
void End(const CommandBase&) { TakeBackExtraHealth(); }

void Nothing(const CommandBase&) {} // commands that only exist in the log
const CommandKind s_kinds[]{
    {COMBAT_COMMAND_ARMY_SPAWN, "CommandArmySpawn", &Nothing}, // never posted: the log's header contains the armies
    {COMBAT_COMMAND_ARMY_VALUE_CHECKER, "CommandArmyValueChecker", &Nothing},
    {COMBAT_COMMAND_ARMY_TIMEBASE_ENABLE, "CommandArmyTimebaseEnable", &Nothing}, // a replay never pauses
    {COMBAT_COMMAND_ARMY_COMBAT_END, "CommandArmyCombatEnd", &End},
};

std::string Encoded(const MsgCombatCommand& command)
{
    const std::string record = Write(command);
    std::string bytes(1, kCommandsField);
    std::size_t length = record.size();
    for (; length >= 0x80; length >>= 7) bytes += static_cast<char>(length | 0x80);
    bytes += static_cast<char>(length);
    return bytes + record;
}

std::string_view Store(const MsgCombatCommand& command)
{
    constexpr std::size_t kBlock = 64 * 1024;
    const std::string bytes = Encoded(command);
    if (s->blocks.empty() || s->blocks.back().capacity() - s->blocks.back().size() < bytes.size())
        s->blocks.emplace_back().reserve(std::max(kBlock, bytes.size()));
    std::string& block = s->blocks.back();
    block += bytes;
    return std::string_view(block).substr(block.size() - bytes.size());
}

template <class Row>
auto& Rows()
{
    static std::array<Row, 33> rows;
    return rows;
}
} // namespace

void CommandKind::Register(CombatCommandId id, Row row) { Rows<Row>()[static_cast<std::size_t>(id)] = std::move(row); }
const CommandKind::Row* CommandKind::Find(CombatCommandId id)
{
    const auto place = static_cast<std::size_t>(id);
    return place < Rows<Row>().size() && Rows<Row>()[place].name ? &Rows<Row>()[place] : nullptr;
}

void CommandRunner::AddCommand(CombatCommandId kind, int armyId, const CombatCommandBody& body)
{
    s->commands.push_back(Store(
        {.header = CombatCommandHeader{.commandId = kind, .armyId = armyId, .timestamp = s->time, .sequenceNum = s->sequence++},
         .body = body}));
}

void CommandRunner::Update()
{
    s->time += static_cast<float>(Clock::Frame());
    ProcessCommands();
}

bool CommandRunner::RunNext(bool isHurried)
{
    const auto set = Read<MsgCombatCommandSet>(s->commands[s->cursor]);
    const MsgCombatCommand& record = set.commands[0];
    const CommandBase command(*record.header);
    if (!isHurried && !(s->time > command.CreationTime)) return false;
    const CommandKind::Row* kind = CommandKind::Find(command.Type);
    if (!isHurried && kind && kind->may && !kind->may(command, *record.body)) {
        if (s->time <= command.CreationTime + kPatience) return false;
        LogWarning("CommandRunner: Allowing command to run because of timeout.  Creation time {}, current time {}, type {}",
                   command.CreationTime, s->time, kind->name);
    }
    ++s->cursor;
    if (kind) try {
            kind->run(command, *record.body);
        } catch (...) {
            LogFailure(kind->name);
        }
    return true;
}

void CommandRunner::ProcessCommands()
{
    if (Battle::Current().isReplay && !s->replayStarted) return;
    while (s->cursor < s->commands.size() && RunNext(false)) {
    }
}

void CommandRunner::RunAll()
{
    s->replayStarted = true;
    while (s->cursor < s->commands.size()) RunNext(true);
}

void CommandRunner::Clear()
{
    const int lastHeroId = s->lastHeroId;
    *s = {};
    s->lastHeroId = lastHeroId;
}
void CommandRunner::InitializeTime() { s->time = 0; }
float CommandRunner::GetTime() { return s->time; }
int CommandRunner::CommandCount() { return static_cast<int>(s->cursor); }
MsgCombatCommandSetHeader& CommandRunner::CombatInitData() { return s->header; }

void CommandRunner::EndCombat()
{
    s->commands.insert(
        s->commands.begin() + static_cast<std::ptrdiff_t>(s->cursor++),
        Store({.header = CombatCommandHeader{
                   .commandId = COMBAT_COMMAND_ARMY_COMBAT_END, .armyId = -1, .timestamp = s->time, .sequenceNum = -1}}));
    Battle::Current().isOver = true;
    TakeBackExtraHealth();
}

MsgCombatCommandSetHeader CommandRunner::GetReplayHeader()
{
    MsgCombatCommandSetHeader header = s->header;
    header.version = kVersion;
    for (auto* heroes : {&header.playerHeroes, &header.enemyHeroes})
        for (BattleHero& hero : *heroes)
            if (const ICombatObject* fighter = CombatObjMgr::GetCalcAttacker(hero.heroId))
                hero.tvCombatStats = fighter->ICO_CombatStats.ForTv();
    return header;
}

MsgCombatCommandSet CommandRunner::GetReplayData()
{
    return CommandCount() > 0 ? GetReplayData(0, CommandCount() - 1) : MsgCombatCommandSet{.header = GetReplayHeader()};
}

MsgCombatCommandSet CommandRunner::GetReplayData(int from, int to)
{
    MsgCombatCommandSet set;
    if (from < 0 || to < from || to >= CommandCount()) return set;
    set.header = GetReplayHeader();
    std::string_view piece; // as many consecutive commands as possible
    for (int i = from; i <= to; ++i) {
        const std::string_view command = s->commands[static_cast<std::size_t>(i)];
        if (piece.data() + piece.size() == command.data()) {
            piece = {piece.data(), piece.size() + command.size()};
        } else {
            set.unknown.Append(piece);
            piece = command;
        }
    }
    set.unknown.Append(piece);
    return set;
}

void CommandRunner::LoadStreamData(const MsgCombatCommandSet& log)
{
    Clear();
    s->header = *log.header;
    BoundHeader(s->header);
    double before = 0, now = 0; // the time in the log, and the corrected one
    for (MsgCombatCommand command : log.commands) {
        CombatCommandHeader& header = command.header.Make();
        const float time = header.timestamp;
        if (!CommandKind::Find(header.commandId)) {
            LogWarning("Unknown command {}", EnumName(header.commandId.Get()));
            continue;
        }
        if (!std::isfinite(time)) {
            LogWarning("A command of the log has no time");
            continue;
        }
        if (const double step = time - std::exchange(before, time); std::abs(step) <= kFarAhead)
            now = std::clamp(now + step, 0.0, kLongest);
        header.timestamp = static_cast<float>(now);
        if (command.body.Has()) BoundCommand(command.body.Make());
        try {
            s->commands.push_back(Store(command));
        } catch (const WireError& error) {
            LogWarning("A command of the log can't be: {}", error.what());
        }
    }
}

void CommandRunner::StartReplay() { s->replayStarted = true; }
bool CommandRunner::IsReplaying() { return s->replayStarted; }
bool CommandRunner::IsReplayDone() { return Battle::Current().isReplay && s->replayStarted && s->cursor == s->commands.size(); }

int CommandRunner::CreateHeroId(Team team)
{
    constexpr int kTeamShare = 1 << 24;
    int id = 0;
    do id = ++s->lastHeroId + kTeamShare * static_cast<int>(team);
    while (CombatObjMgr::GetCalcAttacker(id));
    return id;
}

} // namespace kelmor
