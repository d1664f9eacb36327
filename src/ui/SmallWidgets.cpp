#include "ui/SmallWidgets.h"

#include "engine/Geometry.h"
#include "engine/Renderer.h"
#include "engine/draw/Canvas.h"
#include "engine/draw/Theme.h"
#include "engine/ui/UIRoot.h"

#include <cmath>

namespace kelmor
{

// ---- number

void UINotification::Describe(Type<Self>& type) { type.Parts<&Self::label>(); }

void UINotification::SetNumber(int number)
{
    label->GetObject().SetActive(number > 0);
    if (std::exchange(m_number, number) != number) label->SetText(std::to_string(number));
}

// ---- text on its surface

void UITextBox::Describe(Type<Self>& type)
{
    type.Fields<&Self::borderPad>();
    type.Parts<&Self::text, &Self::background>();
}

void UITextBox::SetText(std::string value)
{
    text->SetText(std::move(value));
    const Vec2 size = text->PrintedSize();
    const UIRoot* root = UIRoot::Above(GetObject());
    const float right = root ? root->ActiveWidth() / 2 : 0;
    const Vec3 place{right - size.x / 2 - borderPad.x, size.y, 0};
    text->GetObject().SetLocalPosition(place);
    background->SetSize(glm::round(size + borderPad * 2.0f));
    background->GetObject().SetLocalPosition(place);
}

// ---- one more place

void UIGemUnlockItem::Describe(Type<Self>& type) { type.Button<&Self::btnUnlock>(&Self::Ask); }
void UIGemUnlockItem::Ask() { SendUp(UnlockRequest_); }

// ---- a card that can be chosen

void UIChoiceCard::SetChosen(bool isChosen)
{
    if (std::exchange(m_isChosen, isChosen) != isChosen) Changed();
}

void UIChoiceCard::Draw(Canvas& canvas, const Rect& area) const
{
    theme::PaintSurface(canvas, theme::Surface::Card, area);
    if (m_isChosen) canvas.Outline(Shape::Box(area.Grown(-3), theme::kButtonRadius), theme::kGold, 4);
}

// ---- turning

void UISpriteRotate::Describe(Type<Self>& type) { type.Fields<&Self::rotateAngle, &Self::time>(); }

void UISpriteRotate::Turn()
{
    m_angle = std::fmod(m_angle + rotateAngle, 360.0f);
    GetObject().SetLocalRotation(TurnOf({0, 0, -m_angle}));
}

// ---- light

void TweenLightColor::Describe(Type<Self>& type) { type.Fields<&Self::includeChildren>(); }

void TweenLightColor::SetColor(const Color& color)
{
    if (includeChildren)
        for (Light* light : GetObject().GetAllBelow<Light>(true)) light->color = color;
    else if (auto* light = GetObject().Get<Light>())
        light->color = color;
}

} // namespace kelmor
