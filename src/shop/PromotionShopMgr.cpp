#include "shop/PromotionShopMgr.h"

#include "config/Configurations.h"
#include "config/SheetTable.h"
#include "config/Timers.h"
#include "core/Ask.h"
#include "core/OpenPage.h"
#include "engine/RealLater.h"
#include "modes/challenges/SpecialChallenge.h"
#include "player/Player.h"
#include "shop/OfferRows.h"
#include "shop/PowerUpPackages.h"
#include "shop/PromotionDialogs.h"
#include "ui/Entrances.h"
#include "ui/GameUI.h"
#include "ui/hud/GameUICommon.h"

#include <cstdio>
#include <map>

namespace kelmor
{

namespace
{
const SheetTable<ResTimelyTrigger> kTimely{"TimelyTrigger", &DescribeTimelyTrigger};
const SheetTable<ResCampaignTrigger> kTriggers{"CampaignFinishTrigger", &DescribeCampaignTrigger, {.variants = true}};

const Setting<std::string> kChallengeIcon{"SpecialChallengeIcon", "icon_hc056"};
const Setting<std::string> kNotice{"NoticeUrl", ""}, kNoticeStart{"NoticeEventStartTime", ""},
    kNoticeEnd{"NoticeEventEndTime", ""}, kNoticeIcon{"NoticeUrlIcon", "icon_mail"};

// Players that were never offered a package get a hint that there will be some.
constexpr int kFirstTrigger = 1;
const Setting<bool> kHint{"FirstValuePackEnable", true};
const Setting<std::string> kHintNode{"FirstValuePackage", "C1_E5_Normal"},
    kHintIcon{"FirstPackagePromptIcon", "icon_gem_package_4"},
    kHintText{"FirstPackagePromptDesc", "PROMOTION/FIRST_PACKAGE_PROMOTION_DESC"};
const Setting<std::string> kPromptNode{"FirstValuePackageNode", "C2_E2_Normal"}, kPrompted{"FirstValuePack", "PVE_1"};

// Whether the package can still be bought.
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

bool HasFired(int trigger) { return Me().campaignFinishTriggers.contains(trigger); }
int SecondsLeft(const ResCampaignTrigger& trigger)
{
    if (!HasFired(trigger.id)) return 0;
    const std::int64_t fired = Me().campaignFinishTriggers.at(trigger.id);
    return static_cast<int>(OfferEnd(fired, trigger.activeHour) / 1000 - KUtility::NowSecond());
}

// "2026/12/24 18:00" by the device's clock. An empty text means 1970.
std::int64_t TimeOf(const std::string& text, const char* which)
{
    int year = 0, month = 0, day = 0, hour = 0, minute = 0;
    if (text.empty()) return 0;
    try {
        if (std::sscanf(text.c_str(), "%d%*1[-/]%d%*1[-/]%d %d:%d", &year, &month, &day, &hour, &minute) >= 3)
            return KUtility::ToTimestamp(DateTime::Of(year, month, day, hour, minute, 0, TimeKind::Local));
    } catch (const std::exception&) {
        // a date that doesn't exist
    }
    LogWarning("Convert notice event {} time fail!", which);
    return 0;
}

// ---- what the bar shows, in this order

using Offers = std::vector<UICommonBuffInfo>;

void AddVictories(Offers& offers, const Player& player)
{
    for (const auto& [id, time] : std::map(player.campaignFinishTriggers.begin(), player.campaignFinishTriggers.end())) {
        const ResCampaignTrigger* trigger = kTriggers.Find(id);
        if (!trigger || (!IsThere(trigger->activePackageId1) && !IsThere(trigger->activePackageId2))) continue;
        const int left = SecondsLeft(*trigger);
        if (left <= 0) continue;
        offers.push_back({.Id = "PVE_" + std::to_string(id),
                          .icon = trigger->icon,
                          .leftTime = left,
                          .locDesc = trigger->title,
                          .redDot = IsFree(trigger->activePackageId1) || IsFree(trigger->activePackageId2),
                          .showIconFrame = true,
                          .enterCallback = [id = id](const std::string&) { PromotionShopMgr::Instance().OpenPveShop(id); }});
    }
}

void AddDaysOfTheMonth(Offers& offers)
{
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
}

void AddChallenge(Offers& offers)
{
    const Entrance& challenge = Entrances::Of("SpecialChallenge");
    if (!SpecialChallengeMgr::ShowInTopLeft() || !challenge.IsOn()) return;
    offers.push_back({.Id = "SpecialChallenge",
                      .icon = *kChallengeIcon,
                      .leftTime = static_cast<int>(challenge.until().Remaining()),
                      .enterCallback = challenge.open});
}

void AddNotice(Offers& offers)
{
    if (kNotice->empty()) return;
    const std::int64_t now = KUtility::NowSecond(), start = TimeOf(kNoticeStart, "start"), end = TimeOf(kNoticeEnd, "end");
    if (now <= start || now >= end) return;
    offers.push_back({.Id = "NoticeEvent",
                      .icon = *kNoticeIcon,
                      .leftTime = static_cast<int>(end - now),
                      .enterCallback = [](const std::string&) { OpenPage(*kNotice); }});
}

void AddHint(Offers& offers)
{
    if (!kHint || HasFired(kFirstTrigger) || !CampaignRecords::IsCampaignFinished(*kHintNode)) return;
    offers.push_back({.icon = *kHintIcon, .leftTime = -1, .detailDesc = *kHintText, .showFx = true, .onClickCallback = [] {
                          Toast("PROMOTION/FIRST_VALUE_PACK_INFO", MessageType::Normal);
                      }});
}
} // namespace

std::vector<UICommonBuffInfo> PromotionShopMgr::GetBuffs()
{
    Offers offers;
    const bool isOpen = PremiumShopMgr::IsOpen();
    if (isOpen) AddVictories(offers, Me());
    if (isOpen) AddDaysOfTheMonth(offers);
    AddChallenge(offers);
    AddNotice(offers);
    if (isOpen) std::ranges::move(PowerUpPackageMgr::Instance().GetBuffs(), std::back_inserter(offers));
    AddHint(offers);
    for (UICommonBuffInfo& offer : offers) offer.useSingleNum = true; // "23h 58m" is wider than the icon
    return offers;
}

// Offers and the free package depend on what the player has bought.
static void LearnPurchases()
{
    PremiumShopMgr& shop = PremiumShopMgr::Instance();
    if (PremiumShopMgr::IsOpen() && !shop.KnowsPurchases()) shop.SendPremiumShopUpdateReq();
}

void PromotionShopMgr::Launch()
{
    if (GameUICommon* hud = GameUICommon::Current()) hud->SetCommonPromotion(&Instance());
    LearnPurchases();
}

void PromotionShopMgr::Created()
{
    On(Player::OnCampaignTrigger, &Self::Triggered);
    On(PremiumShopMgr::Instance().PremiumDataReady, &Self::Changed);
    On(PowerUpPackageMgr::Instance().OnChanged, &Self::Changed);
    On(DailyTimerMgr::Instance().onLocalDayChanged, &Self::Changed);
    if (const Entrance& challenge = Entrances::Of("SpecialChallenge"); challenge.onUpdate)
        On(challenge.onUpdate(), &Self::Changed);
    On(CampaignRecords::OnCampaignRecordsChanged, &Self::NodeFinished);
    On(GameUI::OnScreenSwitchEnd, &Self::ScreenChanged);
    if (const std::int64_t wait = TimeOf(kNoticeStart, "start") - KUtility::NowSecond(); !kNotice->empty() && wait > 0)
        RealLater(*this, static_cast<double>(wait + 1), &Self::Changed);
}

// ---- after a victory

void PromotionShopMgr::OpenPveShop(int id, bool showLastTime)
{
    const ResCampaignTrigger* trigger = kTriggers.Find(id);
    const int left = trigger ? SecondsLeft(*trigger) : 0;
    if (!trigger || (showLastTime && left <= 0)) return;
    PremiumShopMgr::Instance().SendPremiumShopUpdateReq("pve_node_tap");
    const auto first = PremiumShopMgr::Instance().GetDetail(trigger->activePackageId1);
    ShowDialog(first && !first->model.empty() ? "PromotionHero" : "PromotionNew",
               UIPromotionPackagesInfo{.title = trigger->title,
                                       .packages = {trigger->activePackageId1, trigger->activePackageId2},
                                       .end = showLastTime ? Deadline::After(left) : Deadline()});
}

// Shows the player once, back on the map, that victories can unlock packages.
void PromotionShopMgr::NodeFinished(const CampaignRecords::Change* change)
{
    m_canPromptFirstPack = change && change->record.name == *kPromptNode && !HasFired(kFirstTrigger) &&
                           CampaignRecords::IsCampaignFinished(*kPromptNode);
    if (change && !change->isFirstFinish) return;
    LearnPurchases(); // the shop itself may have opened
    Changed();
}
void PromotionShopMgr::ScreenChanged(const std::string&, const std::string& to)
{
    if (to != "Campaign" || !std::exchange(m_canPromptFirstPack, false)) return;
    if (const auto trigger = Parse<int>(kPrompted->substr(std::min<std::size_t>(kPrompted->size(), 4))))
        OpenPveShop(*trigger, false);
}

} // namespace kelmor
