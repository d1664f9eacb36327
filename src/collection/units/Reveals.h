#pragma once

#include "collection/units/UnitWidgets.h"
#include "ui/Dialog.h"
#include "ui/UIRays.h"
#include "ui/stage/UIStage.h"

#include <optional>

namespace kelmor
{

// Presents a new hero, troop or tower, with a longer animation from three stars on. Wait for it:
//     for (const Thing& thing : rewards)
//         if (IsUnit(thing)) co_await Reveal(thing);
// Closing the dialog also ends its animations.
Outcome<bool> Reveal(UIHeroSummonedInfo info, const std::string& context = "");
inline Event<const std::string&> OnGreeted; // a new hero has been presented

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
    virtual Process Play(); // called when the dialog is visible
    virtual Text Title(const UIHeroSummonedInfo& info) const;
    Process Shrink();      // turns a hero that the player already owned into stones
    Process PlayGrandly(); // shows a shadow, then the hero, then the stars

private:
    Tip ExplainRarity() { return UIResTipsInfo{Info().locTagRarityDesc}; }
    void Leave();
    void Appeared();
    std::optional<double> m_seenSince; // none before the first picture, which can take long
};

class GameDialogHeroSummonedEx : public GameDialogHeroSummoned
{
    PLAIN_COMPONENT(GameDialogHeroSummonedEx)

protected:
    Process Play() override { return PlayGrandly(); }
    Text Title(const UIHeroSummonedInfo& info) const override;
};

// Shows the changes of an awakening. Closing it opens the hero's screen.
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

// Presents towers and troops. If the player already owned one, shows the new star or the experience for its rank.
class GameDialogTowerSummoned : public GameDialogHeroSummoned
{
    COMPONENT(GameDialogTowerSummoned)
    Ref<UILabel> tip_tower, labelNameRankExp;
    Ref<UIHeroSelectItem> towerItem; // the one that the player already owned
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
    Text Title(const UIHeroSummonedInfo& info) const override;
};

} // namespace kelmor
