#pragma once

#include "engine/ui/UIRows.h"
#include "shop/PremiumShopMgr.h"
#include "ui/Dialog.h"
#include "ui/UICommonBuffInfo.h"
#include "ui/UISmallThing.h"
#include "ui/UITimeLeft.h"
#include "ui/hud/HeroPromo.h"

namespace kelmor
{

struct ResCampaignTrigger;

// The small icons beside the city: packages that are sold for a while, after a victory or on some days of the month. They are
// worked out when something has changed or one of them is over, never by the frame.
class PromotionShopMgr : public Singleton<PromotionShopMgr>, public IUICommonBuffInfoProvider
{
    PLAIN_COMPONENT(PromotionShopMgr)
public:
    static void Launch(); // once the HUD is there
    std::vector<UICommonBuffInfo> GetBuffs() override;
    void OpenPveShop(int trigger);

protected:
    void Created() override;

private:
    void Changed() { OnBuffInfoUpdate(); }
    void Triggered();
};

// Packages side by side, until their time is over.
struct UIPromotionPackagesInfo
{
    Text title;
    std::vector<std::string> packages;
    Deadline end;
    std::string forWhom; // the hero or soldiers whom they make stronger
};

class UIPromotionPackage : public UIWidget
{
    COMPONENT(UIPromotionPackage)
    Ref<UISprite> itemIcon;
    Ref<UILabel> packageTitle, packageDesc, sellOutTran;
    Rows<UISmallThing> packageRoot;
    Ref<UIAmount> labelPrice;
    Ref<UIButton> btnBuy;
    bool Show(const UIStoreItemPremiumDetail& detail);

protected:
    void Created() override;

private:
    void Buy();
    void Draw(Canvas& canvas, const Rect& area) const override;
    std::string m_id, m_forWhom;
};

class GameDialogPromotionNew : public Dialog<UIPromotionPackagesInfo>
{
    COMPONENT(GameDialogPromotionNew)
    Ref<UILabel> title;
    Ref<UITimeLeft> lastTime;
    Rows<UIPromotionPackage> packageList;
    Ref<UIButton> BtnClose;

protected:
    void Created() override;
    void Fill(const UIPromotionPackagesInfo& info) override;

private:
    void ShowPackages();
    void Leave() { Close(); }
};

// The heroes' offer that greets the player in the city: see HeroPromo.
class GameDialogHeroesPromo : public Dialog<HeroPromoBaseData>
{
    COMPONENT(GameDialogHeroesPromo)
    Ref<UISprite> picture;
    Ref<UILabel> title, briefLabel, detaillabel;
    Ref<UIButton> closebtn;

protected:
    void Fill(const HeroPromoBaseData& offer) override;

private:
    void Leave() { Close(); }
};

} // namespace kelmor
