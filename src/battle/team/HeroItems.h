#pragma once

#include "collection/units/HeroCards.h"
#include "engine/ui/UIButton.h"
#include "ui/Press.h"
#include "ui/StarRating.h"
#include "ui/stage/UI3DIcon.h"
#include "ui/stage/UIStage.h"

// Heroes on cards: a portrait in the frame of its rank, his level and stars, and what is the matter with him.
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
    const Color& FrameColor() const;
    float Spill() const override { return 6; }

    UIBattleHeroInfo m_info;
    HeroItemStatus m_status = HeroItemStatus::Common;
    bool m_isEmpty = true;

private:
    void DrawStatus(Canvas& canvas, const Rect& body) const;
};

// One of a saved team: only to look at.
class UIPresetHeroItem : public UIBattleHeroItem
{
    PLAIN_COMPONENT(UIPresetHeroItem)
    UIPresetHeroItem() { SetSize({102, 118}); }
    bool Show(const UIBattlePlayerHeroInfo& hero)
    {
        SetInfo(hero);
        return true;
    }
};

// Somebody whom the player will meet. Held down, he tells of himself.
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

// What the card of a hero tells the screen above it.
inline Message<std::string> OnHeroReserveClicked_{"OnHeroReserveClicked"}; // his id
inline Message<std::string> OnHeroSelectedClicked_{"OnHeroSelectedClicked"};
inline Message<std::string> ForceSwitch_{"ForceSwitch"};                                       // the tab that a tap asks for
inline Message<std::string> HandleOnSelectHeroItem_{"HandleOnSelectHeroItem"};                 // he shall lead
inline Message<std::string> OnTeamActiveAbilityStateChange_{"OnTeamActiveAbilityStateChange"}; // may he use his ability?
struct HeroDrop
{
    std::string dragged, other; // other: empty if he was dropped beside the team
};
inline Message<HeroDrop> OnHeroDragSwap_{"OnHeroDragSwap"};

// One of the player's own, to choose from. A tap is told; held down, he tells of himself.
class UIBattlePlayerHeroItem : public UIBattleHeroItem
{
    COMPONENT(UIBattlePlayerHeroItem)
    bool iconIs3D = true; // his bust, as far as the player wishes that
    bool Show(const UIBattlePlayerHeroInfo& hero);
    const std::string& heroID() const { return m_hero.id; }
    const UIBattlePlayerHeroInfo& Hero() const { return m_hero; }

protected:
    void Created() override;
    void Draw(Canvas& canvas, const Rect& area) const override;
    virtual void Tapped();
    UIBattlePlayerHeroInfo m_hero;

private:
    void Click();
    Tip Explain();
};

// One of the team, in person. Dragged onto another one, the two change places; beside the row, he leaves.
class UITeamHeroItem : public UIBattlePlayerHeroItem
{
    COMPONENT(UITeamHeroItem)
    UITeamHeroItem()
    {
        SetSize({244, 344});
        iconIs3D = false; // all of him stands there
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
    void SwitchAbility() { SendUp(OnTeamActiveAbilityStateChange_, heroID()); }
    bool m_isAimed = false;
};

// One hero at a time is carried over the screen: his portrait follows the finger.
class UIDragHeroMgr
{
public:
    static void OnDragHeroStart(UITeamHeroItem& card);
    static void OnDragHeroProgress();
    static void OnDragHeroEnd();
    static bool IsDragging();
};

} // namespace kelmor
