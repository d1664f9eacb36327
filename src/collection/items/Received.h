#pragma once

#include "engine/Event.h"
#include "engine/Process.h"
#include "ui/Things.h"

#include <optional>

namespace kelmor
{

// A new spell book, for the dialog that shows it.
struct UIChestSpellBookInfo
{
    std::string id;
    Text name;
    Thing spell;
};

// Handles things that the player has received: adds new heroes, and presents new heroes, troops and towers. A presentation ends
// when the player closes it, or at once if there is nothing to show:
//     co_await ReceivedThings::ChestGetNewTroop(troop, false, 1, false);
// isRelic: the player already owned it and got `count` stones instead. showsStones: shows these stones as well.
class ReceivedThings
{
public:
    inline static Event<const std::vector<proto::GameThingInfo>&> onChestOpenReceived;
    static void TriggerChestReceived(const std::vector<proto::GameThingInfo>& rewards);
    static void LogSummonItemReceived(const std::vector<proto::GameThingInfo>& rewards);

    static Outcome<bool> NotifyNewHeroGet(std::string_view hero, bool isRelic, int count, bool showsStones);
    static Outcome<bool> ChestGetNewTroop(std::string_view troop, bool isRelic, int count, bool showsStones);
    static Outcome<bool> ChestGetNewUnit(std::string_view tower, bool isRelic, int count, bool showsStones);
    static Outcome<bool> ChestGetSpellBook(const std::string& spellBook);
    static Outcome<bool> ChestGetAwakeningScroll(const std::string& scroll);

    // The effect of a received tower: a new tower, a star, or experience for the rank.
    enum class TowerOutcome
    {
        TOWER_NEW,
        TOWER_STAR_UP,
        TOWER_RANK_EXP
    };
    struct TowerUpdate
    {
        TowerOutcome outcome{};
        int oldExp = 0, oldExpMax = 0, addExp = 0, oldRank = 0;
        bool operator==(const TowerUpdate&) const = default;
    };
    static std::optional<TowerUpdate> UpdateOf(std::string_view tower, int place);
    // `place`: index in the list of rewards received last.
    static Outcome<bool> ChestGetNewTower(const Thing& tower, int place)
    {
        return ChestGetNewTower(tower, UpdateOf(tower.id, place));
    }
    static Outcome<bool> ChestGetNewTower(const Thing& tower, const std::optional<TowerUpdate>& update);
};

} // namespace kelmor
