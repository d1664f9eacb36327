#pragma once

#include "engine/ui/UIButton.h"
#include "ui/UIPortrait.h"

#include <array>
#include <optional>

namespace kelmor
{

// Somebody whom the player may fight.
struct UIOpponentInfo
{
    std::string playerId, name, alliance, icon, frameIcon;
    int level = 0, power = 0, rating = 0; // no power: it isn't told
    std::optional<bool> wasBeaten;        // by the player, or he has beaten him
    std::string button;                   // by which the tutorial points at him
};

// His card.
class UISelectPvpOpponentItem : public UIButton
{
    COMPONENT(UISelectPvpOpponentItem)
    Ref<UIPortrait> portrait;
    Ref<UILabel> playerName, allianceName, powerValue, ratingValue, result;
    void Show(const UIOpponentInfo& opponent);
    void SetSelected(bool isSelected);
    const std::string& PlayerId() const { return m_playerId; }

private:
    void Tapped() override;
    void Draw(Canvas& canvas, const Rect& area) const override;
    float Spill() const override { return 6; }
    std::string m_playerId;
    bool m_isSelected = false;
};

// All who are offered, at most five, scattered over the widget. Others come in other places, the same ones keep theirs.
//     opponents->Show(cards);                              type.On(OnOpponentTapped_, &Self::Choose);
//     opponents->Select(playerId);                         by who it is, never by his place: the list may have changed
//     meanwhile
class UIOpponentCards : public UIWidget
{
    PLAIN_COMPONENT(UIOpponentCards)
    void Show(const std::vector<UIOpponentInfo>& opponents);
    void Select(std::string playerId); // empty: nobody
    int Layout() const { return m_layout; }

protected:
    void SizeChanged() override { Place(); }

private:
    void Place();
    static constexpr std::size_t kMost = 5;
    std::array<Ref<UISelectPvpOpponentItem>, kMost> m_cards;
    std::vector<std::string> m_shown; // their ids
    std::string m_selected;
    int m_layout = 0;
};
inline Message<std::string> OnOpponentTapped_{"OnOpponentTapped"}; // his id

} // namespace kelmor
