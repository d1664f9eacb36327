#include "modes/daily/DailyLogin.h"

#include "assets/Effects.h"
#include "collection/heroes/HeroTables.h"
#include "collection/items/ItemDef.h"
#include "collection/items/Received.h"
#include "config/Configurations.h"
#include "config/Days.h"
#include "config/SheetTable.h"
#include "core/Nodes.h"
#include "engine/Engine.h"
#include "engine/Numbers.h"
#include "engine/draw/Canvas.h"
#include "engine/draw/Theme.h"
#include "modes/daily/DailyRows.h"
#include "platform/Sound.h"
#include "player/CampaignRecords.h"
#include "player/Player.h"
#include "proto/event.pb.h"
#include "ui/Notices.h"
#include "ui/Prompts.h"
#include "ui/Seen.h"
#include "ui/tools/DebugConsoleMgr.h"

namespace kelmor
{
using namespace proto;

namespace
{
SheetTable<ResDailyReward> s_rewards{"DailyLoginReward", &DescribeDailyReward, {.repeated = Repeated::Collect}};
const Setting<int> kShown{"DailyLoginRewardNumber", 28};
const Setting<std::string> kUsualTable{"DefaultDailyRewardSheet", "DailyReward"}, kUnlock{"DailyLoginRewardUnlock", ""};

std::optional<Thing> FirstOf(const ResDailyReward* row)
{
    if (!row) return {};
    for (const DailyRewardPart& part : row->rewards)
        if (const auto info = GameThingGen(part.count, part.name)) return ThingOf(*info);
    if (row->loot.empty()) return {};
    return Thing{.icon = "icon_chest"}; // chance decides
}
} // namespace

void DailyLoginMgr::LoadResource() { s_rewards.Load(); }

const ResDailyReward* DailyLoginMgr::GetDailyReward(const std::string& table, int index)
{
    const auto rows = s_rewards.FindAll(table.empty() ? kUsualTable.Get() : table);
    return index >= 0 && std::cmp_less(index, rows.size()) ? rows[static_cast<std::size_t>(index)] : nullptr;
}

bool DailyLoginMgr::IsLocked() { return !CampaignRecords::IsCampaignFinished(kUnlock.Get()); }

// A time zone further west may show yesterday once more: that is no new day.
bool DailyLoginMgr::CanReq()
{
    return Me().lastClaimDailyDate.Has() && Days::Of(*Me().lastClaimDailyDate) < UserDays().Today();
}

Process DailyLoginMgr::Enter()
{
    const auto turn = m_asking.Take();
    if (!turn) co_return;
    const Sight before(GameUI::CurrentScreen());
    if (CanReq()) {
        if (!co_await Claim()) co_return;
        m_wasOpenedByClaim = true;
        co_await RealSeconds(0.5);
        co_await Until([&before] { return !before.IsBehindNotice(); });
        if (!before.IsSeen()) co_return; // the next visit shows what was claimed
    }
    SwitchIn(ContextNodeType::DailyLogin);
}

Task<std::optional<MsgDailyRewardRsp>> DailyLoginMgr::Claim(bool isTest)
{
    MsgDailyRewardReq request;
    if (isTest) request.debug = 1;
    const Answer answer = co_await m_asking.Call<MSG_DAILY_REWARD_REQ>(std::move(request));
    if (!answer) co_return std::nullopt;
    const MsgDailyRewardRsp& claimed = answer.Get<MSG_DAILY_REWARD_RSP>();
    if (!std::string_view(claimed.table).empty()) Me().dailyRewardTableId = claimed.table;
    Me().monthClaimDailyRewardCount = claimed.dayOfMonth;
    Me().lastClaimDailyDate = *claimed.date;
    m_lastDailyRewards = claimed.rewards;
    ReceivedThings::LogSummonItemReceived(claimed.rewards);
    m_star5Hero = claimed.star5Hero;
    m_replaceItem = claimed.replaceItem;
    Notices::Touch("DailyLogin");
    co_return claimed;
}

static Process ClaimForTest(DailyLoginMgr& login)
{
    const auto claimed = co_await login.Claim(true);
    if (!claimed) co_return;
    DebugConsoleMgr::AppendText(fmt::format("[Daily Login Debug] count {} claim:", claimed->dayOfMonth));
    int number = 0;
    for (const GameThingInfo& reward : claimed->rewards)
        DebugConsoleMgr::AppendText(fmt::format("[Daily Login Debug] rewards {} is {}", number++,
                                                reward.key.empty() ? EnumName(reward.thing) : std::string(reward.key)));
}
static const ConsoleCommand claimNow{"dailylogin", "the next day's reward, now", [](const ConsoleCommand::Words&) {
                                         DebugConsoleMgr::AppendText("[Debug Daily Login] daily login...");
                                         ClaimForTest(DailyLoginMgr::Instance());
                                     }};

std::vector<UIDailyRewardItemInfo> DailyLoginMgr::GetItems() const
{
    std::vector<UIDailyRewardItemInfo> items;
    const int count = Me().monthClaimDailyRewardCount;
    const int claimed = count > 0 ? (count - 1) % std::max<int>(kShown, 1) + 1 : 0; // a long month begins the table again
    for (int day = 1; day <= kShown; ++day)
        items.push_back({.day = day,
                         .rewardInfo = FirstOf(GetDailyReward(Me().dailyRewardTableId, day - 1)),
                         .claim = day > claimed                          ? UIDailyClaimState::None
                                  : day == claimed && m_wasOpenedByClaim ? UIDailyClaimState::Ready
                                                                         : UIDailyClaimState::Claimed});
    return items;
}

Process DailyLoginMgr::TellClaimed()
{
    if (!std::exchange(m_wasOpenedByClaim, false)) co_return;
    // The player sees the stamp for a second. After leaving the page the window opens at once, before something else does.
    co_await Until([end = Clock::Game() + 1] { return Clock::Game() >= end || GameUI::CurrentScreen() != "DailyReward"; });
    UIGameThingGainsSnapshot gains{.things = ThingsOf(m_lastDailyRewards),
                                   .title = "DAILYLOGIN/REWARD_CONFIRM_TITLE",
                                   .desc = "DAILYLOGIN/REWARD_CONFIRM_DESC"};
    const HeroDef* hero = HeroTables::GetDef(m_star5Hero);
    const ItemDef* item = ItemMgr::GetInfo(m_replaceItem);
    if (hero && item)
        gains.descReplaceHero2Relic = {"HERO/DAILYLOGIN_RELIC", {Text(hero->DisplayName).Shown(), Text(item->name).Shown()}};
    ShowGains(std::move(gains));
}

bool DailyLoginMgr::CanReset() { return !Me().dailyRewardTableId.empty() && Me().dailyRewardTableId != kUsualTable.Get(); }

Process DailyLoginMgr::ResetDaily()
{
    const auto turn = m_asking.Take();
    if (!turn || !CanReset()) co_return;
    const CallbackDetail wish = co_await Prompt({.title = "DAILY/RESET_CONFIRM_TITLE",
                                                 .content = "DAILY/RESET_CONFIRM_TEXT",
                                                 .confirmText = "DAILY/RESET_CONFIRM_RESET",
                                                 .noText = "DAILY/RESET_CONFIRM_CANCEL",
                                                 .useRedConfirm = true});
    if (wish != CallbackDetail::Yes) co_return;
    const Answer answer = co_await m_asking.Call<MSG_DAILY_REWARD_RESET_REQ>();
    if (!answer) co_return;
    const std::string table = answer.Get<MSG_DAILY_REWARD_RESET_RSP>().newDailyRewardSheetId;
    if (table == Me().dailyRewardTableId) co_return;
    Me().dailyRewardTableId = table;
    Me().monthClaimDailyRewardCount = 0;
    onReset();
}

// ---- the month

void UIDailyRewardItem::Describe(Type<Self>& type) { type.Parts<&Self::reward, &Self::dayLabel, &Self::claimMask>(); }

bool UIDailyRewardItem::Show(const UIDailyRewardItemInfo& info)
{
    dayLabel->SetText(Text("DAILYLOGIN/DAY", {std::to_string(info.day)}));
    reward->GetObject().SetActive(info.rewardInfo.has_value());
    if (info.rewardInfo) reward->Show(*info.rewardInfo);
    claimMask->SetName("icon_check");
    claimMask->GetObject().SetActive(info.claim == UIDailyClaimState::Claimed);
    reward->SetAlpha(info.claim == UIDailyClaimState::Claimed ? 0.45f : 1);
    m_isNow = info.claim == UIDailyClaimState::Ready;
    Changed();
    return true;
}

void UIDailyRewardItem::Draw(Canvas& canvas, const Rect& area) const
{
    theme::PaintSurface(canvas, theme::Surface::Card, area);
    if (m_isNow) canvas.Outline(Shape::Box(area.Grown(-2), theme::kRadius), theme::kGold, 4);
}

void GameScreenDailyReward::Describe(Type<Self>& type)
{
    type.Parts<&Self::labelTitle, &Self::items>();
    type.Text<&Self::labelTitle>("DAILYLOGIN/TITLE");
    type.Button<&Self::btnConfirm>(&Self::Back, "DailyRewardConfirm");
    type.Button<&Self::btnReset>(&Self::Reset);
    type.Text<&Self::btnReset>("DAILY/RESET_CONFIRM_RESET");
}

void GameScreenDailyReward::Attach(DailyLoginMgr& login)
{
    Follow(login.onReset, &Self::Changed);
    m_claim.Stop();
    m_claim = ClaimGet();
}

void GameScreenDailyReward::Disabled()
{
    ProviderScreen::Disabled();
    m_claim.Stop();
    if (DailyLoginMgr::Exists()) DailyLoginMgr::Instance().TellClaimed(); // the player left before the stamp
}

void GameScreenDailyReward::Fill(DailyLoginMgr& login)
{
    items->SetRoom({1376, 840});
    items->perLine = 7;
    items.Show(login.GetItems(), {.keepPlace = true});
    btnReset->GetObject().SetActive(DailyLoginMgr::CanReset());
}

// The player has a second to see which day it is.
Process GameScreenDailyReward::ClaimGet()
{
    co_await Seconds(1);
    DailyLoginMgr* login = GetProvider();
    if (!login) co_return;
    const std::vector<UIDailyRewardItemInfo> days = login->GetItems();
    const auto now = std::ranges::find(days, UIDailyClaimState::Ready, &UIDailyRewardItemInfo::claim);
    if (now == days.end()) co_return;
    if (const UIDailyRewardItem* cell = items->Cell(static_cast<int>(now - days.begin())))
        PlayEffect("fx_ui_report_star", cell->GetObject());
    PlayUISound("daily_reward_check");
    login->TellClaimed();
    Changed();
}

void GameScreenDailyReward::Reset()
{
    if (DailyLoginMgr* login = GetProvider()) login->ResetDaily();
}

} // namespace kelmor
