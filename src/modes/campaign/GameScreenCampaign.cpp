#include "modes/campaign/GameScreenCampaign.h"

#include "config/Configurations.h"
#include "core/Ask.h"
#include "core/Nodes.h"
#include "modes/campaign/map/CampaignConfig.h"
#include "ui/ButtonEffect.h"
#include "ui/Notices.h"
#include "ui/Tabs.h"
#include "ui/UIUtility.h"
#include "ui/hud/GameUICommon.h"

namespace kelmor
{

using namespace proto;

namespace
{
const Setting<bool> kSwitching{"ChpaterSwitchEnabled", true}, kFallsBack{"EnableChpaterSwitchFixing", false};
constexpr std::array kFilters{"normal", "elite", "hell"};
} // namespace

void GameScreenCampaign::Describe(Type<Self>& type)
{
    type.Fields<&Self::regionView, &Self::worldView>();
    type.Parts<&Self::chapterName, &Self::labelNext, &Self::noticeNewNormal, &Self::noticeNewElite, &Self::noticeNewHell>();
    type.Part<&Self::chapterStarInfo>(ShowsTip(&Self::ExplainStars));
    type.Part<&Self::tabNormal>(IsTab("normal"));
    type.Part<&Self::tabElite>(IsTab("elite"));
    type.Part<&Self::tabHell>(IsTab("hell"));
    type.Text<&Self::tabNormal>("CAMPAIGN/DIFFICULTY_NORMAL");
    type.Text<&Self::tabElite>("CAMPAIGN/DIFFICULTY_ELITE");
    type.Text<&Self::tabHell>("CAMPAIGN/DIFFICULTY_HELL");
    type.Button<&Self::lockElite>(&Self::EliteLocked);
    type.Button<&Self::lockHell>(&Self::HellLocked);
    type.Text<&Self::lockElite>("CAMPAIGN/DIFFICULTY_ELITE");
    type.Text<&Self::lockHell>("CAMPAIGN/DIFFICULTY_HELL");
    type.Button<&Self::btnBack>(&Self::BackToMap, "CampaignTurnBack");
    type.Button<&Self::btnCity>(&Self::BackToCity, "RegionBackCity");
    type.Part<&Self::btnCity>(ShowsNotice("City"));
    type.Button<&Self::btnPreviousChapter>(&Self::PreviousChapter);
    type.Button<&Self::btnNextChapter>(&Self::NextChapter);
    type.Part<&Self::btnPreviousChapter>(ShowsNotice("EarlierChapter"));
    type.Part<&Self::btnNextChapter>(ShowsNotice("LaterChapter"));
    type.Button<&Self::buttonFight>(&Self::Fight, "CampaignFight");
    type.Text<&Self::buttonFight>("CAMPAIGN/FIGHT");
    type.On(OnTabFilterChanged_, &Self::OnTabFilterChanged);
}

void GameScreenCampaign::Created()
{
    btnCity->TakeBackKey();
    btnBack->TakeBackKey(); // the last one that is shown has it: in a chapter this one
    for (const auto& lock : {lockElite, lockHell}) lock->PaintDisabled(true);
    tabNormal->SetName("PveNormalMode");
    tabElite->SetName("PveEliteMode");
    tabHell->SetName("PveHellMode");
}

void GameScreenCampaign::Attach(CampaignMgr& campaign)
{
    campaign.SetNodeTapLock(false);
    Follow(campaign.onChapterEnter, &Self::Changed);
    Follow(campaign.onChapterExit, &Self::Changed);
    Follow(campaign.onChapterUpdated, &Self::Changed);
    Follow(campaign.onChapterEnter, &Self::CloseChat);
    Follow(campaign.onChapterExit, &Self::CloseChat);
}

void GameScreenCampaign::CloseChat()
{
    if (GameUICommon* hud = GameUICommon::Current(); hud && hud->ChatPanelActive()) hud->SetChatPanel(false);
}

void GameScreenCampaign::Disabled()
{
    if (GameUICommon* hud = GameUICommon::Current()) hud->SetTopRightMenu(true);
    ProviderScreen::Disabled();
}

void GameScreenCampaign::Fill(CampaignMgr& campaign)
{
    const bool isInChapter = campaign.IsRegionView();
    const bool isUnderWay = campaign.IsBetweenChapters(); // from one chapter to the next: nothing flickers
    if (GameUICommon* hud = GameUICommon::Current()) hud->SetTopRightMenu(!isInChapter && !isUnderWay);
    if (regionView) regionView->SetActive(isInChapter || isUnderWay);
    if (worldView) worldView->SetActive(!isInChapter && !isUnderWay);
    if (isInChapter) FillChapter(campaign);
    const ResCampaignInfo* next = campaign.SelectedNode();
    buttonFight->GetObject().SetActive(next != nullptr);
    labelNext->GetObject().SetActive(next != nullptr);
    if (!next || next->numstr.empty())
        labelNext->SetText("");
    else if (next->difficulty == CampaignDifficultyNormal)
        labelNext->SetText(next->numstr + ": " + UIUtility::GetLocal(next->DisplayName));
    else
        labelNext->SetText(CampaignMgr::GetNumber(*next)); // there is no room for the name as well
    Notices::Touch("EarlierChapter");
    Notices::Touch("LaterChapter");
}

void GameScreenCampaign::FillChapter(CampaignMgr& campaign)
{
    const UIChapterInfo info = campaign.GetCurChapterInfo();
    chapterName->SetText(UIUtility::GetLocal("CAMPAIGN/CHAPTER") + " " + info.chapterNumStr + ": " +
                         UIUtility::GetLocal(info.chapterName));
    chapterStarInfo->SetText(std::to_string(info.curStar) + "/" + std::to_string(info.totalStar));
    for (const auto& [tab, i] : {std::pair{tabNormal, 0u}, {tabElite, 1u}, {tabHell, 2u}})
        tab->GetObject().SetActive(info.status[i]);
    lockElite->GetObject().SetActive(!info.status[1]);
    lockHell->GetObject().SetActive(!info.status[2]);
    noticeNewNormal->GetObject().SetActive(info.isNew[0]);
    noticeNewElite->GetObject().SetActive(info.isNew[1]);
    noticeNewHell->GetObject().SetActive(info.isNew[2]);
    GetObject().GetOrAdd<TabManager>().SwitchToTab(info.curHardLevel, false);

    const int chapter = campaign.RegionNo();
    btnPreviousChapter->GetObject().SetActive(kSwitching && chapter > 1);
    btnNextChapter->GetObject().SetActive(kSwitching && chapter < campaign.ChapterFlag() &&
                                          campaign.IsChapterLvLocked(chapter + 1) <= 0);
}

void GameScreenCampaign::OnTabFilterChanged(const std::string& filter)
{
    const auto chosen = std::ranges::find(kFilters, filter);
    if (CampaignMgr* campaign = GetProvider(); campaign && chosen != kFilters.end())
        campaign->SetSelectedDifficulty(kPlayedDifficulties[static_cast<std::size_t>(chosen - kFilters.begin())]);
}

void GameScreenCampaign::TellLocked(const char* message)
{
    if (const CampaignMgr* campaign = GetProvider())
        Toast(Text(message + std::to_string(campaign->RegionNo())), MessageType::Warning);
}

// ---- on and back

void GameScreenCampaign::BackToMap()
{
    if (CampaignMgr* campaign = GetProvider()) campaign->BackToMap();
}

void GameScreenCampaign::BackToCity()
{
    CampaignMgr* campaign = GetProvider();
    if (!campaign) return;
    campaign->SetNodeTapLock(true);
    AfterButtonEffect(*this, &Self::GoToCity);
}
void GameScreenCampaign::GoToCity()
{
    if (CampaignMgr* campaign = GetProvider()) campaign->BackToCity();
}

void GameScreenCampaign::SwitchChapter(int by)
{
    CampaignMgr* campaign = GetProvider();
    if (!campaign || campaign->IsBetweenChapters()) return;
    const int chapter = std::clamp(campaign->RegionNo() + by, 1, campaign->ChapterFlag());
    CampaignDifficulty difficulty = campaign->SelectedDifficulty();
    while (kFallsBack && difficulty > CampaignDifficultyNormal && !campaign->CanDoChapter(difficulty, chapter))
        difficulty = CampaignDifficulty(difficulty - 1);
    campaign->GoTo(chapter, difficulty, false);
}

void GameScreenCampaign::Fight()
{
    CampaignMgr* campaign = GetProvider();
    if (const ResCampaignInfo* next = campaign ? campaign->SelectedNode() : nullptr) campaign->OpenCampaign(next->uniqueName);
}

} // namespace kelmor
