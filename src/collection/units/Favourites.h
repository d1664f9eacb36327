#pragma once

#include "config/Configurations.h"
#include "config/Session.h"
#include "engine/Event.h"
#include "net/Send.h"

#include <map>
#include <set>
#include <string>
#include <vector>

// The player's favourites. They are listed first and can't be sold.
//     FavoriteTroopMgr::All.Mark(index, true);                shown at once and sent to the server
//     FavoriteTroopMgr::All.ShowOn(*btnFavorite, index);      and Toggle(index) when it is tapped
//     On(FavoriteTroopMgr::All.onChanged, &Self::Changed);
namespace kelmor
{

class PlayerMgr;
class UIButton;

// The list consists of the server's latest data and the changes whose answers haven't arrived yet. So an older answer never
// undoes a newer tap. A change that the server refuses is undone.
class Favourites
{
public:
    using Tell = Outcome<Answer> (*)(const std::string& id, bool isFavorite);
    Favourites(Tell tell, const char* heart, const char* noHeart);

    bool Has(std::string_view id);
    void Mark(const std::string& id, bool isFavorite);
    void Set(const std::vector<std::string>& ids); // all favourites, from the server
    void Toggle(const std::string& id) { Mark(id, !Has(id)); }
    void ShowOn(UIButton& button, std::string_view id);
    const std::string& Picture(bool isFavorite) const { return isFavorite ? *m_heart : *m_noHeart; }
    Event<const std::string&> onChanged; // the changed id; empty: all may have changed

private:
    struct Wish
    {
        int request = 0;
        bool isFavorite = false;
    };
    struct State
    {
        std::set<std::string, std::less<>> told;
        std::map<std::string, Wish, std::less<>> open;
    };
    static Process Settle(PlayerMgr& owner, Favourites* self, std::string id, Wish wish, Outcome<Answer> coming);

    Tell m_tell;
    Setting<std::string> m_heart, m_noHeart;
    Session<State> m_state;
};

struct FavoriteRuneMgr
{
    static Favourites All;
    static bool HasFavoriteRune(int id) { return All.Has(std::to_string(id)); }
    static void Mark(int id, bool isFavorite) { All.Mark(std::to_string(id), isFavorite); }
};

struct FavoriteSpellMgr // spell books
{
    static Favourites All;
    static bool HasFavoriteSpell(std::string_view book) { return All.Has(book); }
};

struct FavoriteTroopMgr
{
    static Favourites All;
    static bool HasFavoriteTroop(std::string_view index) { return All.Has(index); }
};

} // namespace kelmor
