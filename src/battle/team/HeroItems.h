#pragma once

#include "collection/units/HeroCards.h"
#include "engine/ui/UIButton.h"
#include "ui/Press.h"
#include "ui/StarRating.h"
#include "ui/stage/UI3DIcon.h"
#include "ui/stage/UIStage.h"

// The cards of heroes: a portrait with the frame of the hero's rank, level, stars and condition.
namespace kelmor
{

class UIBattleHeroItem : public UIWidget
{
    PLAIN_COMPONENT(UIBattleHeroItem)
    UIBattleHeroItem() { SetSize({152, 176}); }
    void ShowEmpty();
    bool IsEmpty() const { return m_isEmpty; }

protected:
    void SetInfo(const UIBattleHeroInfo& info, HeroItemStatus status = HeroItemStatus::Common);
    void Draw(Canvas& canvas, const Rect& area) const override;
    void DrawPortrait(Canvas& canvas, const Rect& area, float alpha) const;
    void DrawLevel(Canvas& canvas, const Rect& area) const;
    void DrawRole(Canvas& canvas, const Rect& area) const;
    void DrawHealth(Canvas& canvas, const Rect& area) const; // only of a wounded hero
    const Color& FrameColor() const;
    float Spill() const override { return 6; }

    UIBattleHeroInfo m_info;
    HeroItemStatus m_status = HeroItemStatus::Common;
    bool m_isEmpty = true;

private:
    void DrawStatus(Canvas& canvas, const Rect& body) const;
};

// A hero of a saved team. Can't be tapped.
class UIPresetHeroItem : public UIBattleHeroItem
{
    PLAIN_COMPONENT(UIPresetHeroItem)
    UIPresetHeroItem() { SetSize({102, 118}); }
    bool Show(const UIBattlePlayerHeroInfo& hero)
    {
        const bool isOut = hero.status == HeroItemStatus::Invalid || hero.status == HeroItemStatus::Dead;
        SetInfo(hero, isOut ? hero.status : HeroItemStatus::Common);
        return true;
    }
};

// The model for a card: a bust if the hero has one.
inline const std::string& BustOf(const UIBattleHeroInfo& hero)
{
    return hero.torsoModel.empty() ? hero.heroModel : hero.torsoModel;
}

// An enemy. A long press shows its details.
class UIBattleOpponentHeroItem : public UIBattleHeroItem
{
    PLAIN_COMPONENT(UIBattleOpponentHeroItem)
    bool Show(const UIBattlePveHeroInfo& hero);

protected:
    void Created() override;

private:
    Tip Explain() { return m_isEmpty ? Tip() : Tip(m_hero); }
    UIBattlePveHeroInfo m_hero;
};

// Messages from a hero's card to its screen.
inline Message<std::string> OnHeroReserveClicked_{"OnHeroReserveClicked"}; // the hero's id
inline Message<std::string> OnHeroSelectedClicked_{"OnHeroSelectedClicked"};
inline Message<std::string> ForceSwitch_{"ForceSwitch"};                       // the tab that is to be opened
inline Message<std::string> HandleOnSelectHeroItem_{"HandleOnSelectHeroItem"}; // the hero is to lead the team
// Whether the hero may use the active ability.
inline Message<std::string> OnTeamActiveAbilityStateChange_{"OnTeamActiveAbilityStateChange"};
struct HeroDrop
{
    std::string dragged, other; // other: empty if the hero was dropped beside the team
};
inline Message<HeroDrop> OnHeroDragSwap_{"OnHeroDragSwap"};

// One of the player's heroes, to choose from. A tap sends a message, a long press shows the details.
class UIBattlePlayerHeroItem : public UIBattleHeroItem
{
    COMPONENT(UIBattlePlayerHeroItem)
    bool iconIs3D = true; // show a 3D bust, if the player's options allow it
    bool Show(const UIBattlePlayerHeroInfo& hero);
    const std::string& heroID() const { return m_hero.id; }
    const UIBattlePlayerHeroInfo& Hero() const { return m_hero; }

protected:
    void Created() override;
    virtual void Tapped();
    UIBattlePlayerHeroInfo m_hero;

private:
    void Click();
    Tip Explain();
};

// A hero in the list of available heroes. The tutorial can point at it.
class UIReserveHeroItem : public UIBattlePlayerHeroItem
{
    PLAIN_COMPONENT(UIReserveHeroItem)
    bool Show(const UIBattlePlayerHeroInfo& hero);
};

// A hero of the team, as a model. Dragged onto another one, the two change places; dropped beside the row, the hero is removed.
class UITeamHeroItem : public UIBattlePlayerHeroItem
{
    COMPONENT(UITeamHeroItem)
    UITeamHeroItem()
    {
        SetSize({244, 344});
        iconIs3D = false; // the whole model is shown instead
    }
    Ref<UIStage> model;
    Ref<UIButton> btnSetLeader, btnActiveAbility;
    bool Show(const UIBattlePlayerHeroInfo& hero);
    void ShowEmpty();
    void SetHighLight(bool isAimed);

protected:
    void Created() override;
    void Draw(Canvas& canvas, const Rect& area) const override;
    void Tapped() override;

private:
    void DragStart();
    void Drag(const Vec2& pixels);
    void DragEnd();
    void SetLeader() { SendUp(HandleOnSelectHeroItem_, heroID()); }
    Tip ExplainAbility();
    void SwitchAbility() { SendUp(OnTeamActiveAbilityStateChange_, heroID()); }
    bool m_isAimed = false;
};

// Drags a hero over the screen, one at a time. The portrait follows the finger.
class UIDragHeroMgr
{
public:
    static void OnDragHeroStart(UITeamHeroItem& card);
    static void OnDragHeroProgress();
    static void OnDragHeroEnd();
    static bool IsDragging();
};

} // namespace kelmor
