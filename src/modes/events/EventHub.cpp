#include "modes/events/EventHub.h"

#include "collection/heroes/HeroMgr.h"
#include "config/SheetTable.h"
#include "core/Nodes.h"
#include "engine/Find.h"
#include "engine/draw/Canvas.h"
#include "engine/draw/Theme.h"
#include "modes/city/BuildingBehavior.h"
#include "player/PlayerMgr.h"
#include "ui/Notices.h"
#include "ui/UIUtility.h"

namespace kelmor
{
using namespace proto;

namespace
{
SheetTable<ResSyntheticalEventInfo> s_events{"SyntheticalEvent", &DescribeSyntheticalEvent, {.repeated = Repeated::Refuse}};
SheetTable<ResEventNoticeInfo> s_news{"EventNotice", &DescribeEventNotice, {.repeated = Repeated::Refuse}};

bool IsOn(const ResSyntheticalEventInfo& event)
{
    const auto isOn = EventKind::Of(event.type).isOn;
    return event.type == SalePromotionEvent ? isOn && isOn() : !isOn || isOn();
}
bool HasNews(const ResSyntheticalEventInfo& event)
{
    const auto hasNews = EventKind::Of(event.type).hasNews;
    return IsOn(event) && hasNews && hasNews();
}
} // namespace

EventKind& EventKind::Of(SyntheticalType type)
{
    static std::map<SyntheticalType, EventKind> kinds;
    return kinds[type];
}

// ---- what can be chosen

void UISynthetiaclEventButton::Describe(Type<Self>& type) { type.Parts<&Self::notification>(); }

bool UISynthetiaclEventButton::Show(const SynthetiaclEventItemInfo& info)
{
    m_info = info;
    SetName("Event_" + info.id);
    SetText(Text(info.eventName));
    notification->GetObject().SetActive(info.showNotification);
    return true;
}

void UISynthetiaclEventButton::Tapped()
{
    notification->GetObject().SetActive(false);
    SendUp(OnEventBtnClick_, m_info.id);
}

// ---- news

void UIItemEventNotice::Describe(Type<Self>& type)
{
    type.Parts<&Self::bg_texture, &Self::eventDesc, &Self::notifiaction>();
    type.Button<&Self::tutorial>(&Self::HandleTutorialClick);
    type.Text<&Self::tutorial>("EVENT/SHOW_ME");
}

bool UIItemEventNotice::Show(const ResEventNoticeInfo& notice)
{
    m_info = notice;
    const float height = std::max(notice.aspectRatio * Width(), 150.0f);
    SetSize({Width(), height});
    bg_texture->SetName(notice.icon);
    eventDesc->SetText(Text(notice.eventDesc));
    tutorial->GetObject().SetActive(notice.HasLink());
    tutorial->SetName("News_" + notice.id);
    notifiaction->GetObject().SetActive(notice.HasLink());
    return true;
}

void UIItemEventNotice::HandleTutorialClick()
{
    notifiaction->GetObject().SetActive(false);
    if (!m_info.dialogName.empty()) return static_cast<void>(GameUI::OpenDialog(m_info.dialogName));
    if (!m_info.screenName.empty() || m_info.buildingName.empty()) return;
    const auto building = GlobalConfig::ParseContainEnum<BuildingType>(m_info.buildingName);
    BuildingBehavior::Instance().OpenBuildingScreen(building, "event_button_show_me", false);
}

void UIItemEventNotice::Draw(Canvas& canvas, const Rect& area) const
{
    theme::PaintSurface(canvas, theme::Surface::Card, area);
}

// ---- the screen

void GameDialogSyntheticalEvent::Describe(Type<Self>& type)
{
    type.Parts<&Self::titleLable, &Self::myPowerLabel, &Self::updateText, &Self::rankLastTime, &Self::viewTexture,
               &Self::character, &Self::btnGrids, &Self::eventNoticeTable, &Self::seasonEvent, &Self::continuePurchase,
               &Self::salePromotion, &Self::powerRank>();
    type.Button<&Self::btnRankReward>(&Self::ShowRewards);
    type.Text<&Self::btnRankReward>("EVENT/RANK_REWARDS");
    type.Button<&Self::btnClose>(&Self::TurnBack);
    type.On(OnEventBtnClick_, &Self::RefreshRightView);
}

const std::vector<ResSyntheticalEventInfo>& GameDialogSyntheticalEvent::Events() { return s_events.Rows(); }
bool GameDialogSyntheticalEvent::NotifActive() { return std::ranges::any_of(Events(), &HasNews); }

std::vector<HudEvent> GameDialogSyntheticalEvent::ForHud()
{
    std::vector<HudEvent> events;
    for (const ResSyntheticalEventInfo& event : Events()) events.push_back({event.id, IsOn(event)});
    return events;
}

void GameDialogSyntheticalEvent::Created()
{
    btnClose->TakeBackKey();
    btnGrids->movement = UIScrollView::Movement::Horizontal;
    btnGrids->SetRoom({1300, 100}); // with the red dots
    eventNoticeTable->SetRoom({1300, 860});
    eventNoticeTable->perLine = 1;
    eventNoticeTable->gap = 15;
}

void GameDialogSyntheticalEvent::Attach(SeasonEventMgr& season)
{
    Follow(season.SeasonRedDotUpdate, &Self::Changed);
    Follow(ContinuousPurchaseDetailMgr::OnUpdate, &Self::Changed);
    Follow(SalePromotionMgr::OnSalePromotionUpdated, &Self::Changed);
    Follow(PowerRankMgr::HandleRankUpdate, &Self::ShowTimeOfRanking);
    season.RenewIfOver();
}

void GameDialogSyntheticalEvent::Disabled()
{
    m_eventId.clear();
    ProviderScreen::Disabled();
}

// Only lists events that are running and that the server has announced.
void GameDialogSyntheticalEvent::Fill(SeasonEventMgr&)
{
    std::vector<SynthetiaclEventItemInfo> buttons;
    for (const ResSyntheticalEventInfo& event : Events())
        if (IsOn(event) && PlayerMgr::Instance().syntheticEvents.contains(event.id))
            buttons.push_back({event.buttonName, event.id, HasNews(event)});
    if (buttons.empty()) return TurnBack();
    const bool isThere = Contains(buttons, m_eventId, &SynthetiaclEventItemInfo::id);
    const std::string first = buttons.front().id;
    btnGrids.Show(std::move(buttons), {.keepPlace = true});
    if (!isThere) RefreshRightView(first);
}

void GameDialogSyntheticalEvent::RefreshRightView(const std::string& event)
{
    const ResSyntheticalEventInfo* row = s_events.Find(event);
    if (event == m_eventId || !row) return;
    m_eventId = event;
    btnGrids->Choose(event);
    titleLable->SetText(Text(row->title));
    const auto show = [](const auto& part, bool isShown) { part->GetObject().SetActive(isShown); };
    show(seasonEvent, row->type == SyntheticalType::Event);
    show(continuePurchase, row->type == CPEvent);
    show(salePromotion, row->type == SalePromotionEvent);
    show(updateText, row->type == UpdateInfo);
    show(viewTexture, row->type == UpdateInfo);
    show(eventNoticeTable, row->type == NoticeInfo);
    for (const Ref<UIWidget>& part : {Ref<UIWidget>(btnRankReward), Ref<UIWidget>(myPowerLabel), Ref<UIWidget>(rankLastTime)})
        show(part, row->type == PowerRank);
    show(powerRank, row->type == PowerRank);
    show(character, !row->textureModel.empty());
    if (!row->textureModel.empty()) character->Show({.name = row->textureModel, .greets = true, .turned = -30});
    if (row->type == UpdateInfo) ShowUpdate(event);
    if (row->type == NoticeInfo) eventNoticeTable.Show(s_news.Rows());
    if (row->type != PowerRank) return;
    powerRank->SetProvider(FindRankingBoard("PowerRank"));
    ShowTimeOfRanking();
    const int power = Me().Get<HeroMgr>().GetTotalMaxPower();
    myPowerLabel->SetText(UIUtility::GetLocal("POWER/MY_POWER") + " " + UIUtility::StatsFormat(power));
}

void GameDialogSyntheticalEvent::ShowUpdate(const std::string& event)
{
    const auto& told = PlayerMgr::Instance().syntheticEvents;
    const auto found = told.find(event);
    if (found == told.end()) return;
    updateText->SetText(Text::Ready(std::string(found->second.text)));
    const float ratio = found->second.aspectRatio > 0 ? float(found->second.aspectRatio) : 0.5f;
    viewTexture->SetSize({viewTexture->Width(), viewTexture->Width() * ratio});
    viewTexture->SetName(found->second.icon);
}

void GameDialogSyntheticalEvent::ShowTimeOfRanking()
{
    rankLastTime->Show(PowerRankMgr::End(), "RANK/RESET_TIME", &Self::RankingEnds);
}
void GameDialogSyntheticalEvent::RankingEnds() { PowerRankMgr::SendPowerRankingReq(PRT_POWER); }
void GameDialogSyntheticalEvent::ShowRewards() { kelmor::Show(UIPowerRankRewards{PowerRankMgr::Rewards()}); }
void GameDialogSyntheticalEvent::TurnBack() { SwitchOut(); }

} // namespace kelmor
