#pragma once

#include "proto/alliance.pb.h"

#include <algorithm>
#include <array>

// The rights of ranks in an alliance. The client greys out what isn't allowed, and the server refuses it.
//     if (May(own.position, AllianceDeed::Kick, other.position)) ...
namespace kelmor
{

enum class AllianceDeed
{
    Accept, // accept applications
    Manage, // the list of members
    WriteToAll,
    DeclareWar,
    ReadDeeds,
    Change, // change name, logo, notice and the conditions for joining
    Disband,
    Kick, // this and the following rights concern another member
    Promote,
    Demote,
    PassLead,
    WriteTo
};

struct AllianceRight
{
    AllianceDeed deed;
    proto::AlliancePosition from;                           // this rank and all above it
    proto::AlliancePosition low = proto::AlliancePosMember; // the lowest and highest rank of the other member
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
