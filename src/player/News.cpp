#include "player/News.h"

#include "engine/Localisation.h"
#include "engine/Numbers.h"
#include "engine/Text.h"
#include "net/Answers.h"
#include "net/Pushes.h"
#include "platform/Services.h"
#include "player/PlayerMgr.h"
#include "proto/collection.pb.h"
#include "proto/event.pb.h"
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
    const bool isChess = news.pvpType == AutoChess;
    if (!isChess && news.pvpType != Pvp) return;
    Player::PvpInfo& info = isChess ? Me().autoChessInfo : Me().pvpInfo;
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
                   .duration = 2,
                   .isCurrent = [isChess, now] { return (isChess ? Me().autoChessInfo : Me().pvpInfo).pvpLevel == now; }});
}

void HandleAutoChessUnlock()
{
    Me().autoChessDragTutorial = true;
    CenterMessage(
        {.content = Text("UNIT/UNIT_UNLOCK_TEXT", {Localisation::Get("AUTOCHESS/MAIN_TITLE")}), .icon = "icon_autochessenter"});
}

void HandleAllianceChanged(const PushEvent& push)
{
    Player& me = Me();
    if (!push.allianceId.Has()) return;
    const TraceValues before{{"alliance_id", std::to_string(me.allianceId)}};
    me.allianceId = push.allianceId;
    if (push.allianceId <= 0) me.SetAllianceName("");
    if (push.allianceId <= 0) Report(Service::Push, "tag", {{"alliance", "-1"}});
    if (push.allianceId == 0)
        Toast(push.allianceEvent == AE_KICK ? "ALLIANCE/ALLIANCE_KICKED_OUT" : "ALLIANCE/ALLIANCE_DISBANDED",
              MessageType::Warning);
    else if (push.allianceEvent == AE_JOIN)
        Toast("ALLIANCE/ALLIANCE_JOINED");
    Player::OnPlayerDataChanged(me);
    Trace(push.allianceId == 0 ? "player_alliance_quit" : "player_alliance_joined", before);
}

void HandleOfferwallRewarded(const PushEvent& push)
{
    if (!push.offerwallRewarded.Has()) return;
    const OfferwallRewarded& reward = push.offerwallRewarded;
    const auto say = [](const Opt<std::string>& key, const char* otherwise) { return key.Has() ? Text(key) : Text(otherwise); };
    ShowGains({.things = ThingsOf(reward.things),
               .title = say(reward.titleLocKey, "STORE/FREE_GEM_REWARDED_TITLE"),
               .desc = say(reward.descLocKey, "STORE/FREE_GEM_REWARDED_DESC")});
}

void HandlePromoAwardRsp(const MsgPromoAwardRsp& award)
{
    Report(Service::Attribution, "promo award finished", {{"id", award.promoId}});
    if (award.rewards.empty()) return;
    ShowGains({.things = ThingsOf(award.rewards), .title = "QV_PROMO_AWARD_TITLE", .desc = "QV_PROMO_AWARD_CONTENT"});
}

void HandleRuneSlotExpandRsp(const MsgSlotExpandRsp& answer)
{
    Me().SetRuneSlotAdded(answer.slotExpandCount);
    Me().SetGemCurrency(answer.gmValue);
    Toast(Text("STORE/RUNE_SLOT_EXPAND_SUCCESS_MSG", {std::to_string(answer.slotExpandCount)}), MessageType::Success);
}

} // namespace

void RegisterNews(Answers& answers)
{
    answers.On(MSG_PVP_LEVEL_CHANGED_NTY, &HandlePvpLevelChangedNty);
    answers.On(MSG_AUTOCHESS_UNLOCK_NTY, &HandleAutoChessUnlock);
    answers.On(MSG_DAILY_REWARD_RSP, [](const MsgDailyRewardRsp& answer) {
        if (answer.table.Has()) Me().dailyRewardTableId = answer.table;
    });
    answers.On(MSG_SAVE_PRESET_TEAM_RSP,
               [](const MsgSavePresetTeamRsp& answer) { PlayerMgr::Instance().UpdatePresetTeam(answer.presetTeam); });
    answers.On(MSG_UNLCOK_TEAM_PRESET_RSP, [](const MsgUnlockPresetTeamRsp& answer) {
        PlayerMgr::Instance().UpdateTeamPresetUnlcokTwice(answer.totalIndex);
    });
    answers.On(MSG_SLOT_EXPAND_RSP, &HandleRuneSlotExpandRsp);
    answers.On(MSG_PROMO_AWARD_RSP, &HandlePromoAwardRsp);
    answers.On(MSG_CHEAT_REPORT_RSP, [] { Notice({}, "CHEAT_REPORT_SENDED"); });
    OnPush(PET_ALLIANCE_CHANGED).Add(&HandleAllianceChanged);
    OnPush(PET_OFFERWALL_REWARDED).Add(&HandleOfferwallRewarded);
}

} // namespace kelmor
