#include "modes/events/SalePromotion.h"

#include "config/Configurations.h"
#include "config/Session.h"
#include "config/SheetTable.h"
#include "engine/Find.h"
#include "engine/Preferences.h"
#include "engine/draw/Canvas.h"
#include "engine/draw/Theme.h"
#include "modes/events/Purchases.h"
#include "net/Pending.h"
#include "player/PayWhile.h"
#include "ui/UIUtility.h"
#include "ui/Waiting.h"

namespace kelmor
{
using namespace proto;

namespace
{
const SheetTable<ResSalePromotion> kSales{"SalePromotion", &DescribeSale};
const SheetTable<ResSalePromotionTask> kTasks{"SalePromotionCondition", &DescribeSaleTask};
const Setting<int> kInsteadOfTheme{"SalePromotionRewardCountParam", 2};
constexpr const char *kTheme = "SalePromotionTheme", *kThemeEnd = "SalePromotionThemeEnd"; // preferences

struct State
{
    SalePromotionNetwork report;
    Deadline end;
    Pending deed;
};
Session<State> s;
} // namespace

// ---- state

const SalePromotionNetwork& SalePromotionMgr::Report() { return s->report; }
const Deadline& SalePromotionMgr::End() { return s->end; }
bool SalePromotionMgr::IsActive() { return s->end && !s->end.HasPassed() && kSales.Find(s->report.id); }
const ResSalePromotion* SalePromotionMgr::Current() { return IsActive() ? kSales.Find(s->report.id) : nullptr; }
const ResSalePromotionTask* SalePromotionMgr::GetTask(int id) { return kTasks.Find(id); }
bool SalePromotionMgr::HasUnClaimedTask()
{
    return IsActive() && Contains(s->report.tasks, SPT_COMPLETE, &SalePromotionTaskData::state);
}

void SalePromotionMgr::HandleSalePromotionRsp(const MsgSalePromotionRsp& answer)
{
    s->report = *answer.salePromotion;
    s->end = Deadline::After(s->report.leftTime);
    KeepTheme();
    OnSalePromotionUpdated();
}

void SalePromotionMgr::KeepTheme()
{
    const ResSalePromotion* sale = Current();
    if (sale && !sale->theme.empty()) {
        Preferences::SetText(kTheme, sale->theme);
        Preferences::SetInt(kThemeEnd, KUtility::NowSecond() + s->report.leftTime);
    } else {
        Preferences::Delete(kTheme);
        Preferences::Delete(kThemeEnd);
    }
    Preferences::Save();
}

std::string SalePromotionMgr::Theme()
{
    return KUtility::NowSecond() < Preferences::GetInt(kThemeEnd) ? Preferences::GetText(kTheme) : std::string();
}

void SalePromotionMgr::HandleSalePromotionReward(const MsgSalePromotionClaimRsp& answer)
{
    ShowPrizes(answer.rewards);
    Ask();
}

// ---- requests. The next report contains their changes.

void SalePromotionMgr::Ask() { Send<MSG_SALE_PROMOTION_UPDATE_REQ>(); }
void SalePromotionMgr::Claim(int task) { s->deed.Join<MSG_SALE_PROMOTION_CLAIM_REQ>({.taskId = task}); }

// ---- a task

// What the task asks for.
static Text AimOf(const ResSalePromotionTask& task, bool ownsTheme)
{
    const std::vector<Thing> things = ThingsOf(task.RewardsFor(ownsTheme, kInsteadOfTheme));
    const Thing first = things.empty() ? Thing() : things.front();
    const char* extra = task.haveCityTheme && !ownsTheme ? "_EXTRA" : "";
    return {task.descKey + extra,
            {UIUtility::NumFormat(task.Goal()), UIUtility::GetLocal(first.name), UIUtility::NumFormat(first.count)}};
}

void UIDialogSalePromotionTierItem::Describe(Type<Self>& type)
{
    type.Parts<&Self::nameLabel, &Self::descLabel, &Self::rewards>();
    type.Button<&Self::claimBtn>(&Self::Claim);
}

bool UIDialogSalePromotionTierItem::Show(const UISaleTaskInfo& info)
{
    const ResSalePromotionTask* task = SalePromotionMgr::GetTask(info.id);
    if (!task) return false;
    m_info = info;
    std::vector<Thing> things = ThingsOf(task->RewardsFor(info.ownsTheme, kInsteadOfTheme));
    for (Thing& thing : things)
        if (thing.id.find("Skin_") != std::string::npos) {
            thing.isHideFrame = false;
            thing.colorRank = 4;
        }
    const Thing first = things.empty() ? Thing() : things.front();
    const std::string count = UIUtility::NumFormat(first.count), what = UIUtility::GetLocal(first.name);
    const char* extra = task->haveCityTheme && !info.ownsTheme ? "_EXTRA" : "";
    const bool isOpen = info.state != SPT_COMPLETE && info.state != SPT_CLAIMED;
    nameLabel->SetText(Text(task->titleKey + extra, {count, what}));
    nameLabel->GetObject().SetLocalPosition({nameLabel->GetObject().LocalPosition().x, isOpen ? 24.0f : 0.0f, 0});
    descLabel->SetText(AimOf(*task, info.ownsTheme));
    descLabel->GetObject().SetActive(isOpen);
    rewards.Show(std::move(things));
    claimBtn->SetName("SaleClaim_" + std::to_string(info.id));
    claimBtn->GetObject().SetActive(info.state == SPT_COMPLETE || info.state == SPT_CLAIMED);
    claimBtn->SetText(Text(info.state == SPT_CLAIMED ? "SALE_PROMOTION_CLAIMED" : "MAIL/CLAIM"));
    claimBtn->SetRole(info.state == SPT_COMPLETE ? ButtonRole::Main : ButtonRole::Usual);
    claimBtn->SetClickable(info.state == SPT_COMPLETE);
    claimBtn->PaintDisabled(info.state == SPT_CLAIMED);
    Changed();
    return true;
}

void UIDialogSalePromotionTierItem::Draw(Canvas& canvas, const Rect& area) const
{
    theme::PaintSurface(canvas, theme::Surface::Card, area);
}

// ---- the view

void UIDialogSalePromotion::Describe(Type<Self>& type)
{
    type.Parts<&Self::bigDesc, &Self::gemPurchase, &Self::gemSpend, &Self::labelCountDown, &Self::tasks>();
    type.Button<&Self::btnUnlock>(&Self::Unlock, "SaleUnlock");
    type.Button<&Self::closeBtn>(&Self::Leave);
    type.On(OnTapOutside_, &Self::Leave);
}

void UIDialogSalePromotion::Created()
{
    tasks->SetRoom({1300, 620});
    tasks->perLine = 1;
    On(SalePromotionMgr::OnSalePromotionUpdated, &Self::SetContent);
    On(GameUI::OnResourceUpdate, &Self::ShowUnlock);
}

void UIDialogSalePromotion::Enabled()
{
    SetContent();
    if (SalePromotionMgr::IsActive()) SalePromotionMgr::Ask();
}

void UIDialogSalePromotion::SetContent()
{
    const ResSalePromotion* sale = SalePromotionMgr::Current();
    if (!sale || !IsActive()) return;
    const SalePromotionNetwork& report = SalePromotionMgr::Report();
    bigDesc->SetText(Text(sale->desc, {sale->endTime.substr(0, sale->endTime.find(' '))}));
    gemPurchase->SetText(Text("SALE/BOUGHT", {UIUtility::ThousandStatsFormat(report.gemPurchase)}));
    gemSpend->SetText(Text("SALE/SPENT", {UIUtility::ThousandStatsFormat(report.gemSpending)}));
    labelCountDown->Show(SalePromotionMgr::End(), "MAPTREASURE/ACTIVE_TIME", &Self::TimeIsUp);
    std::vector<UISaleTaskInfo> infos;
    for (const SalePromotionTaskData& task : report.tasks)
        if (SalePromotionMgr::GetTask(task.id))
            infos.push_back({.id = task.id, .state = task.state, .ownsTheme = task.haveCityTheme});
    tasks.Show(std::move(infos), {.keepPlace = true});
    ShowUnlock();
}

void UIDialogSalePromotion::ShowUnlock()
{
    const int cost = SalePromotionMgr::Report().nextTierUnlockCost;
    btnUnlock->GetObject().SetActive(cost > 0);
    btnUnlock->SetText(Text("SALE/UNLOCK", {std::to_string(cost)}));
    btnUnlock->PaintDisabled(!Price{GameGemCurrency, cost}.IsHeld()); // a tap then offers more
}

void UIDialogSalePromotion::TimeIsUp()
{
    SalePromotionMgr::OnSalePromotionUpdated(); // the festival ground has to do without
    if (GameUI::IsDialogOpened("SalePromotion")) GameUI::CloseDialog("SalePromotion");
}

// The tasks that the next payment opens, one per line.
static std::string LockedAims()
{
    std::string lines, tier;
    for (const ResSalePromotionTask& task : kTasks) {
        if (Contains(SalePromotionMgr::Report().tasks, task.id, &SalePromotionTaskData::id)) continue;
        if (tier.empty()) tier = task.tierTag;
        if (task.tierTag == tier) lines += "\n" + AimOf(task, false).Shown();
    }
    return lines;
}

Process UIDialogSalePromotion::Unlock()
{
    const int cost = SalePromotionMgr::Report().nextTierUnlockCost;
    const auto isOffered = [cost] {
        return SalePromotionMgr::IsActive() && SalePromotionMgr::Report().nextTierUnlockCost == cost;
    };
    if (cost > 0 &&
        co_await AskToPayWhile(isOffered, {GameGemCurrency, cost}, "SALE_PROMO_UNLOCK_CONFIRMATION_TITLE",
                               Text("SALE_PROMO_UNLOCK_CONFIRMATION_MSG", {LockedAims()})) &&
        co_await Covered(s->deed.Call<MSG_SALE_PROMOTION_UNLOCK_REQ>()))
        SalePromotionMgr::Ask();
}

} // namespace kelmor
