#include "modes/events/SalePromotion.h"

#include "config/Configurations.h"
#include "config/Session.h"
#include "config/SheetTable.h"
#include "engine/draw/Canvas.h"
#include "engine/draw/Theme.h"
#include "net/Pending.h"
#include "player/Price.h"
#include "ui/UIUtility.h"

#include <algorithm>

namespace kelmor
{
using namespace proto;

namespace
{
const SheetTable<ResSalePromotion> kSales{"SalePromotion", &DescribeSale};
const SheetTable<ResSalePromotionTask> kTasks{"SalePromotionCondition", &DescribeSaleTask};
const Setting<int> kInsteadOfTheme{"SalePromotionRewardCountParam", 2};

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
    return IsActive() &&
           std::ranges::find(s->report.tasks, SPT_COMPLETE, &SalePromotionTaskData::state) != s->report.tasks.end();
}

void SalePromotionMgr::HandleSalePromotionRsp(const MsgSalePromotionRsp& answer)
{
    s->report = *answer.salePromotion;
    s->end = Deadline::After(s->report.leftTime);
    OnSalePromotionUpdated();
}

void SalePromotionMgr::HandleSalePromotionReward(const MsgSalePromotionClaimRsp& answer)
{
    ShowGains({.things = ThingsOf(answer.rewards),
               .title = "SALE_PROMOTION_REWARD_CONFIRM_TITLE",
               .desc = "SALE_PROMOTION_REWARD_CONFIRM_DESC"});
}

// ---- requests, one at a time. The next report contains their changes.

void SalePromotionMgr::Ask() { Send<MSG_SALE_PROMOTION_UPDATE_REQ>(); }
void SalePromotionMgr::Claim(int task) { s->deed.Call<MSG_SALE_PROMOTION_CLAIM_REQ>({.taskId = task}); }

// ---- a task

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
    const std::string goal = UIUtility::NumFormat(task->Goal());
    const char* extra = task->haveCityTheme && !info.ownsTheme ? "_EXTRA" : "";
    nameLabel->SetText(Text(task->titleKey + extra, {goal}));
    descLabel->SetText(Text(task->descKey + extra, {UIUtility::NumFormat(std::min(info.done, task->Goal())), goal}));
    rewards.Show(ThingsOf(task->RewardsFor(info.ownsTheme, kInsteadOfTheme)));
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
}

void UIDialogSalePromotion::Enabled()
{
    SetContent();
    SalePromotionMgr::Ask();
}

void UIDialogSalePromotion::SetContent()
{
    const ResSalePromotion* sale = SalePromotionMgr::Current();
    if (!sale || !IsActive()) return;
    const SalePromotionNetwork& report = SalePromotionMgr::Report();
    bigDesc->SetText(Text(sale->desc));
    gemPurchase->SetText(Text("SALE/BOUGHT", {UIUtility::NumFormat(report.gemPurchase)}));
    gemSpend->SetText(Text("SALE/SPENT", {UIUtility::NumFormat(report.gemSpending)}));
    labelCountDown->Show(SalePromotionMgr::End(), "SALE/LEFT", &Self::TimeIsUp);
    std::vector<UISaleTaskInfo> infos;
    for (const SalePromotionTaskData& task : report.tasks)
        if (const ResSalePromotionTask* row = SalePromotionMgr::GetTask(task.id))
            infos.push_back({.id = task.id,
                             .state = task.state,
                             .done = row->gemBuy > 0 ? report.gemPurchase : report.gemSpending,
                             .ownsTheme = task.haveCityTheme});
    tasks.Show(std::move(infos), {.keepPlace = true});
    const int cost = report.nextTierUnlockCost;
    btnUnlock->GetObject().SetActive(cost > 0);
    btnUnlock->SetText(Text("SALE/UNLOCK", {std::to_string(cost)}));
}

void UIDialogSalePromotion::TimeIsUp()
{
    SalePromotionMgr::OnSalePromotionUpdated(); // the festival ground has to do without
    if (GameUI::IsDialogOpened("SalePromotion")) GameUI::CloseDialog("SalePromotion");
}

Process UIDialogSalePromotion::Unlock()
{
    const int cost = SalePromotionMgr::Report().nextTierUnlockCost;
    if (cost > 0 && co_await AskToPay({GameGemCurrency, cost}, "SALE_PROMO_UNLOCK_CONFIRMATION_TITLE",
                                      "SALE_PROMO_UNLOCK_CONFIRMATION_MSG"))
        co_await s->deed.Call<MSG_SALE_PROMOTION_UNLOCK_REQ>();
}

} // namespace kelmor
