#pragma once

#include "proto/practice.pb.h"
#include "server/World.h"

#include <optional>

// Who belongs together. Those of the sheet "PracticeAlliances" stand in each world from the first question on, Salt Road and
// Mill Street once for each player, whose rivals they are. Whatever is due, such as an answer to who asks to join, has happened
// by the time that somebody looks.
//     if (const StandingAlliance* alliance = AllianceOf(player)) ...
//     ChangeAlliance(player.World(), alliance->detail->allianceId).deeds...
namespace kelmor::practice
{

const StandingAlliance* AllianceOf(const Player& player); // null: he belongs to none
const StandingAlliance* FindAlliance(World& world, std::int64_t id);
StandingAlliance& ChangeAlliance(World& world, std::int64_t id);
std::vector<const StandingAlliance*> AlliancesAround(Player& player); // all that he can meet

const AllianceSeat* FindSeat(const StandingAlliance& alliance, std::string_view userId);
AlliancePosition PositionOf(const Player& player); // in his own one
std::vector<Player*> MembersOf(World& world, const StandingAlliance& alliance);
Player* LeaderOf(World& world, const StandingAlliance& alliance);
int PowerOf(World& world, const StandingAlliance& alliance);
// Each client among them hears the answer to this question anew.
void TellMembers(World& world, const StandingAlliance& alliance, MessageId question);
// The log of the alliance. Each deed has its text: ALLIANCE/KICK_DESC.
void NoteDeed(StandingAlliance& alliance, const Player& who, std::string_view deed, const Player& whom);

// ---- coming and going
StandingAlliance& FoundAlliance(World& world, std::string_view name, std::string_view rivalsOf = {});
void Seat(StandingAlliance& alliance, Player& player, AlliancePosition position);
void Unseat(Player& player);
void Accept(Player& who, Player& asker); // into his own one
void StopAsking(World& world, const Player& player);
void Rise(StandingAlliance& alliance, std::string_view userId, AlliancePosition position);
void PassLead(Player& from, Player& to);

// A hero whom an ally lends, "HC004@17", no better than the player himself is.
std::optional<MemHero> HiredHero(const Player& player, std::string_view heroId);
void NoteHires(Player& player, const std::vector<MemHero>& team); // he goes with them: their owners earn

} // namespace kelmor::practice
