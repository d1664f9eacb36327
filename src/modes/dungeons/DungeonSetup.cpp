/*
 * Supplies the set-up screen with its chests, enemies and price, and builds the BattlePlan that
 * leads on to the team screen and the fight. The snapshot keeps only the dungeon's id; tier and
 * price are read from DungeonMgr at each call, so an update shows at the next one. EnterEdit
 * checks rune space and price before it passes the plan on. Plan is static and needs no screen, so
 * a console command can start a fight with it directly.
 */
#include "battle/Plan.h"
#include "battle/team/EditTeam.h"
#include "collection/items/ItemDef.h"
#include "collection/items/LootMgr.h"
#include "collection/runes/RuneMgr.h"
#include "config/Configurations.h"
#include "core/Lessons.h"
#include "core/Nodes.h"
#include "engine/Find.h"
#include "modes/campaign/CampaignMgr.h"
#include "modes/dungeons/DungeonMgr.h"
#include "modes/dungeons/Realms.h"
#include "net/CombatMessage.h"

#include <fmt/ranges.h>

// The screens between the list of dungeons and the fight: enemies and team.
namespace kelmor
{
using namespace proto;
using namespace std::string_literals;

namespace
{
const Setting<int> kBonus{"ROLGemBonus", 0}; // what the sure rewards of a free day are multiplied by
constexpr int kCertain = 10000;

// Without a record this is kNoCost, a price meant to be out of reach.
Price CostOf(const std::string& id) { return {GameFoodCurrency, DungeonMgr::GetFoodCost(DungeonMgr::Item(id))}; }

// The possible contents of a chest: guaranteed currencies, and runes by name.
void AddLoot(DungeonSetupSnapshot::Chest& chest, const std::string& table)
{
    std::vector<std::string> runes;
    for (const LootRow* drop : LootMgr::GetPossibleLootItemsWithoutNest(table)) {
        // Sure means a fixed count and a full drop ratio. A drop of 50 to 50 at 10000 qualifies;
        // 50 to 80 does not, because no single amount could be shown, and neither does 50 to 50 at
        // 9999.
        const bool isSure = drop->countMin == drop->countMax && LootMgr::GetLootDropRatio(table, drop->name) == kCertain;
        const auto thing = GameThingGen(drop->countMin, drop->name);
        // Only the first sure resource is kept, since a chest has room for one loot item.
        if (isSure && thing && !chest.lootItem && ThingOf(*thing).itemType == UIItemType::Resource)
            chest.lootItem = ThingOf(*thing);
        // Runes are listed whatever their chance, as the tip names what is possible.
        if (const RuneGenTemplate* rune = RuneMgr::GetRuneGenTemplate(drop->name)) {
            const std::string name = Text(rune->locTag).Shown();
            // Several templates can share a name, which should appear once.
            if (!Contains(runes, name)) runes.push_back(name);
        }
    }
    // Without runes this is an empty string, by which the tip recognises a chest that has none.
    chest.runeDesc = fmt::format("{}", fmt::join(runes, " / "));
}
} // namespace

std::vector<DungeonSetupSnapshot::Chest> DungeonSetupSnapshot::GetChests() const
{
    const Dungeon* dungeon = DungeonMgr::Item(m_dungeonId);
    const ResDungeonTier* tier = dungeon ? DungeonMgr::GetDungeonTier(m_dungeonId, dungeon->tier) : nullptr;
    const ResDungeonDef* def = DungeonMgr::GetDungeonDef(m_dungeonId);
    std::vector<Chest> chests;
    // Without a record, tier or definition the loop doesn't start and the list is empty. Stages
    // count from 1, as in the sheet, so a tier with 4 stages gives chests 1 to 4 and the last is
    // number 4.
    for (int stage = 1; tier && def && stage <= tier->stageCount; ++stage) {
        Chest& chest = chests.emplace_back(Chest{.stage = stage, .icon = def->avialableIcon, .normalItem = {}});
        chest.isFreeDayBonus = DungeonMgr::IsFreeDay(*dungeon);
        chest.isLast = stage == tier->stageCount;
        const ResDungeonStage* row = DungeonMgr::GetDungeonStage(m_dungeonId, dungeon->tier, stage);
        const auto sure = row ? GameThingGen(row->reward1Qty, row->reward1Type) : std::nullopt;
        // If the row is missing or its reward yields no item, the chest shows 0 gold, so
        // normalItem is filled in either case.
        chest.normalItem = sure ? ThingOf(*sure) : ThingOf(GameGoldCurrency, 0);
        // Only the sure item is multiplied: with a factor of 2, 100 becomes 200, while the loot
        // added below keeps its count.
        if (chest.isFreeDayBonus) chest.normalItem.count *= kBonus;
        if (row && !row->table.empty()) AddLoot(chest, row->table);
    }
    return chests;
}

std::optional<UICampaignBaseInfo> DungeonSetupSnapshot::GetCampaignInfo() const
{
    const Dungeon* dungeon = DungeonMgr::Item(m_dungeonId);
    const ResDungeonTier* tier = dungeon ? DungeonMgr::GetDungeonTier(m_dungeonId, dungeon->tier) : nullptr;
    const std::string upper = ToUpper(m_dungeonId);
    // The text keys follow from the id: "goblins" gives REALMS/GOBLINS_NAME and
    // RULE/GOBLINS_TITLE. A new dungeon needs texts under these keys.
    UICampaignBaseInfo info{.campaignName = "REALMS/" + upper + "_NAME",
                            .campaignDescription = "REALMS/" + upper + "_DESC",
                            .cost = CostOf(m_dungeonId),
                            .rule = {.title = "RULE/" + upper + "_TITLE", .content = "RULE/" + upper + "_CONTENT"}};
    // Name, rules and price are there even without a record; enemies and loot need the tier and
    // stay empty.
    if (!tier) return info;
    info.armyHeros = ArmyOf(RealmMgr::GetUIEncounterInfo(tier->realmId));
    info.enemiesPower = ArmyPower(info.armyHeros);
    for (const std::string& set : tier->runeIcons)
        info.loots.push_back({.id = set,
                              .name = RuneMgr::GetSetDef(set).name,
                              .icon = RuneMgr::GetSetDef(set).iconStr,
                              .itemType = UIItemType::Rune});
    return info;
}

bool DungeonSetupSnapshot::Back()
{
    Lessons::Leave(TutorialEventCondition::In_RolSetup);
    SwitchBack("screen_rol_btn_back");
    return true;
}

bool DungeonSetupSnapshot::EnterEdit()
{
    // The warning gets EnterEdit itself as its callback, so going on from there runs all the
    // checks again from the top, the price included.
    if (!CampaignMgr::Instance().RuneFullWarning(true, 1, {*this, &DungeonSetupSnapshot::EnterEdit})) return false;
    if (!Afford(CostOf(m_dungeonId))) return false;
    // The lesson is left only after both checks have passed; if one stops the player, the screen
    // and its lesson remain.
    Lessons::Leave(TutorialEventCondition::In_RolSetup);
    Lessons::Trigger(TutorialEventTrigger::SetupConifrm);
    const auto team = BattleEditTeamBasicSnapshot::Make(Plan(m_dungeonId));
    team->titleValue = "EDITTEAM/ROL_TITLE";
    return SwitchIn(ContextNodeType::RolEditTeam, {key::Snapshot = Passby(team), key::BI = "screen_rol_btn_enter"s});
}

// The callbacks hold their own copy of the id, because the plan outlives the reference passed in.
// The price is a function, not a number, so it is worked out anew whenever it is asked for, for
// instance after a try has made the next one dearer.
BattlePlan DungeonSetupSnapshot::Plan(const std::string& id)
{
    return {.mode = BATTLE_MODE_DUNGEON,
            .team = BattleTeam_Dungeon,
            .secondary = id,
            .ifEmpty = "ERROR/EMPTY_DUNGEON_HERO_TEAM",
            .back = "screen_roleditteam_btn_back",
            .cost = [id] { return CostOf(id); },
            .check =
                [id] {
                    // A fight needs the player's record of the dungeon. The test command therefore
                    // awaits the query before it uses this plan.
                    if (DungeonMgr::Item(id)) return true;
                    Toast("ERROR/DUNGEON_NOT_EXIST", MessageType::Error);
                    return false;
                },
            .warn = [](Callback<> goOn) { return CampaignMgr::Instance().RuneFullWarning(true, 1, goOn); },
            .mayRepeat = [] { return true; },
            .send = [id](std::string_view commander) { CombatMessage::SendDungeonCombatInitReq(id, commander); }};
}

} // namespace kelmor
