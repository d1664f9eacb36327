#include "ui/hud/HudSample.h"

#include "config/Configurations.h"
#include "config/ServerTime.h"
#include "player/CampaignRecords.h"
#include "player/PlayerMgr.h"
#include "ui/Notices.h"
#include "ui/hud/GameUICommon.h"

namespace kelmor
{
namespace
{
constexpr int kButtons = static_cast<int>(HudButton::Forum) + 1;
constexpr const char* kNode = "HudSample";

class SampleChat : public Component, public IHudChat
{
    PLAIN_COMPONENT(SampleChat)
    void Show(bool) override {}
    bool IsShown() const override { return false; }
    void SetInfoBar(ChatPosition) override {}
    void ChatTo(const proto::IdNameMapping&) override {}
    void ShowChannel(bool) override {}
};
} // namespace

HudSample::HudSample()
{
    Configuration().Load("DailyRewardEnable=true\nDailyBuffEnable=true\nDailyBuffUnlock=HudSample\nShowEventButton=HudSample",
                         "sample");
    m_player = PlayerMgr::Instance().PutPlayer(std::make_unique<Player>("sample"));
    Player& player = Me();
    player.SetName("Ansa of Varn");
    player.SetPortrait("icon_player_01");
    player.SetLevel(12);
    player.UpdateResource(proto::ResGoldCurrency, 9500);
    player.SetExp(PlayerMgr::ExpUpTo(12) + PlayerMgr::GetLevelStaticInfo(12).exp * 2 / 3);
    player.UpdateResource(proto::ResFoodCurrency, 64);
    player.foodProductTime = KUtility::NowSecond();
    player.Get<CampaignRecords>().UpdateCampaignHistory({.name = kNode, .score = 1});

    Notices().Add(kNode, [] { return true; }, "Menu");
    for (int i = 0; i < kButtons; ++i) {
        HudEntry& entry = HudButtons::Of(static_cast<HudButton>(i));
        m_before.push_back(std::exchange(entry, {.press = [] {}, .notice = i % 3 == 0 ? kNode : ""}));
    }
    PlayerMgr::Instance().syntheticEvents.try_emplace(kNode);
    m_eventsBefore = std::exchange(HudButtons::s_events, [] { return std::vector<HudEvent>{{kNode, true}}; });
    HudButtons::Of(HudButton::DailyBuff).secondsLeft = [] { return 600.0f; };

    boosts.infos = {{.Id = "gold", .icon = "icon_buff_gold", .leftTime = 5400, .locDesc = "BUFF/GOLD"},
                    {.Id = "food", .icon = "icon_food", .leftTime = 1260, .locDesc = "BUFF/FOOD"}};
    offers.infos = {{.Id = "chest",
                     .icon = "icon_gem_package",
                     .leftTime = 7200,
                     .locDesc = "HUD/PROMOTION",
                     .redDot = true,
                     .showIconFrame = true,
                     .detailDesc = "HUD/PROMOTION",
                     .showFx = true}};
    OnMoreWanted().Add(*this, &HudSample::Sell);
    GameUICommon::Begin();
    if (GameUICommon* hud = GameUICommon::Current()) {
        hud->SetCommonBuff(&boosts);
        hud->SetCommonPromotion(&offers);
        hud->SetChat(&hud->GetObject().Add<SampleChat>());
    }
}

HudSample::~HudSample()
{
    HudButtons::s_events = m_eventsBefore;
    for (int i = 0; i < kButtons; ++i)
        HudButtons::Of(static_cast<HudButton>(i)) = std::move(m_before[static_cast<std::size_t>(i)]);
    if (GameUICommon* hud = GameUICommon::Current()) hud->GetObject().DestroyNow();
    PlayerMgr::Instance().PutPlayer(std::move(m_player));
}

} // namespace kelmor
