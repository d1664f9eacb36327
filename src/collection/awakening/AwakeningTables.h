#pragma once

#include "collection/awakening/AwakeningRows.h"
#include "proto/collection.pb.h"

#include <vector>

// Lookups in the awakening sheets, by any of a row's fields. If several rows match, the first one is returned:
//     const ResAwakening* row = FindAwakening(&ResAwakening::awakeningScroll, scroll);
//     for (const ResAwakening* row : AwakeningsOf(hero)) ...
namespace kelmor
{

const std::vector<ResAwakening>& AwakeningRes();
const ResAwakening* FindAwakening(std::string ResAwakening::* by, std::string_view value);
const ResAwakening* GetAwakeningRes(std::string_view heroId, std::string_view type);
std::vector<const ResAwakening*> AwakeningsOf(std::string_view heroId);
std::string GetAwakeningAbilityFromType(std::string_view type, std::string_view heroId); // also a boss's; empty: none

const std::vector<ResAwakeningInfo>& AwakeningInfoList();
const ResAwakeningInfo* GetAwakeningInfo(std::string_view type);
int GetAwakeningPower(std::string_view type);
std::string GetAwakeningByRank(int colorRank);                           // empty: none
std::string GetBestAwakeningType(const std::vector<std::string>& types); // empty: none
// The awakening that a hero shows: the player's choice, otherwise the first one. Empty without an awakening.
std::string SelectedAwakening(const proto::MemHero& hero);
int GetAwakeningPriority(std::string_view type); // the higher the better; -1: there is no such type

const ResAwakeningTrial* GetAwakeningTrialRes(std::string_view campaignId);

} // namespace kelmor
