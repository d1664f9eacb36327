#include "config/GlobalConfig.h"

#include "engine/Text.h"
#include "proto/player.pb.h"
#include "proto/shared.pb.h"

#include <fmt/format.h>
#include <stdexcept>

namespace kelmor
{

std::optional<std::int64_t> GlobalConfig::FindNamed(std::span<const EnumEntry> entries, std::string_view text)
{
    for (const EnumEntry& entry : entries)
        if (EqualsIgnoringCase(entry.name, text)) return entry.value;
    return numbers::ParseEntryContaining(entries, text);
}

std::vector<proto::GameThingInfo> GlobalConfig::ParseGameThing(std::string_view text)
{
    std::vector<proto::GameThingInfo> things;
    for (const std::string& piece : Split(text, ';')) {
        if (piece.empty()) continue;
        proto::GameThingInfo& info = things.emplace_back();
        info.thing = proto::GameNone;
        info.count = 0;
        const auto parts = Split(piece, ':');
        if (parts.size() != 2 && parts.size() != 3) continue;
        info.thing = ParseContainEnum<proto::GameThing>(parts.front());
        if (parts.size() == 3) info.key = parts[1];
        const auto count = Parse<std::int32_t>(parts.back());
        if (!count) throw std::invalid_argument(fmt::format("\"{}\" has no number", piece));
        info.count = *count;
    }
    return things;
}

proto::ResourceType GlobalConfig::TransResourceType(proto::GameThing thing)
{
    using namespace proto;
    switch (thing) {
    case GameGoldCurrency:
        return ResGoldCurrency;
    case GameFoodCurrency:
        return ResFoodCurrency;
    case GameAbilityCurrency:
        return ResAbilityCurrency;
    case GamePvpTicket:
        return ResPvpTicket;
    case GamePvpCurrency:
        return ResPvpCurrency;
    case GameTocCurrency:
        return ResTocCurrency;
    case GameAllianceCurrency:
        return ResAllianceCurrency;
    case GameWarToken:
        return ResWarToken;
    case GameSiegeCurrency:
        return ResSiegeCurrency;
    case GameRelicCoinCurrency:
        return ResRelicCoinCurrency;
    case GameTournamentToken:
        return ResTournamentToken;
    case GameStarCurrency:
        return ResStarCurrency;
    default:
        return ResNone;
    }
}

} // namespace kelmor
