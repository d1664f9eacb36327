#pragma once

#include "collection/runes/RuneViews.h"
#include "core/Ask.h"
#include "player/Player.h"
#include "player/Price.h"

#include <string_view>

namespace kelmor
{

// The player's runes: those in the bag, and those that heroes wear. What changes is changed here first.
//     if (RuneSnapshot::Mine().EquipRune(rune.slotIndex, rune.id, hero)) ...
class RuneSnapshot
{
public:
    explicit RuneSnapshot(Player& player) : m_player(&player) {}
    static RuneSnapshot& Mine(); // the local player's, who has to be there

    inline static Event<int> onUpdateRuneItems; // the rune that has changed; 0: everything may have

    // ---- in the bag
    // Of one set, if it has a name, and for one slot, if that is above 0; without those that are bound to another hero.
    std::vector<UIRuneRow> GetRuneItems(std::string_view set = {}, int slot = 0, std::string_view heroId = {}) const;
    // Only those whose main attribute is one of these stats. Without any: all.
    std::vector<UIRuneRow> GetRuneItemsByMainAttribute(const std::vector<std::string>& stats, std::string_view set, int slot,
                                                       std::string_view heroId) const;
    std::vector<UIRuneSetInfo> GetRuneMenu() const;        // all sets, those with most runes first
    UIRuneSlotMenuInfo GetRuneCountBySlot(int slot) const; // 0: of all
    Text RoomText() const;                                 // "28/200", red when it is full
    bool HasRoom(int come, int leave = 0) const;           // for so many more, while others leave the bag
    std::optional<UIRuneItemInfo> GetRuneItem(int id) const;
    const proto::Rune* FindRune(int id, std::string_view heroId) const; // there, worn by him, or still in a chest

    // An open chest shows runes before they are the player's: he may sell them there.
    struct OpenChest
    {
        const proto::Rune* (*find)(int id);
        void (*take)(int id);
    };
    inline static OpenChest s_chest{};

    // ---- on a hero
    std::optional<UIRuneItemInfo> GetOwnRuneItem(int id, std::string_view heroId) const;
    std::vector<UIRuneStatsInfo> GetCurrentSets(std::string_view heroId) const;

    // ---- deeds. False: it can't be done, and nothing has changed.
    // What he wears there goes into the bag. One that is bound to somebody else changes over, for a ticket.
    bool EquipRune(int slot, int id, std::string_view heroId);
    bool RemoveRune(int id, std::string_view heroId); // for gold, unless another one takes its place
    // He wears these and no others; who wears one of them gives it away. False: one of them is gone.
    bool WearExactly(std::vector<int> ids, std::string_view heroId);
    bool SellRunes(const std::vector<int>& ids, std::string_view heroId = {}); // in the bag, or on him; favourites stay
    bool UpgradeRune(int id); // for gold; the server says what has become of it
    void BindRune(std::string_view heroId, int id);
    bool UnbindRune(std::string_view heroId, int id);

    static Price RemovePrice(int star);
    static Price UnbindPrice();          // a ticket if there is one, else gold
    static Price RebindPrice(int count); // for so many that are bound to others

    static bool IsHighLevelRune(const proto::Rune& rune); // nobody should sell it by mistake
    static Outcome<bool> HighLevelRuneSellPrompt(const char* content);

    // ---- what the server has done
    void Hear(int id, proto::Rune rune);                                 // one of his, worn or not, or a new one
    void PowerUp(int id, proto::Rune rune);                              // wherever it is
    void ReplaceRune(std::string_view heroId, int id, proto::Rune rune); // in the bag, or on this hero

private:
    bool TakeOff(int id, std::string_view heroId, bool replace);

    Player* m_player;
};

} // namespace kelmor
