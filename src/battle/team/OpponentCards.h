#pragma once

#include "engine/ui/UIButton.h"
#include "ui/UIPortrait.h"

#include <array>
#include <optional>

namespace kelmor
{

// An opponent: another player.
struct UIOpponentInfo
{
    std::string playerId, name, alliance, icon, frameIcon;
    int level = 0, power = 0, rating = 0; // power 0: not shown
    std::optional<bool> wasBeaten;        // true: beaten by the player, false: the player lost
    std::string button;                   // the button's name for the tutorial
};

// The card of an opponent.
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

// Converts a mode's list of opponents. The buttons are named `button` + index, for example "PvpOpponent_0".
template <class Teams>
std::vector<UIOpponentInfo> CardsOf(const Teams& teams, const std::string& button)
{
    std::vector<UIOpponentInfo> cards;
    for (const auto& team : teams) {
        int power = 0;
        if constexpr (requires { team.Power(); })
            power = team.Power();
        else
            power = team.power;
        cards.push_back({.playerId = team.playerID,
                         .name = team.name,
                         .alliance = team.guildShortName,
                         .icon = team.playerIcon,
                         .frameIcon = team.playerFrameIcon,
                         .level = team.level,
                         .power = power,
                         .rating = team.rating,
                         .button = button + std::to_string(cards.size())});
    }
    return cards;
}

// The cards of up to five opponents, one below the other on a panel. The selected one is identified by player id, not by place,
// because the list may change.
//     opponents->Show(CardsOf(teams, "PvpOpponent_"));     deselects an opponent that isn't in the list any more
//     opponents->Toggle(playerId);                         on OnOpponentTapped_
//     const auto* team = opponents->ChosenOf(teams);       null: none selected
class UIOpponentCards : public UIWidget
{
    PLAIN_COMPONENT(UIOpponentCards)
    void Show(const std::vector<UIOpponentInfo>& opponents);
    void Select(std::string playerId); // empty: none
    void Toggle(const std::string& playerId) { Select(playerId == m_selected ? std::string() : playerId); }
    const std::string& Chosen() const { return m_selected; }
    template <class Teams>
    auto ChosenOf(const Teams& teams) const -> decltype(&*teams.begin())
    {
        for (const auto& team : teams)
            if (!m_selected.empty() && team.playerID == m_selected) return &team;
        return nullptr;
    }

protected:
    void SizeChanged() override { Place(); }

private:
    void Place();
    void Draw(Canvas& canvas, const Rect& area) const override; // a panel as high as its cards
    float Spill() const override { return 12; }
    float Step() const; // from one card to the next
    static constexpr std::size_t kMost = 5;
    static constexpr float kMargin = 20;
    std::array<Ref<UISelectPvpOpponentItem>, kMost> m_cards;
    std::vector<std::string> m_shown; // their ids
    std::string m_selected;
};
inline Message<std::string> OnOpponentTapped_{"OnOpponentTapped"}; // the player's id

} // namespace kelmor
