#pragma once

#include "engine/Event.h"
#include "engine/Process.h"
#include "ui/Things.h"

#include <optional>

namespace kelmor
{

// What a dialog shows of a spell book that has just arrived.
struct UIChestSpellBookInfo
{
    std::string id;
    Text name;
    Thing spell;
};

// What the player has received: new heroes are at his side from then on, and whoever is new is shown in person. A presentation
// ends when the player has closed it, and at once if there is nothing to show:
//     co_await ReceivedThings::ChestGetNewTroop(troop, false, 1, false);
// isRelic: he is there already and came as `count` stones instead; showsStones: they are shown beside him.
class ReceivedThings
{
public:
    inline static Event<const std::vector<proto::GameThingInfo>&> onChestOpenReceived;
    static void TriggerChestReceived(const std::vector<proto::GameThingInfo>& rewards);
    static void LogSummonItemReceived(const std::vector<proto::GameThingInfo>& rewards);

    static Outcome<bool> NotifyNewHeroGet(std::string_view hero, bool isRelic, int count, bool showsStones);
    static Outcome<bool> ChestGetNewTroop(std::string_view troop, bool isRelic, int count, bool showsStones);
    static Outcome<bool> ChestGetNewUnit(std::string_view tower, bool isRelic, int count, bool showsStones);
    // The reward at this place of the list that was received last.
    static Outcome<bool> ChestGetNewTower(const Thing& tower, int place);
    static Outcome<bool> ChestGetSpellBook(const std::string& spellBook);
    static Outcome<bool> ChestGetAwakeningScroll(const std::string& scroll);

    // What became of a tower in that list: there was none of its kind, its star rose, or it got experience for its rank.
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
};

} // namespace kelmor
