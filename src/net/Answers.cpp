#include "net/Answers.h"

#include "engine/Log.h"
#include "proto/Table.h"
#include "proto/envelope.pb.h"

#include <stdexcept>

namespace kelmor
{

using namespace proto;

Answers& Answers::Instance()
{
    static Answers answers;
    return answers;
}

Answers::Told Answers::Tell(const Arrived& message)
{
    const auto route = m_routes.find(message.id);
    if (route == m_routes.end() || route->second.handlers.empty()) return {};
    Told told{.anybody = true};
    for (const Handler& handler : route->second.handlers) {
        if (message.error != NONE && handler.errors != Errors::Mine) continue;
        try {
            if (handler.take(message)) continue;
            told.lacksRecord = true;
            LogError("{} came without its record", EnumName(message.id));
        } catch (...) {
            ++m_failures;
            LogFailure(EnumName(message.id));
        }
    }
    return told;
}

bool Answers::TellError(const Arrived& message) const
{
    const auto route = m_routes.find(message.id);
    if (route == m_routes.end() || !route->second.refused) return false;
    try {
        route->second.refused(message.error);
    } catch (...) {
        LogFailure(EnumName(message.id));
    }
    return true;
}

bool Answers::MindsErrors(MessageId id) const
{
    const auto route = m_routes.find(id);
    return route != m_routes.end() &&
           std::ranges::any_of(route->second.handlers, [](const Handler& handler) { return handler.errors == Errors::Mine; });
}

void Answers::CheckRecord(MessageId id, const RecordTable& table, bool missesErrors)
{
    const auto& fields = MessageBody::kTable.fields;
    const auto field = std::ranges::lower_bound(fields, std::uint32_t(BodyFieldOf(id)), {}, &Field::Number);
    if (field == fields.end() || field->Number() != std::uint32_t(BodyFieldOf(id)) || field->record != &table)
        throw std::logic_error(fmt::format("{} doesn't carry a {}", EnumName(id), table.name));
    if (missesErrors) throw std::logic_error(EnumName(id) + ": a refusal has no record, so take a pointer to it");
}

void* Answers::FindRecord(const Arrived& message, const RecordTable& table)
{
    if (!message.body) return nullptr;
    const std::int32_t number = BodyFieldOf(message.id);
    CarriedRecord* const found = message.body->Place(number);
    return found && found->number == number && found->table == &table ? found->Record() : nullptr;
}

} // namespace kelmor
