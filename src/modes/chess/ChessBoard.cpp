#include "modes/chess/ChessBoard.h"

#include "collection/heroes/HeroTables.h"
#include "config/SheetTable.h"
#include "engine/Find.h"

namespace kelmor
{
using namespace proto;

static const SheetTable<AutoChessHeroCost> s_prices{"AutoChessHeroCost", &DescribeChessCost, {.repeated = Repeated::First}};

int ChessBoard::PriceOf(int star)
{
    const AutoChessHeroCost* row = s_prices.Find(star);
    return row ? row->cost : 0;
}

void ChessBoard::Load(const std::vector<AutoChessHeroInfo>& pieces)
{
    heroes.clear();
    deck.clear();
    for (const AutoChessHeroInfo& one : pieces) {
        if (one.chessId < 1) continue;
        if (one.inBattle)
            heroes.push_back({.chessId = one.chessId,
                              .row = one.row.Get(), // absent: 0
                              .column = one.column.Get(),
                              .heroId = one.memHero->id,
                              .star = one.memHero->star});
        else
            deck.push_back({.chessId = one.chessId,
                            .cost = one.heroCost,
                            .locked = one.heroLocked,
                            .heroId = one.memHero->id,
                            .star = one.memHero->star});
    }
}

// Locked cards stay, and so do those that cost nothing because they came from the board.
static bool Stays(const ChessBoard::Card& card) { return card.locked || card.cost < 1; }
bool ChessBoard::CanRefresh() const { return std::ranges::count_if(deck, &Stays) < kChess.deck; }

bool ChessBoard::CanPlaceWith(int coinsLeft, bool hasNewCards) const
{
    int dearest = 0; // a new card costs as many coins as its hero has stars
    for (const HeroDef& def : HeroTables::AllHeroDef())
        if (HeroTables::IsAutoChessHero(def)) dearest = std::max(dearest, def.defaultStarRating);
    return (hasNewCards && coinsLeft >= dearest) ||
           std::ranges::any_of(deck, [&](const Card& card) { return card.cost <= coinsLeft && (!hasNewCards || Stays(card)); });
}

MsgAutoChessSyncReq ChessBoard::State() const { return {.battleHeroes = heroes, .cardDeck = deck, .coin = coins}; }

const ChessBoard::Card* ChessBoard::FindCard(int chessId) const { return FindIn(deck, chessId, &Card::chessId); }
const ChessBoard::Hero* ChessBoard::FindHero(int chessId) const { return FindIn(heroes, chessId, &Hero::chessId); }
const ChessBoard::Hero* ChessBoard::FindHero(std::string_view heroId) const { return FindIn(heroes, heroId, &Hero::heroId); }

std::optional<ChessBoard::Card> ChessBoard::Buy(int card)
{
    const auto found = std::ranges::find(deck, card, &Card::chessId);
    if (found == deck.end() || !CanBuy(*found)) return std::nullopt;
    Card bought = *found;
    coins -= bought.cost;
    deck.erase(found);
    return bought;
}

bool ChessBoard::Deploy(int card, int row, int column)
{
    const Card* wanted = FindCard(card);
    if (!wanted || !HasRoom() || FindHero(wanted->heroId)) return false;
    const auto bought = Buy(card);
    if (!bought) return false;
    heroes.push_back(
        {.chessId = bought->chessId, .row = row, .column = column, .heroId = bought->heroId, .star = bought->star});
    return true;
}

bool ChessBoard::Replace(int card, int hero)
{
    auto* there = FindIn(heroes, hero, &Hero::chessId);
    const Card* wanted = FindCard(card);
    if (!there || !wanted || FindHero(wanted->heroId)) return false;
    const auto bought = Buy(card);
    if (!bought) return false;
    deck.push_back({.chessId = there->chessId, .cost = 0, .locked = false, .heroId = there->heroId, .star = there->star});
    *there = {
        .chessId = bought->chessId, .row = there->row, .column = there->column, .heroId = bought->heroId, .star = bought->star};
    return true;
}

bool ChessBoard::StarUp(int card, int hero)
{
    auto* there = FindIn(heroes, hero, &Hero::chessId);
    const Card* wanted = FindCard(card);
    if (!there || !wanted || wanted->heroId != there->heroId || there->star >= kChess.stars || !Buy(card)) return false;
    there->star = there->star + 1;
    return true;
}

bool ChessBoard::Remove(int hero)
{
    const auto there = std::ranges::find(heroes, hero, &Hero::chessId);
    if (there == heroes.end() || std::ssize(deck) >= kChess.deck) return false;
    deck.push_back({.chessId = there->chessId, .cost = 0, .locked = false, .heroId = there->heroId, .star = there->star});
    heroes.erase(there);
    return true;
}

bool ChessBoard::Sell(int hero)
{
    const auto there = std::ranges::find(heroes, hero, &Hero::chessId);
    if (there == heroes.end()) return false;
    coins += PriceOf(there->star);
    heroes.erase(there);
    return true;
}

bool ChessBoard::Swap(std::string_view heroId, std::string_view otherId)
{
    const auto one = std::ranges::find(heroes, heroId, &Hero::heroId),
               other = std::ranges::find(heroes, otherId, &Hero::heroId);
    if (one == other || one == heroes.end() || other == heroes.end()) return false;
    std::iter_swap(one, other);
    return true;
}

void ChessBoard::MoveTo(std::string_view heroId, int row, int column)
{
    auto* hero = FindIn(heroes, heroId, &Hero::heroId);
    if (!hero) return;
    hero->row = row;
    hero->column = column;
}

} // namespace kelmor
