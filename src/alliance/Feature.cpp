#include "alliance/Blessings.h"
#include "alliance/GameScreenAlliance.h"
#include "alliance/GameScreenAllianceJoin.h"
#include "core/ChatCommands.h"
#include "core/Game.h"
#include "core/Nodes.h"
#include "modes/city/CityFeatures.h"
#include "net/Answers.h"
#include "net/Pushes.h"
#include "player/PlayerData.h"
#include "player/PlayerMgr.h"
#include "ui/Notices.h"
#include "ui/ScreenStates.h"

namespace kelmor
{

using namespace proto;

namespace
{
constexpr const char* kApplications = "AllianceApplications"; // the notice and its dialog

bool HasApplications()
{
    const AllianceMgr& alliances = AllianceMgr::Instance();
    return alliances.May(AllianceDeed::Accept) && alliances.Applications() > 0;
}

bool HasWarTokens()
{
    return Me().allianceWarStart && Me().GetResource(ResWarToken) >= PlayerMgr::GetResourceLimit(ResWarToken);
}

// Prevents members from opening screens for players without an alliance, and vice versa.
template <bool isMember>
Passby DataFor()
{
    return AllianceMgr::isInAlliance() == isMember ? Passby(AllianceMgr::Instance()) : Passby();
}

// The player may have been removed from the alliance. Any player can write this, so the server has to confirm it, but only once
// in some seconds.
void HearOfRemoval(ChatCommand command)
{
    constexpr double kSeconds = 3;
    AllianceMgr& alliances = AllianceMgr::Instance();
    if (command == QuitAlliance && AllianceMgr::isInAlliance() && !alliances.IsPending(&AllianceMgr::ConfirmMembership))
        alliances.Later(kSeconds, &AllianceMgr::ConfirmMembership);
}

void RegisterAnswers(Answers& answers)
{
    answers.On(MSG_ALLIANCE_LIST_RSP, &AllianceMgr::HandleAllianceListRsp, Errors::Mine);
    answers.On(MSG_ALLIANCE_FIND_RSP, &AllianceMgr::HandleAllianceFindRsp);
    answers.On(MSG_ALLIANCE_CREATE_RSP, &AllianceMgr::HandleAllianceCreateRsp);
    answers.On(MSG_ALLIANCE_JOIN_RSP, &AllianceMgr::HandleAllianceJoinRsp);
    answers.On(MSG_ALLIANCE_WITHDRAW_RSP, &AllianceMgr::HandleAllianceWithdrawRsp);
    answers.On(MSG_ALLIANCE_QUIT_RSP, &AllianceMgr::HandleAllianceQuitRsp);
    answers.On(MSG_ALLIANCE_DISMISS_RSP, &AllianceMgr::HandleAllianceDismissRsp);
    answers.On(MSG_ALLIANCE_DETAIL_RSP, &AllianceMgr::HandleAllianceDetailRsp, Errors::Mine);
    answers.On(MSG_ALLIANCE_INFO_RSP, &AllianceMgr::HandleAllianceInfoRsp, Errors::Mine);
    answers.On(MSG_ALLIANCE_KICK_RSP, &AllianceMgr::HandleAllianceKickRsp);
    answers.On(MSG_ALLIANCE_REPOSITION_RSP, &AllianceMgr::HandleAllianceRepositionRsp);
    answers.On(MSG_ALLIANCE_APPLICATIONS_RSP, &AllianceMgr::HandleAllianceApplicationsRsp);
    answers.On(MSG_ALLIANCE_APPLICATION_OP_RSP, &AllianceMgr::HandleAllianceApplicationOpRsp);
    answers.On(MSG_ALLIANCE_CHANGE_SETTING_RSP, &AllianceMgr::HandleAllianceChangeSettingRsp);
    answers.On(MSG_ALLIANCE_GROUP_MAIL_RSP, [] { Toast("ALLIANCE/MAIL_SENT_SUCCESS"); });
    answers.On(MSG_ALLIANCE_LEADER_BOARD_RSP, &AllianceMgr::HandleAllianceLeaderBoardRsp);
    answers.On(MSG_ALLIANCE_COMMUNITY_RSP, &AllianceMgr::HandleAllianceCommunityRsp);
    answers.On(MSG_ALLIANCE_TRANSACTION_RECORD_RSP, &AllianceMgr::HandleAllianceTransactionRsp);
    answers.On(MSG_ALLIANCE_DONATE_RSP, &AllianceBlessings::HandleDonate);
    answers.On(MSG_ALLIANCE_BUFF_NTY, &AllianceBlessings::HandleBuffs);
    answers.On(MSG_ALLIANCE_GUARDIANS_RSP, &AllianceGuardians::UpdateGuardians);
    answers.On(MSG_ALLIANCE_GUARDIAN_DISPATCH_RSP, &AllianceGuardians::DispatchGuaridan);
    answers.On(MSG_ALLIANCE_GUARDIAN_RECALL_RSP, &AllianceGuardians::RecallGuardian);
}
} // namespace

// Members don't see this tab.
static const ScreenState s_founding{"AllianceJoin", "create", [] {
                                        for (const auto* screen : Object::FindAll<GameScreenAllianceJoin>()) {
                                            screen->tabCreate->GetObject().SetActive(true);
                                            screen->GetObject().Get<TabManager>()->SwitchToTab("create");
                                        }
                                    }};

const Feature alliances = [](Game& game) {
    game.screens.Add<GameScreenAlliance>("Alliance", {.prefab = "Game/screen_alliance", .indoors = true, .place = "alliance"})
        .sample = [] { GameUI::SwitchWhenIdle("Alliance", AllianceMgr::Instance()); };
    game.screens
        .Add<GameScreenAllianceJoin>("AllianceJoin",
                                     {.prefab = "Game/screen_alliancejoin", .indoors = true, .place = "alliance"})
        .sample = [] { // for members, only search results are shown
        AllianceMgr& alliances = AllianceMgr::Instance();
        alliances.InitialSearchWord = "The Long Table";
        GameUI::SwitchWhenIdle("AllianceJoin", alliances);
        alliances.Search("a");
    };
    game.nodes.Add(ContextNodeType::AllianceMain, {.passby = &DataFor<true>});
    game.nodes.Add(ContextNodeType::AllianceJoin, {.passby = &DataFor<false>});
    RegisterAnswers(game.answers);
    OnChatCommand().Add(&HearOfRemoval);
    OnPush(PET_ALLIANCE_CHANGED).Add([](const PushEvent& push) { AllianceMgr::Instance().Changed(push); });
    // Also without an alliance, because the server only sends later changes after this request.
    game.playerData.At(LoadStep::RecruitTime, [](Player&, MsgPlayerDataRsp&) { Send<MSG_ALLIANCE_INFO_REQ>(); });
    game.notices.Add(kApplications, &HasApplications);
    AllianceMgr::OnAllianceUpdate.Add([] { Notices::Touch(kApplications); });
    CityFeatures::Of(BUILDING_ALLIANCE) = {.hasNews = [] { return HasWarTokens() || HasApplications(); },
                                           .newsEffect = "fx_enemy_challenge"};

    const DialogOptions panel{.ofScreen = true, .indoors = true, .place = "alliance"};
    game.dialogs.Add<UIAllianceManageMenu>(
        "AllianceManage", {.prefab = "Game/dialog_alliancemanage", .ofScreen = true, .indoors = true, .place = "alliance"});
    game.dialogs.Add<UIAllianceManageMemberPanel>("AllianceMembers", panel);
    game.dialogs.Add<UIAllianceApplicationsPanel>(kApplications, panel);
    game.dialogs.Add<GameDialogAllianceSetting>(
        "AllianceSettings", {.prefab = "Game/dialog_alliancesettings", .ofScreen = true, .indoors = true, .place = "alliance"});
    game.dialogs
        .Add<UIAllianceBlessingView>(
            "AllianceBlessings", {.prefab = "Game/dialog_blessings", .ofScreen = true, .indoors = true, .place = "alliance"})
        .sample = [] { GameUI::OpenDialog("AllianceBlessings", AllianceBlessings::Instance()); };
    game.dialogs.Add<GameDialogAllianceNotice>("AllianceNotice", panel);
    game.dialogs.Add<GameDialogAllianceRecords>("AllianceRecords", panel);
    game.dialogs.Add<RecruitNewAllies>("RecruitNewAllies", panel);
    game.dialogs.Add<GameDialogRemoteAllianceUserMenu>("RemoteAllianceUserMenu", panel).sample = [] {
        Show(RemoteAllianceMenuInfo{
            .UserName = "Perrin", .UserInfo = "Level 18", .UserPortrait = "icon_player_04", .UserLevel = 18});
    };
    game.dialogs.Add<GameDialogGuardianChoice>("AllianceGuardianChoice", panel).sample = [] {
        UIAllianceGuardianChoice choice;
        for (const char* id : {"HC001", "HC004", "HC007", "HC012"})
            if (auto card = CreateUIBattlePvePlayerHeroInfo(HeroItemStatus::Common, id, {.level = 20, .star = 3, .color = 4}))
                choice.heroes.push_back(std::move(*card));
        Show(std::move(choice));
    };
    game.dialogs.Add<GameDialogGuardianRecall>("AllianceGuardianRecall", panel).sample = [] {
        Show(UIAllianceGuardianIncomeInfo{"HC001", 12, 7});
    };
    // These open over the others.
    game.dialogs
        .Add<UIAllianceMemberMenu>("AllianceMember", {.priority = 90, .ofScreen = true, .indoors = true, .place = "alliance"})
        .sample = [] {
        const auto members = AllianceMgr::Instance().GetAllMembers(AllianceMgr::Order::Managed);
        if (!members.empty()) Show(UIAllianceManageMemberMenuInfo{members.back().Key()});
    };
    game.dialogs
        .Add<GameDialogAllianceChoice>("AllianceChoice",
                                       {.priority = 80, .ofScreen = true, .indoors = true, .place = "alliance"})
        .sample = [] { ChooseLogo(3); };
};

} // namespace kelmor
