#pragma once

#include "config/Deadline.h"
#include "engine/ui/UIRows.h"
#include "modes/events/SaleRows.h"
#include "net/Send.h"
#include "proto/shop.pb.h"
#include "ui/Dialog.h"
#include "ui/UISmallThing.h"
#include "ui/UITimeLeft.h"

// The sale at the weekend: gems bought and gems spent finish tasks.
namespace kelmor
{

class SalePromotionMgr
{
public:
    static bool IsActive();
    static const Deadline& End();
    static const proto::SalePromotionNetwork& Report(); // the server's latest data
    static bool HasUnClaimedTask();
    static const ResSalePromotion* Current();
    static std::string Theme(); // the city's look until the sale ends, also after a restart; empty: none
    static const ResSalePromotionTask* GetTask(int id);

    static void Ask();
    static void Claim(int task);
    static void HandleSalePromotionRsp(const proto::MsgSalePromotionRsp& answer);
    static void HandleSalePromotionReward(const proto::MsgSalePromotionClaimRsp& answer);
    inline static Event<> OnSalePromotionUpdated;

private:
    static void KeepTheme();
};

struct UISaleTaskInfo
{
    int id = 0;
    proto::SalePromotionTaskState state{};
    bool ownsTheme = false;
    int Key() const { return id; }
};

class UIDialogSalePromotionTierItem : public UIWidget
{
    COMPONENT(UIDialogSalePromotionTierItem)
    Ref<UILabel> nameLabel, descLabel;
    Rows<UISmallThing> rewards;
    Ref<UIButton> claimBtn;
    bool Show(const UISaleTaskInfo& info);

protected:
    void Created() override { rewards->SetRoom({230, 108}); }

private:
    void Claim() { SalePromotionMgr::Claim(m_info.id); }
    void Draw(Canvas& canvas, const Rect& area) const override;
    UISaleTaskInfo m_info;
};

// A dialog of its own, and a view among the events.
class UIDialogSalePromotion : public Component, public IGameDialog
{
    COMPONENT(UIDialogSalePromotion)
    Ref<UILabel> bigDesc, gemPurchase, gemSpend;
    Ref<UITimeLeft> labelCountDown;
    Rows<UIDialogSalePromotionTierItem> tasks;
    Ref<UIButton> btnUnlock, closeBtn; // the next tier
    void OnOpen(const Passby&) override {}

protected:
    void Created() override;
    void Enabled() override;

private:
    void SetContent();
    void ShowUnlock();
    Process Unlock();
    void TimeIsUp();
    void Leave() { Close(); }
};

} // namespace kelmor
