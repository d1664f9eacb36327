#include "social/chat/ChatMessage.h"

#include "engine/Log.h"
#include "net/KNetworkClient.h"

#include <array>
#include <cmath>
#include <fmt/format.h>

namespace kelmor
{

bool MsgInfo::IsSelf() const
{
    return special ? false : from.empty() ? source == MessageSource::Player : from == KNetworkClient::Instance().UserId();
}

bool MsgInfo::IsOwn() const { return IsSelf() || (!from.empty() && from == KNetworkClient::Instance().UserId()); }

void MsgInfo::FillSenderInfo(const proto::IdNameMapping& record)
{
    const auto tag = !record.tag.Has() ? std::nullopt : SenderTagInfo::CreateFromJSON(record.tag);
    gm = tag && !tag->gmName.empty();
    senderName = gm ? tag->gmName : std::string(record.userName);
    senderLevel = record.level;
    if (!std::string_view(record.allianceName).empty()) senderAllianceName = record.allianceName;
}

bool operator==(const MsgInfo& a, const MsgInfo& b)
{
    return a.source == b.source && a.from == b.from && a.msg == b.msg &&
           (a.uid.empty() ? std::abs(a.time - b.time) < 1 : a.uid == b.uid);
}

std::string MsgInfo::ToString() const
{
    constexpr std::array kNames{"Player", "Alliance", "World", "TV"};
    return fmt::format("[{}][{}][{}][{}][{}]", id, kNames[static_cast<std::size_t>(source)], uid, sender, msg);
}

std::optional<SenderTagInfo> SenderTagInfo::CreateFromJSON(std::string_view text)
{
    const auto tag = FromJson<SenderTagInfo>(Json::Read(text));
    if (!tag) LogWarning("Failed to parse jsonString to SenderTagInfo: {}", text);
    return tag;
}

} // namespace kelmor
