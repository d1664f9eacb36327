#pragma once

#include "collection/units/HeroCards.h"
#include "engine/Event.h"
#include "proto/alliance.pb.h"

namespace kelmor
{

// Heroes of alliance members that can be hired for a battle. Their level is limited by the player's.
//     HireableGuardians::Ask(BATTLE_MODE_CAMPAIGN);            onChanged is raised after the answer
//     if (const HeroInfo* hero = HireableGuardians::Find("HC004@17")) ...
namespace HireableGuardians
{
void Ask(proto::BattleMode mode); // does nothing without an alliance
void Clear();                     // after the player has left the alliance
const std::vector<proto::AllianceGuardianInfo>& All();
const proto::HeroInfo* Find(std::string_view heroId);
proto::HeroInfo CapHeroHired(const proto::HeroInfo& hero);
int PowerOfHired(const proto::HeroInfo& hero); // with which it fights for the player
inline Event<> onChanged;
} // namespace HireableGuardians

} // namespace kelmor
