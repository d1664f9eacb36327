#pragma once

#include "collection/units/HeroCards.h"
#include "engine/Event.h"
#include "proto/alliance.pb.h"

namespace kelmor
{

// Heroes of one's allies who can be hired for a battle. They fight no better than the player's level allows.
//     HireableGuardians::Ask(BATTLE_MODE_CAMPAIGN);            onChanged tells when the answer is there
//     if (const HeroInfo* hero = HireableGuardians::Find("HC004@17")) ...
namespace HireableGuardians
{
void Ask(proto::BattleMode mode); // nothing for who is in no alliance
void Clear();                     // he has left it
const std::vector<proto::AllianceGuardianInfo>& All();
const proto::HeroInfo* Find(std::string_view heroId);
proto::HeroInfo CapHeroHired(const proto::HeroInfo& hero);
inline Event<> onChanged;
} // namespace HireableGuardians

} // namespace kelmor
