#include "alliance/GameScreenAlliance.h"

#include "alliance/Blessings.h"
#include "battle/team/HireableGuardians.h"
#include "config/Configurations.h"
#include "core/Ask.h"
#include "core/Nodes.h"
#include "player/Lock.h"
#include "player/Player.h"
#include "ui/GameUI.h"
#include "ui/Notices.h"
#include "ui/UIUtility.h"

#include <fmt/format.h>

namespace kelmor
{

using namespace proto;

namespace
{
const Lock kWar{.on = "AllianceWarEnable", .version = "AllianceWarUnlockVersion", .text = "ALLIANCE/WAR_COMEIN_NOTICE"};
constexpr const char* kStore = "AllianceStore";

Lock RaidLock() { return {.level = AllianceCampaignMgr::LeastLevel()}; }
} // namespace

void GameScreenAlliance::Describe(Type<Self>& type)
{
    type.Parts<&Self::iconAlliance, &Self::iconCountry, &Self::nameValue, &Self::memberValue, &Self::countryStr,
               &Self::allianceInfoValue, &Self::messageValue, &Self::mainView, &Self::memberRoot, &Self::allies,
               &Self::rankView, &Self::rankListGrid, &Self::guardianView, &Self::warView, &Self::raidView,
               &Self::updatingRoot>();
    type.Text<&Self::updatingRoot>("ALLIANCE/UPDATING");
    type.Part<&Self::resPanel>(ShowsResources({GameAllianceCurrency, GameGemCurrency}));
    type.Button<&Self::btnBack>(&Self::Back, "ExitAlliance");
    type.Button<&Self::btnManage>(&Self::Manage, "AllianceManage");
    type.Text<&Self::btnManage>("ALLIANCE/MANAGE");
    type.Part<&Self::btnManage>(ShowsNotice("AllianceApplications"));
    type.Button<&Self::btnJoinAlliance>(&Self::Recruit);
    type.Text<&Self::btnJoinAlliance>("ALLIANCE/RECRUIT");
    type.Button<&Self::btnCommunity>(&Self::RequestCommunity);
    type.Text<&Self::btnCommunity>("ALLIANCE/COMMUNITY");
    type.Button<&Self::btnShop>(&Self::OpenStore);
    type.Text<&Self::btnShop>("ALLIANCE/SHOP");
    type.Button<&Self::btnBlessings>(&Self::OpenBlessings);
    type.Text<&Self::btnBlessings>("ALLIANCE/BLESSINGS");
    type.Button<&Self::btnEditNotice>(&Self::EditNotice);
    type.Text<&Self::btnEditNotice>("ALLIANCE/EDIT");
    type.Button<&Self::btnRankRuleInfo>(&Self::ExplainRanking);
    type.Part<&Self::tabMain>(IsTab("main", &Self::mainView));
    type.Text<&Self::tabMain>("ALLIANCE/TAB_HALL");
    type.Part<&Self::tabRank>(IsTab("rank", &Self::rankView));
    type.Text<&Self::tabRank>("ALLIANCE/TAB_RANK");
    type.Part<&Self::tabGuardians>(IsTab("guardians", &Self::guardianView));
    type.Text<&Self::tabGuardians>("ALLIANCE/TAB_GUARDIANS");
    type.Part<&Self::tabWar>(IsTab("war", &Self::warView));
    type.Text<&Self::tabWar>("ALLIANCE/TAB_WAR");
    type.Part<&Self::tabRaids>(IsTab("raids", &Self::raidView));
    type.Text<&Self::tabRaids>("ALLIANCE/TAB_RAIDS");
    type.Button<&Self::lockRaids>(&Self::ExplainRaids);
    type.Text<&Self::lockRaids>("ALLIANCE/TAB_RAIDS");
    type.On(OnTabFilterChanged_, &Self::ShowTab);
    type.On(ShowMemberMenu_, &Self::ShowMember);
}

void GameScreenAlliance::Created()
{
    memberRoot->SetRoom({964, 690});
    rankListGrid->SetRoom({964, 770});
    allies->SetTouchable(false);
}

void GameScreenAlliance::Attach(AllianceMgr& alliances)
{
    Follow(alliances.OnAllianceUpdate, &Self::Changed);
    Follow(alliances.OnAllianceRankDataReady, &Self::Changed);
    AllianceCampaignMgr& raids = AllianceCampaignMgr::Instance();
    Follow(raids.TurnToRaidView, &Self::TurnToRaids);
    alliances.ForgetRanking();
    if (std::exchange(raids.isInCampaignProgress, false) || raids.contextChapter >= 0)
        m_tab = "raids";
    else if (!std::exchange(m_returns, false))
        m_tab = "main";
    GetObject().Get<TabManager>()->SwitchToTab(m_tab);
    Follow(AllianceGuardians::Instance().OnGuardianDataReady, &Self::ShowAllies);
    Await(alliances.ReqAllianceData());
    AllianceGuardians::Instance().ReqGuardianData();
    AllianceWarMgr& wars = AllianceWarMgr::Instance();
    Follow(wars.OnAllianceWarUpdate, &Self::TendFire);
    if (kWar.IsOpen()) wars.RequestWarInfo();
    TendFire();
}

void GameScreenAlliance::Disabled()
{
    m_fire.Stop();
    m_returns = ClientContext::Instance().HasNodeInStack(ContextNodeType::AllianceMain);
    ProviderScreen::Disabled();
}

// The tab of the war burns during a war.
void GameScreenAlliance::TendFire()
{
    if (AllianceWarMgr::Instance().Info().state != AllianceWarInProcess)
        m_fire.End();
    else if (!m_fire.IsPlaying())
        m_fire = PlayEffect("fx_ui_alliaceWar_fire", tabWar->GetObject());
}

void GameScreenAlliance::ShowAllies()
{
    constexpr int kRoom = 6; // more members fill the space themselves
    const bool hasRoom = AllianceMgr::Instance().GetMemberCount() <= kRoom;
    allies->GetObject().SetActive(hasRoom);
    if (!hasRoom) return;
    const AllianceGuardians& guardians = AllianceGuardians::Instance();
    std::vector<UI3DHeroGroup::HeroInfo> people;
    for (const auto* lent : {&guardians.Own(), &guardians.Others()})
        for (const AllianceGuardianInfo& guardian : *lent) {
            const auto card = guardian.hero.Has() ? LentHeroCardOf(guardian.hero) : std::nullopt;
            if (!card) continue;
            people.push_back(
                {.model = card->heroModel, .awakeningType = card->awakeningType, .row = static_cast<int>(people.size())});
        }
    allies->SetModel(std::move(people));
}

void GameScreenAlliance::Mask(bool isWaiting)
{
    updatingRoot->GetObject().SetActive(isWaiting && !AllianceMgr::Instance().Own());
}

void GameScreenAlliance::Fill(AllianceMgr& alliances)
{
    const bool hasRaids = RaidLock().IsOpen();
    tabRaids->GetObject().SetActive(hasRaids);
    lockRaids->GetObject().SetActive(!hasRaids);
    const AllianceDetail* own = alliances.Own();
    if (!own) return;
    iconAlliance->SetName(AllianceMgr::GetLogoIcon(own->logo));
    iconCountry->SetName(UIUtility::GetCountryIcon(own->country));
    nameValue->SetText(Text::Plain(std::string(own->name)));
    memberValue->SetText(fmt::format("{}/{}", alliances.GetMemberCount(), AllianceMgr::maxMember()));
    countryStr->SetText(UIUtility::GetCountryStr(own->country));
    allianceInfoValue->SetText(Text::Plain(std::string(own->declaration)));
    messageValue->SetText(Text::Plain(std::string(own->notice)));
    btnEditNotice->GetObject().SetActive(alliances.May(AllianceDeed::Change));
    btnShop->GetObject().SetActive(Screens::Has("Store"));
    btnBlessings->GetObject().SetActive(AllianceBlessings::HasAny());
    const bool mayAsk = alliances.May(AllianceDeed::WriteToAll);
    btnCommunity->GetObject().SetActive(mayAsk);
    btnCommunity->SetClickable(!own->bCommunityRequested);
    btnCommunity->PaintDisabled(own->bCommunityRequested || !alliances.MayHaveCommunity());
    memberRoot.Show(alliances.GetAllMembers(AllianceMgr::Order::Hall), {.keepPlace = true});
    rankListGrid.Show(alliances.GetRankList(), {.keepPlace = true});
    Notices::Touch("AllianceApplications");
}

void GameScreenAlliance::ShowTab(const std::string& filter)
{
    const Lock raids = RaidLock();
    const Lock* lock = filter == "war" ? &kWar : filter == "raids" ? &raids : nullptr;
    if (lock && !lock->IsOpen()) {
        if (filter == "war" && !Configuration().GetBool("AllianceWarEnable", false))
            Toast("ALLIANCE/WAR_COMEIN_NOTICE", MessageType::Success);
        else
            lock->Explain();
        if (m_tab == filter) m_tab = "main"; // the screen was opened on this tab
        GetObject().Get<TabManager>()->SwitchToTab(m_tab, false);
        return;
    }
    m_tab = filter;
    if (filter == "rank") AllianceMgr::Instance().SendAllianceRankReq();
    if (filter == "guardians") guardianView->SetProvider(AllianceGuardians::Instance());
    if (filter == "war") {
        warView->SetProvider(AllianceWarMgr::Instance());
        if (AllianceWarMgr::Instance().Info().state != AllianceWarInProcess && !AllianceWarMgr::HasEnoughMembers())
            Toast("ERROR/ALLIANCE_WAR_NOT_ENOUGH_ACTIVE_MEMBER", MessageType::Warning);
    }
    if (filter == "raids") raidView->SetProvider(AllianceCampaignMgr::Instance());
}

void GameScreenAlliance::ExplainRaids() { RaidLock().Explain(); }
void GameScreenAlliance::TurnToRaids() { GetObject().Get<TabManager>()->SwitchToTab("raids"); }

void GameScreenAlliance::ShowMember(const std::string& userId)
{
    const AllianceMgr& alliances = AllianceMgr::Instance();
    const AllianceMember* member = alliances.GetMember(userId);
    if (!member || member == alliances.OwnMember()) return;
    Show(RemoteAllianceMenuInfo{
        .UserId = userId,
        .UserName = std::string(member->name),
        .UserInfo =
            Text("ALLIANCE/LEVEL_AND_RANK", {std::to_string(member->level), PositionName(member->position).Shown()}).Shown(),
        .MailPanel = k_mailPanel,
        .UserPortrait = std::string(member->portrait),
        .UserFrame = std::string(member->portraitFrame),
        .UserLevel = member->level});
}

void GameScreenAlliance::Manage() { GameUI::OpenDialog("AllianceManage"); }
void GameScreenAlliance::EditNotice() { GameUI::OpenDialog("AllianceNotice"); }

void GameScreenAlliance::OpenStore()
{
    SwitchIn(ContextNodeType::Store, {key::Store = std::string(kStore), key::BI = std::string("screen_alliance_btn_shop")});
}

void GameScreenAlliance::OpenBlessings() { AllianceBlessings::Instance().Open(); }

} // namespace kelmor
