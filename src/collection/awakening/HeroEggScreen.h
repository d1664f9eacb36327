#pragma once

#include "collection/awakening/AwakeningChoice.h"
#include "collection/awakening/HeroEggs.h"
#include "collection/heroscreen/HeroSnapshot.h"
#include "ui/Dialog.h"
#include "ui/ProviderView.h"
#include "ui/stage/UIStage.h"

namespace kelmor
{

// The tab of a profession.
struct UIHeroProfessionInfo
{
    std::string profession; // as in HeroDef's RoleEggName
    const std::string& Key() const { return profession; }
};
class UIHeroProfession : public UIButton
{
    COMPONENT(UIHeroProfession)
    Ref<UILabel> label;
    Ref<UISprite> texture;
    bool Show(const UIHeroProfessionInfo& info);
    void SetChosen(bool isChosen)
    {
        SetRole(isChosen ? ButtonRole::Chosen : ButtonRole::Quiet);
        label->SetColor(isChosen ? theme::kGold : theme::kMuted);
    }

private:
    void HandleBtnClick();
    std::string m_professionKey;
};

class UIHeroEggItem : public UIThingCell
{
    PLAIN_COMPONENT(UIHeroEggItem)
    UIHeroEggItem() { SetSize({120, 120}); }
    bool Show(const Thing& egg) { return UIThingCell::Show(egg); }
    void SetChosen(bool isChosen) { GetObject().SetLocalScale(Vec3(isChosen ? 1.0f : 0.84f)); }
};

// The shells for an egg: enough of them make it.
class UIEggCollectProgress : public UIWidget
{
    COMPONENT(UIEggCollectProgress)
    UIEggCollectProgress() { SetSize({430, 112}); }
    Ref<UISprite> icon;
    Ref<UILabel> count;
    Ref<UIButton> btnUnlock;
    bool Show(const HeroEggStoneProgress& progress);

private:
    Tip Explain() { return UIResTipsInfo{Text::Ready(GetHeroEggAbilityDesc(m_progress.id))}; }
    void HandleBtnUnlockOnClick() { UnlockHeroEgg(m_progress.stoneId); }
    void Draw(Canvas& canvas, const Rect& area) const override { theme::PaintSurface(canvas, theme::Surface::Card, area); }
    HeroEggStoneProgress m_progress;
};

// Asks which of a hero's eggs is used. The answer is its id; empty: no change.
struct UIHeroEggSelectInfo
{
    using Answer = std::string;
    proto::HeroEggData eggs;
};
class UIHeroEggSelectHelper : public Dialog<UIHeroEggSelectInfo>
{
    COMPONENT(UIHeroEggSelectHelper)
    Ref<UILabel> title;
    Rows<UIHeroAwakeningIconSelectHelper> grid;
    Ref<UIButton> btnClose;

protected:
    void Created() override { grid->SetRoom({780, 480}); }
    void Fill(const UIHeroEggSelectInfo& info) override;

private:
    void HeroEggAbilityChanged(const std::string& egg) { grid->Choose(egg); }
    void HandleBtnCloseOnClick();
};

// Heroes of one craft, their eggs, and the shells for more.
class GameScreenHeroEgg : public ProviderScreen<IHeroInfoProvider>
{
    COMPONENT(GameScreenHeroEgg)
    Rows<UIHeroProfession> professionGrid;
    Rows<UIHeroSelectItem> heroGrid;
    Rows<UIHeroEggItem> heroEggGrid;
    Rows<UIEggCollectProgress> heroEggProgressGrid;
    Ref<UIStage> heroModel;
    Ref<UISprite> abilityIcon;
    Ref<UILabel> abilityTitle, abilityLevel, abilityDescription, noneAbility, noneHeroEgg, selectEggDescription;
    Ref<UIButton> btnBack, btnOption, btnAttach, btnIntroduce;

protected:
    void Created() override;
    void Attach(IHeroInfoProvider& heroes) override;
    void Fill(IHeroInfoProvider& heroes) override;

private:
    std::vector<UIHeroSelectInfo> HeroesOf(std::string_view profession) const;
    HeroMgr::Entry Chosen() const { return HeroSnapshot::Heroes().Find(m_hero); }
    void ShowAbility(const Hero* hero);
    void ShowEggs(const Hero* hero, RowsOptions options);
    void HandleSelectProfessionLabel(const std::string& profession);
    void Select(const Thing& thing); // a hero or an egg
    Tip ExplainNextLevel();
    void Introduce();
    void Warm();
    Process ChooseEgg();

    std::string m_opened; // the hero from whose screen this one was opened; shown first
    std::string m_curProfession, m_hero, m_eggId;
    bool m_isOther = false; // another profession: the lists begin at their start
    double m_mayWarm = 0;   // real time from which a tap on "Warm it" counts
};

} // namespace kelmor
