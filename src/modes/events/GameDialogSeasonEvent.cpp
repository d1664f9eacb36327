#include "modes/events/GameDialogSeasonEvent.h"

#include "collection/heroscreen/HeroDialogs.h"
#include "collection/troops/TroopTables.h"
#include "config/Configurations.h"
#include "engine/draw/Canvas.h"
#include "engine/draw/Theme.h"
#include "ui/UIUtility.h"

#include <fmt/format.h>

namespace kelmor
{
using namespace proto;

namespace
{
const Setting<std::string> kFinalReward{"SeasonEventHeroRewards", "Troop_Raptor_C"};
const Setting<int> kFinalPoints{"SeasonClaimFinalRewordPoint", 1400};

SeasonEventMgr& Season() { return SeasonEventMgr::Instance(); }

// Heroes of the highest rank need no more items, so a mission about ranks can't go on.
bool CanGoOn(const std::vector<const ResSeasonEventInfo*>& nodes)
{
    return !Contains(nodes, GAME_EVENT_TYPE_PROMOTEHEROES, &ResSeasonEventInfo::condition) ||
           std::ranges::any_of(Me().Get<HeroMgr>().ReadyHeroes(),
                               [](const HeroMgr::Entry& hero) { return hero->info.colorRank < HERO_MAX_COLOR; });
}

// Missions in the sheet's order; unfolded ones with their nodes.
std::vector<SeasonEventItemInfo> LinesOf(const std::set<int>& unfolded)
{
    std::vector<SeasonEventItemInfo> lines;
    for (const resEventMission& mission : SeasonEventMgr::Missions()) {
        const auto nodes = SeasonEventMgr::NodesOf(mission.missionId);
        if (nodes.empty()) continue;
        SeasonEventItemInfo head{.mission = mission.missionId,
                                 .conditionLoc = mission.missionDesc,
                                 .icon = mission.icon,
                                 .showMore = unfolded.contains(mission.missionId)};
        std::vector<SeasonEventItemInfo> more;
        const auto add = [&](const ResSeasonEventInfo& node, int progress, bool isClaimed, bool leads) {
            more.push_back({.mission = mission.missionId,
                            .conditionLoc = node.claimDesc,
                            .node = node.id,
                            .starCount = node.starCount,
                            .activeness = node.activeness,
                            .myProgress = progress,
                            .needProgress = node.conditionCount,
                            .claimed = isClaimed,
                            .useTutorial = leads});
        };
        for (const ResSeasonEventInfo* node : nodes) {
            head.totalCount += node->activeness;
            if (const SeasonNode* current = Season().FindNode(node->id)) {
                const bool isDone = !current->claimed && current->progress >= node->conditionCount;
                head.hasNews |= isDone;
                if (!current->claimed || !Season().InRecord(node->id)) add(*node, current->progress, false, !isDone);
            } else {
                head.count += node->activeness;
            }
        }
        if (head.count < head.totalCount && !head.hasNews && !CanGoOn(nodes)) continue;
        if (more.empty() && Season().InRecord(nodes.back()->id)) // the last one shows that all are finished
            add(*nodes.back(), nodes.back()->conditionCount, true, false);
        lines.push_back(std::move(head));
        if (lines.back().showMore) std::ranges::move(more, std::back_inserter(lines));
    }
    return lines;
}
} // namespace

// ---- a milestone

void UISeasonClaimButton::Describe(Type<Self>& type)
{
    type.Parts<&Self::claim, &Self::claimed, &Self::activenessVal, &Self::rewardCount>();
}

bool UISeasonClaimButton::Show(const SeasonClaimInfo& info)
{
    m_info = info;
    SetName("Season_" + info.name);
    SetClickable(info.canClaim);
    claim->SetName(info.claimIcon);
    claimed->GetObject().SetActive(info.claimed);
    activenessVal->SetText(Text("SEASON/NEED_POINT", {std::to_string(info.needActiveness)}));
    rewardCount->SetText(info.rewardCount > 1 ? UIUtility::NumFormat(info.rewardCount) : std::string());
    Changed();
    return true;
}

void UISeasonClaimButton::Tapped() { Season().ClaimMilestone(m_info.name); }

void UISeasonClaimButton::Draw(Canvas& canvas, const Rect& area) const
{
    theme::PaintSurface(canvas, theme::Surface::Card, area);
    if (m_info.canClaim) canvas.Outline(Shape::Box(area.Grown(-2), theme::kRadius), theme::kGold, 5);
}

// ---- a line

void UISeasonEventItem::Describe(Type<Self>& type) { type.Parts<&Self::top, &Self::count, &Self::btn_more, &Self::icon>(); }

const TypeInfo& UISeasonEventItem::CellFor(const SeasonEventItemInfo& line)
{
    return line.node.empty() ? TypeOf<UISeasonEventItem>() : TypeOf<UISeasonMoreItem>();
}

bool UISeasonEventItem::Show(const SeasonEventItemInfo& line)
{
    m_info = line;
    SetName("SeasonMission_" + std::to_string(line.mission));
    top->SetText(line.conditionLoc);
    icon->SetName(line.icon);
    count->SetText(line.totalCount < 1
                       ? std::string()
                       : fmt::format("{}/{} {}", line.count, line.totalCount, UIUtility::GetLocal("PURCHASE/SEASON_POINT")));
    btn_more->SetText(std::string(line.showMore ? "−" : "+"));
    Changed();
    return true;
}

void UISeasonEventItem::Tapped() { SendUp(RememberMoreIndex_, m_info.mission); }

void UISeasonEventItem::Draw(Canvas& canvas, const Rect& area) const
{
    theme::PaintSurface(canvas, m_info.node.empty() ? theme::Surface::Card : theme::Surface::Inset, area);
    if (m_info.hasNews) canvas.Outline(Shape::Box(area.Grown(-2), theme::kRadius), theme::kGold, 4);
}

void UISeasonMoreItem::Describe(Type<Self>& type)
{
    type.Parts<&Self::labelDesc, &Self::activeness, &Self::stars>();
    type.Text<&Self::claimedLabel>("PURCHASE/ALREADY_FINISHED");
    type.Button<&Self::tutorialBtn>(&Self::GoThere);
    type.Text<&Self::tutorialBtn>("PURCHASE/GO_FINISH");
}

bool UISeasonMoreItem::Show(const SeasonEventItemInfo& line)
{
    m_info = line;
    const std::string progress =
        line.needProgress < 2 ? std::string() : fmt::format(" ({}/{})", line.myProgress, line.needProgress);
    labelDesc->SetText(UIUtility::GetLocal(line.conditionLoc) + progress);
    activeness->SetText(fmt::format("+{} {}", line.activeness, UIUtility::GetLocal("PURCHASE/SEASON_POINT")));
    stars->GetObject().SetActive(line.starCount > 0);
    stars->SetStars(line.starCount);
    claimedLabel->GetObject().SetActive(line.claimed);
    tutorialBtn->GetObject().SetActive(line.useTutorial);
    tutorialBtn->SetName("SeasonGo_" + line.node);
    SetClickable(false);
    Changed();
    return true;
}

// ---- all of it

void GameDialogSeasonEvent::Describe(Type<Self>& type)
{
    type.Text<&Self::eventDes>("PURCHASE/SEASON_DES");
    type.Parts<&Self::currentActivenessVal, &Self::claimHeroLabel, &Self::leftTime, &Self::claimBtnGrid, &Self::dailyGrid,
               &Self::previewer>();
    type.Button<&Self::btnClaimHero>(&Self::HandleOnClaimHeroClick, "SeasonFinal");
    type.Button<&Self::previewerInfo>(&Self::HandlePreviewerInfoClick);
    type.On(RememberMoreIndex_, &Self::RememberMoreIndex);
    type.On(OnEventItemShowClick_, &Self::OnEventItemShowClick);
}

void GameDialogSeasonEvent::Created()
{
    claimBtnGrid->movement = UIScrollView::Movement::Horizontal;
    claimBtnGrid->SetRoom({870, 168});
    dailyGrid->SetRoom({870, 515}); // a part of a line shows that there are more
    dailyGrid->gap = 8;
    dailyGrid->perLine = 1;
    On(Season().OnCurrenEventUpdate, &Self::SetInfo);
}

void GameDialogSeasonEvent::Enabled() { SetInfo(); }

void GameDialogSeasonEvent::SetInfo()
{
    if (!IsActive()) return;
    currentActivenessVal->SetText(Text("PURCHASE/CURRENT_ACTIVENESS", {std::to_string(Season().GetCurrentActiveness())}));
    leftTime->Show(Season().End(), "PURCHASE/RESET_TIME");
    CreateClaimButton();
    ShowFinalReward();
    CreateDailyMission();
}

void GameDialogSeasonEvent::CreateClaimButton()
{
    std::vector<SeasonClaimInfo> milestones;
    for (const ResSeasonEventInfo& row : SeasonEventMgr::Milestones()) {
        const bool isTaken = Season().InRecord(row.id);
        milestones.push_back(
            {.name = row.id,
             .claimIcon = row.icon,
             .needActiveness = row.requirementCount,
             .rewardCount = row.rewards.empty() ? 1 : row.rewards.front().count,
             .canClaim = Season().GetCurrentActiveness() >= row.requirementCount && !isTaken && row.type == SET_TOTAL,
             .claimed = isTaken});
    }
    claimBtnGrid.Show(std::move(milestones), {.keepPlace = true});
}

void GameDialogSeasonEvent::CreateDailyMission() { dailyGrid.Show(LinesOf(m_unfolded), {.keepPlace = true}); }

void GameDialogSeasonEvent::ShowFinalReward()
{
    const TroopOverrideData& troop = GetTroopOverrideData(*kFinalReward);
    const bool isKnown = !troop.Name.empty();
    previewer->GetObject().SetActive(isKnown);
    previewerInfo->GetObject().SetActive(isKnown);
    const bool isReached = Season().GetCurrentActiveness() >= kFinalPoints, isTaken = Season().AlreadyClaimFinalReward();
    claimHeroLabel->GetObject().SetActive(isKnown && !isReached);
    btnClaimHero->GetObject().SetActive(isReached);
    btnClaimHero->SetText(Text(isTaken ? "SALE_PROMOTION_CLAIMED" : "MAIL/CLAIM"));
    btnClaimHero->SetClickable(!isTaken);
    if (!isKnown) return;
    previewer->Show({.name = troop.GetCombatModel(false, true), .greets = true});
    claimHeroLabel->SetText(
        Text("PURCHASE/SEASON_FINAL_REWARD", {std::to_string(kFinalPoints), UIUtility::GetLocal(troop.LocTagName)}));
}

void GameDialogSeasonEvent::RememberMoreIndex(const int& mission)
{
    const bool folds = m_unfolded.erase(mission) > 0;
    if (!folds) m_unfolded.insert(mission);
    CreateDailyMission();
    if (folds) return;
    // The tasks must be in view, or the list scrolls to them.
    const auto& lines = dailyGrid->Records();
    const auto first = static_cast<int>(std::ranges::find(lines, mission, &SeasonEventItemInfo::mission) - lines.begin());
    const auto count = static_cast<float>(std::ranges::count(lines, mission, &SeasonEventItemInfo::mission));
    const UISeasonEventItem* head = dailyGrid->Cell(first);
    if (!head) return;
    const float top = head->GetObject().LocalPosition().y + head->Height() / 2;
    if (top - count * (head->Height() + dailyGrid->gap) < dailyGrid->Frame().FinalClip().bottom) dailyGrid->ScrollTo(first);
}

void GameDialogSeasonEvent::OnEventItemShowClick(const std::string& node) { Season().EventQuicklyStart(node); }

// The button is disabled during the request and enabled again after a refusal.
Process GameDialogSeasonEvent::HandleOnClaimHeroClick()
{
    if (Season().GetCurrentActiveness() < kFinalPoints) {
        Toast("PURCHASE/NOT_ENOUGH_ACTIVENESS", MessageType::Warning);
        co_return;
    }
    btnClaimHero->SetClickable(false);
    if (!co_await Season().ClaimFinalReward(*kFinalReward)) btnClaimHero->SetClickable(true);
}

void GameDialogSeasonEvent::HandlePreviewerInfoClick()
{
    const TroopOverrideData& troop = GetTroopOverrideData(*kFinalReward);
    ShowTroopPreview(troop.Name, troop.DefaultStarRating);
}

} // namespace kelmor
