#include "battle/team/OpponentCards.h"

#include "engine/Find.h"
#include "engine/draw/Canvas.h"
#include "engine/draw/Theme.h"
#include "engine/ui/UIArrangement.h"
#include "ui/UIUtility.h"

namespace kelmor
{

void UISelectPvpOpponentItem::Describe(Type<Self>& type)
{
    type.Parts<&Self::portrait, &Self::playerName, &Self::allianceName, &Self::powerValue, &Self::ratingValue, &Self::result>();
}

void UISelectPvpOpponentItem::Show(const UIOpponentInfo& opponent)
{
    m_playerId = opponent.playerId;
    SetName(opponent.button);
    portrait->Show(opponent.icon, opponent.frameIcon, opponent.level);
    playerName->SetText(Text::Plain(opponent.name));
    allianceName->SetText(Text::Plain(opponent.alliance));
    powerValue->GetObject().SetActive(opponent.power > 0);
    powerValue->SetText(Text("REPORT/POWER", {UIUtility::NumFormat(opponent.power)}));
    ratingValue->SetText(Text("REPORT/RATING", {UIUtility::NumFormat(opponent.rating)}));
    result->GetObject().SetActive(opponent.wasBeaten.has_value());
    result->SetText(Text(opponent.wasBeaten.value_or(false) ? "COMBAT/VICTORY" : "COMBAT/DEFEAT"));
    result->SetColor(opponent.wasBeaten.value_or(false) ? theme::kGood : theme::kBad);
}

void UISelectPvpOpponentItem::SetSelected(bool isSelected)
{
    if (std::exchange(m_isSelected, isSelected) != isSelected) Changed();
}

void UISelectPvpOpponentItem::Tapped() { SendUp(OnOpponentTapped_, m_playerId); }

void UISelectPvpOpponentItem::Draw(Canvas& canvas, const Rect& area) const
{
    theme::PaintSurface(canvas, theme::Surface::Card, area);
    if (m_isSelected) canvas.Outline(Shape::Box(area.Grown(-2), theme::kRadius), theme::kGold, 5);
}

void UIOpponentCards::Show(const std::vector<UIOpponentInfo>& opponents)
{
    std::vector<std::string> ids;
    for (const UIOpponentInfo& opponent : opponents) ids.push_back(opponent.playerId);
    if (ids.size() != m_shown.size()) Changed();
    m_shown = std::move(ids);
    for (std::size_t i = 0; i < kMost; ++i) {
        if (!m_cards[i])
            m_cards[i] =
                *MakeUI("", TypeOf<UISelectPvpOpponentItem>(), GetObject(), UIForm::Cell)->Get<UISelectPvpOpponentItem>();
        m_cards[i]->GetObject().SetActive(i < opponents.size());
        if (i < opponents.size()) m_cards[i]->Show(opponents[i]);
    }
    Place();
    Select(Contains(m_shown, m_selected) ? m_selected : std::string());
}

void UIOpponentCards::Select(std::string playerId)
{
    m_selected = std::move(playerId);
    for (const auto& card : m_cards)
        if (card) card->SetSelected(!m_selected.empty() && card->PlayerId() == m_selected);
}

float UIOpponentCards::Step() const { return (Height() - 2 * kMargin - m_cards[0]->Height()) / (kMost - 1); }

void UIOpponentCards::Place()
{
    for (std::size_t i = 0; i < kMost; ++i)
        if (m_cards[i]) m_cards[i]->GetObject().SetLocalPosition({0, Step() * (kMost / 2 - static_cast<float>(i)), 0});
}

void UIOpponentCards::Draw(Canvas& canvas, const Rect& area) const
{
    if (m_shown.empty()) return;
    const float below = Step() * static_cast<float>(kMost - m_shown.size());
    theme::PaintSurface(canvas, theme::Surface::Panel, {area.x, area.y, area.width, area.height - below});
}

} // namespace kelmor
