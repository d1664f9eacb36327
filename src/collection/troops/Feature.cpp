#include "collection/heroes/HeroMgr.h"
#include "collection/items/ItemDef.h"
#include "collection/troops/GameDialogReRoll.h"
#include "collection/troops/GameScreenTroopCouncil.h"
#include "collection/troops/GameScreenTroopOverride.h"
#include "collection/units/UseItem.h"
#include "config/Configurations.h"
#include "core/Game.h"
#include "core/Nodes.h"
#include "net/Answers.h"
#include "net/Send.h"
#include "player/Player.h"
#include "player/PlayerData.h"
#include "player/PlayerTables.h"
#include "ui/Notices.h"
#include "ui/Press.h"
#include "ui/Screens.h"

namespace kelmor
{
using namespace proto;

namespace
{
const Setting<bool> kHasTacit{"EnableTroopTacitSystem", false};

bool IsSummoned(std::string_view index)
{
    const TroopInfo* troop = Me().Get<TroopOverrideMgr>().GetTroopInfo(index);
    return troop && troop->unlock;
}

// ---- elixirs

int RoomForElixirs(const ItemDef& item, std::string_view index)
{
    const TroopInfo* troop = Me().Get<TroopOverrideMgr>().GetTroopInfo(index);
    const bool isLast = !troop || troop->level >= PlayerTables::kMostLevels;
    const int count =
        isLast ? 0 : ItemsFor(Me().Get<TroopOverrideMgr>().RoomForExp(index), item.exp, troop->level < Me().Level());
    if (count < 1) Toast("TROOP/TROOP_EXP_FULL", MessageType::Warning);
    return count;
}
void TellOfElixirs(const ItemDef& item, std::string_view index, int count)
{
    Send<MSG_TROOP_UPGRADE_REQ>({.index = index, .exp = item.exp * count, .itemId = item.id, .itemCount = count}, Ahead);
}

// ---- stones: its own, and for one that has come already those that count as any troop's

bool IsTroopStone(const ItemDef& item) { return item.IsStone() || ItemMgr::IsTroopWildcard(item); }
bool IsStoneFor(const ItemDef& item, std::string_view index)
{
    const TroopInfo* troop = Me().Get<TroopOverrideMgr>().GetTroopInfo(index);
    return troop && (item.IsStone() ? item.HeroId() == troop->type : troop->unlock.Get());
}
int RoomForStones(const ItemDef&, std::string_view index)
{
    const auto& troops = Me().Get<TroopOverrideMgr>();
    const int room = troops.RoomForStones(index);
    const bool hasAllStars = troops.GetTroopInfo(index)->star >= HERO_MAX_STAR;
    if (room < 1) Toast(hasAllStars ? "UNIT/UNIT_STAR_FULL" : "TROOP/STONES_ENOUGH", MessageType::Warning);
    return room;
}
void TellOfStones(const ItemDef& item, std::string_view index, int count)
{
    Send<MSG_USE_WILDCARD_STONE_REQ>({.heroDefId = index, .item = item.id, .count = count, .isTroop = true}, Ahead);
}

// ---- what binds it to its hero

int RoomForBonds(const ItemDef& item, std::string_view index)
{
    const bool isCap = RaisesTacitCap(item.id);
    const TroopOverrideMgr& troops = Me().Get<TroopOverrideMgr>();
    const int room = troops.RoomForTacit(index, isCap);
    if (!troops.Find(index)->IsBound())
        Toast("TROOP/TROOP_NOT_BIND_TO_HERO", MessageType::Warning);
    else if (room < 1)
        Toast(troops.RoomForTacit(index, true) < 1 ? "TROOP/TROOP_TACIT_MAX_VALUE_FULL" : "TROOP/TROOP_TACIT_VALUE_FULL",
              MessageType::Warning);
    return ItemsFor(room, item.exp);
}
void TellOfBonds(const ItemDef& item, std::string_view index, int count)
{
    const TroopInfo* troop = Me().Get<TroopOverrideMgr>().GetTroopInfo(index);
    if (!troop) return;
    Send<MSG_TROOP_TACIT_UPGRADE_REQ>({.troopId = troop->index, .heroId = troop->heroId, .itemId = item.id, .itemCount = count},
                                      Ahead);
}

// Adds the troop's power to the hero's, because the server doesn't calculate it.
void StrengthenHero(const TroopOverrideMgr::Entry&, const TroopOverrideMgr::Entry& troop, TroopChange)
{
    if (!troop || !troop->IsBound()) return;
    HeroMgr& heroes = Me().Get<HeroMgr>();
    const HeroMgr::Entry hero = heroes.Find(troop->info.heroId);
    const int power = TroopOverrideMgr::PowerOf(troop->info);
    if (!hero || hero->info.troopPower == power) return;
    Hero stronger = *hero;
    stronger.info.troopPower = power;
    heroes.UpdateHero(std::move(stronger), HeroChange::Power);
}

void ShowRewards(std::vector<GameThingInfo> rewards)
{
    ShowGains({.things = ThingsOf(rewards), .title = "REWARDS_RECEIVED", .descTitle = "MAIL/CLAIM_CONTENT"});
}

void RegisterUses(ItemUses& uses)
{
    constexpr UnitKind kTroop = UnitKind::Troop;
    uses.Add({.item = [](const ItemDef& item) { return item.IsExpItem() && item.exp > 0; },
              .on = kTroop,
              .fits = [](const ItemDef&, std::string_view index) { return IsSummoned(index); },
              .room = &RoomForElixirs,
              .apply = [](const ItemDef& item, std::string_view index,
                          int count) { Me().Get<TroopOverrideMgr>().AddExp(index, item.exp * count); },
              .send = &TellOfElixirs});
    uses.Add({.item = &IsTroopStone,
              .on = kTroop,
              .isScarce = true,
              .fits = &IsStoneFor,
              .room = &RoomForStones,
              .apply = [](const ItemDef&, std::string_view index,
                          int count) { Me().Get<TroopOverrideMgr>().AddStones(index, count); },
              .send = &TellOfStones});
    uses.Add(
        {.item = [](const ItemDef& item) { return kHasTacit && item.IsTroopTacitItem() && item.exp > 0; },
         .on = kTroop,
         .isScarce = true,
         .fits = [](const ItemDef&, std::string_view index) { return IsSummoned(index); },
         .room = &RoomForBonds,
         .apply = [](const ItemDef& item, std::string_view index,
                     int count) { Me().Get<TroopOverrideMgr>().AddTacit(index, RaisesTacitCap(item.id), item.exp * count); },
         .send = &TellOfBonds});
}
} // namespace

const Feature troops = [](Game& game) {
    game.playerData.At(LoadStep::Troops, [](Player& player, MsgPlayerDataRsp& data) {
        player.Get<TroopOverrideMgr>().Load(std::move(data.troops));
    });
    TroopOverrideMgr::Troops::OnChanged.Add(&StrengthenHero);
    RegisterUses(game.uses);

    game.answers.On(
        MSG_TROOP_UPDATE_RSP, +[](const MsgTroopUpdateRsp& news) { Me().Get<TroopOverrideMgr>().UpdateTroops(news.updates); });
    // Outdated answers are ignored, because their numbers would make the display jump back.
    game.answers.On(
        MSG_TROOP_SUMMON_RSP, +[](const MsgTroopSummonRsp& answer, bool isOld) {
            if (!isOld && answer.newTroop.Has()) Me().Get<TroopOverrideMgr>().UpdateTroops({*answer.newTroop});
        });
    game.answers.On(
        MSG_TROOP_UPGRADE_RSP, +[](const MsgTroopUpgradeRsp& answer, bool isOld) {
            if (isOld) return;
            const TroopInfo* troop = Me().Get<TroopOverrideMgr>().GetTroopInfo(answer.index);
            TroopInfo grown =
                troop ? *troop
                      : TroopInfo{.type = answer.index, .star = 1, .level = answer.lv, .colorRank = 1, .index = answer.index};
            grown.exp = answer.exp;
            if (answer.levelup) grown.level = answer.lv;
            Me().Get<TroopOverrideMgr>().UpdateTroops({grown});
        });
    game.answers.On(
        MSG_SELL_TROOP_RSP, +[](const MsgSellTroopRsp& answer) {
            if (answer.rewards.Has()) ShowRewards({*answer.rewards});
        });
    game.answers.On(MSG_SELL_MULTI_TROOP_RSP, +[](MsgSellMultiTroopRsp& answer) { ShowRewards(std::move(answer.rewards)); });
    game.answers.On(
        MSG_TROOP_ABILITY_ROLL_RSP, +[](const MsgTroopAbilityRollRsp& answer) {
            if (Me().Get<TroopOverrideMgr>().Rolled(answer.troopId, answer.abilityRolled))
                TroopSnapshot::Instance().PromptTroopAbilityChoose(std::string(answer.troopId));
        });
    game.answers.On(
        MSG_TROOP_BINDIN_HERO_RSP, +[](const MsgTroopBindinHeroRsp& answer) {
            Me().Get<HeroMgr>().HeroBindinTroop(answer.memHero);
            Me().Get<TroopOverrideMgr>().BindTroops(answer.troopInfo);
        });

    game.things.Add(GameTroop, {.explain = &UITroopTipsPanel::Explain});
    Tips::Add<UITroopTipsPanel>("show_hero_tips");
    game.notices.Add("Troops", &TroopSnapshot::HasNews);
    game.screens.Add<GameScreenTroopOverride>("TroopOverride",
                                              {.prefab = "Game/screen_troopoverride", .indoors = true, .place = "fortress"});
    game.screens.Add<GameScreenTroopCouncil>("TroopCouncil",
                                             {.prefab = "Game/screen_troopcouncil", .indoors = true, .place = "fortress"});
    game.nodes.Add(ContextNodeType::TroopOverride, {.passby = &TroopSnapshot::Instance, .transition = false});
    game.nodes.Add(ContextNodeType::TroopCouncil, {.passby = &TroopSnapshot::Instance});
    game.dialogs.Add<GameDialogReRoll>("AbilityRoll").sample = [] { OpenAbilityRollDialog("1"); };
};

} // namespace kelmor
