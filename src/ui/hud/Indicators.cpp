#include "ui/hud/Indicators.h"

#include "engine/Localisation.h"
#include "engine/Tween.h"
#include "player/PlayerMgr.h"
#include "ui/UIUtility.h"
#include "ui/hud/UIPlayerInfoPanel.h"

#include <cmath>

namespace kelmor
{
namespace
{
// Up with an ease-out in the first half of the time, down with an ease-in in the second.
float HeightAt(float time)
{
    const float away = std::abs(2 * time - 1);
    return 1 - away * away;
}
float RisingTimeOf(float height) { return (1 - std::sqrt(1 - std::clamp(height, 0.0f, 1.0f))) / 2; }
} // namespace

// ---- effect

void ChangeEffect::Describe(Type<Self>& type)
{
    type.Fields<&Self::increasingColor, &Self::decreasingColor, &Self::changingScale, &Self::changingTime>();
}

ChangeEffect& ChangeEffect::Of(UIWidget& widget, float scale)
{
    if (auto* known = widget.GetObject().Get<ChangeEffect>()) return *known;
    auto& made = widget.GetObject().Add<ChangeEffect>();
    made.changingScale = scale;
    return made;
}

void ChangeEffect::Created()
{
    m_widget = GetObject().Get<UIWidget>();
    m_originalScale = GetObject().LocalScale();
    if (m_widget) m_originalColor = m_widget->Tint();
}

void ChangeEffect::Play(bool rises)
{
    m_color = rises ? increasingColor : decreasingColor;
    const float begin = RisingTimeOf(m_height);
    Tweens::Value(GetObject(), begin, 1.0f, {.seconds = changingTime * (1 - begin), .ease = Ease::Linear, .name = "change"})
        .OnStep(*this, &Self::Step);
}

void ChangeEffect::Step(float time)
{
    m_height = HeightAt(time);
    GetObject().SetLocalScale(m_originalScale * (1 + (changingScale - 1) * m_height));
    if (m_widget) m_widget->SetTint(m_originalColor.Mixed(m_color, m_height));
}

// ---- numbers

void DataIndicator::UpdateData(bool force)
{
    const int value = GetData();
    if (value == m_currentVal && !force) return;
    const bool rises = value >= std::exchange(m_currentVal, value);
    SetText(GetString());
    if (value >= 0) ChangeEffect::Of(*this).Play(rises);
}

int CrystalIndicator::GetData() const { return Me().GemCurrency(); }
int LevelIndicator::GetData() const { return Me().Level(); }

int TitleIndicator::GetData() const { return Me().Title(); }
std::string TitleIndicator::GetString() const { return Localisation::Get("Title_" + std::to_string(CurrentVal())); }

void ResourceIndicator::Describe(Type<Self>& type)
{
    type.Fields<&Self::resource>();
    type.Parts<&Self::icon>();
}
void ResourceIndicator::Started()
{
    UIUtility::SetImage(*icon, UIUtility::GetResourceTypeIcon(resource));
    DataIndicator::Started();
}
int ResourceIndicator::GetData() const
{
    // While the player's data isn't loaded, the old text stays.
    return PlayerMgr::GetLocalPlayer() ? Me().GetResource(resource) : std::max(CurrentVal(), -1);
}
std::string ResourceIndicator::GetString() const { return CurrentVal() < 0 ? "N/A" : DataIndicator::GetString(); }

void ExpIndicator::Describe(Type<Self>& type) { type.Parts<&Self::bar>(); }
int ExpIndicator::GetData() const { return Me().Exp(); }
std::string ExpIndicator::GetString() const { return "Exp." + DataIndicator::GetString(); }

void ExpIndicator::Started()
{
    DataIndicator::Started();
    On(PlayerSnapshot::Instance().onPlayerInfoChanged, &Self::RefreshData);
    RefreshData();
}

void ExpIndicator::RefreshData() { bar->SetFillShare(UIPlayerInfoPanel::ShareOf(UIPlayerInfo::Of(Me()))); }

std::string NameIndicator::GetString() const
{
    if (!PlayerMgr::GetLocalPlayer()) return "USER_?????";
    const std::string key = "USER_" + Me().UserId();
    const std::string* text = Localisation::Find(key);
    return text ? *text : key;
}

} // namespace kelmor
