#include "battle/Battle.h"
#include "battle/Modes.h"
#include "battle/Ways.h"
#include "battle/flow/DebugBattle.h"
#include "battle/team/EditTeam.h"
#include "battle/team/GameScreenEditTeam.h"
#include "collection/heroes/HeroMgr.h"
#include "core/Ask.h"
#include "core/Game.h"
#include "core/NodeTable.h"
#include "core/Nodes.h"
#include "core/Starts.h"
#include "engine/Find.h"
#include "engine/Localisation.h"
#include "engine/Text.h"
#include "modes/campaign/CampaignMgr.h"
#include "modes/campaign/MapNews.h"
#include "modes/city/BuildingBehavior.h"
#include "modes/city/CityFeatures.h"
#include "modes/dungeons/DungeonScreens.h"
#include "modes/dungeons/RandomDungeonMgr.h"
#include "modes/dungeons/Realms.h"
#include "net/Answers.h"
#include "player/Player.h"
#include "player/PlayerData.h"
#include "ui/Entrances.h"
#include "ui/GameUI.h"
#include "ui/ScreenStates.h"

namespace kelmor
{
using namespace proto;

namespace
{
// A battle from the chat names its realm, or the dungeon and its tier: "goblins;2".
std::string TitleOf(const Battle& battle)
{
    const ResDungeonTier* realm = DungeonMgr::GetDungeonTier(battle.realm);
    const std::vector<std::string> parts = Split(battle.realm, ';');
    const std::string id = realm ? realm->defId : parts.front();
    const ResDungeonDef* def = DungeonMgr::GetDungeonDef(id);
    const std::string name = Text(def ? def->locTagName : battle.mode->title).Shown();
    return def && !realm && parts.size() > 1 ? name + " " + parts[1] : name;
}
void Apply(const Battle&, const MsgCombatEndRsp& end)
{
    if (end.dungeon.Has()) DungeonMgr::UpdateDungeon(end.dungeon);
}
std::string ChestOf(const MsgCombatEndRsp& end)
{
    const ResDungeonDef* def = DungeonMgr::GetDungeonDef(end.realmResult->dungeonDefId);
    return def ? def->clearedIcon : std::string();
}
// After a defeat, the first tier returns to the campaign's map, or to the list of dungeons if the player came from there.
BattleWay WayOn(const Battle& battle, const MsgCombatEndRsp& end)
{
    using enum ContextNodeType;
    const bool isLost = end.result != CombatResult_Unknown && end.result != CombatResult_Victory;
    if (!isLost || end.realmResult->tier != 1) {
        BattleWay next{.to = RolSetup};
        if (const ResDungeonTier* tier = DungeonMgr::GetDungeonTier(battle.realm))
            next.with.Set(key::Snapshot = Passby(std::make_shared<DungeonSetupSnapshot>(tier->defId)));
        return next;
    }
    return {.to = ClientContext::Instance().HasNodeInStack(RolList) ? RolList : CampaignRegion};
}
const BattleModeFeature dungeons{BATTLE_MODE_DUNGEON,
                                 {.title = &TitleOf,
                                  .apply = &Apply,
                                  .rules = &RealmMgr::RulesOf,
                                  .enemies = &RealmMgr::EnemiesOf,
                                  .chestIcon = &ChestOf,
                                  .way = &WayOn}};

// Tells the player about a dungeon that a victory in the campaign has opened. The first ones open together with the building,
// which has a message of its own.
void TellOfOpened(const CampaignRecords::Change* const& change)
{
    const BuildingInst* building = BuildingBehavior::Instance().GetInst(BUILDING_DUNGEON);
    if (building && building->isLock) return;
    const ResDungeonDef* def = change && change->isFirstFinish ? DungeonMgr::GetUnlockDef(change->record.name) : nullptr;
    const ResCampaignInfo* node = def ? CampaignMgr::Nodes().Find(change->record.name) : nullptr;
    if (!node) return;
    const std::string name = Text(def->locTagName).Shown();
    TellFromTheRoad({.title = Text::Plain(name), .content = Text(def->locUnlockTip, {name}), .icon = def->clearedIcon},
                    node->chapter);
}

// A fight with the player's best heroes, without the server.
std::optional<MsgCombatInitRsp> DebugFightIn(const std::string& realmId)
{
    const RealmRow* realm = RealmMgr::GetInfo(realmId);
    if (!realm) return {};
    MsgCombatInitRsp fight{
        .mode = BATTLE_MODE_DUNGEON, .scene = realm->scene.empty() ? "battle/Meadows" : realm->scene, .realmId = realmId};
    for (const TeamHeroInfo& hero : BattleEditTeamBasicSnapshot::LastTeam(BattleTeam_Dungeon).heroes)
        if (const HeroMgr::Entry owned = Me().Get<HeroMgr>().Find(hero.HeroId)) fight.playerHeroes.push_back(owned->info);
    return fight;
}

// Also used for replays.
std::string RandomTitleOf(const Battle& battle)
{
    const std::string id = RandomDungeonMgr::IdOf(battle.realm);
    const std::string key = RandomDungeonMgr::GetNameLocKey(id.empty() ? battle.realm.substr(0, battle.realm.find(';')) : id);
    return Text(Localisation::Find(key) ? key : battle.mode->title).Shown();
}
void ApplyRandom(const Battle& battle, const MsgCombatEndRsp&)
{
    RealmMgr::ClearEncounterSlotChoices(battle.realm);
    RandomDungeonMgr::Finish();
}
const BattleModeFeature randomDungeons{
    BATTLE_MODE_RANDOM_DUNGEON,
    {.title = &RandomTitleOf, .apply = &ApplyRandom, .rules = &RealmMgr::RulesOf, .enemies = &RealmMgr::EnemiesOf}};

const ResDungeonDef* Behind(const std::string& gate)
{
    const auto& all = DungeonMgr::AllDungeonDefs();
    return FindIn(all, gate, [](const ResDungeonDef& def) { return DungeonMgr::NodeOf(def.defId); });
}

void OpenFromMap(const std::string& gate)
{
    if (const ResDungeonDef* def = Behind(gate)) DungeonListSnapshot::Play(def->defId, "tap_dungeon_node");
}

// A dungeon that the player already has stays open. Otherwise a message names the node that opens it.
void ExplainLocked(const std::string& gate)
{
    const ResDungeonDef* def = Behind(gate);
    if (!def) return;
    if (DungeonMgr::Item(def->defId)) return DungeonListSnapshot::Play(def->defId, "tap_dungeon_node");
    const CampaignNodes& nodes = CampaignMgr::Nodes();
    const auto& before = nodes.Find(gate)->preCampaignsId;
    const auto missing = std::ranges::find_if_not(before, &CampaignRecords::IsCampaignFinished);
    const ResCampaignInfo* node = missing == before.end() ? nullptr : nodes.Find(*missing);
    Toast(Text(def->locLockTip.empty() ? def->locUnlockTip : def->locLockTip,
               {Text(def->locTagName).Shown(), node ? node->numstr : ""}),
          MessageType::Warning);
}

const ScreenState chest{"RolSetup", "Chest", [] {
                            const std::vector<UIRolChest*> chests = Object::FindAll<UIRolChest>();
                            if (!chests.empty()) chests.back()->GetObject().Tell(OnPress_, true);
                        }};

const Feature feature = [](Game& game) {
    game.screens.Add<GameScreenRolCityEntrances>(
        "RolCityEntrances", {.prefab = "Game/screen_rolcityentrances", .indoors = true, .place = "dungeon"});
    game.screens.Add<GameScreenRolSetup>("RolSetup", {.prefab = "Game/screen_rolsetup", .indoors = true, .place = "dungeon"});
    game.screens.Add<GameScreenBasicEditTeam>("RolEditTeam",
                                              {.prefab = "Game/screen_editteam", .indoors = true, .place = "field"});
    game.screens
        .Add<GameScreenCombatSetupBase>("RandomDungeonSetup",
                                        {.prefab = "Game/screen_combatsetup", .indoors = true, .place = "dungeon"})
        .sample = [] {
        RandomDungeonMgr::HandleRandomDungeonUpdate({.id = "sacks",
                                                     .difficulty = CampaignDifficultyNormal,
                                                     .closeTime = KUtility::NowMilliSec() + 1'500'000,
                                                     .foodCost = 8});
        GameUI::SwitchWhenIdle("RandomDungeonSetup", RandomDungeonMgr::Setup());
    };
    game.screens.Add<GameScreenBasicEditTeam>("RandomDungeonEditTeam",
                                              {.prefab = "Game/screen_editteam", .indoors = true, .place = "field"});
    Tips::Add<UIPopLootRolTips>();
    game.nodes.Add(ContextNodeType::RolList, {.passby = [] { return std::make_shared<DungeonListSnapshot>(); }});
    game.nodes.Add(ContextNodeType::RolSetup, {.passby = [] { // if the caller doesn't name a dungeon
                       return std::make_shared<DungeonSetupSnapshot>(DungeonMgr::AllDungeonDefs().front().defId);
                   }});
    game.nodes.Add(ContextNodeType::RolEditTeam, {.passby = [] { return nullptr; }}); // the caller passes the fight
    game.nodes.Add(ContextNodeType::RandomDungeonSetup, {.passby = &RandomDungeonMgr::Setup});
    game.nodes.Add(ContextNodeType::RandomDungeonEditTeam, {.passby = &RandomDungeonMgr::Team});
    game.starts.Add("DungeonMgr", &DungeonMgr::Init);
    CampaignRecords::OnCampaignRecordsChanged.Add(&TellOfOpened);
    DebugFight::s_find = &DebugFightIn;
    game.playerData.At(LoadStep::Dungeons, [](Player&, MsgPlayerDataRsp& data) {
        if (!data.dungeons.empty()) DungeonMgr::UpdateDungeons(std::move(data.dungeons));
    });
    game.answers.On(MSG_DUNGEON_NTY, [](MsgDungeonNty& news) { DungeonMgr::UpdateDungeons(std::move(news.dungeons)); });
    game.answers.On(MSG_RANDOM_DUNGEON_UPDATE_RSP, &RandomDungeonMgr::HandleRandomDungeonUpdate);
    CityFeatures::Of(BUILDING_DUNGEON) = {
        .isOpen = &DungeonMgr::IsDungeonListEnable, .hasNews = &DungeonMgr::Notify, .newsEffect = "fx_rol_free_hud"};
    Entrances::Of("Dungeon") = {.open = &OpenFromMap, .locked = &ExplainLocked};
    Entrances::Of("RandomDungeon") = {.until = &RandomDungeonMgr::Until,
                                      .open =
                                          [](const std::string&) {
                                              SwitchIn(ContextNodeType::RandomDungeonSetup,
                                                       {key::BI = std::string("tap_random_dungeon_node")});
                                          },
                                      .onUpdate = &RandomDungeonMgr::onRandomDungeonUpdated,
                                      .chapter = &RandomDungeonMgr::Chapter};
};
} // namespace

} // namespace kelmor
