#pragma once

#include "collection/runes/RuneViews.h"
#include "core/Ask.h"
#include "player/Player.h"

#include <string_view>

namespace kelmor
{

// The player's runes: those in the bag, and those that heroes wear. What changes is changed here first.
//     RuneSnapshot& runes = PlayerMgr::GetLocalPlayer()->Get<RuneSnapshot>();
//     if (runes.EquipRune(rune.slotIndex, rune.id, hero)) ...
class RuneSnapshot
{
public:
    explicit RuneSnapshot(Player& player) : m_player(&player) {}

    inline static Event<int> onUpdateRuneItems; // the rune that has changed; 0: everything may have

    // ---- in the bag
    // Of one set, if it has a name, and for one slot, if that is above 0; without those that are bound to another hero.
    std::vector<UIRuneItemInfo> GetRuneItems(std::string_view set = {}, int slot = 0, std::string_view heroId = {}) const;
    // Only those whose main attribute is one of these stats. Without any: all.
    std::vector<UIRuneItemInfo> GetRuneItemsByMainAttribute(const std::vector<std::string>& stats, std::string_view set,
                                                            int slot, std::string_view heroId) const;
    std::vector<UIRuneItemInfo> GetFilteredRuneItems(std::string_view set = {}, int slot = 0) const; // that may be sold
    std::vector<UIRuneSetInfo> GetRuneMenu() const;        // all sets, those with most runes first
    UIRuneSlotMenuInfo GetRuneCountBySlot(int slot) const; // 0: of all
    std::optional<UIRuneItemInfo> GetRuneItem(int id) const;

    // ---- on a hero
    std::vector<UIRuneItemInfo> GetOwnRuneItems(std::string_view heroId) const;
    std::optional<UIRuneItemInfo> GetOwnRuneItem(int id, std::string_view heroId) const;
    std::vector<UIRuneStatsInfo> GetCurrentSets(std::string_view heroId) const;

    // ---- deeds. False: it can't be done, and nothing has changed.
    bool EquipRune(int slot, int id, std::string_view heroId); // what he wears there goes into the bag
    bool RemoveRune(int id, std::string_view heroId);
    bool RemoveAll(std::string_view heroId);
    bool SellRunes(const std::vector<int>& ids); // those that are in the bag; favourites stay
    bool UpgradeRune(int id);                    // for gold; the server says what has become of it
    void BindRune(std::string_view heroId, int id);
    void UnbindRune(std::string_view heroId, int id);

    static bool IsHighLevelRune(const UIRuneItemInfo& rune); // nobody should sell it by mistake
    static Outcome<bool> HighLevelRuneSellPrompt(const char* content);

    // ---- what the server has done
    void PowerUp(int id, proto::Rune rune);                              // wherever it is
    void ReplaceRune(std::string_view heroId, int id, proto::Rune rune); // in the bag, or on this hero

private:
    bool TakeOff(int id, std::string_view heroId, bool replace);

    Player* m_player;
};

} // namespace kelmor
