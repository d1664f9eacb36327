#pragma once

#include "engine/Words.h"
#include "proto/battle.pb.h"

#include <optional>
#include <vector>

// What differs between the reports of the kinds of battles. Each answers from the battle that has just ended and the server's
// word about it.
namespace kelmor
{

struct Battle;

Text GetReportTitle(const Battle& battle, const proto::MsgCombatEndRsp& end);
bool ShowsStars(const Battle& battle);
// One line besides rewards and heroes: kills, points, progress. Each a caption and its value.
struct ReportFact
{
    Text caption;
    std::string value;
};
std::vector<ReportFact> GetReportFacts(const Battle& battle, const proto::MsgCombatEndRsp& end);
std::optional<float> GetDungeonProgress(const Battle& battle, const proto::MsgCombatEndRsp& end); // 0 to 1
Text RewardCustomisedText(const Battle& battle, const proto::MsgCombatEndRsp& end);               // empty: the usual caption
Text WhatItWasFor(const Battle& battle, const proto::MsgCombatEndRsp& end); // what a victory has brought besides things

bool IsSiegeRetreat(const Battle& battle, const proto::MsgCombatEndRsp& end); // without a fight, or when time was up

} // namespace kelmor
