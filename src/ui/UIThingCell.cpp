#include "ui/UIThingCell.h"

#include "engine/Handles.h"
#include "engine/Numbers.h"
#include "engine/draw/TextBlock.h"
#include "engine/draw/Texture.h"
#include "engine/draw/Tinted.h"
#include "ui/Marks.h"
#include "ui/RankColor.h"
#include "ui/UIPortrait.h"
#include "ui/UIUtility.h"

#include <fmt/format.h>

namespace kelmor
{
namespace
{
constexpr float kSide = 136, kNameHeight = 64;

void DrawText(Canvas& canvas, const std::string& text, const TextLook& look, const Rect& area, int lines = 1)
{
    const TextBlock block(text, look, {area.Size(), Overflow::Shrink, lines});
    block.Draw(canvas, {area.x, area.y + (area.height - block.Size().y) / 2});
}

// Whether a tap chooses or uses the thing. Then only a long press explains it.
bool HasUse(const UIThingCell& cell)
{
    const auto& handlers = cell.GetType().handlers;
    if (std::ranges::count(handlers, OnClick_.Number(), &HandlerInfo::message) > 1) return true; // a derived cell has its own
    for (const Object* above = cell.GetObject().Parent(); above; above = above->Parent())
        if (Handles(*above, OnItemClicked_)) return true;
    return false;
}

// Draws the six places for runes and highlights one.
void DrawPlace(Canvas& canvas, Vec2 corner, int place)
{
    constexpr float kStep = 14;
    canvas.Fill(Shape::Box({corner.x - 4, corner.y - 4, 3 * kStep + 6, 2 * kStep + 6}, 6), theme::kNight.WithAlpha(0.85f));
    for (std::size_t i = 0; i < kRunePlaces.size(); ++i) {
        const Vec2 at = corner + Vec2(static_cast<float>(i % 3), static_cast<float>(i / 3)) * kStep;
        canvas.Fill(Shape::Box({at.x, at.y, kStep - 2, kStep - 2}, 2), kRunePlaces[i] == place ? theme::kGold : theme::kEdge);
    }
}
} // namespace

// ---- cell

void UIThingCell::Describe(Type<Self>& type) { type.On(OnClick_, &Self::Click); }

UIThingCell::UIThingCell() { SetSize({kSide, kSide + kNameHeight}); }

void UIThingCell::Created()
{
    UIWidget::Created();
    ShowsTip(&Self::ExplainThing, HasUse(*this) ? kLongPress : 0)(*this, *this);
}

bool UIThingCell::Show(const Thing& thing)
{
    m_thing = thing;
    m_isEmpty = false;
    Changed();
    return true;
}

void UIThingCell::ShowEmpty()
{
    m_thing = {};
    m_isEmpty = true;
    Changed();
}

void UIThingCell::Click()
{
    if (!m_isEmpty) SendUp(OnItemClicked_, m_thing);
}

Tip UIThingCell::ExplainThing()
{
    if (m_isEmpty) return {};
    const auto explain = Things::Of(m_thing.thing).explain;
    const Tip own = explain ? explain(m_thing) : Tip();
    return own.record ? own : Tip(m_thing);
}

void UIThingCell::DrawFrame(Canvas& canvas, const Rect& tile) const
{
    const Color rank = m_thing.frameColor.value_or(RankColor(m_thing.colorRank));
    const Rect body = tile.Grown(-4);
    if (m_thing.bgFx)
        canvas.Shadow(Shape::Box(body, 18), theme::kGold.WithAlpha(0.8f), 6);
    else
        canvas.Shadow(Shape::Box(body.Moved({0, 2}), 18), kBlack.WithAlpha(0.4f), 4);
    const Shape shape = Shape::Box(body, 16);
    canvas.Fill(shape, Paint::Down({theme::kInset.Mixed(rank, 0.42f), theme::kInset.Mixed(rank, 0.12f)}));
    if (!m_thing.isHideFrame) canvas.Outline(Shape::Box(body.Grown(-2), 14), Paint::Down({rank.Mixed(kWhite, 0.35f), rank}), 4);
}

std::string UIThingCell::Amount() const
{
    if (m_thing.itemType == UIItemType::HeroRank || m_thing.itemType == UIItemType::TroopUpStar) return {};
    if (m_thing.context == "mission") return std::string(std::to_string(std::max(m_thing.count, 0)).size(), '?');
    const bool tellsOfNone = m_thing.context == "guardian" || m_thing.context == "raid" || m_thing.context == "used up";
    const bool isOneOfItsKind = m_thing.itemType == UIItemType::Hero || m_thing.itemType == UIItemType::Rune ||
                                m_thing.thing == proto::GamePlayerBuff; // the amount of a buff is its length in days
    return tellsOfNone || m_thing.count > (isOneOfItsKind ? 1 : 0) ? UIUtility::NumFormat(m_thing.count) : "";
}

void UIThingCell::DrawAmount(Canvas& canvas, const Rect& tile) const
{
    const std::string text = Amount();
    if (text.empty()) return;
    const bool isSmall = tile.width < 90;
    const TextLook look{.size = isSmall ? theme::kSmallSize : 30,
                        .bold = true,
                        .color = m_thing.context == "red" ? theme::kBad : theme::kText,
                        .effect = TextEffect::Outline8,
                        .effectColor = {0.03f, 0.05f, 0.1f, 0.95f},
                        .align = Align::End};
    DrawText(canvas, text, look,
             isSmall ? Rect{tile.x, tile.Bottom() - 28, tile.width - 4, 30}
                     : Rect{tile.x + 12, tile.Bottom() - 44, tile.width - 24, 36});
}

// Whether the picture is a portrait. The second picture then shows the kind of thing.
static bool IsOfSomebody(UIItemType type)
{
    using enum UIItemType;
    return type == Shard || type == Scroll || type == SoloCmd || type == TeamCmd;
}

void UIThingCell::Draw(Canvas& canvas, const Rect& area) const
{
    const Rect tile{area.x, area.y, area.width, std::min(area.width, area.height)};
    DrawFrame(canvas, tile);
    if (m_isEmpty) return;
    DrawPicture(canvas, m_thing.rarityFrame, tile);
    const Rect inner = tile.Grown(-tile.width * 0.13f);
    if (IsOfSomebody(m_thing.itemType)) {
        const float side = inner.width * 0.56f;
        DrawPicture(canvas, m_thing.icon, inner);
        DrawPicture(canvas, m_thing.frameIcon, {inner.x - 6, inner.Bottom() - side + 6, side, side});
    } else if (m_thing.thing == proto::GamePortraitFrame) {
        UIPortrait::Paint(canvas, inner, {}, m_thing.icon);
    } else {
        DrawPicture(canvas, m_thing.frameIcon, inner);
        DrawTinted(canvas, m_thing.frameIcon.empty() ? inner : inner.Grown(-inner.width * 0.12f), kWhite,
                   m_thing.context == "grey" || m_thing.context == "used up" ? 1 : 0,
                   [this](Canvas& into, const Rect& room) { DrawPicture(into, m_thing.icon, room); });
    }
    const int stars = std::min(m_thing.itemType == UIItemType::TroopUpStar ? m_thing.count : m_thing.heroStar, 6);
    for (int star = 0; star < stars; ++star) {
        const float step = 18, left = tile.Center().x - step * static_cast<float>(stars - 1) / 2;
        canvas.Fill(Shape::Star({left + step * static_cast<float>(star), tile.y + 16}, 10, 5),
                    Paint::Down({theme::kGold, theme::kGoldDeep}));
    }
    if (m_thing.isFragment) {
        const Vec2 corner = tile.Position() + Vec2(24);
        canvas.Fill(Shape::Polygon({corner + Vec2(0, -13), corner + Vec2(13, 0), corner + Vec2(0, 13), corner + Vec2(-13, 0)}),
                    Paint::Down({Color::Hex(0xC9F0FF), Color::Hex(0x4C9BC9)}));
    }
    if (const float side = tile.width * 0.28f; !m_thing.cornerIcon.empty())
        DrawPicture(canvas, m_thing.cornerIcon, {tile.x + 8, tile.Bottom() - side - 8, side, side});
    if (m_thing.place > 0) DrawPlace(canvas, {tile.x + 13, tile.Bottom() - 41}, m_thing.place);
    if (m_thing.context == "Special")
        canvas.Fill(Shape::Star({tile.Right() - 20, tile.y + 20}, 17, 8, 0.62f), Paint::Down({theme::kGold, theme::kBad}));
    DrawAmount(canvas, tile);
    const float below = area.height - tile.height;
    if (below < 30) return;
    DrawText(canvas, UIUtility::GetLocal(m_thing.name),
             {.size = theme::kSmallSize, .color = theme::kMuted, .align = Align::Center},
             {area.x - 4, tile.Bottom() - 4, area.width + 8, below}, 2); // close to the frame, for the tails
}

void UIRewardItem::Describe(Type<Self>& type) { type.Parts<&Self::item, &Self::nameValue, &Self::countValue>(); }

bool UIRewardItem::Show(const Thing& thing)
{
    Thing shown = thing;
    shown.name = {};
    shown.count = 0;
    item->SetSize({kSide, kSide});
    item->Show(shown);
    nameValue->SetText(thing.name);
    countValue->SetText(thing.count > 1 ? fmt::format("x {}", thing.count) : "");
    return true;
}

// ---- amount

void UIAmount::Describe(Type<Self>& type) { type.Fields<&Self::isFramed>(); }

void UIAmount::Show(std::string icon, std::string text, bool isShort)
{
    if (icon == m_icon && text == m_text && isShort == m_isShort) return;
    m_icon = std::move(icon);
    m_text = std::move(text);
    m_isShort = isShort;
    Changed();
}

void UIAmount::SetPlus(bool hasPlus)
{
    if (std::exchange(m_hasPlus, hasPlus) != hasPlus) Changed();
}

void UIAmount::DrawOnButton(Canvas& canvas, const Rect& area, const std::string& number) const
{
    const bool isDark = Tint() != kWhite;
    const Color color = isDark ? Tint() : theme::kText;
    const TextLook look{
        .size = 30, .bold = true, .color = m_isShort ? theme::kBad.Mixed(isDark ? kBlack : kWhite, 0.5f) : color};
    const float side = m_icon.empty() ? 0 : area.height * 0.8f, gap = m_icon.empty() ? 0 : 10;
    const TextBlock words(number, look, {{area.width - side - gap, area.height}, Overflow::Shrink, 1});
    const float left = area.x + (area.width - side - gap - words.Size().x) / 2;
    if (!m_icon.empty()) DrawPicture(canvas, m_icon, {left, area.Center().y - side / 2, side, side});
    words.Draw(canvas, {left + side + gap, area.Center().y - words.Size().y / 2});
}

void UIAmount::Draw(Canvas& canvas, const Rect& area) const
{
    const auto amount = Parse<int>(m_text); // to the last coin: 12,000
    const std::string number = amount ? UIUtility::ThousandStatsFormat(*amount) : m_text;
    if (!isFramed) return DrawOnButton(canvas, area, number);
    const float indent = m_icon.empty() ? 0 : area.height / 3;
    const Rect bar{area.x + indent, area.y + 4, area.width - indent, area.height - 8};
    theme::PaintSurface(canvas, theme::Surface::Bar, bar);
    if (!m_icon.empty()) DrawPicture(canvas, m_icon, {area.x, area.y, area.height, area.height});
    const float left = m_icon.empty() ? 14 : area.height + (m_hasPlus ? 0 : 3), plus = m_hasPlus ? bar.height - 14 : 0;
    if (m_hasPlus)
        DrawMark(canvas, "icon_plus", {bar.Right() - plus - 7, bar.y + 7, plus, plus},
                 Paint::Down({theme::kGold, theme::kGoldDeep}));
    const TextLook look{.size = 27, .bold = true, .color = m_isShort ? theme::kBad : theme::kText, .align = Align::Center};
    DrawText(canvas, number, look, {area.x + left, area.y, area.width - left - (m_hasPlus ? plus + 8 : 11), area.height});
}

// ---- tips

void UIPopLootCommonPanel::Describe(Type<Self>& type)
{
    type.Parts<&Self::item, &Self::labelTitle, &Self::labelOwned, &Self::labelInfo, &Self::labelDropRate,
               &Self::labelRateInfo>();
    type.Caption<&Self::labelOwned>("GAMETHING/OWNED");
}

void UIPopLootCommonPanel::Show(const Thing& thing)
{
    Thing shown = thing;
    shown.name = {};
    item->SetSize({kSide, kSide});
    item->Show(shown);
    labelTitle->SetText(thing.name);
    const int owned = thing.itemType == UIItemType::EXP ? 0 : Owned(thing);
    labelOwned->SetText(owned > 0 ? UIUtility::NumFormat(owned) : "");
    const std::string key = thing.name.Key() + "_DESC";
    if (!thing.description.IsEmpty())
        labelInfo->SetText(thing.description);
    else
        labelInfo->SetText(thing.name.IsKey() && UIUtility::HasLocal(key) ? UIUtility::GetLocal(key) : "");
    labelDropRate->SetText(thing.dropRate > 0 ? UIUtility::GetLocal(GetCampaignDropRateLocTag(thing.dropRate)) : "");
    const auto tip = Things::Of(thing.thing).tip;
    labelRateInfo->SetText(tip ? tip(thing) : Text());
    labelRateInfo->SetColor(theme::kGold);
}

void UIPopResTips::Describe(Type<Self>& type) { type.Parts<&Self::labelInfo>(); }
void UIPopResTips::Show(const UIResTipsInfo& info)
{
    labelInfo->SetText(info.desc);
    const TextBlock words(labelInfo->GetText(), labelInfo->Look(), {});
    if (auto* arrangement = GetObject().Get<UIArrangement>()) arrangement->SetRoom({words.Size().x + 50, 0});
}

} // namespace kelmor
