#include "modes/events/Purchases.h"

#include "collection/heroes/HeroMgr.h"
#include "collection/heroscreen/HeroDialogs.h"
#include "collection/items/LootMgr.h"
#include "collection/items/Received.h"
#include "config/Configurations.h"
#include "config/Days.h"
#include "config/SheetTable.h"
#include "engine/Find.h"
#include "engine/draw/Canvas.h"
#include "engine/draw/Theme.h"
#include "player/Player.h"
#include "player/Price.h"
#include "shop/PremiumShopMgr.h"
#include "ui/Notices.h"
#include "ui/Tabs.h"
#include "ui/UIUtility.h"

#include <fmt/format.h>

namespace kelmor
{
using namespace proto;

namespace
{
SheetTable<ResContinuousPurchase> s_stages{"ContinuousPurchase", &DescribeContinuousPurchase, {.repeated = Repeated::First}};
SheetTable<ResPurchaseEvent> s_tiers{"PurchaseEvent", &DescribePurchaseEvent, {.repeated = Repeated::First}};
const Setting<std::string> kFinalHero{"ContinuousPurchaseFinalRewards", "Hero_062"};
const Setting<int> kFinalStages{"ContinuousPurchaseFinalRewardCondition", 5}, kPhase{"EveryonePhaseTime", 86400};

struct State
{
    std::optional<ContinuousPurchaseData> row;
    Deadline end;
    Pending claiming;
    PurchaseRecordData totals;
};
Session<State> s;

bool IsWaiting(const ContinuousPurchaseDetailData& stage) { return stage.canClaim && !stage.claimed; }
} // namespace

void ShowPrizes(const std::vector<GameThingInfo>& prizes)
{
    ShowGains({.things = ThingsOf(prizes),
               .title = "SALE_PROMOTION_REWARD_CONFIRM_TITLE",
               .desc = "SALE_PROMOTION_REWARD_CONFIRM_DESC"});
}

// ---- in a row

const ContinuousPurchaseData* ContinuousPurchaseDetailMgr::spData() { return s->row ? &*s->row : nullptr; }
const Deadline& ContinuousPurchaseDetailMgr::End() { return s->end; }

const ResContinuousPurchase& ContinuousPurchaseDetailMgr::GetContinuousPurchaseEventInfo(std::string_view id)
{
    return s_stages.Get(id);
}

bool ContinuousPurchaseDetailMgr::RedDot() { return s->row && std::ranges::any_of(s->row->detailInfo, &IsWaiting); }

Outcome<Answer> ContinuousPurchaseDetailMgr::Claim(const std::string& stage)
{
    return s->claiming.Join<MSG_CONTINUOUS_PURCHASE_CLAIM_REQ>({.id = stage, .finalReward = stage.empty()});
}

void ContinuousPurchaseDetailMgr::HandleContinuousPurchaseRewardRsp(const PushEvent& push)
{
    if (push.continuousPurchasePush->data.Has()) {
        ContinuousPurchaseData& row = s->row.emplace(*push.continuousPurchasePush->data);
        std::ranges::stable_sort(row.detailInfo, {}, [](const auto& stage) { return std::string(stage.id); });
        s->end = row.remainingTime > 0 ? Deadline::After(static_cast<double>(row.remainingTime)) : Deadline();
        OnUpdate();
        Notices::Touch("Events");
    }
    if (push.continuousPurchasePush->isPurchase) return;
    if (GameUI::IsDialogOpened("StorePackage")) GameUI::CloseDialog("StorePackage");
    const auto& rewards = push.continuousPurchasePush->rewards;
    if (rewards.empty()) return;
    ReceivedThings::LogSummonItemReceived(rewards);
    std::vector<GameThingInfo> gains;
    for (const GameThingInfo& reward : rewards) {
        const std::string hero(reward.thing == GameHero ? reward.key : reward.note);
        if (hero.empty() || !HeroMgr::GetDef(hero)) {
            gains.push_back(reward);
        } else { // heroes are shown in person; one that the player already has came as stones
            ReceivedThings::NotifyNewHeroGet(hero, reward.thing != GameHero, reward.count, reward.thing != GameHero);
            if (reward.thing != GameHero) gains.push_back(reward);
        }
    }
    if (!gains.empty()) ShowPrizes(gains);
}

void UIContinuousPurchaseItem::Describe(Type<Self>& type)
{
    type.Parts<&Self::title, &Self::desc, &Self::icon, &Self::claimedMark, &Self::notification>();
}

bool UIContinuousPurchaseItem::Show(const UIContinuousPurchaseInfo& info)
{
    m_info = info;
    const ResContinuousPurchase& row = ContinuousPurchaseDetailMgr::GetContinuousPurchaseEventInfo(info.stage.id);
    title->SetText(Text(row.title));
    desc->SetText(Text(row.desc));
    icon->SetName(row.texture.empty() ? row.icon : row.texture);
    icon->SetGrey(info.stage.claimed);
    claimedMark->GetObject().SetActive(info.stage.claimed);
    notification->GetObject().SetActive(IsWaiting(info.stage));
    Changed();
    return true;
}

void UIContinuousPurchaseItem::Tapped() { kelmor::Show(m_info); }

void UIContinuousPurchaseItem::Draw(Canvas& canvas, const Rect& area) const
{
    theme::PaintSurface(canvas, theme::Surface::Card, area);
    if (IsWaiting(m_info.stage)) canvas.Outline(Shape::Box(area.Grown(-2), theme::kRadius), theme::kGold, 4);
}

void GameDialogContinuousPurchase::Describe(Type<Self>& type)
{
    type.Parts<&Self::labelTime, &Self::grid, &Self::previewer, &Self::labelFinal>();
    type.Button<&Self::btnClaim>(&Self::Claim);
    type.Text<&Self::btnClaim>("MAIL/CLAIM");
    type.Button<&Self::btnPreview>(&Self::ShowHero);
    type.Button<&Self::btnClose>(&Self::Leave);
}

void GameDialogContinuousPurchase::Created()
{
    grid->SetRoom({870, 780});
    grid->perLine = 1;
    On(ContinuousPurchaseDetailMgr::OnUpdate, &Self::SetContent);
}

void GameDialogContinuousPurchase::SetContent()
{
    const ContinuousPurchaseData* row = ContinuousPurchaseDetailMgr::spData();
    if (!row || !IsActive()) return;
    labelTime->Show(ContinuousPurchaseDetailMgr::End(), "MAPTREASURE/ACTIVE_TIME");
    std::vector<UIContinuousPurchaseInfo> stages;
    for (const ContinuousPurchaseDetailData& stage : row->detailInfo) stages.push_back({stage});
    const auto claimed = std::ranges::count_if(row->detailInfo, [](const auto& stage) { return stage.claimed.Get(); });
    grid.Show(std::move(stages), {.keepPlace = true});
    const HeroDef* hero = HeroMgr::GetDef(*kFinalHero);
    previewer->GetObject().SetActive(hero != nullptr);
    if (!hero) return;
    previewer->Show({.name = HeroMgr::GetModel(*hero, 1, HeroMgr::kNoSkin), .greets = true});
    const bool areAllClaimed = claimed >= kFinalStages, isWon = row->canGetFinalReward && areAllClaimed;
    const bool isOwned = Me().Get<HeroMgr>().Find(hero->id) != nullptr; // the server gives stones instead
    labelFinal->SetText(Text(areAllClaimed ? "PURCHASE/CLAIMED"
                             : isOwned     ? "CONTINUOUS/FINAL_REWARD_STONES"
                                           : "CONTINUOUS/FINAL_REWARD_DESC",
                             {UIUtility::GetLocal(hero->DisplayName)}));
    labelFinal->GetObject().SetActive(!isWon);
    btnClaim->GetObject().SetActive(isWon);
}

void GameDialogContinuousPurchase::ShowHero()
{
    const HeroDef* hero = HeroMgr::GetDef(*kFinalHero);
    if (!hero) return;
    const bool isOwned = Me().Get<HeroMgr>().Find(hero->id) != nullptr;
    if (isOwned)
        ShowHeroPreview(hero->id, hero->defaultStarRating);
    else
        ShowHeroPreview(hero->id, hero->defaultStarRating, HeroMgr::maxAbilityLevel);
}

void GameDialogContinuousPurchaseItem::Describe(Type<Self>& type)
{
    type.Parts<&Self::labelTitle, &Self::labelState, &Self::labelTime, &Self::rewards>();
    type.Button<&Self::btnClaim>(&Self::Claim);
    type.Text<&Self::btnClaim>("MAIL/CLAIM");
    type.Button<&Self::btnClose>(&Self::Leave);
    type.On(OnTapOutside_, &Self::Leave);
}

void GameDialogContinuousPurchaseItem::Fill(const UIContinuousPurchaseInfo& info)
{
    const ContinuousPurchaseDetailData& stage = info.stage;
    const bool isClosed = stage.claimed || (stage.canClaim.Has() && !stage.canClaim);
    labelTitle->SetText(Text("CONTINUOUSPURCHASE/PURCHASE_ITEM_TITLE"));
    labelState->SetText(Text(stage.claimed ? "CONTINUOUSPURCHASE/PURCHASE_CLAIMED_REWARD_DESC"
                                           : "CONTINUOUSPURCHASE/PURCHASE_CAN_CLAIM_REWARD_DESC"));
    labelState->GetObject().SetActive(isClosed);
    btnClaim->GetObject().SetActive(!isClosed);
    labelTime->Show(stage.remainingTime <= kPhase ? Deadline::After(static_cast<double>(stage.remainingTime)) : Deadline(),
                    "TIME_LEFT");
    rewards.Show(
        LootMgr::GetCombatRewardsFromLoots(ContinuousPurchaseDetailMgr::GetContinuousPurchaseEventInfo(stage.id).loot));
}

void GameDialogContinuousPurchaseItem::Claim()
{
    const std::string stage(Info().stage.id);
    if (!stage.empty()) ContinuousPurchaseDetailMgr::Claim(stage);
    Reply(true);
}

// ---- of one day

const PurchaseRecordData& PurchaseEventMgr::purchaseRecord() { return s->totals; }
const std::vector<ResPurchaseEvent>& PurchaseEventMgr::Tiers() { return s_tiers.Rows(); }
double PurchaseEventMgr::GetDailyCashSpent() { return s->totals.dailyCashSpent / 100.0; }

PurchaseEventItemState PurchaseEventMgr::GetPurchaseEventStats(const ResPurchaseEvent& tier)
{
    using enum PurchaseEventItemState;
    if (tier.type != PET_DAILY) return Unknown;
    const auto& claimed = s->totals.dailyRewardRecord;
    if (Contains(claimed, tier.id)) return Claimed;
    return GetDailyCashSpent() >= tier.condition ? CanClaim : NotClaim;
}

bool PurchaseEventMgr::RedDotDaily()
{
    return std::ranges::any_of(
        Tiers(), [](const ResPurchaseEvent& tier) { return GetPurchaseEventStats(tier) == PurchaseEventItemState::CanClaim; });
}

void PurchaseEventMgr::HandlePurchaseRecordRsp(const PurchaseRecordData& record)
{
    s->totals = record;
    onRefreshDialog();
}

Outcome<Answer> PurchaseEventMgr::Claim(PurchaseEventType type, const std::string& tier)
{
    return s->claiming.Join<MSG_PURCHASE_EVENT_GET_REWARD_REQ>({.type = type, .id = tier});
}

void PurchaseEventMgr::HandleClaimRewardsRsp(const MsgPurchaseEventGetRewardRsp& answer)
{
    HandlePurchaseRecordRsp(answer.purchaseRecord.Get());
    ReceivedThings::LogSummonItemReceived(answer.rewards);
    ShowPrizes(answer.rewards);
}

void UIPurchaseEventItem::Describe(Type<Self>& type)
{
    type.Parts<&Self::desc, &Self::progress, &Self::rewards>();
    type.Button<&Self::btnClaim>(&Self::Tap);
}

bool UIPurchaseEventItem::Show(const UIPurchaseEventInfo& info)
{
    using enum PurchaseEventItemState;
    m_info = info;
    Changed();
    btnClaim->GetObject().SetActive(info.state != Unknown);
    btnClaim->SetText(Text(info.state == Claimed    ? "PURCHASE/CLAIMED"
                           : info.state == CanClaim ? "PURCHASE/CAN_CLAIM"
                                                    : "PURCHASE/PURCHASE"));
    btnClaim->SetRole(info.state == CanClaim ? ButtonRole::Main : ButtonRole::Usual);
    btnClaim->SetClickable(info.state != Claimed);
    const ResPurchaseEvent* tier = s_tiers.Find(info.id);
    if (!tier) return true;
    desc->SetText(Text(tier->desc, {std::to_string(tier->condition)}));
    progress->SetText(
        fmt::format("{:.12g} / {}", tier->type == PET_DAILY ? PurchaseEventMgr::GetDailyCashSpent() : 0.0, tier->condition));
    std::vector<Thing> things;
    for (const SheetThing& reward : tier->rewards) {
        things.push_back(ThingOf(reward.Info()));
        if (reward.id.find("Skin_") != std::string::npos) things.back().colorRank = 4;
    }
    rewards.Show(std::move(things));
    return true;
}

void UIPurchaseEventItem::Tap()
{
    if (m_info.state == PurchaseEventItemState::CanClaim) return SendUp(HandleClaimRewards_, m_info.id);
    if (m_info.state == PurchaseEventItemState::NotClaim) SendUp(OnSpendMore_);
}

void UIPurchaseEventItem::Draw(Canvas& canvas, const Rect& area) const
{
    theme::PaintSurface(canvas, theme::Surface::Card, area);
    if (m_info.state == PurchaseEventItemState::CanClaim)
        canvas.Outline(Shape::Box(area.Grown(-2), theme::kRadius), theme::kGold, 4);
}

void UIDialogPurchaseEvent::Describe(Type<Self>& type)
{
    type.Text<&Self::labelTitle>("PURCHASE/PURCHASE_EVENT_TITLE");
    type.Part<&Self::tabDaily>(IsTab("daily"));
    type.Part<&Self::tabSecular>(IsTab("secular"));
    type.Text<&Self::tabDaily>("PURCHASE/TODAY");
    type.Text<&Self::tabSecular>("PURCHASE/EVER");
    type.Parts<&Self::labelTime, &Self::grid>();
    type.Button<&Self::btnClose>(&Self::Leave);
    type.On(OnTabFilterChanged_, &Self::OnTabFilterChanged);
    type.On(HandleClaimRewards_, &Self::Claim);
    type.On(OnSpendMore_, &Self::SpendMore);
}

void UIDialogPurchaseEvent::Created()
{
    grid->SetRoom({880, 560});
    grid->perLine = 1;
    On(PurchaseEventMgr::onRefreshDialog, &Self::RefreshContent);
}

void UIDialogPurchaseEvent::OnOpen(const Passby&)
{
    const auto has = [](PurchaseEventType type) { return Contains(PurchaseEventMgr::Tiers(), type, &ResPurchaseEvent::type); };
    for (const Ref<UIToggle>& tab : {tabDaily, tabSecular}) tab->GetObject().SetActive(has(PET_DAILY) && has(PET_SECULAR));
    GetObject().GetOrAdd<TabManager>().SwitchToTab(m_type == PET_SECULAR ? "secular" : "daily", false);
    RefreshContent();
    Ask();
}

// After this request the server also sends changes.
void UIDialogPurchaseEvent::Ask() { Send<MSG_PURCHASE_EVENT_UPDATE_REQ>(); }

void UIDialogPurchaseEvent::SpendMore()
{
    Leave(); // it would cover the shop
    PremiumShopMgr::Instance().OpenShop("packages", "purchase_event");
}

void UIDialogPurchaseEvent::OnTabFilterChanged(const std::string& filter)
{
    m_type = filter == "secular" ? PET_SECULAR : PET_DAILY;
    RefreshContent();
}

void UIDialogPurchaseEvent::RefreshContent()
{
    labelTime->Show(m_type == PET_DAILY ? Deadline::After(UserDays().Left()) : Deadline(), "PURCHASE/RESET_TIME", &Self::Ask);
    std::vector<UIPurchaseEventInfo> rows;
    for (const ResPurchaseEvent& tier : PurchaseEventMgr::Tiers())
        if (const auto state = PurchaseEventMgr::GetPurchaseEventStats(tier);
            tier.type == m_type && state != PurchaseEventItemState::Unknown)
            rows.push_back({tier.id, state});
    grid.Show(std::move(rows), {.keepPlace = true});
}

} // namespace kelmor
