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

// What can be given into a brew.
struct UISacrifice
{
    Thing thing;             // an item, or a rune by its number
    int worth = 0;           // in gold
    bool isPrecious = false; // a rune of a high rank, a rare ingredient: asked for twice
    const std::string& Key() const { return thing.id; }
};

// What the spell screen shows and does. A brew is seen at once; whatever the server says afterwards counts.
//     SpellsProvider::Instance().CheckBrewItem("Spell_Rain");
class SpellsProvider : public Singleton<SpellsProvider>
{
    PLAIN_COMPONENT(SpellsProvider)
public:
    static SpellInventory& Stock(); // the local player's
    static bool HasSpellBook();     // the brewery has something to do

    std::vector<UISpellBook> SpellBookList() const; // favourites first, then by rank

    // ---- the ingredient of the next brew
    std::vector<UISacrifice> Sacrifices() const;  // the plainest first
    std::optional<UISacrifice> Sacrifice() const; // the chosen one, while the player has it
    void SetSacrifice(std::string id);            // the chosen one again: none
    Event<> OnSacrificeChanged;
    SpellLevels GetLevels(std::string_view book) const; // that the brew can reach

    // ---- brewing
    Outcome<Answer> Refresh();
    static Price GetBrewPrice(const ResSpellInfo& spell);
    Process CheckBrewItem(std::string book); // brews; a precious ingredient is asked for twice
    Process CompleteSpell();                 // all of them
    Process CompleteSingleSpell(UISpellInfo spell);
    void RemoveSpellInfo(const UISpellInfo& spell);
    void ConfirmUse();             // the battle is over: what was cast there is gone
    static int GetBrewTotalTime(); // seconds that all of them still take
    static int GetCompletePrice();

private:
    void Update() override;
    Process TakeSacrifice(UISacrifice sacrifice, Outcome<Answer> coming);
    Process Expect(Outcome<Answer> coming, bool isDeed, int deed = 0);
    std::string m_sacrifice;
    std::map<std::string, int> m_left; // of each ingredient, as far as this has changed it
    double m_nextLook = 0;
    int m_asked = 0, m_heard = 0; // numbers of questions: an older answer may arrive behind a newer one
    Pending m_refresh;
};
using ISpellsInfoProvider = SpellsProvider;

} // namespace kelmor
