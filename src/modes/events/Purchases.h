#pragma once

#include "config/Deadline.h"
#include "engine/ui/UIRows.h"
#include "modes/events/EventRows.h"
#include "net/Pending.h"
#include "proto/player.pb.h"
#include "ui/Dialog.h"
#include "ui/ProviderView.h"
#include "ui/UIRedDot.h"
#include "ui/UISmallThing.h"
#include "ui/UITimeLeft.h"
#include "ui/stage/UIStage.h"

// Rewards for purchases: for the sum of one day, and for purchases on several days.
namespace kelmor
{

void ShowPrizes(const std::vector<proto::GameThingInfo>& prizes); // of any event

// ---- in a row. The server pushes the state; what a claim brings comes the same way.
class ContinuousPurchaseDetailMgr
{
public:
    static void HandleContinuousPurchaseRewardRsp(const proto::PushEvent& push);
    static const proto::ContinuousPurchaseData* spData(); // null: there is none
    static const Deadline& End();
    static bool continuousPurchaseEnable() { return End() && !End().HasPassed(); }
    static bool RedDot();
    static Outcome<Answer> Claim(const std::string& stage); // empty: the final reward
    inline static Event<> OnUpdate;
    static const ResContinuousPurchase& GetContinuousPurchaseEventInfo(std::string_view id);
};

struct UIContinuousPurchaseInfo
{
    proto::ContinuousPurchaseDetailData stage;
    std::string Key() const { return std::string(stage.id); }
};

class UIContinuousPurchaseItem : public UIButton
{
    COMPONENT(UIContinuousPurchaseItem)
    Ref<UILabel> title, desc;
    Ref<UISprite> icon, claimedMark;
    Ref<UIRedDot> notification;
    bool Show(const UIContinuousPurchaseInfo& info);

private:
    void Tapped() override;
    void Draw(Canvas& canvas, const Rect& area) const override;
    UIContinuousPurchaseInfo m_info;
};

// Lists all stages, and the hero of the final reward.
class GameDialogContinuousPurchase : public Component, public IGameDialog
{
    COMPONENT(GameDialogContinuousPurchase)
    Ref<UITimeLeft> labelTime;
    Rows<UIContinuousPurchaseItem> grid;
    Ref<UIStage> previewer;
    Ref<UILabel> labelFinal;
    Ref<UIButton> btnClaim, btnPreview, btnClose;
    void OnOpen(const Passby&) override { SetContent(); }
    void SetContent();

protected:
    void Created() override;
    void Enabled() override { SetContent(); }

private:
    void Claim() { ContinuousPurchaseDetailMgr::Claim({}); }
    void ShowHero();
    void Leave() { Close(); }
};

// Shows one stage.
class GameDialogContinuousPurchaseItem : public Dialog<UIContinuousPurchaseInfo>
{
    COMPONENT(GameDialogContinuousPurchaseItem)
    Ref<UILabel> labelTitle, labelState;
    Ref<UITimeLeft> labelTime;
    Rows<UIThingCell> rewards;
    Ref<UIButton> btnClaim, btnClose;

protected:
    void Created() override { rewards->centered = true; }
    void Fill(const UIContinuousPurchaseInfo& info) override;

private:
    void Claim();
    void Leave() { Reply(false); }
};

// ---- of one day
enum class PurchaseEventItemState
{
    Unknown,
    NotClaim,
    CanClaim,
    Claimed
};

class PurchaseEventMgr
{
public:
    static const proto::PurchaseRecordData& purchaseRecord();
    static double GetDailyCashSpent();
    static PurchaseEventItemState GetPurchaseEventStats(const ResPurchaseEvent& tier);
    static bool RedDotDaily();
    static void HandlePurchaseRecordRsp(const proto::PurchaseRecordData& record);
    static void HandleClaimRewardsRsp(const proto::MsgPurchaseEventGetRewardRsp& answer);
    static Outcome<Answer> Claim(proto::PurchaseEventType type, const std::string& tier);
    static const std::vector<ResPurchaseEvent>& Tiers();
    inline static Event<> onRefreshDialog;
};

struct UIPurchaseEventInfo
{
    std::string id;
    PurchaseEventItemState state{};
    const std::string& Key() const { return id; }
};
inline Message<std::string> HandleClaimRewards_{"HandleClaimRewards"};
inline Message<> OnSpendMore_{"OnSpendMore"}; // to reach a tier

class UIPurchaseEventItem : public UIWidget
{
    COMPONENT(UIPurchaseEventItem)
    Ref<UILabel> desc, progress;
    Rows<UISmallThing> rewards;
    Ref<UIButton> btnClaim;
    bool Show(const UIPurchaseEventInfo& info);

protected:
    void Created() override { rewards->SetRoom({330, 108}); }

private:
    void Tap();
    void Draw(Canvas& canvas, const Rect& area) const override;
    UIPurchaseEventInfo m_info;
};

class UIDialogPurchaseEvent : public Component, public IGameDialog
{
    COMPONENT(UIDialogPurchaseEvent)
    Ref<UILabel> labelTitle;
    Ref<UITimeLeft> labelTime; // until midnight
    Ref<UIToggle> tabDaily, tabSecular;
    Rows<UIPurchaseEventItem> grid;
    Ref<UIButton> btnClose;
    void OnOpen(const Passby&) override;

protected:
    void Created() override;

private:
    void OnTabFilterChanged(const std::string& filter);
    void RefreshContent();
    void Ask();
    void Claim(const std::string& tier) { PurchaseEventMgr::Claim(m_type, tier); }
    void SpendMore();
    void Leave() { Close(); }
    proto::PurchaseEventType m_type = proto::PET_DAILY;
};

} // namespace kelmor
