#include "ui/HUDText.h"

#include "engine/Engine.h"
#include "engine/Numbers.h"
#include "ui/UIUtility.h"

namespace kelmor
{
namespace
{
constexpr float kLeastScale = 0.001f;
Curve Ease(float beginAt, float from, float endAt, float to) { return Curve({{beginAt, from, 0, 0}, {endAt, to, 0, 0}}); }
float EndOf(const Curve& curve) { return curve.IsEmpty() ? 0 : curve.Keys().back().time; }
} // namespace

void HUDText::Describe(Type<Self>& type)
{
    type.Fields<&Self::look, &Self::offsetXCurve, &Self::offsetYCurve, &Self::alphaCurve, &Self::scaleCurve>();
}

HUDText::HUDText()
    : offsetXCurve(Ease(0, 0, 3, 40)), offsetYCurve(Ease(0, 0, 3, 40)), alphaCurve(Ease(1, 1, 3, 0)),
      scaleCurve(Ease(0, 0, 0.25f, 1))
{}

void HUDText::Add(float number, const Color& color, float stayDuration, const std::string& icon)
{
    const int whole = Round(number);
    const bool isPositive = number >= 0;
    Add((isPositive ? "+" : whole == 0 ? "-" : "") + std::to_string(whole), color, stayDuration, icon);
}

void HUDText::Add(std::string text, const Color& color, float stayDuration, const std::string& icon)
{
    if (!IsActive()) return;
    Entry entry;
    while (!entry.label && !m_unused.empty()) {
        entry = m_unused.back();
        m_unused.pop_back();
    }
    if (!entry.label) {
        entry.label = Object::Make("text", &GetObject()).Add<UILabel>();
        entry.label->SetOverflow(Overflow::Grow);
    }
    entry.time = Clock::Real();
    entry.stay = stayDuration;

    UILabel& label = *entry.label;
    label.GetObject().SetActive(true);
    label.GetObject().SetLocalPosition(Vec3(0));
    label.GetObject().SetLocalScale(Vec3(kLeastScale));
    label.SetAlpha(0);
    label.SetDepth(NextWidgetDepth(GetObject()));
    TextLook colored = look;
    colored.color = color;
    label.SetLook(colored);
    label.SetText(std::move(text));

    if (!icon.empty() && !entry.icon) {
        entry.icon = Object::Make("icon", &label.GetObject()).Add<UISprite>();
        entry.icon->SetSize(Vec2(look.size * 1.2f));
    }
    if (entry.icon) entry.icon->GetObject().SetActive(!icon.empty());
    if (!icon.empty()) {
        UIUtility::SetImage(*entry.icon, icon);
        entry.icon->SetDepth(label.Depth());
        entry.icon->GetObject().SetLocalPosition({-(look.size + label.Width()) / 2, 2, 0});
    }
    m_entries.push_back(entry);
}

Vec2 HUDText::Size() const
{
    Vec2 size(0);
    for (const Entry& entry : m_entries)
        if (entry.label) size = glm::max(size, Vec2(entry.label->Width(), entry.label->Height()));
    return size;
}

void HUDText::Disabled()
{
    for (const Entry& entry : m_entries)
        if (entry.label) entry.label->GetObject().SetActive(false);
}

void HUDText::Update()
{
    if (m_entries.empty()) return;
    const double now = Clock::Real();
    const float end = std::max({EndOf(offsetXCurve), EndOf(offsetYCurve), EndOf(alphaCurve), EndOf(scaleCurve)});
    std::erase_if(m_entries, [&](const Entry& entry) {
        if (!entry.label) return true;
        const auto shown = static_cast<float>(now - entry.time), moving = shown - entry.stay;
        Object& object = entry.label->GetObject();
        if (moving > end) {
            object.SetActive(false);
            m_unused.push_back(entry);
            return true;
        }
        object.SetActive(true);
        object.SetLocalPosition({offsetXCurve.At(moving), offsetYCurve.At(moving), 0});
        object.SetLocalScale(Vec3(std::max(scaleCurve.At(shown), kLeastScale)));
        entry.label->SetAlpha(alphaCurve.At(moving));
        return false;
    });
}

} // namespace kelmor
