#include "player/Feature.h"

#include "config/AbTest.h"
#include "config/Configurations.h"
#include "config/ServerTime.h"
#include "core/Refuse.h"
#include "core/Starts.h"
#include "engine/Log.h"
#include "net/Answers.h"
#include "net/PlayerMessage.h"
#include "net/Pushes.h"
#include "platform/KBi.h"
#include "player/CampaignRecords.h"
#include "player/News.h"
#include "player/PlayerBuffs.h"
#include "player/PlayerData.h"
#include "player/PlayerMgr.h"
#include "player/UserMgr.h"
#include "proto/alliance.pb.h"
#include "ui/GameUI.h"

namespace kelmor
{

using namespace proto;

static const Setting<std::string> kLadder{"GameCenterLeaderboard_PvpLadder", ""};

namespace
{
using Data = MsgPlayerDataRsp;

void RegisterSteps(PlayerDataSteps& steps)
{
    // identity
    steps.IfPresent(LoadStep::Name, &Data::name, &Player::SetName);
    steps.IfPresent(LoadStep::HasSetName, &Data::hasSetName, &Player::hasSetName);
    steps.IfPresent(LoadStep::NameCost, &Data::shouldSetNameCost, &Player::shouldResetNameCost);
    steps.Always(LoadStep::Exp, &Data::exp, &Player::SetExp);
    steps.Always(LoadStep::Title, &Data::title, &Player::SetTitle);
    steps.Always(LoadStep::Level, &Data::level, &Player::SetLevel);
    steps.Always(LoadStep::Portrait, &Data::portrait, &Player::SetPortrait);
    steps.IfAny(LoadStep::PortraitFrame, &Data::portraitFrame, &Player::SetPortraitFrame);
    steps.Always(LoadStep::Gems, &Data::gemCurrency, &Player::SetGemCurrency);
    steps.Always(LoadStep::FoodTime, &Data::foodProductTime, &Player::foodProductTime);
    steps.Always(LoadStep::PvpTicketTime, &Data::pvpTicketProductTime, &Player::pvpTicketProductTime);
    steps.Always(LoadStep::WarTokenTime, &Data::warTokenProductTime, &Player::warTokenProductTime);
    steps.Always(LoadStep::TournamentTokenTime, &Data::tournamentTokenProductTime, &Player::tournamentTokenProductTime);
    steps.IfPresent(LoadStep::AllianceReputation, &Data::allianceReputation, &Player::allianceReputation);
    steps.IfPresent(LoadStep::InitialTimeZone, &Data::initialTimeZone, &Player::initialTimeZone);
    steps.IfPresent(LoadStep::RuneSlots, &Data::runeSlotAdded, &Player::SetRuneSlotAdded);
    steps.IfPresent(LoadStep::Alliance, &Data::allianceId, &Player::allianceId);
    steps.IfPresent(LoadStep::Alliance, &Data::allianceName, &Player::SetAllianceName);
    steps.IfPresent(LoadStep::Alliance, &Data::tvChannel, &Player::tvChannel);
    steps.IfPresent(LoadStep::WorldChannel, &Data::worldChannel, &Player::worldChannel);
    steps.IfPresent(LoadStep::WorldChannel, &Data::worldChannel, &Player::worldChannelMax);
    steps.IfPresent(LoadStep::WorldChannel, &Data::worldChannelMax, &Player::worldChannelMax);

    // progress
    steps.At(LoadStep::Rating, [](Player& player, Data& data) { player.pvpInfo.rating = data.rating; });
    steps.At(LoadStep::LeaderBoard, [](Player&, Data& data) {
        if (!kLadder->empty()) KAccount::ReportScore(data.rating, kLadder);
    });
    steps.At(LoadStep::Leagues, [](Player& player, Data& data) {
        player.pvpInfo.pvpLevel = data.pvpLevel;
        player.autoChessInfo.rating = data.autochessRating;
        player.autoChessInfo.pvpLevel = data.autochessLevel;
        player.autoChessInfo.autoChessCasualty = data.autoChessCasualty;
    });
    steps.At(LoadStep::Siege, [](Player& player, Data& data) {
        if (data.siegeInfo.Has()) player.siegeRating = data.siegeInfo->rating;
    });
    steps.IfPresent(LoadStep::PassTime, &Data::gmPassTime, &Player::passTime);

    // belongings
    steps.At(LoadStep::Resources, [](Player& player, Data& data) {
        for (std::size_t i = 0; i < data.resources.size(); ++i) player.UpdateResource(ResourceType(i), data.resources[i]);
    });
    steps.Always(LoadStep::Defenders, &Data::defenders, &Player::defInfo);
    steps.At(LoadStep::CampaignHistory, [](Player& player, Data& data) {
        player.Get<CampaignRecords>().ReloadCampaignHistory(std::move(data.campaignHistory));
    });
    steps.At(LoadStep::Settings, [](Player&, Data& data) {
        if (data.settings.Has()) UserMgr::LoadUserSettings(data.settings);
    });
    steps.At(LoadStep::UserTimeZone, [](Player&, Data&) { KUtility::SetUserTimeZone(UserMgr::TimeZone()); });
    steps.Always(LoadStep::Items, &Data::items, &Player::SetItems);
    steps.Always(LoadStep::Items, &Data::runes, &Player::SetRunes);
    steps.Always(LoadStep::Opponents, &Data::opponentUserId, &Player::opponents);
    steps.At(LoadStep::Production, [](Player& player, Data&) { player.UpdateResProduct(); });
    steps.At(LoadStep::DailyLogin, [](Player& player, Data& data) {
        player.lastClaimDailyDate = data.lastDailyLoginClaimDate;
        player.monthClaimDailyRewardCount = data.lastDailyLoginClaimCount;
    });
    steps.IfPresent(LoadStep::DailyRewardTable, &Data::dailyRewardTableId, &Player::dailyRewardTableId);
    steps.Always(LoadStep::Buffs, &Data::buffs, &Player::UpdateBuffs);
    steps.At(LoadStep::Buffs, [](Player& player, Data& data) { player.freeChest = std::move(data.freeChest); });
    steps.At(LoadStep::CampaignTriggers, [](Player& player, Data& data) {
        player.campaignFinishTriggers.clear();
        for (const CampaignTriggerRecord& record : data.campaignFinishTriggers)
            player.campaignFinishTriggers[record.id] = record.time;
    });
    steps.IfPresent(LoadStep::VipLevel, &Data::vipLevel, &Player::vipLevel);
    steps.IfPresent(LoadStep::VipLevel, &Data::groupId, &Player::groupId);
    steps.IfPresent(LoadStep::CashSpent, &Data::cashSpent, &Player::cashSpent);
    steps.At(LoadStep::AbTests, [](Player& player, Data& data) {
        player.abTestIds = std::move(data.abTestIds);
        AbTestMgr::SetLocalPlayer({}, player.abTestIds); // the server's abTestId is no longer used
    });

    steps.At(LoadStep::UserInfo, [](Player& player, Data&) { PlayerMgr::LogUserInfoUpdate(player); });
    steps.At(LoadStep::ResourceBar, [](Player&, Data&) { GameUI::HandleResourceUpdate(); });

    // everything else
    steps.At(LoadStep::Frames, [](Player& player, Data& data) {
        if (data.frames.Has()) player.SetUnlockedFrames(data.frames->unlockedFrames);
        if (data.icons.Has()) player.SetUnlocked(data.icons->unlockedFrames);
    });
    steps.At(LoadStep::TeamPresets,
             [](Player&, Data& data) { PlayerMgr::Instance().InitPresetTeam(std::move(data.presetTeam)); });
    steps.At(LoadStep::BlackList,
             [](Player&, Data& data) { PlayerMgr::Instance().UpdateServerBlackList(std::move(data.blackInfoList)); });
    steps.IfPresent(LoadStep::LikedTwice, &Data::belikedTwice, &Player::beLikedTwice);
    steps.IfAny(LoadStep::Friends, &Data::friendList, &Player::friendList);
    steps.At(LoadStep::RunePresets, [](Player&, Data& data) {
        if (!data.runePresetData.Has()) return;
        DataRunePreset& presets = data.runePresetData.Make();
        PlayerMgr& players = PlayerMgr::Instance();
        players.InitRunePreset(std::move(presets.runePresets));
        if (presets.totalIndex >= 1) players.runePresetTotalIndex = presets.totalIndex;
        if (presets.loadTwice >= 0) players.runePresetLoadIndex = presets.loadTwice;
    });
    steps.At(LoadStep::TeamPresetUnlock, [](Player&, Data& data) {
        if (data.teamUnlockTwice.Has()) PlayerMgr::Instance().teamPresetUnlockTwice = data.teamUnlockTwice;
    });
    steps.IfPresent(LoadStep::CityTheme, &Data::playerCityData, &Player::cityData);
    steps.IfPresent(LoadStep::AllianceWarStart, &Data::allainceWarStart, &Player::allianceWarStart);
    steps.IfPresent(LoadStep::FirstPurchase, &Data::firstPurchase, &Player::firstPurchase);
    steps.At(LoadStep::LevelPackages,
             [](Player& player, Data& data) { player.levelPackages.insert(data.levelPackge.begin(), data.levelPackge.end()); });
    steps.IfPresent(LoadStep::MysteryPoints, &Data::mysteryPoint, &Player::mysteryPoint);
    steps.IfAny(LoadStep::DoubleDrop, &Data::doubleDrop, &Player::doubleDrop);
    steps.At(LoadStep::SyntheticEvents, [](Player&, Data& data) {
        if (!data.syntheticEvents.empty()) PlayerMgr::Instance().InitSyntheticData(std::move(data.syntheticEvents));
    });
    steps.IfPresent(LoadStep::RankTime, &Data::rankLastTime, &Player::rankLastTime);
    steps.IfPresent(LoadStep::Notice, &Data::isNotice, &Player::isNotice);
    steps.At(LoadStep::RecruitTime, [](Player& player, Data& data) {
        if (data.lastRecruitTime >= 1) player.lastRecruitTime = data.lastRecruitTime;
    });
    steps.IfAny(LoadStep::AutoChessHeroes, &Data::autoChessHeroInfo, &Player::autoChessHeroes);
    steps.IfPresent(LoadStep::AutoChessTutorial, &Data::autoChessDragTutorial, &Player::autoChessDragTutorial);
    steps.IfPresent(LoadStep::AutoChessTutorial, &Data::dayFirstAutoChessBattle, &Player::dayAutoChessFirstBattle);
    steps.IfPresent(LoadStep::AutoChessHeroTime, &Data::autoChessResetRemainingTime, &Player::autoChessHeroRemainingTime);
}

void RegisterAnswers(Answers& answers, const PlayerDataSteps& steps)
{
    answers.On(MSG_PLAYER_DATA_RSP, [&steps](MsgPlayerDataRsp& data) {
        if (PlayerMgr::GetLocalPlayer())
            steps.Run(Me(), data);
        else
            LogError("The player's data came before there was a player");
    });
    answers.On(MSG_GAME_DATA_UPDATE_NTY, [&steps](MsgGameDataUpdateNty& news) {
        if (!news.data.Has()) return;
        Me().statistics.Take(news.data);
        for (const Broadcast& broadcast : news.data->broadcasts) Me().AddBroadcast(broadcast);
        steps.Run(Me(), news.data.Get());
    });
    answers.On(MSG_PLAYER_BUFFS_NTY, [](MsgPlayerBuffNty& news) { Me().UpdateBuffs(std::move(news.buffs.Make())); });
    answers.On(MSG_EVENT_CAMPAIGN_TRIGGER,
               [](const MsgCampaignTrigger& trigger) { Me().TriggerCampaignFinish(trigger.record); });
    answers.On(MSG_PVE_REFRESH_NTY, [](MsgPveRefreshNty& news) {
        if (news.refreshAll)
            Me().Get<CampaignRecords>().RefreshAllRecordsChance();
        else if (news.update.Has())
            Me().Get<CampaignRecords>().UpdateCampaignHistory(std::move(news.update.Make()));
    });
    answers.On(MSG_ALLIANCE_REPUTATION_SYNC,
               [](const MsgAllianceReputationSync& news) { Me().allianceReputation = news.reputation; });
    answers.On(MSG_ITEM_UPDATE, [](const MsgItemUpdate& news) { Me().UpdateItem(news.id, news.count); });
    answers.On(MSG_ADD_REMOVE_FRIEND_RSP,
               [](MsgAddRemoveFriendRsp& answer) { Me().UpdateFriendList(std::move(answer.userList)); });
    answers.On(MSG_ID_NAME_MAPPING_RSP,
               [](MsgIdNameMappingRsp& answer) { PlayerMgr::Instance().HandleIdNameMappingRsp(answer); });
    answers.On(MSG_SYSTEM_MSG_RSP, &PlayerMgr::HandleSystemMessageRsp);
    answers.On(MSG_RATE_APP_RSP, &PlayerMgr::HandleRateAppRsp);
    answers.On(MSG_PLAYER_SET_NAME_RSP, &PlayerMgr::HandlePlayerSetNameRsp);
    answers.OnError(MSG_PLAYER_SET_NAME_RSP, [](ErrorCode error) { Toast(ErrorText(error), MessageType::Warning); });
    answers.On(MSG_PLAYER_UPDATE_ICON_RSP, &PlayerMgr::HandlePlayerUpdateIconRsp);
    answers.On(MSG_PLAYER_UPDATE_INITIAL_TIME_ZONE_RSP,
               [](const MsgPlayerUpdateInitialTimeZoneRsp& answer) { Me().initialTimeZone = answer.timeZone; });
    answers.On(MSG_PLAYER_BEHAVIOUR_INFO_RSP, &PlayerMgr::HandlePlayerBehaviourInfoRsp);

    KBi::SetLevel(&PlayerMgr::LocalPlayerLevel);
    PlayerMessage::OnPlayerDataAsked().Add([](MsgPlayerDataReq& request) { request.timeZoneOffset = UserMgr::TimeZone(); });
    OnPush(PET_PORTRAIT_FRAME_CHANGED).Add([](const PushEvent& push) {
        if (push.portraitFrameDataUpdate.Has()) Me().SetUnlockedFrames(push.portraitFrameDataUpdate->unlockedFrames);
    });
    OnPush(PET_PORTRAIT_CHANGED).Add([](const PushEvent& push) {
        if (push.portraitDataUpdate.Has()) Me().SetUnlocked(push.portraitDataUpdate->unlockedFrames);
    });
}
} // namespace

void RegisterPlayer(Answers& answers, PlayerDataSteps& steps, Starts& starts)
{
    RegisterSteps(steps);
    RegisterAnswers(answers, steps);
    RegisterNews(answers);
    starts.Add("PlayerMgr", &PlayerMgr::Load);
    starts.Add("PlayerBuffMgr", &PlayerBuffMgr::Init);
    starts.Add("UserMgr", &UserMgr::Init);
}

} // namespace kelmor
