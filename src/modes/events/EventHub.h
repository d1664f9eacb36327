#pragma once

#include "modes/events/GameDialogSeasonEvent.h"
#include "modes/events/Purchases.h"
#include "modes/events/SalePromotion.h"
#include "social/Rankings.h"
#include "ui/UIRedDot.h"
#include "ui/hud/HudButtons.h"

// The screen that lists all temporary events.
namespace kelmor
{

// The functions of a kind of event, set by its feature:
//     EventKind::Of(CPEvent) = {.isOn = &ContinuousPurchaseDetailMgr::continuousPurchaseEnable};
struct EventKind
{
    bool (*isOn)() = nullptr;    // none: always
    bool (*hasNews)() = nullptr; // none: never
    static EventKind& Of(proto::SyntheticalType type);
};

struct SynthetiaclEventItemInfo
{
    std::string eventName, id;
    bool showNotification = false;
    const std::string& Key() const { return id; }
};
inline Message<std::string> OnEventBtnClick_{"OnEventBtnClick"};

class UISynthetiaclEventButton : public UIToggle
{
    COMPONENT(UISynthetiaclEventButton)
    bool Show(const SynthetiaclEventItemInfo& info);
    void SetChosen(bool isChosen) { SetSilently(isChosen); }
    Ref<UIRedDot> notification;

private:
    void Tapped() override;
    SynthetiaclEventItemInfo m_info;
};

// A notice with a picture, a text and a link.
class UIItemEventNotice : public UIWidget
{
    COMPONENT(UIItemEventNotice)
    Ref<UISprite> bg_texture;
    Ref<UILabel> eventDesc;
    Ref<UIButton> tutorial;
    Ref<UIRedDot> notifiaction; // not tapped yet
    bool Show(const ResEventNoticeInfo& notice);

private:
    void HandleTutorialClick();
    void Draw(Canvas& canvas, const Rect& area) const override;
    ResEventNoticeInfo m_info;
};

class GameDialogSyntheticalEvent : public ProviderScreen<ISeasonEventProvider>
{
    COMPONENT(GameDialogSyntheticalEvent)
    Ref<UILabel> titleLable, myPowerLabel, updateText;
    Ref<UITimeLeft> rankLastTime;
    Ref<UISprite> viewTexture;
    Ref<UIStage> character;
    Rows<UISynthetiaclEventButton> btnGrids;
    Rows<UIItemEventNotice> eventNoticeTable;
    Ref<GameDialogSeasonEvent> seasonEvent;
    Ref<GameDialogContinuousPurchase> continuePurchase;
    Ref<UIDialogSalePromotion> salePromotion;
    Ref<UIRankingList> powerRank;
    Ref<UIButton> btnRankReward, btnClose;

    static const std::vector<ResSyntheticalEventInfo>& Events();
    static bool NotifActive(); // something waits to be taken
    static std::vector<HudEvent> ForHud();

protected:
    void Created() override;
    void Attach(SeasonEventMgr& season) override;
    void Fill(SeasonEventMgr& season) override;
    void Disabled() override;

private:
    void RefreshRightView(const std::string& event);
    void ShowUpdate(const std::string& event);
    void ShowTimeOfRanking();
    void RankingEnds();
    void ShowRewards();
    void TurnBack();
    std::string m_eventId;
};

} // namespace kelmor
