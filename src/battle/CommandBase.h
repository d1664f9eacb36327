#pragma once

#include "proto/battle_log.pb.h"

#include <functional>
#include <type_traits>
#include <utility>

namespace kelmor
{

// The running command. Only CommandRunner creates it, and it can't be copied, so that only commands can give orders to armies.
struct CommandBase
{
    const proto::CombatCommandId Type;
    const int ArmyId;
    const float CreationTime; // seconds since the battle's start
    const int SequenceNum;
    CommandBase(const CommandBase&) = delete;
    CommandBase& operator=(const CommandBase&) = delete;

private:
    friend class CommandRunner;
    explicit CommandBase(const proto::CombatCommandHeader& header)
        : Type(header.commandId), ArmyId(header.armyId), CreationTime(header.timestamp), SequenceNum(header.sequenceNum)
    {}
};

// Registers kinds of commands. Each is declared in the module that owns the changed data.
//     void Die(const CommandBase& command) { if (Army* army = ...) army->Die(command); }
//     const CommandKind kinds[]{
//         {COMBAT_COMMAND_ARMY_DIE, "CommandArmyDie", &Die},
//         {COMBAT_COMMAND_ARMY_MOVE_PATH, "CommandArmyMovePath", CombatCommandBody::cmdArmyMovePath, &MovePath, &MayMove}};
// The last function says whether the command can run yet. It can be followed by a default for logs without the record.
// To change hit points, stats and deaths, a command may only use its record, sheets, settings and the results of earlier
// commands. It must not use positions, animations, clocks or random numbers.
class CommandKind
{
public:
    CommandKind(proto::CombatCommandId id, const char* name, void (*run)(const CommandBase&))
    {
        Register(id, {name, [run](const CommandBase& command, const proto::CombatCommandBody&) { run(command); }});
    }
    template <class Record>
    CommandKind(proto::CombatCommandId id, const char* name, proto::CarriedField<Record> field,
                void (*run)(const CommandBase&, const std::type_identity_t<Record>&),
                bool (*may)(const CommandBase&, const std::type_identity_t<Record>&) = nullptr,
                const std::type_identity_t<Record>& absent = {})
    {
        const auto record = [field, absent](const proto::CombatCommandBody& body) -> const Record& {
            const Record* found = body.Find(field);
            return found ? *found : absent;
        };
        Row row{name, [=](const CommandBase& command, const proto::CombatCommandBody& body) { run(command, record(body)); }};
        if (may)
            row.may = [=](const CommandBase& command, const proto::CombatCommandBody& body) {
                return may(command, record(body));
            };
        Register(id, std::move(row));
    }

private:
    friend class CommandRunner;
    struct Row
    {
        const char* name = nullptr;
        std::function<void(const CommandBase&, const proto::CombatCommandBody&)> run;
        std::function<bool(const CommandBase&, const proto::CombatCommandBody&)> may;
    };
    static void Register(proto::CombatCommandId id, Row row);
    static const Row* Find(proto::CombatCommandId id);
};

} // namespace kelmor
