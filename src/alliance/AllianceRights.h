#pragma once

#include "proto/alliance.pb.h"

#include <algorithm>
#include <array>

// What a rank may do in its alliance, and to whom. The game greys whatever isn't allowed; the server refuses it.
//     if (May(own.position, AllianceDeed::Kick, other.position)) ...
namespace kelmor
{

enum class AllianceDeed
{
    Accept, // who asks to join
    Manage, // the list of members
    WriteToAll,
    DeclareWar,
    ReadDeeds,
    Change, // name, logo, notice, and who may come in
    Disband,
    Kick, // from here on somebody is meant
    Promote,
    Demote,
    PassLead,
    WriteTo
};

struct AllianceRight
{
    AllianceDeed deed;
    proto::AlliancePosition from;                           // this rank and all above it
    proto::AlliancePosition low = proto::AlliancePosMember; // to whom
    proto::AlliancePosition high = proto::AlliancePosLeader;
};
inline constexpr std::array kAllianceRights = std::to_array<AllianceRight>({
    {AllianceDeed::Accept, proto::AlliancePosOfficer},
    {AllianceDeed::Manage, proto::AlliancePosOfficer},
    {AllianceDeed::WriteToAll, proto::AlliancePosOfficer},
    {AllianceDeed::DeclareWar, proto::AlliancePosOfficer},
    {AllianceDeed::ReadDeeds, proto::AlliancePosOfficer},
    {AllianceDeed::Change, proto::AlliancePosLeader},
    {AllianceDeed::Disband, proto::AlliancePosLeader},
    {AllianceDeed::Kick, proto::AlliancePosOfficer, proto::AlliancePosMember, proto::AlliancePosMember},
    {AllianceDeed::Kick, proto::AlliancePosLeader},
    {AllianceDeed::Promote, proto::AlliancePosLeader, proto::AlliancePosMember, proto::AlliancePosMember},
    {AllianceDeed::Demote, proto::AlliancePosLeader, proto::AlliancePosOfficer},
    {AllianceDeed::PassLead, proto::AlliancePosLeader},
    {AllianceDeed::WriteTo, proto::AlliancePosLeader},
});

constexpr bool May(proto::AlliancePosition rank, AllianceDeed deed, proto::AlliancePosition other = proto::AlliancePosMember)
{
    return std::ranges::any_of(kAllianceRights, [&](const AllianceRight& right) {
        return right.deed == deed && rank >= right.from && other >= right.low && other <= right.high;
    });
}

} // namespace kelmor
