#include "shop/PromotionShopMgr.h"

#include "config/ServerTime.h"
#include "config/SheetTable.h"
#include "engine/draw/Canvas.h"
#include "engine/draw/Theme.h"
#include "modes/campaign/Guides.h"
#include "player/Lock.h"
#include "player/PlayerMgr.h"
#include "shop/OfferRows.h"
#include "ui/UIUtility.h"
#include "ui/hud/GameUICommon.h"

#include <map>

namespace kelmor
{

namespace
{
const Lock kOpen{.nodeSetting = "EmporiumUnlock"};
const SheetTable<ResTimelyTrigger> kTimely{"TimelyTrigger", &DescribeTimelyTrigger};

// Something of it can still be had.
bool IsThere(const std::string& package)
{
    const ResPremiumPackage* row = PremiumShopMgr::GetPremiumPackage(package);
    return row && PremiumShopMgr::Instance().Left(*row) != 0;
}
bool IsFree(const std::string& package)
{
    const ResPremiumPackage* row = PremiumShopMgr::GetPremiumPackage(package);
    return row && row->price < 1 && IsThere(package);
}

int SecondsLeft(const ResCampaignTrigger& trigger)
{
    const Player* player = PlayerMgr::GetLocalPlayer();
    const auto fired =
        player ? player->campaignFinishTriggers.find(trigger.id) : decltype(player->campaignFinishTriggers.end()){};
    if (!player || fired == player->campaignFinishTriggers.end()) return 0;
    return static_cast<int>(fired->second / 1000 + std::lround(trigger.activeHour * 3600) - KUtility::NowSecond());
}
} // namespace

// ---- the bar

void PromotionShopMgr::Launch()
{
    if (GameUICommon* hud = GameUICommon::Current()) hud->SetCommonPromotion(&Instance());
    const Player* player = PlayerMgr::GetLocalPlayer();
    if (kOpen.IsOpen() && player && !player->campaignFinishTriggers.empty())
        PremiumShopMgr::Instance().SendPremiumShopUpdateReq(); // what he has bought of them
}

void PromotionShopMgr::Created()
{
    On(Player::OnCampaignTrigger, &Self::Triggered);
    On(PremiumShopMgr::Instance().PremiumDataReady, &Self::Changed);
}

void PromotionShopMgr::Triggered() { Changed(); }

std::vector<UICommonBuffInfo> PromotionShopMgr::GetBuffs()
{
    std::vector<UICommonBuffInfo> offers;
    const Player* player = PlayerMgr::GetLocalPlayer();
    if (!player || !kOpen.IsOpen()) return offers;
    for (const auto& [id, time] : std::map(player->campaignFinishTriggers.begin(), player->campaignFinishTriggers.end())) {
        const ResCampaignTrigger* trigger = CampaignTriggerMgr::GetInfo(id);
        if (!trigger || (!IsThere(trigger->activePackageId1) && !IsThere(trigger->activePackageId2))) continue;
        const int left = SecondsLeft(*trigger);
        if (left <= 0) continue;
        offers.push_back({.Id = "PVE_" + std::to_string(id),
                          .icon = trigger->icon,
                          .leftTime = left,
                          .locDesc = trigger->title,
                          .redDot = IsFree(trigger->activePackageId1) || IsFree(trigger->activePackageId2),
                          .showIconFrame = true,
                          .enterCallback = [id = id](const std::string&) { Instance().OpenPveShop(id); }});
    }
    const Days clock = UserDays();
    for (const ResTimelyTrigger& timely : kTimely) {
        const auto days = timely.DaysLeft(clock);
        if (!days || !IsThere(timely.activePackage)) continue;
        offers.push_back({.Id = "TT_" + timely.activePackage,
                          .icon = timely.icon,
                          .leftTime = *days * 86'400 + clock.Left(),
                          .locDesc = PremiumShopMgr::GetPremiumPackage(timely.activePackage)->name,
                          .showIconFrame = true,
                          .enterCallback = [package = timely.activePackage](const std::string&) {
                              PremiumShopMgr::Instance().ShowDetail(package);
                          }});
    }
    return offers;
}

void PromotionShopMgr::OpenPveShop(int id)
{
    const ResCampaignTrigger* trigger = CampaignTriggerMgr::GetInfo(id);
    const int left = trigger ? SecondsLeft(*trigger) : 0;
    if (left <= 0) return;
    ShowDialog("PromotionNew", UIPromotionPackagesInfo{.title = trigger->title,
                                                       .packages = {trigger->activePackageId1, trigger->activePackageId2},
                                                       .end = Deadline::After(left)});
}

// ---- the dialog

void UIPromotionPackage::Describe(Type<Self>& type)
{
    type.Parts<&Self::itemIcon, &Self::packageTitle, &Self::packageDesc, &Self::sellOutTran, &Self::packageRoot,
               &Self::labelPrice>();
    type.Text<&Self::sellOutTran>("STORE/SOLD_OUT");
    type.Button<&Self::btnBuy>(&Self::Buy);
}

void UIPromotionPackage::Created()
{
    packageRoot->SetRoom({460, 112});
    packageRoot->centered = true;
}

bool UIPromotionPackage::Show(const UIStoreItemPremiumDetail& detail)
{
    m_id = detail.id;
    m_forWhom = detail.heroId;
    btnBuy->SetName("Buy_" + detail.id);
    UIUtility::SetImage(*itemIcon, detail.icon);
    packageTitle->SetText(detail.name);
    packageDesc->SetText(detail.desc);
    packageRoot.Show(detail.itemList);
    const bool isThere = detail.inStock != 0, isFree = detail.price.amount < 1;
    sellOutTran->GetObject().SetActive(!isThere);
    btnBuy->GetObject().SetActive(isThere);
    btnBuy->GetObject().SetLocalPosition({isFree ? 0.0f : 100.0f, btnBuy->GetObject().LocalPosition().y, 0});
    btnBuy->SetText(Text(isFree ? "PREMIUM/FREE_TAG_DETAIL" : "STORE/BUY"));
    btnBuy->PaintDisabled(!detail.price.IsHeld());
    labelPrice->GetObject().SetActive(isThere && !isFree);
    labelPrice->Show(detail.price);
    return true;
}

void UIPromotionPackage::Buy() { PremiumShopMgr::Instance().BuyItem(m_id, m_forWhom); }
void UIPromotionPackage::Draw(Canvas& canvas, const Rect& area) const
{
    theme::PaintSurface(canvas, theme::Surface::Card, area);
}

void GameDialogPromotionNew::Describe(Type<Self>& type)
{
    type.Parts<&Self::title, &Self::lastTime, &Self::packageList>();
    type.Button<&Self::BtnClose>(&Self::Leave);
    type.On(OnTapOutside_, &Self::Leave);
}

void GameDialogPromotionNew::Created()
{
    packageList->SetRoom({1040, 600});
    packageList->centered = true;
    On(PremiumShopMgr::Instance().PremiumDataReady, &Self::ShowPackages);
}

void GameDialogPromotionNew::Fill(const UIPromotionPackagesInfo& info)
{
    title->SetText(info.title);
    lastTime->Show(info.end, "PREMIUM/ENDS_IN", &Self::Leave);
    ShowPackages();
}

void GameDialogPromotionNew::ShowPackages()
{
    std::vector<UIStoreItemPremiumDetail> packages;
    for (const std::string& id : Info().packages)
        if (auto detail = PremiumShopMgr::Instance().GetDetail(id)) {
            detail->heroId = Info().forWhom;
            packages.push_back(std::move(*detail));
        }
    packageList.Show(std::move(packages), {.keepPlace = true});
}

// ---- the heroes' offer

void GameDialogHeroesPromo::Describe(Type<Self>& type)
{
    type.Parts<&Self::picture, &Self::title, &Self::briefLabel, &Self::detaillabel>();
    type.Button<&Self::closebtn>(&Self::Leave);
    type.Text<&Self::closebtn>("OKAY");
}

void GameDialogHeroesPromo::Fill(const HeroPromoBaseData& offer)
{
    const auto say = [](UILabel& label, const std::string& key) {
        label.GetObject().SetActive(!key.empty() && key != "NULL");
        label.SetText(Text(key));
    };
    picture->SetName(offer.iconPath);
    say(*title, offer.titleStr);
    say(*briefLabel, offer.briefStr);
    say(*detaillabel, offer.detailStr);
}

} // namespace kelmor
