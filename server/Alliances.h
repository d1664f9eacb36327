#pragma once

#include "proto/practice.pb.h"
#include "server/World.h"

#include <optional>

// Alliances and their members. Each world has those of the sheet "PracticeAlliances". Salt Road and Mill Street exist once for
// each player, as rivals. Everything that is due, such as the answer to an application, is processed before each request.
//     if (const StandingAlliance* alliance = AllianceOf(player)) ...
//     ChangeAlliance(player.World(), alliance->detail->allianceId).deeds...
namespace kelmor::practice
{

const StandingAlliance* AllianceOf(const Player& player); // null if the player has none
const StandingAlliance* FindAlliance(World& world, std::int64_t id);
StandingAlliance& ChangeAlliance(World& world, std::int64_t id);
std::vector<const StandingAlliance*> AlliancesAround(Player& player); // the player's and all that the player can meet

const AllianceSeat* FindSeat(const StandingAlliance& alliance, std::string_view userId);
AllianceSeat* SeatOf(Player& member);              // to be changed; null if the player has no alliance
AlliancePosition PositionOf(const Player& player); // in the player's own alliance
std::vector<Player*> MembersOf(World& world, const StandingAlliance& alliance);
std::vector<const Player*> SimulatedMembersOf(World& world, const StandingAlliance& alliance);
Player* LeaderOf(World& world, const StandingAlliance& alliance);
// The simulated member that decides, because it leads the alliance or because the player who does stays away. Null if a player
// decides.
Player* SimulatedLeaderOf(World& world, const StandingAlliance& alliance);
int PowerOf(World& world, const StandingAlliance& alliance);
// Sends the current answer to this request to each member who is online.
void TellMembers(World& world, const StandingAlliance& alliance, MessageId question);
// Adds an entry to the alliance's log. Each deed needs a text, for example ALLIANCE/KICK_DESC.
void NoteDeed(StandingAlliance& alliance, const Player& who, std::string_view deed, const Player& whom);

// ---- joining and leaving
StandingAlliance& FoundAlliance(World& world, std::string_view name, std::string_view rivalsOf = {});
void Seat(StandingAlliance& alliance, Player& player, AlliancePosition position);
void Unseat(Player& player); // pays what the player's guardians have earned
void Dissolve(World& world, std::int64_t alliance);
void Accept(Player& who, Player& asker); // into the alliance of `who`
void StopAsking(World& world, const Player& player);
void Rise(StandingAlliance& alliance, std::string_view userId, AlliancePosition position);
void PassLead(Player& who, Player& to); // `who` is named in the log: the former leader or a member that stands in

// A hero lent by an ally, for example "HC004@17", limited to the player's own level.
std::optional<MemHero> HiredHero(const Player& player, std::string_view heroId);
int EarnedBy(const AllianceGuardianInfo& guardian);               // alliance coins so far; 0 for an empty place
void NoteHires(Player& player, const std::vector<MemHero>& team); // pays the owners of the hired heroes in the team

} // namespace kelmor::practice
