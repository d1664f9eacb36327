#pragma once

#include "engine/ui/UIWidget.h"
#include "proto/battle.pb.h"

namespace kelmor
{

struct Battle;

// What was fought for, in person over the report of a victory: a place of the war, a fortress. Each mode brings its own widget;
// it is as large as the frame, and gone with the next report.
//     const ReportPicture place{BATTLE_MODE_ALLIANCE_WAR, [](const Battle&, const MsgCombatEndRsp&, Object& frame) { … }};
class ReportPicture
{
public:
    using Make = void (*)(const Battle& battle, const proto::MsgCombatEndRsp& end, Object& frame);
    ReportPicture(proto::BattleMode mode, Make make) { All().emplace_back(mode, make); }
    static void Show(const Battle& battle, const proto::MsgCombatEndRsp& end, UIWidget& place);

private:
    static std::vector<std::pair<proto::BattleMode, Make>>& All();
};

} // namespace kelmor
