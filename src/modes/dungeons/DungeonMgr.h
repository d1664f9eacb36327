#pragma once

#include "battle/team/CombatSetup.h"
#include "engine/Event.h"
#include "modes/dungeons/DungeonRows.h"
#include "net/Send.h"

#include <memory>

namespace kelmor
{

struct BattlePlan;

// A dungeon in the list.
struct UIRolListItemInfo
{
    std::string rolId;
    std::string icon;  // the picture of its boss
    std::string name;  // a key
    std::string runes; // the sets that can be won, by name
    int tier = 1;
    int triesValue = 0, triesCapacity = 0; // tries left today; tries per day
    bool locked = true;
    bool isFree = false, isBonus = false; // the next try costs nothing; today's rewards are larger
    const std::string& Key() const { return rolId; }
};

// The player's progress in the dungeons, and the price of the next attempt. Days begin at the player's local midnight.
//     if (const proto::Dungeon* dungeon = DungeonMgr::Item("goblins")) DungeonMgr::GetFoodCost(dungeon)
class DungeonMgr
{
public:
    static constexpr int kNoCost = 999999; // an unaffordable price for unknown dungeons and tiers

    static void Init(); // sets the nodes that open each dungeon
    static const std::vector<ResDungeonDef>& AllDungeonDefs();
    static const ResDungeonDef* GetDungeonDef(std::string_view id);
    static const ResDungeonTier* GetDungeonTier(std::string_view id, int tier);
    static const ResDungeonTier* GetDungeonTier(std::string_view realmId); // the first tier in this realm
    static const ResDungeonStage* GetDungeonStage(std::string_view id, int tier, int stage);
    static std::string NodeOf(std::string_view id); // the dungeon's node on the campaign map

    // ---- the player's
    static const proto::Dungeon* Item(std::string_view id); // null: no data for it yet
    static void UpdateDungeons(std::vector<proto::Dungeon> all);
    static void UpdateDungeon(const proto::Dungeon& one);
    static int GetFoodCost(const proto::Dungeon* dungeon);
    static bool IsFreeDay(const proto::Dungeon& dungeon);
    static bool Notify(); // whether a try is free
    static bool IsUnlocked(std::string_view id);
    static int GetUnlockCount();
    static const ResDungeonDef* GetUnlockDef(std::string_view node); // the dungeon opened by winning this node; null: none
    static bool IsDungeonListEnable();
    static std::vector<UIRolListItemInfo> GetRolList();

    // Requests the data of all open dungeons, or of these ones.
    static Outcome<Answer> SendDungeonQueryReq(std::vector<std::string> ids = {});
    static Event<> onDungeonListUpdate;
};

// The set-up screen's data of a dungeon.
class DungeonSetupSnapshot : public Living, public PassbyRecord, public IBattleBaseSetupInfoProvider
{
public:
    struct Chest // one for each quarter of the fight
    {
        int stage = 0;
        std::string icon;
        Thing normalItem; // always in the chest
        std::optional<Thing> lootItem;
        std::string runeDesc;
        bool isFreeDayBonus = false, isLast = false;
        std::string Key() const { return std::to_string(stage); }
    };
    explicit DungeonSetupSnapshot(std::string id) : m_dungeonId(std::move(id)) {}
    ~DungeonSetupSnapshot() override { EndLife(); }
    const std::string& Id() const { return m_dungeonId; }
    std::optional<UICampaignBaseInfo> GetCampaignInfo() const override;
    std::vector<Chest> GetChests() const;
    bool Back() override;
    bool EnterEdit() override;
    static BattlePlan Plan(const std::string& id);

private:
    const std::string m_dungeonId;
};

} // namespace kelmor
