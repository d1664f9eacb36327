#include "config/Configurations.h"
#include "core/Game.h"
#include "core/Nodes.h"
#include "core/Starts.h"
#include "modes/events/EventHub.h"
#include "modes/events/LevelPackage.h"
#include "modes/events/PromoCodeMgr.h"
#include "net/Answers.h"
#include "net/Pushes.h"
#include "player/PlayerData.h"
#include "ui/Entrances.h"
#include "ui/Notices.h"
#include "ui/tools/DebugConsoleMgr.h"

namespace kelmor
{
using namespace proto;

namespace
{
const Setting<bool> kTellsOfGifts{"EnableGiftBoxSendMessage", true};
const Setting<bool> kSaleOnGround{"ShowSalePromotionInEventArea", true}; // the sale appears on the festival ground

// A season with a few points, for the gallery.
void ShowSample()
{
    SeasonEventData season{.season = "1", .playerActiveness = 130, .state = SES_START, .remainingTime = 380'000'000};
    for (const ResSeasonEventInfo& milestone : SeasonEventMgr::Milestones())
        season.currentEventNode.push_back({.baseId = milestone.id, .state = QUEST_STATE_TYPE_INPROGRESS});
    season.historyEventNode.push_back({.baseId = SeasonEventMgr::Milestones().front().id, .completeTime = 1});
    for (const resEventMission& mission : SeasonEventMgr::Missions())
        for (const ResSeasonEventInfo* node : SeasonEventMgr::NodesOf(mission.missionId))
            season.currentEventNode.push_back({.baseId = node->id, .state = QUEST_STATE_TYPE_INPROGRESS});
    SeasonEventMgr::Instance().UpdateInfo(season);
    GameUI::SwitchWhenIdle("SyntheticalEvent", SeasonEventMgr::Instance());
}
} // namespace

const Feature events = [](Game& game) {
    game.starts.Add("SeasonEventMgr", &SeasonEventMgr::Initialize);
    game.playerData.At(LoadStep::Seasons, [](Player&, MsgPlayerDataRsp& data) {
        SeasonEventMgr::Instance().InitQuest(std::move(data.seasons), std::move(data.seasonHistory), data.seasonEvent);
    });
    game.playerData.At(LoadStep::PurchaseRecords, [](Player&, MsgPlayerDataRsp& data) {
        if (data.purchaseRecordData.Has()) PurchaseEventMgr::HandlePurchaseRecordRsp(data.purchaseRecordData);
    });
    game.answers.On(MSG_UPDATE_SEASON_RSP, &SeasonEventMgr::HandleUpdateSeasonEventRsp);
    game.answers.On(MSG_CLAIM_DAILY_ACTIVENESS_REWARD_RSP, &SeasonEventMgr::HandleClaimDailyActivenessRewardRsp);
    game.answers.On(MSG_CLAIM_TOTAL_ACTIVENESS_REWARD_RSP, &SeasonEventMgr::HandleOnClaimTotalPackageRsp);
    game.answers.On(MSG_CLAIM_FINAL_REWARD_RSP, &SeasonEventMgr::HandleOnClaimFinalRewardRsp);
    game.answers.On(MSG_PURCHASE_EVENT_UDPATE_RSP, [](const MsgPurchaseEventInfoRsp& answer) {
        PurchaseEventMgr::HandlePurchaseRecordRsp(answer.purchaseRecord.Get());
    });
    game.answers.On(MSG_PURCHASE_EVENT_GET_REWARD_RSP, &PurchaseEventMgr::HandleClaimRewardsRsp);
    game.answers.On(MSG_USE_PROMO_CODE_RSP, &PromoCodeMgr::HandlePromoCodeClaimRewardsRsp, Errors::Mine);
    game.answers.On(MSG_GENERATE_PROMO_CODE_RSP, &PromoCodeMgr::HandleGeneratePromoCodeRsp);
    game.answers.On(MSG_COMBAT_END_RSP, [](const MsgCombatEndRsp& result) {
        if (!kTellsOfGifts) return;
        for (const auto* rewards : {&result.rewards, &result.rewardsFirstConquering, &result.rewardsFullStar})
            PromoCodeMgr::GenerateFor(*rewards);
    });
    OnPush(PET_CONTINUOUS_PURCHASE).Add(&ContinuousPurchaseDetailMgr::HandleContinuousPurchaseRewardRsp);

    EventKind::Of(SyntheticalType::Event) = {.isOn = [] { return SeasonEventMgr::Instance().IsOn(); },
                                             .hasNews = [] { return SeasonEventMgr::Instance().RedDot(); }};
    EventKind::Of(CPEvent) = {.isOn = &ContinuousPurchaseDetailMgr::continuousPurchaseEnable,
                              .hasNews = &ContinuousPurchaseDetailMgr::RedDot};
    EventKind::Of(SalePromotionEvent) = {.isOn = &SalePromotionMgr::IsActive, .hasNews = &SalePromotionMgr::HasUnClaimedTask};
    Entrances::Of("Sale") = {.isOn = [] { return kSaleOnGround && SalePromotionMgr::IsActive(); },
                             .until = [] { return SalePromotionMgr::End(); },
                             .open = [](const std::string&) { GameUI::OpenDialog("SalePromotion"); },
                             .onUpdate = []() -> auto& { return SalePromotionMgr::OnSalePromotionUpdated; }};
    game.answers.On(MSG_SALE_PROMOTION_UPDATE_RSP, &SalePromotionMgr::HandleSalePromotionRsp);
    game.answers.On(MSG_SALE_PROMOTION_CLAIM_RSP, &SalePromotionMgr::HandleSalePromotionReward);
    game.dialogs.Add<UIDialogSalePromotion>("SalePromotion", {.prefab = "Game/dialog_salepromotion", .ofScreen = true}).sample =
        [] {
            SalePromotionMgr::HandleSalePromotionRsp(
                {.salePromotion = SalePromotionNetwork{.id = 1,
                                                       .leftTime = 90'000,
                                                       .gemPurchase = 220,
                                                       .gemSpending = 40,
                                                       .tasks = {{.id = 1, .state = SPT_COMPLETE},
                                                                 {.id = 2, .state = SPT_INPROGRESS},
                                                                 {.id = 3, .state = SPT_CLAIMED}},
                                                       .nextTierUnlockCost = 60}});
            GameUI::OpenDialog("SalePromotion");
        };
    game.notices.Add("Events", &GameDialogSyntheticalEvent::NotifActive);
    HudButtons::s_events = &GameDialogSyntheticalEvent::ForHud;
    HudButtons::Of(HudButton::Event).notice = "Events";

    game.screens
        .Add<GameDialogSyntheticalEvent>("SyntheticalEvent",
                                         {.prefab = "Game/screen_events", .indoors = true, .place = "festival"})
        .sample = &ShowSample;
    game.nodes.Add(ContextNodeType::SyntheticalEvent, {.passby = &SeasonEventMgr::Instance});
    game.dialogs.Add<GameDialogContinuousPurchase>("ContinuousPurchase", {.prefab = "Game/dialog_purchasesinarow"});
    game.dialogs.Add<GameDialogContinuousPurchaseItem>("ContinuousPurchaseItem").sample = [] {
        Show(UIContinuousPurchaseInfo{{.id = "1", .canClaim = true, .remainingTime = 50'000}});
    };
    game.dialogs.Add<UIDialogPurchaseEvent>("PurchaseEvent", {.ofScreen = true});
    game.dialogs.Add<GameDialogLevelPackage>("LevelPackage", {.ofScreen = true});
};

namespace
{
const ConsoleCommand season{"seasoneventstart", "the player's season begins anew", [](const ConsoleCommand::Words& words) {
                                DebugConsoleMgr::ForwardToServer("seasoneventstart", words);
                            }};
const ConsoleCommand inARow{
    "setcontinuouspurchaseevent", "3: so many stages of the purchases in a row are reached",
    [](const ConsoleCommand::Words& words) { DebugConsoleMgr::ForwardToServer("setcontinuouspurchaseevent", words); }};
} // namespace

} // namespace kelmor
