/*
 * Answers whether a rune, spell or troop is a favourite by laying the player's unanswered changes
 * over the set last agreed with the server. Mark records a change, sends it and starts Settle,
 * which waits for the answer, moves the result into the agreed set and drops the open change if it
 * is still the newest for that id. Set replaces the agreed set when a full list arrives. Each of
 * them raises onChanged when what Has returns may have changed.
 */
#include "collection/units/Favourites.h"

#include "core/Game.h"
#include "engine/ui/UIButton.h"
#include "net/Answers.h"
#include "player/PlayerMgr.h"

namespace kelmor
{
using namespace proto;

Favourites::Favourites(Tell tell, const char* heart, const char* noHeart)
    : m_tell(tell), m_heart(heart, "like_heart"), m_noHeart(noHeart, "empty_heart")
{}

bool Favourites::Has(std::string_view id)
{
    // An open wish wins over the told set, even when it is false: an id in `told` that the player
    // has just unmarked counts as no favourite.
    const auto wish = m_state->open.find(id);
    return wish == m_state->open.end() ? m_state->told.contains(id) : wish->second.isFavorite;
}

void Favourites::ShowOn(UIButton& button, std::string_view id)
{
    const bool isFavorite = Has(id);
    button.SetSprite(Picture(isFavorite));
    button.SetAlpha(isFavorite ? 1 : 0.35f);
}

void Favourites::Set(const std::vector<std::string>& ids)
{
    // Only `told` is replaced. Open wishes stay, so a list that arrives before the answer to a tap
    // doesn't hide that tap.
    m_state->told = {ids.begin(), ids.end()};
    m_state->told.erase("");
    onChanged({});
}

void Favourites::Mark(const std::string& id, bool isFavorite)
{
    // One counter serves all lists. Settle needs only that two wishes for the same id never share
    // a number.
    static int s_requests = 0;
    if (id.empty()) return;
    const Wish wish{++s_requests, isFavorite};
    m_state->open.insert_or_assign(id, wish);
    Settle(PlayerMgr::Instance(), this, id, wish, m_tell(id, isFavorite));
    onChanged(id);
}

// If the answer is lost, the mark stays. If the server hasn't received it, the next log-in corrects the list.
Process Favourites::Settle(PlayerMgr&, Favourites* self, std::string id, Wish wish, Outcome<Answer> coming)
{
    // The id and the wish are parameters by value because the caller's references may be gone when
    // the coroutine resumes here.
    const Answer answer = co_await coming;
    State& state = *self->m_state;
    const bool isRefused = !answer && answer.error != NETWORK_ERROR;
    if (!isRefused && wish.isFavorite)
        state.told.insert(id);
    else if (!isRefused)
        state.told.erase(id);
    const auto open = state.open.find(id);
    if (open == state.open.end() || open->second.request != wish.request) co_return; // the player has tapped again since
    state.open.erase(open);
    // `told` wasn't touched by the refused change, so erasing the wish already restored the old
    // state and listeners only have to redraw.
    if (isRefused) self->onChanged(id);
}

Favourites FavoriteRuneMgr::All{
    [](const std::string& id, bool isFavorite) { return Send<MSG_FAVORITE_RUNE_REQ>({.runeId = id, .favorite = isFavorite}); },
    "FavoriteRune", "NoFavoriteRune"};
Favourites FavoriteSpellMgr::All{[](const std::string& id, bool isFavorite) {
                                     return Send<MSG_FAVORITE_SPELL_REQ>({.spellId = id, .favorite = isFavorite});
                                 },
                                 "FavoriteSpell", "NoFavoriteSpell"};
Favourites FavoriteTroopMgr::All{[](const std::string& id, bool isFavorite) {
                                     return Send<MSG_FAVORITE_TROOP_REQ>({.troopId = id, .favorite = isFavorite});
                                 },
                                 "FavoriteRune", "NoFavoriteRune"};

const Feature favourites = [](Game& game) {
    game.answers.On(
        MSG_FAVORITE_RUNE_RSP, +[](const MsgFavoriteRuneRsp& answer) {
            if (answer.runes.Has()) FavoriteRuneMgr::All.Set(answer.runes->runes);
        });
    game.answers.On(
        MSG_FAVORITE_SPELL_RSP, +[](const MsgFavoriteSpellRsp& answer) {
            if (answer.spells.Has()) FavoriteSpellMgr::All.Set(answer.spells->spells);
        });
    game.answers.On(
        MSG_FAVORITE_TROOP_RSP, +[](const MsgFavoriteTroopRsp& answer) {
            if (answer.troop.Has()) FavoriteTroopMgr::All.Set(answer.troop->troopId);
        });
};

} // namespace kelmor
