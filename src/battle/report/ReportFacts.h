#pragma once

#include "engine/Words.h"
#include "proto/battle.pb.h"

#include <optional>
#include <vector>

// The parts of a report that differ between battle modes, taken from the battle that has just ended and from the server's
// answer.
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
Text WhatItWasFor(const Battle& battle, const proto::MsgCombatEndRsp& end);                       // instead of things

// Why a fight whose price was given back didn't count. The plan knows the reason if the client has heard of it; otherwise it is
// the usual one.
Text WhyInVain(const Battle& battle, const Text& usual);

bool IsSiegeRetreat(const Battle& battle, const proto::MsgCombatEndRsp& end); // without a fight, or when time was up

} // namespace kelmor
