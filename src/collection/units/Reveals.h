#pragma once

#include "collection/units/UnitWidgets.h"
#include "ui/Dialog.h"
#include "ui/UIRays.h"
#include "ui/stage/UIStage.h"

namespace kelmor
{

// Shows who has just arrived, grandly from three stars on. Whoever opens it waits for it:
//     for (const Thing& thing : rewards)
//         if (IsUnit(thing)) co_await Reveal(thing);
// What happens in it over time ends with it.
Outcome<bool> Reveal(UIHeroSummonedInfo info, const std::string& context = "");
inline Event<const std::string&> OnGreeted; // a hero has come to stay, and the player has seen him

class GameDialogHeroSummoned : public Dialog<UIHeroSummonedInfo>
{
    COMPONENT(GameDialogHeroSummoned)
    Ref<UILabel> labelTitle, labelName, relic_desc;
    Ref<UIStage> model;
    Ref<StarRating> stars;
    Ref<UISprite> iconRarity;
    Ref<UIThingCell> itemStone;
    Ref<UIButton> buttonClose;

protected:
    void Fill(const UIHeroSummonedInfo& info) override;
    bool OnClose() override;
    virtual Process Play(); // once it is seen
    virtual Text Title(const UIHeroSummonedInfo& info) const;
    Process Shrink();      // somebody who was there already becomes stones
    Process PlayGrandly(); // a shadow, then he himself, then his stars

private:
    Tip ExplainRarity() { return UIResTipsInfo{Info().locTagRarityDesc}; }
};

class GameDialogHeroSummonedEx : public GameDialogHeroSummoned
{
    PLAIN_COMPONENT(GameDialogHeroSummonedEx)

protected:
    Process Play() override { return PlayGrandly(); }
    Text Title(const UIHeroSummonedInfo& info) const override;
};

// What an awakening has changed; closed, it leads to him.
class GameDialogHeroAwakenedEx : public GameDialogHeroSummonedEx
{
    COMPONENT(GameDialogHeroAwakenedEx)
    Ref<UIHeroEvolvePanel> evolvePanel;

protected:
    Process Play() override;
    bool OnClose() override;

private:
    void ShowChanges();
};

// Towers and troops; one that was there already rises a star, or its stone flies to it and brings experience for its rank.
class GameDialogTowerSummoned : public GameDialogHeroSummoned
{
    COMPONENT(GameDialogTowerSummoned)
    Ref<UILabel> tip_tower, labelNameRankExp;
    Ref<UIHeroSelectItem> towerItem; // the one that was there
    Ref<UIProgress> towerRankExpBar;
    Ref<UIHeroEvolvePanel> panelEvolveup;

protected:
    void Fill(const UIHeroSummonedInfo& info) override;
    Process Play() override;
    Text Title(const UIHeroSummonedInfo& info) const override;

private:
    void ShowItem(const UIRankUpExpInfo& exp, int ranksLess);
    void ShowRankUp();
};

class GameDialogTowerSummonedEx : public GameDialogTowerSummoned
{
    PLAIN_COMPONENT(GameDialogTowerSummonedEx)

protected:
    Process Play() override { return PlayGrandly(); }
};

} // namespace kelmor
