#include "battle/team/HeroItems.h"

#include "battle/team/TeamGroup.h"
#include "collection/heroes/HeroTables.h"
#include "config/Session.h"
#include "core/Ask.h"
#include "core/ButtonMgr.h"
#include "engine/Input.h"
#include "engine/draw/Canvas.h"
#include "engine/draw/TextBlock.h"
#include "engine/draw/Texture.h"
#include "engine/draw/Theme.h"
#include "platform/Sound.h"
#include "ui/GameUI.h"
#include "ui/Marks.h"
#include "ui/UIThingCell.h"
#include "ui/UIUtility.h"

namespace kelmor
{
namespace
{
constexpr float kRadius = 16;

void DrawText(Canvas& canvas, const std::string& text, const TextLook& look, const Rect& area)
{
    const TextBlock block(text, look, {area.Size(), Overflow::Shrink, 1});
    block.Draw(canvas, {area.x, area.y + (area.height - block.Size().y) / 2});
}

void DrawStars(Canvas& canvas, int stars, Vec2 center, float step)
{
    for (int i = 0; i < stars; ++i) {
        const float x = center.x + (static_cast<float>(i) - static_cast<float>(stars - 1) / 2) * step;
        const Shape star = Shape::Star({x, center.y}, step * 0.56f, 5);
        canvas.Outline(star, theme::kNight.WithAlpha(0.9f), 3);
        canvas.Fill(star, Paint::Down({Color::Hex(0xFFE29A), theme::kGoldDeep}));
    }
}
} // namespace

// ---- a card

void UIBattleHeroItem::SetInfo(const UIBattleHeroInfo& info, HeroItemStatus status)
{
    m_info = info;
    m_status = status;
    m_isEmpty = false;
    Changed();
}

void UIBattleHeroItem::ShowEmpty()
{
    m_info = {};
    m_isEmpty = true;
    Changed();
}

const Color& UIBattleHeroItem::FrameColor() const
{
    return FrameColorOf(m_info.colorRank, m_info.awakeningType, m_info.unitKey);
}

void UIBattleHeroItem::DrawPortrait(Canvas& canvas, const Rect& area, float alpha) const
{
    const auto kept = canvas.Keep();
    canvas.Clip(Shape::Box(area, kRadius - 4));
    const Rect face = Rect::Around(area.Center(), Vec2(std::max(area.width, area.height)));
    const auto* bust = GetObject().Get<UI3DIcon>();
    if (!bust || !bust->Paint(canvas, face)) DrawPicture(canvas, m_info.heroIcon, face);
    if (alpha < 1) canvas.Fill(area, theme::kInset.WithAlpha(1 - alpha));
}

void UIBattleHeroItem::DrawLevel(Canvas& canvas, const Rect& area) const
{
    if (m_info.level < 1) return;
    DrawText(canvas, std::to_string(m_info.level),
             {.size = 27,
              .bold = true,
              .effect = TextEffect::Outline8,
              .effectColor = theme::kNight.WithAlpha(0.95f),
              .align = Align::Start},
             area);
}

void UIBattleHeroItem::DrawRole(Canvas& canvas, const Rect& area) const
{
    if (m_info.roleIcon.empty()) return;
    canvas.Fill(Shape::Oval(area), theme::kNight.WithAlpha(0.75f));
    DrawPicture(canvas, m_info.roleIcon, area.Grown(-area.width * 0.12f));
}

void UIBattleHeroItem::DrawHealth(Canvas& canvas, const Rect& area) const
{
    if (m_info.hpRate <= 0 || m_info.hpRate >= 1) return;
    canvas.Fill(Shape::Box(area, area.height / 2), theme::kNight);
    canvas.Fill(Shape::Box({area.x + 2, area.y + 2, (area.width - 4) * m_info.hpRate, area.height - 4}, area.height / 2 - 2),
                m_info.isEnemy ? theme::kBad : theme::kGood);
}

void UIBattleHeroItem::Draw(Canvas& canvas, const Rect& area) const
{
    const Rect body = area.Grown(-4);
    if (m_isEmpty) return canvas.Fill(Shape::Box(body, kRadius), theme::kInset.WithAlpha(0.45f));
    const Color frame = FrameColor();
    canvas.Shadow(Shape::Box(body.Moved({0, 2}), kRadius), kBlack.WithAlpha(0.45f), 4);
    canvas.Fill(Shape::Box(body, kRadius), theme::kInset.Mixed(frame, 0.35f));
    DrawPortrait(canvas, body.Grown(-4), 1);
    const Rect foot{body.x + 4, body.Bottom() - 50, body.width - 8, 46};
    canvas.Fill(Shape::Box(foot, kRadius - 4), Paint::Down({theme::kNight.WithAlpha(0), theme::kNight.WithAlpha(0.9f)}));
    canvas.Outline(Shape::Box(body.Grown(-2), kRadius - 2), Paint::Down({frame.Mixed(kWhite, 0.35f), frame}), 4);
    DrawLevel(canvas, {body.x + std::min(14.0f, body.width * 0.1f), body.Bottom() - 42, 50, 34});
    DrawStars(canvas, m_info.starRating, {body.Center().x + 18, body.Bottom() - 24}, body.width * 0.12f);
    const float role = body.width * 0.24f;
    DrawRole(canvas, {body.x + 8, body.Bottom() - 42 - role, role, role});
    if (m_status != HeroItemStatus::Common) DrawStatus(canvas, body);
    DrawHealth(canvas, {area.x + 16, area.y + 14, area.width - 32, 12});
}

void UIBattleHeroItem::DrawStatus(Canvas& canvas, const Rect& body) const
{
    canvas.Fill(Shape::Box(body, kRadius), theme::kNight.WithAlpha(0.55f));
    const Vec2 middle = body.Center() - Vec2(0, 12);
    if (m_status != HeroItemStatus::Selected)
        return DrawPicture(canvas, m_status == HeroItemStatus::Dead ? "icon_dead" : "icon_lock",
                           Rect::Around(middle, Vec2(56)));
    canvas.Outline(Shape::Box(body.Grown(-2), kRadius - 2), theme::kGold, 5);
    canvas.Fill(Shape::Oval(Rect::Around(middle, Vec2(64))), Paint::Down({theme::kGold, theme::kGoldDeep}));
    canvas.Outline(Shape().From(middle + Vec2(-15, 1)).To(middle + Vec2(-4, 13)).To(middle + Vec2(16, -12)), theme::kDark, 8);
}

// ---- enemies

void UIBattleOpponentHeroItem::Created()
{
    UIBattleHeroItem::Created();
    ShowsTip (&Self::Explain)(*this, *this);
}

bool UIBattleOpponentHeroItem::Show(const UIBattlePveHeroInfo& hero)
{
    m_hero = hero;
    SetInfo(hero);
    return true;
}

// ---- the player's

void UIBattlePlayerHeroItem::Describe(Type<Self>& type) { type.On(OnClick_, &Self::Click); }

void UIBattlePlayerHeroItem::Created()
{
    UIBattleHeroItem::Created();
    ShowsTip(&Self::Explain, kLongPress)(*this, *this);
}

Tip UIBattlePlayerHeroItem::Explain() { return m_isEmpty || UIDragHeroMgr::IsDragging() ? Tip() : TipOf(m_hero); }

bool UIBattlePlayerHeroItem::Show(const UIBattlePlayerHeroInfo& hero)
{
    m_hero = hero;
    SetInfo(hero, hero.status);
    if (iconIs3D && UI3DIcon::Use3DIcon()) GetObject().GetOrAdd<UI3DIcon>().SetModel(BustOf(hero), hero.awakeningType);
    return true;
}

void UIBattlePlayerHeroItem::Click() { Tapped(); }

void UIBattlePlayerHeroItem::Tapped()
{
    if (m_hero.status == HeroItemStatus::Invalid) return Toast("EDITTEAM/BARRED", MessageType::Warning);
    if (m_hero.status == HeroItemStatus::Dead) return;
    if (!m_isEmpty) SendUp(OnHeroReserveClicked_, m_hero.id);
}

bool UIReserveHeroItem::Show(const UIBattlePlayerHeroInfo& hero)
{
    ButtonMgr::RegisterUI("EditTeamSelect_" + hero.id, *this);
    return UIBattlePlayerHeroItem::Show(hero);
}

// ---- in the team

void UITeamHeroItem::Describe(Type<Self>& type)
{
    type.Parts<&Self::model>();
    type.Button<&Self::btnSetLeader>(&Self::SetLeader);
    type.Button<&Self::btnActiveAbility>(&Self::SwitchAbility);
    type.On(OnDragStart_, &Self::DragStart);
    type.On(OnDrag_, &Self::Drag);
    type.On(OnDragEnd_, &Self::DragEnd);
}

void UITeamHeroItem::Created()
{
    UIBattlePlayerHeroItem::Created();
    ShowsTip(&Self::ExplainAbility, kLongPress)(*this, *btnActiveAbility);
}

Tip UITeamHeroItem::ExplainAbility()
{
    return UIResTipsInfo{m_hero.activeAbility == AbilityUse::Off ? "EDITTEAM/ABILITY_OFF" : "EDITTEAM/ABILITY_ON"};
}

bool UITeamHeroItem::Show(const UIBattlePlayerHeroInfo& hero)
{
    UIBattlePlayerHeroItem::Show(hero);
    ButtonMgr::RegisterUI("EditTeamRelease_" + hero.id, *this);
    model->GetObject().SetActive(!hero.heroModel.empty());
    model->Show({.name = hero.heroModel, .awakeningType = hero.awakeningType});
    btnSetLeader->GetObject().SetActive(hero.unlockTeamCmd());
    btnSetLeader->SetSprite(hero.isTeamCmd ? "icon_team_cmd_crown" : "icon_team_cmd_crown_hollow");
    btnActiveAbility->GetObject().SetActive(hero.activeAbility != AbilityUse::Free);
    btnActiveAbility->SetSprite(hero.activeAbility == AbilityUse::Off ? "icon_ability_off" : "icon_ability_on");
    btnActiveAbility->SetRole(hero.activeAbility == AbilityUse::Off ? ButtonRole::Quiet : ButtonRole::Chosen);
    return true;
}

void UITeamHeroItem::ShowEmpty()
{
    m_hero = {};
    UIBattleHeroItem::ShowEmpty();
    model->GetObject().SetActive(false);
    btnSetLeader->GetObject().SetActive(false);
    btnActiveAbility->GetObject().SetActive(false);
}

void UITeamHeroItem::SetHighLight(bool isAimed)
{
    if (std::exchange(m_isAimed, isAimed) != isAimed) Changed();
}

// Also sent by empty places, to choose a hero for them.
void UITeamHeroItem::Tapped()
{
    SendUp(ForceSwitch_, "heroes");
    if (!m_isEmpty) SendUp(OnHeroSelectedClicked_, heroID());
}

void UITeamHeroItem::Draw(Canvas& canvas, const Rect& area) const
{
    const Rect body = area.Grown(-4);
    const Shape shape = Shape::Box(body, 22);
    if (m_isEmpty) {
        canvas.Fill(shape, theme::kInset.WithAlpha(0.5f));
        canvas.Outline(Shape::Box(body.Grown(-2), 20), theme::kEdge.WithAlpha(0.7f), 3);
        const Vec2 middle = body.Center();
        for (const Vec2 arm : {Vec2(26, 0), Vec2(0, 26)})
            canvas.Outline(Shape().From(middle - arm).To(middle + arm), theme::kEdge, 8);
        return;
    }
    const Color frame = FrameColor();
    canvas.Shadow(Shape::Box(body.Moved({0, 3}), 22), kBlack.WithAlpha(0.45f), 6);
    // A warm background, because most heroes wear blue.
    canvas.Fill(shape, Paint::Down({theme::kPanelTop, Color::Hex(0x5F5352), Color::Hex(0x5A4A3A), Color::Hex(0x33291F)}));
    const Vec2 ground{body.Center().x, body.Bottom() - 84};
    canvas.Fill(Shape::Oval(Rect::Around(ground, {body.width * 0.78f, 44})),
                Paint::Outwards({theme::kNight.WithAlpha(0.5f), theme::kNight.WithAlpha(0)}));
    const bool isMarked = m_isAimed || m_info.isTeamCmd;
    canvas.Outline(Shape::Box(body.Grown(-2), 20),
                   isMarked ? Paint(theme::kGold) : Paint::Down({frame.Mixed(kWhite, 0.35f), frame}), m_isAimed ? 7.0f : 4.0f);
    const HeroDef* def = HeroTables::GetDef(m_hero.id);
    DrawText(canvas, def ? UIUtility::GetLocal(Text(def->DisplayName)) : m_hero.id,
             {.size = 28, .title = true, .align = Align::Center}, {body.x + 10, body.Bottom() - 70, body.width - 20, 36});
    DrawStars(canvas, m_info.starRating, {body.Center().x, body.Bottom() - 19}, 19);
    DrawLevel(canvas, {body.x + 16, body.Bottom() - 38, 60, 36});
    DrawRole(canvas, {body.Right() - 48, body.Bottom() - 40, 34, 34});
    DrawHealth(canvas, {body.x + 16, body.Bottom() - 80, body.width - 32, 11});
}

// ---- carried over the screen

namespace
{
// The portrait below the finger while a hero is dragged.
class UIDragHeroTempView : public UIWidget
{
    PLAIN_COMPONENT(UIDragHeroTempView)
    UIDragHeroTempView()
    {
        SetSize({132, 132});
        SetDepth(10000);
        SetAlpha(0.92f);
    }
    std::string icon;

private:
    void Draw(Canvas& canvas, const Rect& area) const override
    {
        const Rect body = area.Grown(-6);
        canvas.Shadow(Shape::Box(body.Moved({0, 4}), 20), kBlack.WithAlpha(0.6f), 6);
        const auto kept = canvas.Keep();
        canvas.Clip(Shape::Box(body, 20));
        DrawPicture(canvas, icon, body);
        canvas.Outline(Shape::Box(body.Grown(-2), 18), theme::kGold, 5);
    }
    float Spill() const override { return 8; }
};

struct Drag
{
    Ref<UITeamHeroItem> card, aimed;
    Ref<Object> view;
    bool isBeside = false; // outside the row: the hero would be removed
};
Session<Drag> s_drag;

// The card of the row below the finger, in the row's own units, with a margin round each card.
UITeamHeroItem* Below(const UITeamHeroItem& dragged, Vec2 pixels, bool& isBeside)
{
    constexpr float kRoom = 40;
    isBeside = true;
    const Object* row = dragged.GetObject().Parent();
    const UIRoot* root = UIRoot::Above(dragged.GetObject());
    if (!row || !root) return nullptr;
    const Vec4 world = root->GetObject().ToWorld() * Vec4(root->FromScreen(pixels), 0, 1);
    UITeamHeroItem* nearest = nullptr;
    float least = 0;
    for (UITeamHeroItem* card : row->GetAllBelow<UITeamHeroItem>()) {
        const Vec2 finger(glm::inverse(card->GetObject().ToWorld()) * world);
        if (!card->LocalBox().Grown(kRoom).Contains(finger)) continue;
        isBeside = false;
        const float away = std::abs(finger.x);
        if (nearest && away >= least) continue;
        nearest = card;
        least = away;
    }
    return nearest;
}
} // namespace

bool UIDragHeroMgr::IsDragging() { return static_cast<bool>(s_drag->card); }

void UIDragHeroMgr::OnDragHeroStart(UITeamHeroItem& card)
{
    UIRoot* root = UIRoot::Above(card.GetObject());
    if (IsDragging() || card.IsEmpty() || !root) {
        if (UIFinger* finger = UITouch::Current()) finger->dragged = nullptr; // it must not move or drop another finger's hero
        return;
    }
    s_drag->card = card;
    Object& view = Object::Make("UIDragHeroTempView", &root->GetObject());
    view.Add<UIPanel>().SetDepth(60000);
    view.Add<UIDragHeroTempView>().icon = card.Hero().heroIcon;
    s_drag->view = view;
    card.SetAlpha(0.45f);
    Tips::Hide();
    PlayUISound("deploy_lift");
    OnDragHeroProgress();
}

void UIDragHeroMgr::OnDragHeroProgress()
{
    const UIFinger* finger = UITouch::Current();
    const UIRoot* root = s_drag->view ? UIRoot::Above(*s_drag->view) : nullptr;
    if (!IsDragging() || !finger || !root) return;
    s_drag->view->SetLocalPosition(Vec3(root->FromScreen(finger->position) + Vec2(0, 30), 0));
    UITeamHeroItem* below = Below(*s_drag->card, finger->position, s_drag->isBeside);
    if (s_drag->aimed && s_drag->aimed != below) s_drag->aimed->SetHighLight(false);
    s_drag->aimed = below != s_drag->card.Get() && below && !below->IsEmpty() ? below : nullptr;
    if (s_drag->aimed) s_drag->aimed->SetHighLight(true);
}

void UIDragHeroMgr::OnDragHeroEnd()
{
    const Drag drag = std::exchange(*s_drag, {});
    if (drag.view) drag.view->DestroyNow();
    if (drag.aimed) drag.aimed->SetHighLight(false);
    if (!drag.card) return;
    drag.card->SetAlpha(1);
    PlayUISound("deploy_drop");
    if ((drag.aimed || drag.isBeside) && !Input::IsClearing())
        drag.card->SendUp(OnHeroDragSwap_, {drag.card->heroID(), drag.aimed ? drag.aimed->heroID() : std::string()});
}

void UITeamHeroItem::DragStart() { UIDragHeroMgr::OnDragHeroStart(*this); }
void UITeamHeroItem::Drag(const Vec2&) { UIDragHeroMgr::OnDragHeroProgress(); }
void UITeamHeroItem::DragEnd() { UIDragHeroMgr::OnDragHeroEnd(); }

} // namespace kelmor
