#include "collection/heroes/HeroTables.h"
#include "collection/towers/GameScreenUnitCN.h"
#include "collection/towers/TowerTips.h"
#include "collection/units/ProgressTables.h"
#include "core/Game.h"
#include "core/Nodes.h"
#include "engine/Find.h"
#include "net/Answers.h"
#include "net/Send.h"
#include "player/Player.h"
#include "player/PlayerData.h"
#include "ui/GameUI.h"
#include "ui/Notices.h"
#include "ui/Prompts.h"

#include <algorithm>

namespace kelmor
{
using namespace proto;

namespace
{
// ---- items that make towers grow

bool MakesGrow(const ItemDef& item, std::vector<std::string> ResUnitPowerUps::* how)
{
    const ResUnitPowerUps* items = GetUnitPowerUps(SUT_TOWER);
    return items && Contains(items->*how, item.id);
}
bool IsWildcard(const ItemDef& item) { return ItemMgr::IsUnitWildcard(item) || ItemMgr::IsMagicWildcard(item); }

// Borrowed towers can't be upgraded.
bool IsOwn(const ItemDef&, std::string_view uid) { return TowerMgr::GetDef(uid) && Me().Get<TowerMgr>().Find(uid); }

int RoomForPlans(const ItemDef& item, std::string_view uid)
{
    const TowerMgr& towers = Me().Get<TowerMgr>();
    const int count = ItemsFor(towers.RoomForExp(uid), item.exp, towers.Find(uid)->info.level < Me().Level());
    if (count < 1) Toast("TOWER_EXP_FULL", MessageType::Warning);
    return count;
}
void TellOfPlans(const ItemDef& item, std::string_view uid, int count)
{
    Send<MSG_TOWER_UPGRADE_REQ>({.type = std::string(uid), .exp = item.exp * count, .itemId = item.id, .itemCount = count},
                                Ahead);
}

// The tower's own stones, and items that replace several of them.
bool IsStarItem(const ItemDef& item)
{
    return TowerMgr::GetDef(item.HeroId()) || (!IsWildcard(item) && MakesGrow(item, &ResUnitPowerUps::starRatingPowerUps));
}
bool TakesStarItem(const ItemDef& item, std::string_view uid)
{
    return IsOwn(item, uid) && (item.HeroId().empty() || item.HeroId() == uid);
}
int RoomForStarItems(const ItemDef& item, std::string_view uid)
{
    const int room = Me().Get<TowerMgr>().RoomForStarExp(uid);
    if (room < 1) Toast("UNIT/UNIT_STAR_FULL", MessageType::Warning);
    return ItemsFor(room, StarExpOf(item));
}
void TellOfStarItems(const ItemDef& item, std::string_view uid, int count)
{
    Send<MSG_TOWER_ADD_STAR_REQ>({.type = std::string(uid), .exp = item.exp * count, .itemId = item.id, .itemCount = count},
                                 Ahead);
}

bool TakesWildcard(const ItemDef& item, std::string_view uid)
{
    return IsOwn(item, uid) && MakesGrow(item, &ResUnitPowerUps::starRatingPowerUps);
}
// The number of stones that the player still lacks for the tower's next star.
int RoomForWildcards(const ItemDef&, std::string_view uid)
{
    const auto tower = Me().Get<TowerMgr>().GetAuxiliaryDetail(uid);
    const int room = tower ? tower->starMaxExp - tower->starExp : 0;
    if (room < 1) Toast(tower && tower->starMaxExp < 1 ? "UNIT/UNIT_STAR_FULL" : "HERO/STONES_ENOUGH", MessageType::Warning);
    return std::max(room, 0);
}

// ---- messages from the server

void Update(std::vector<TowerBlueprint>& towers) { Me().Get<TowerMgr>().UpdateBlueprints(std::move(towers)); }

void TellOfNewTower(MsgSpellUnitRsp& news)
{
    if (news.towerBlueprints.empty()) return;
    const std::string type = news.towerBlueprints.front().type;
    Update(news.towerBlueprints);
    const ShootingTowerDef* def = TowerMgr::GetDef(type);
    const HeroDef* who = def ? HeroTables::GetDef(def->heroDef) : nullptr;
    if (!who || who->DisplayName.empty()) return;
    const std::string name = Text(who->DisplayName).Shown();
    CenterMessage({.title = Text("UNIT/UNIT_UNLOCK_TITLE", {name}),
                   .content = Text("UNIT/UNIT_UNLOCK_TEXT", {name}),
                   .icon = HeroTables::GetPortrait(*who, 0),
                   .duration = 2});
}
} // namespace

const Feature towers = [](Game& game) {
    TowerMgr::Towers::OnChanged.Add(&TowerMgr::Announce);
    game.uses.Add({.item = [](const ItemDef& item) { return item.exp > 0 && MakesGrow(item, &ResUnitPowerUps::levelPowerUps); },
                   .on = UnitKind::Tower,
                   .fits = &IsOwn,
                   .room = &RoomForPlans,
                   .apply = [](const ItemDef& item, std::string_view uid,
                               int count) { Me().Get<TowerMgr>().AddExp(uid, item.exp * count); },
                   .send = &TellOfPlans});
    game.uses.Add({.item = &IsStarItem,
                   .on = UnitKind::Tower,
                   .isScarce = true,
                   .fits = &TakesStarItem,
                   .room = &RoomForStarItems,
                   .apply = [](const ItemDef& item, std::string_view uid,
                               int count) { Me().Get<TowerMgr>().AddStarExp(uid, StarExpOf(item) * count); },
                   .send = &TellOfStarItems});
    game.uses.Add({.item = &IsWildcard,
                   .on = UnitKind::Tower,
                   .isScarce = true,
                   .fits = &TakesWildcard,
                   .room = &RoomForWildcards,
                   .apply = &TurnIntoStones,
                   .send = &TellOfStones});

    game.playerData.At(LoadStep::Towers, [](Player& player, MsgPlayerDataRsp& data) {
        player.Get<TowerMgr>().Load(std::move(data.towerBlueprints));
    });
    game.answers.On(MSG_TOWER_UPDATE_RSP, [](MsgTowerUpdateRsp& news) { Update(news.updates); });
    game.answers.On(MSG_SPELL_UNIT_UPDATE_RSP, [](MsgSpellUnitRsp& news, bool isOld) {
        if (!isOld) Update(news.towerBlueprints);
    });
    game.answers.On(MSG_UNIT_UNLOCK_RSP, &TellOfNewTower);
    game.answers.On(MSG_TOWER_UPGRADE_RSP, [](const MsgTowerUpgradeRsp& news, bool isOld) {
        if (!isOld) Me().Get<TowerMgr>().HandleUpgradeTowerRsp(news);
    });
    game.answers.On(MSG_TOWER_ADD_STAR_RSP, [](const MsgTowerStarEXRsp& news, bool isOld) {
        if (!isOld) Me().Get<TowerMgr>().HandleUpgradeTowerStarRsp(news);
    });

    game.notices.Add("Towers", [] { return Me().Get<TowerMgr>().HasNews(); });
    game.screens.Add<GameScreenUnitCN>("UnitsCN", {.prefab = "Game/screen_units"}).sample = [] {
        UnitsProvider::Collection().SwitchToHero("Stormpole"); // isn't built yet
        GameUI::SwitchWhenIdle("UnitsCN", UnitsProvider::Instance());
    };
    game.screens.Add<GameScreenPvpTower>("PvpTower", {.prefab = "Game/screen_units"});
    game.nodes.Add(ContextNodeType::UnitsCN, {.passby = &UnitsProvider::Collection});
    game.nodes.Add(ContextNodeType::TowerList, {.passby = &UnitsProvider::Defence, .transition = false});
    Tips::Add<UIPopTowerInfoPanel>("show_hero_tips");
};

} // namespace kelmor
