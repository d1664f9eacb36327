#include "player/PlayerNews.h"

#include "core/Ask.h"
#include "engine/Localisation.h"
#include "engine/Numbers.h"
#include "engine/Text.h"
#include "net/Answers.h"
#include "net/Pushes.h"
#include "platform/Services.h"
#include "platform/Trace.h"
#include "player/PlayerMgr.h"
#include "proto/collection.pb.h"
#include "proto/event.pb.h"
#include "proto/pvp.pb.h"
#include "ui/Prompts.h"
#include "ui/Things.h"
#include "ui/UIUtility.h"

namespace kelmor
{

using namespace proto;

namespace
{
void HandlePvpLevelChangedNty(const MsgPvpLevelChangedNty& news)
{
    Player* const player = PlayerMgr::GetLocalPlayer();
    const bool isChess = news.pvpType == PvpType::AutoChess;
    if (!player || (!isChess && news.pvpType != PvpType::Pvp)) return;
    Player::PvpInfo& info = isChess ? player->autoChessInfo : player->pvpInfo;
    const int before = std::exchange(info.pvpLevel, news.pvpLevel);
    info.rating = news.rating;
    if (before < 1 || before == news.pvpLevel) return;

    const std::string area = isChess ? "AUTOCHESS/" : "PVP/";
    const std::string league = isChess ? EnumName(ACLeagueType(news.pvpLevel)) : EnumName(LeagueType(news.pvpLevel));
    CenterMessage(
        {.title = area + "LEAGUE_CHANGE_TITLE",
         .content = Text(area + (news.pvpLevel > before ? "LEAGUE_PROMOTED" : "LEAGUE_DEMOTED"),
                         {Localisation::Get(area + ToUpper(league))}),
         .icon = isChess ? UIUtility::GetAutoChessRankTierIcon(news.pvpLevel) : UIUtility::GetRankTierIcon(news.pvpLevel),
         .duration = 2});
}

// Chat and alliance hear of it by themselves.
void HandleAllianceChange(const PushEvent& push)
{
    Player* const player = PlayerMgr::GetLocalPlayer();
    if (!player || !push.allianceId.Has()) return;
    const std::int64_t before = std::exchange(player->allianceId, push.allianceId.Get());
    const bool isIn = push.allianceId != 0;
    if (push.allianceId <= 0) Report(Service::Push, "send tag", {{"alliance", "-1"}});
    if (!isIn)
        Toast(push.allianceEvent == AE_KICK ? "ALLIANCE/ALLIANCE_KICKED_OUT" : "ALLIANCE/ALLIANCE_DISBANDED",
              MessageType::Warning);
    else if (push.allianceEvent == AE_JOIN)
        Toast("ALLIANCE/ALLIANCE_JOINED");
    Trace(isIn ? "player_alliance_joined" : "player_alliance_quit", {{"alliance_id", std::to_string(before)}});
}

void HandleOfferwall(const PushEvent& push)
{
    if (!push.offerwallRewarded.Has()) return;
    const OfferwallRewarded& reward = push.offerwallRewarded;
    const auto text = [](const Opt<std::string>& key, const char* otherwise) {
        return key.Has() ? Text(std::string(key)) : Text(otherwise);
    };
    ShowGains({.things = ThingsOf(reward.things),
               .title = text(reward.titleLocKey, "STORE/FREE_GEM_REWARDED_TITLE"),
               .desc = text(reward.descLocKey, "STORE/FREE_GEM_REWARDED_DESC")});
}

void HandlePromoAwardRsp(const MsgPromoAwardRsp& award)
{
    Report(Service::Attribution, "promo award finished", {{"id", award.promoId}});
    if (award.rewards.empty()) return;
    std::vector<Thing> things = ThingsOf(award.rewards);
    for (Thing& thing : things) thing.oldCount = Owned(thing) - thing.count; // the player has them already
    ShowGains({.things = std::move(things), .title = "QV_PROMO_AWARD_TITLE", .desc = "QV_PROMO_AWARD_CONTENT"});
}

void HandleRuneSlotExpandRsp(const MsgSlotExpandRsp& answer)
{
    Player* const player = PlayerMgr::GetLocalPlayer();
    if (!player) return;
    player->SetRuneSlotAdded(answer.slotExpandCount);
    player->SetGemCurrency(answer.gmValue);
    Toast(Text("STORE/RUNE_SLOT_EXPAND_SUCCESS_MSG", {std::to_string(answer.slotExpandCount)}), MessageType::Success);
}
} // namespace

void RegisterPlayerNews(Answers& answers)
{
    answers.On(MSG_PVP_LEVEL_CHANGED_NTY, &HandlePvpLevelChangedNty);
    answers.On(MSG_AUTOCHESS_UNLOCK_NTY, [] {
        CenterMessage({.content = Text("UNIT/UNIT_UNLOCK_TEXT", {Localisation::Get("AUTOCHESS/MAIN_TITLE")}),
                       .icon = "icon_autochessenter"});
    });
    answers.On(MSG_DAILY_REWARD_RSP, [](const MsgDailyRewardRsp& answer) {
        Player* player = PlayerMgr::GetLocalPlayer();
        if (player && answer.table.Has()) player->dailyRewardTableId = answer.table;
    });
    answers.On(MSG_SAVE_PRESET_TEAM_RSP,
               [](const MsgSavePresetTeamRsp& answer) { PlayerMgr::Instance().UpdatePresetTeam(answer.presetTeam); });
    answers.On(MSG_SLOT_EXPAND_RSP, &HandleRuneSlotExpandRsp);
    answers.On(MSG_PROMO_AWARD_RSP, &HandlePromoAwardRsp);
    answers.On(MSG_CHEAT_REPORT_RSP, [] { Notice({}, "CHEAT_REPORT_SENDED"); });
    OnPush(PET_ALLIANCE_CHANGED).Add(&HandleAllianceChange);
    OnPush(PET_OFFERWALL_REWARDED).Add(&HandleOfferwall);
}

} // namespace kelmor
