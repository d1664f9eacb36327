#pragma once

#include "collection/items/ItemDef.h"
#include "collection/spells/SpellInventory.h"
#include "engine/Process.h"
#include "engine/Singleton.h"
#include "net/Pending.h"
#include "player/Price.h"
#include "ui/Things.h"

#include <map>

namespace kelmor
{

// A spell book that the player owns.
struct UISpellBook
{
    const ItemDef* itemDef = nullptr;
    int quantity = 0;
    bool isFavorite = false;
    const std::string& Key() const { return itemDef->id; }
};

// A possible ingredient of a brew.
struct UISacrifice
{
    Thing thing;             // an item, or a rune by its id
    int worth = 0;           // in gold
    bool isPrecious = false; // a rune of high rank or a rare ingredient; needs a confirmation
    const std::string& Key() const { return thing.id; }
};

// The data and actions of the spell screen. A brew is shown at once and corrected if the server's answer differs.
//     SpellsProvider::Instance().CheckBrewItem("Spell_Rain");
class SpellsProvider : public Singleton<SpellsProvider>
{
    PLAIN_COMPONENT(SpellsProvider)
public:
    static SpellInventory& Stock(); // the local player's
    static bool HasSpellBook();     // whether the player has any spell book

    std::vector<UISpellBook> SpellBookList() const; // favourites first, then by rank

    // ---- the ingredient of the next brew
    std::vector<UISacrifice> Sacrifices() const;        // sorted by rising value
    std::vector<UISacrifice> OfferedSacrifices() const; // without favourite and bound runes
    std::optional<UISacrifice> Sacrifice() const;       // the selected one, if the player still has it
    void SetSacrifice(std::string id);                  // the selected one again: removes it
    void DropFavorite(); // clears the selection if it has become a favourite, which can't be used
    Event<> OnSacrificeChanged;
    SpellLevels GetLevels(std::string_view book) const; // possible levels of the brew

    // ---- brewing
    Outcome<Answer> Refresh();
    static Price GetBrewPrice(const ResSpellInfo& spell);
    Process CheckBrewItem(std::string book); // starts a brew; asks for confirmation if the ingredient is precious
    // These ask first. One at a time, because the server finds a spell by its place in the stock.
    Process CompleteSpell(); // completes all for gems
    Process CompleteSingleSpell(UISpellInfo spell);
    Process RemoveSpellInfo(UISpellInfo spell);
    void ConfirmUse();             // call after a battle. Reports the spells that were cast
    static int GetBrewTotalTime(); // remaining seconds of all brews
    static int GetCompletePrice();

private:
    void Update() override;
    Process TakeSacrifice(UISacrifice sacrifice, Outcome<Answer> coming);
    Process Expect(Outcome<Answer> coming, bool isDeed, int deed = 0);
    std::string m_sacrifice;
    std::map<std::string, int> m_left; // remaining number of each ingredient used here
    double m_nextLook = 0;
    int m_asked = 0, m_heard = 0; // numbers of requests, because an older answer can arrive after a newer one
    Pending m_refresh, m_deed;
};
using ISpellsInfoProvider = SpellsProvider;

} // namespace kelmor
