#pragma once

#include "collection/runes/RuneViews.h"
#include "core/Ask.h"
#include "player/Player.h"
#include "player/Price.h"

#include <string_view>

namespace kelmor
{

class Pending;

// The player's runes, in the bag and worn by heroes. Changes are applied at once and then sent to the server.
//     if (RuneSnapshot::Mine().EquipRune(rune.slotIndex, rune.id, hero)) ...
class RuneSnapshot
{
public:
    explicit RuneSnapshot(Player& player) : m_player(&player) {}
    static RuneSnapshot& Mine(); // the local player's

    inline static Event<int> onUpdateRuneItems; // the changed rune; 0: all may have changed

    // ---- in the bag
    // Filtered by set, unless it is empty, and by slot, unless it is 0. Without runes that are bound to other heroes.
    std::vector<UIRuneRow> GetRuneItems(std::string_view set = {}, int slot = 0, std::string_view heroId = {}) const;
    // Only those with one of these stats as main attribute; empty: all.
    std::vector<UIRuneRow> GetRuneItemsByMainAttribute(const std::vector<std::string>& stats, std::string_view set, int slot,
                                                       std::string_view heroId) const;
    std::vector<UIRuneSetInfo> GetRuneMenu() const;        // all sets, those with most runes first
    UIRuneSlotMenuInfo GetRuneCountBySlot(int slot) const; // 0: all slots
    Text RoomText() const;                                 // "28/200", red when it is full
    bool HasRoom(int come, int leave = 0) const;           // for `come` more runes, while `leave` are taken out
    std::optional<UIRuneItemInfo> GetRuneItem(int id) const;
    const proto::Rune* FindRune(int id, std::string_view heroId) const; // in the bag, worn by the hero, or in an open chest

    // Runes in an open chest. The player can sell them before they reach the bag.
    struct OpenChest
    {
        const proto::Rune* (*find)(int id);
        void (*take)(int id);
    };
    inline static OpenChest s_chest{};

    // ---- on a hero
    std::optional<UIRuneItemInfo> GetOwnRuneItem(int id, std::string_view heroId) const;
    std::vector<UIRuneStatsInfo> GetCurrentSets(std::string_view heroId) const;

    // ---- changes. False if the change isn't possible.
    // The rune that the hero wears in the slot goes into the bag. Putting on a rune bound to another hero costs a ticket.
    // isPaid: the server may have taken the ticket already, so that none is left here.
    bool EquipRune(int slot, int id, std::string_view heroId, bool isPaid = false);
    bool RemoveRune(int id, std::string_view heroId); // costs gold
    // Call after the server has agreed. The hero wears exactly these; other heroes lose them. False if one no longer exists.
    bool WearExactly(std::vector<int> ids, std::string_view heroId);
    // Sells runes from the bag or from the hero, except favourites.
    bool SellRunes(const std::vector<int>& ids, std::string_view heroId = {});
    bool UpgradeRune(int id); // costs gold; the server determines the result
    void BindRune(std::string_view heroId, int id);
    bool UnbindRune(std::string_view heroId, int id);
    static Pending& Bond(); // reserve it from the question to the answer of one of these two

    static Price RemovePrice(int star);
    static Price UnbindPrice();          // a ticket if the player has one, otherwise gold
    static Price RebindPrice(int count); // for `count` runes that are bound to other heroes

    static bool IsHighLevelRune(const proto::Rune& rune); // selling it needs a confirmation
    static Outcome<bool> HighLevelRuneSellPrompt(const Text& content);

    // ---- updates from the server
    void Hear(int id, proto::Rune rune);                                 // a changed rune, worn or not, or a new one
    void PowerUp(int id, proto::Rune rune);                              // wherever it is
    void ReplaceRune(std::string_view heroId, int id, proto::Rune rune); // in the bag or worn by this hero

private:
    bool TakeOff(int id, std::string_view heroId, bool replace);

    Player* m_player;
};

} // namespace kelmor
