#include "alliance/war/AllianceWarMgr.h"
#include "config/Configurations.h"
#include "config/ServerTime.h"
#include "config/Session.h"
#include "core/ChatLinks.h"
#include "engine/Numbers.h"
#include "player/Player.h"
#include "ui/Prompts.h"

// Messages about wars that the server sends in the alliance's chat. On screens of the war they also trigger an update of its
// data.
namespace kelmor
{

using namespace proto;

namespace
{
// After a reconnection old messages arrive, too; only recent ones are treated as news.
bool IsNews(const ChatLine& line) { return KUtility::NowSecond() - line.time < 60; }

bool IsOurs(const ChatLine& line, std::initializer_list<std::size_t> sides)
{
    return Me().allianceId > 0 && std::ranges::any_of(sides, [&](std::size_t side) {
               return Parse<std::int64_t>(line.values[side]) == Me().allianceId;
           });
}

// ---- state, id and name of one side, id and name of the other, the war, its start, its phase

AllianceWarState StateOf(const ChatLine& line) { return Parse<AllianceWarState>(line.values[0]).value_or(AllianceWarNone); }
AllianceWarPhase PhaseOf(const ChatLine& line)
{
    return Parse<AllianceWarPhase>(line.values[7]).value_or(AllianceWarPhaseNone);
}

Text OtherName(const ChatLine& line) { return Text::Ready(line.values[IsOurs(line, {1}) ? 4 : 2]); }

Text WarWords(const ChatLine& line)
{
    if (!IsOurs(line, {1, 3})) return {};
    const std::vector<std::string> names{line.values[2], line.values[4]};
    if (StateOf(line) == AllianceWarFinished) return {"ALLIANCE/WAR_END_MSG", names};
    if (StateOf(line) != AllianceWarInProcess) return {};
    switch (PhaseOf(line)) {
    case AllianceWarPhaseFirstHalf:
        return {"ALLIANCEWAR/MESSAGE_WAR_START_TEXT", {OtherName(line).Shown()}};
    case AllianceWarPhaseSecondHalf:
        return "ALLIANCEWAR/MESSAGE_WAR_2ND_HALF_START_TEXT";
    default:
        return {"ALLIANCE/WAR_DECLARE_MSG", names};
    }
}

const Setting<std::string> kIcon{"AllianceWarStartNotificationIcon", ""};
Session<AllianceWarPhase> s_phase; // of the latest message

void WarChanges(const ChatLine& line)
{
    if (!IsOurs(line, {1, 3}) || !IsNews(line)) return;
    const bool isFought = StateOf(line) == AllianceWarInProcess && PhaseOf(line) != AllianceWarPhaseNone;
    Me().allianceWarStart = isFought;
    AllianceWarMgr::Instance().Hear(false);
    const AllianceWarPhase phase = isFought ? PhaseOf(line) : AllianceWarPhaseNone;
    *s_phase = phase;
    if (isFought)
        CenterMessage({.title = phase == AllianceWarPhaseFirstHalf ? "ALLIANCEWAR/MESSAGE_WAR_START_TITLE"
                                                                   : "ALLIANCEWAR/MESSAGE_WAR_2ND_HALF_START_TITLE",
                       .content = WarWords(line),
                       .icon = *kIcon,
                       .isCurrent = [phase] { return *s_phase == phase; }});
}
const ChatLink s_war{"alliance_war", {.least = 8, .from = ChatSender::Service, .words = &WarWords, .arrived = &WarChanges}};

// ---- a place was taken or left: player, alliance and place

Text PlaceWords(const ChatLine& line)
{
    const std::string& deed = line.values[17];
    if (!IsOurs(line, {0, 16}) || (deed != "captured" && deed != "retreat")) return {};
    return {deed == "captured" ? "ALLIANCE/WAR_NODE_MSG" : "ALLIANCE/WAR_NODE_RETREAT_MSG",
            {line.values[1], line.values[3], AllianceWarMgr::NameOf(line.values[6], line.values[4]).Shown()}};
}
void PlaceChanges(const ChatLine& line)
{
    if (IsOurs(line, {0, 16}) && IsNews(line)) AllianceWarMgr::Instance().Hear(true);
}
const ChatLink s_place{
    "alliance_war_node",
    {.least = 19, .from = ChatSender::Service, .words = &PlaceWords, .arrived = &PlaceChanges, .stays = [](const ChatLine&) {
         return 600;
     }}};

Text CoreWords(const ChatLine& line)
{
    if (!IsOurs(line, {2, 3})) return {};
    return {"WAR/ALLIANCE_WAR_SET_CORE_PROMPT",
            {line.values[0], AllianceWarMgr::NameOf(line.values[4], line.values[1]).Shown()}};
}
void CoreChanges(const ChatLine& line)
{
    if (IsOurs(line, {2, 3}) && IsNews(line)) AllianceWarMgr::Instance().Hear(true);
}
const ChatLink s_core{"alliance_war_core_node",
                      {.least = 5, .from = ChatSender::Service, .words = &CoreWords, .arrived = &CoreChanges}};
} // namespace

} // namespace kelmor
