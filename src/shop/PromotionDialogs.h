#pragma once

#include "collection/Hero.h"
#include "collection/units/UnitWidgets.h"
#include "engine/ui/UIRows.h"
#include "shop/PremiumShopMgr.h"
#include "ui/Dialog.h"
#include "ui/UISmallThing.h"
#include "ui/UITimeLeft.h"
#include "ui/hud/HeroPromo.h"
#include "ui/stage/UIStage.h"

namespace kelmor
{

// Packages side by side, until their time is over.
struct UIPromotionPackagesInfo
{
    Text title;
    std::vector<std::string> packages;
    Deadline end;        // none: nothing is said of it
    std::string forWhom; // the hero or troop that they make stronger: see PowerUpPackages.h
};

class UIPromotionPackage : public UIWidget
{
    COMPONENT(UIPromotionPackage)
    Ref<UISprite> itemIcon;
    Ref<UIStage> previewer; // the hero or troop that is contained or improved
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
    Ref<UISprite> iconRarity;
    Ref<UITimeLeft> lastTime;
    Rows<UIPromotionPackage> packageList;
    Ref<UIHeroEvolvePanel> evolvePanel;
    Ref<UISurface> card;
    Ref<UIButton> BtnClose;

protected:
    void Created() override;
    void Fill(const UIPromotionPackagesInfo& info) override;

private:
    void ShowPackages();
    void Promoted(const Hero& hero, const UIHeroPromotedInfo& info);
    void Celebrate();
    Tip ExplainRarity() { return UIResTipsInfo{m_rarity}; }
    void Leave() { Close(); }
    Text m_rarity;
    std::optional<UIHeroPromotedInfo> m_promoted; // a promotion that hasn't been shown yet
};

// The packages of one category, each with its main content.
struct UIPromotionInfo
{
    std::string category;
};

class UIPromotionItem : public UIWidget
{
    COMPONENT(UIPromotionItem)
    Ref<UISprite> mainItemIcon;
    Ref<UILabel> mainItemAmountValue;
    Rows<UISmallThing> bonusItems;
    Ref<UIAmount> labelPrice;
    Ref<UIButton> buttonBuy;
    bool Show(const UIStoreItemPremiumDetail& detail);

protected:
    void Created() override;

private:
    void Buy();
    void Draw(Canvas& canvas, const Rect& area) const override;
    std::string m_id;
};

class GameDialogPromotion : public Dialog<UIPromotionInfo>
{
    COMPONENT(GameDialogPromotion)
    Ref<UILabel> labelTitle, labelAvailable, labelLimit;
    Rows<UIPromotionItem> items;
    Ref<UIButton> buttonCloseCorner, buttonCloseBottom;

protected:
    void Created() override;
    void Fill(const UIPromotionInfo& info) override;

private:
    void ShowPackages() { Fill(Info()); }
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
