#pragma once

#include "battle/ChessRows.h"
#include "config/Configurations.h"

#include <optional>

namespace kelmor
{

inline const ChessSettings<Setting> kChess;

// The player's pieces between two fights: those on the board and the cards in the deck. Moves are carried out here; the server
// receives the whole state before a fight.
//     if (board.Deploy(card, {1, 2})) ...            a card is paid only once
class ChessBoard
{
public:
    using Hero = proto::AutoChessBattleHero;
    using Card = proto::AutoChessCard;
    std::vector<Hero> heroes; // in the order in which they were placed
    std::vector<Card> deck;
    int coins = 0;
    int places = 0; // on the board

    void Load(const std::vector<proto::AutoChessHeroInfo>& pieces);
    proto::MsgAutoChessSyncReq State() const;

    const Card* FindCard(int chessId) const; // null: none
    const Hero* FindHero(int chessId) const;
    const Hero* FindHero(std::string_view heroId) const;
    bool CanBuy(const Card& card) const { return card.cost <= coins; }
    bool CanRefresh() const; // false: all cards stay
    // Whether the player could place a hero with this many coins: a card of the deck, or any of those that replace it.
    bool CanPlaceWith(int coinsLeft, bool hasNewCards) const;
    bool HasRoom() const { return static_cast<int>(heroes.size()) < places; }
    static int PriceOf(int star); // of one that is sold

    // False: nothing has changed.
    bool Deploy(int card, int row, int column);
    bool Replace(int card, int hero); // the hero goes back into the deck
    bool StarUp(int card, int hero);  // two of the same
    bool Remove(int hero);            // back into the deck
    bool Sell(int hero);
    bool Swap(std::string_view heroId, std::string_view otherId); // their places in the order
    void MoveTo(std::string_view heroId, int row, int column);

private:
    std::optional<Card> Buy(int card); // pays for the card and takes it out of the deck
};

} // namespace kelmor
