#pragma once

#include "collection/heroscreen/HeroPanels.h"
#include "ui/ProviderView.h"
#include "ui/Tabs.h"
#include "ui/stage/UIStage.h"

namespace kelmor
{

// The player's heroes, one at a time: how he looks, what he can, and all that makes him better. Everything is done at once;
// what the server refuses is taken back with the player's data.
class GameScreenHero : public ProviderScreen<IHeroInfoProvider>
{
    COMPONENT(GameScreenHero)
    Rows<UIHeroSelectItem> heroList;
    Ref<UILabel> labelHeroName, labelProfession, labelPower;
    Ref<StarRating> starRating;
    Ref<UIStage> heroModel;
    Ref<UISprite> iconRace;
    Ref<UIToggle> tabMain, tabStats, tabSkill;
    Ref<UIHeroStatLess> statLess;
    Ref<UIHeroStatMore> statMore;
    Ref<UIHeroAbilityPanel> panelAbility;
    Ref<UIHeroEvolvePanel> panelEvolveup;
    Ref<UIButton> buttonReturn, btnLeftRotate, btnRightRotate, buttonEvolve, buttonPromote, btnSummon;

protected:
    void Created() override;
    void Attach(IHeroInfoProvider& heroes) override;
    void Fill(IHeroInfoProvider& heroes) override;

private:
    void SelectHero(const Thing& hero);
    void ShowAnother();
    void Equip(const int& slot) { GetProvider()->Equip(slot); }
    void UpgradeAbility(const int& slot) { GetProvider()->UpgradeAbility(slot); }
    void Evolve() { GetProvider()->EvolveHero(); }
    void Promote() { GetProvider()->PromoteHero(); }
    void Summon() { GetProvider()->SummonHero(); }
    void Previous() { GetProvider()->Step(-1); }
    void Next() { GetProvider()->Step(1); }
    Tip ExplainRace();

    bool IsShown(const Hero& hero) const { return GetProvider() && GetProvider()->Focused() == hero.Id(); }
    void CelebrateLevel(const Hero& hero, const UIHeroLevelUpInfo& info);
    void CelebrateStar(const Hero& hero, const UIHeroEvolvedInfo& info);
    void CelebrateRank(const Hero& hero, const UIHeroPromotedInfo& info);
};

} // namespace kelmor
