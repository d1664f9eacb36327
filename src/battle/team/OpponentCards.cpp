#include "battle/team/OpponentCards.h"

#include "engine/Random.h"
#include "engine/draw/Canvas.h"
#include "engine/draw/Theme.h"
#include "engine/ui/UIArrangement.h"
#include "ui/UIUtility.h"

namespace kelmor
{
namespace
{
// The positions of the cards: shares of the free space around a card, from the centre.
constexpr std::array<std::array<Vec2, 5>, 4> kLayouts{{
    {{{-0.5f, 0.46f}, {0.42f, 0.3f}, {-0.12f, 0.02f}, {0.5f, -0.26f}, {-0.46f, -0.42f}}},
    {{{0.48f, 0.48f}, {-0.44f, 0.28f}, {0.4f, 0.04f}, {-0.5f, -0.2f}, {0.34f, -0.46f}}},
    {{{-0.2f, 0.5f}, {0.5f, 0.2f}, {-0.5f, 0.1f}, {0.1f, -0.2f}, {-0.4f, -0.5f}}},
    {{{0.2f, 0.5f}, {-0.5f, 0.24f}, {0.5f, 0.1f}, {-0.2f, -0.14f}, {0.46f, -0.46f}}},
}};
} // namespace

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
    if (ids != m_shown) {
        const int next = Random::Whole(0, static_cast<int>(kLayouts.size()));
        m_layout = next == m_layout ? (next + 1) % static_cast<int>(kLayouts.size()) : next;
        m_shown = std::move(ids);
    }
    for (std::size_t i = 0; i < kMost; ++i) {
        if (!m_cards[i])
            m_cards[i] =
                *MakeUI("", TypeOf<UISelectPvpOpponentItem>(), GetObject(), UIForm::Cell)->Get<UISelectPvpOpponentItem>();
        m_cards[i]->GetObject().SetActive(i < opponents.size());
        if (i < opponents.size()) m_cards[i]->Show(opponents[i]);
    }
    Place();
    Select(std::ranges::count(m_shown, m_selected) > 0 ? m_selected : std::string());
}

void UIOpponentCards::Select(std::string playerId)
{
    m_selected = std::move(playerId);
    for (const auto& card : m_cards)
        if (card) card->SetSelected(!m_selected.empty() && card->PlayerId() == m_selected);
}

void UIOpponentCards::Place()
{
    for (std::size_t i = 0; i < kMost; ++i)
        if (m_cards[i])
            m_cards[i]->GetObject().SetLocalPosition(
                Vec3(kLayouts[static_cast<std::size_t>(m_layout)][i] * (Size() - m_cards[i]->Size()), 0));
}

} // namespace kelmor
