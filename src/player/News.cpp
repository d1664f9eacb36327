#include "player/News.h"

#include "engine/Localisation.h"
#include "engine/Numbers.h"
#include "engine/Text.h"
#include "net/Answers.h"
#include "net/Pushes.h"
#include "platform/Services.h"
#include "player/PlayerMgr.h"
#include "proto/pvp.pb.h"
#include "ui/Prompts.h"
#include "ui/UIUtility.h"

namespace kelmor
{

using namespace proto;

namespace
{

void HandlePvpLevelChangedNty(const MsgPvpLevelChangedNty& news)
{
    Player* player = PlayerMgr::GetLocalPlayer();
    const bool isChess = news.pvpType == AutoChess;
    if (!player || (!isChess && news.pvpType != Pvp)) return;
    Player::PvpInfo& info = isChess ? player->autoChessInfo : player->pvpInfo;
    const int before = info.pvpLevel, now = news.pvpLevel;
    info.pvpLevel = now;
    info.rating = news.rating;
    if (before == now || before < 1) return;

    const std::string area = isChess ? "AUTOCHESS/" : "PVP/";
    const std::string league = isChess ? EnumName(ACLeagueType(now)) : EnumName(LeagueType(now));
    CenterMessage({.title = area + "LEAGUE_CHANGE_TITLE",
                   .content = Text(area + (now > before ? "LEAGUE_PROMOTED" : "LEAGUE_DEMOTED"),
                                   {Localisation::Get(area + ToUpper(league))}),
                   .icon = isChess ? UIUtility::GetAutoChessRankTierIcon(now) : UIUtility::GetRankTierIcon(now),
                   .duration = 2});
}

void HandleAutoChessUnlock()
{
    CenterMessage(
        {.content = Text("UNIT/UNIT_UNLOCK_TEXT", {Localisation::Get("AUTOCHESS/MAIN_TITLE")}), .icon = "icon_autochessenter"});
}

void HandleAllianceChanged(const PushEvent& push)
{
    Player* player = PlayerMgr::GetLocalPlayer();
    if (!player || !push.allianceId.Has()) return;
    const TraceValues before{{"alliance_id", std::to_string(player->allianceId)}};
    player->allianceId = push.allianceId;
    if (push.allianceId <= 0) Report(Service::Push, "tag", {{"alliance", "-1"}});
    if (push.allianceId == 0)
        Toast(push.allianceEvent == AE_KICK ? "ALLIANCE/ALLIANCE_KICKED_OUT" : "ALLIANCE/ALLIANCE_DISBANDED",
              MessageType::Warning);
    else if (push.allianceEvent == AE_JOIN)
        Toast("ALLIANCE/ALLIANCE_JOINED");
    Player::OnPlayerDataChanged(*player);
    Trace(push.allianceId == 0 ? "player_alliance_quit" : "player_alliance_joined", before);
}

} // namespace

void RegisterNews(Answers& answers)
{
    answers.On(MSG_PVP_LEVEL_CHANGED_NTY, &HandlePvpLevelChangedNty);
    answers.On(MSG_AUTOCHESS_UNLOCK_NTY, &HandleAutoChessUnlock);
    answers.On(MSG_DAILY_REWARD_RSP, [](const MsgDailyRewardRsp& answer) {
        Player* player = PlayerMgr::GetLocalPlayer();
        if (player && answer.table.Has()) player->dailyRewardTableId = answer.table;
    });
    OnPush(PET_ALLIANCE_CHANGED).Add(&HandleAllianceChanged);
}

} // namespace kelmor
