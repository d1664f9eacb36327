#include "collection/abilities/AbilityData.h"
#include "collection/heroes/HeroMgr.h"
#include "collection/troops/TroopTables.h"
#include "core/Game.h"
#include "core/Nodes.h"
#include "engine/Find.h"
#include "net/Answers.h"
#include "player/GameDialogPlayerLevelUp.h"
#include "player/Player.h"
#include "player/PlayerData.h"
#include "social/Credits.h"
#include "social/GameScreenPlayer.h"
#include "social/PeekMgr.h"
#include "social/PlayerCenterDialogs.h"
#include "social/Rankings.h"

namespace kelmor
{
using namespace proto;

// The portraits of all troops, of the player's heroes with their learnt abilities, and of the player's skins.
static void AddUnitPortraits(Player& player, std::vector<std::string>& icons)
{
    for (const TroopOverrideData& troop : AllTroopDef())
        if (!Contains(icons, troop.Portrait)) icons.push_back(troop.Portrait);
    for (const HeroMgr::Entry& hero : player.Get<HeroMgr>().ReadyHeroes()) {
        const HeroDef* def = HeroMgr::GetDef(hero->Id());
        if (!def) continue;
        icons.push_back(def->portrait);
        const auto& levels = hero->info.abilityLevels;
        for (std::size_t slot = 1; slot < std::min(def->ability.size(), levels.size()); ++slot)
            if (levels[slot] > 0)
                icons.push_back(AbilityData::GetAbilityData(
                                    HeroMgr::GetAbility(*def, static_cast<int>(slot), std::max(hero->SkinSlot(), 0)))
                                    .Icon);
    }
    for (const HeroDef& def : HeroMgr::AllHeroDef())
        for (const HeroSkinDef* skin : HeroMgr::GetHeroSkinDefList(def.id))
            if (player.ItemCount(skin->id) > 0) icons.push_back(skin->icon);
}

const Feature people = [](Game& game) {
    PlayerTables::OnPortraitsAsked.Add(&AddUnitPortraits);
    game.screens.Add<GameScreenPlayer>("PlayerCenter",
                                       {.prefab = "Game/screen_playercenter", .indoors = true, .place = "castle"});
    game.nodes.Add(ContextNodeType::PlayerCenter, {.passby = &PlayerMgr::Instance});
    game.dialogs.Add<GameDialogPlayerEditor>("PlayerEditor", {.prefab = "Game/dialog_playereditor", .ofScreen = true}).sample =
        [] { GameUI::OpenDialog("PlayerEditor", PlayerMgr::Instance()); };
    game.dialogs.Add<GameDialogPlayerName>("SetPlayerName", {.indoors = true}).sample = [] { Show(UISetPlayerNameInfo{}); };
    game.dialogs.Add<GameDialogPlayerLevelUp>("PlayerLevelUp", {.prefab = "Game/dialog_playerlevelup", .indoors = true})
        .sample = [] {
        Show(UIPlayerLevelUpInfo{.name = "Ansa",
                                 .icon = "icon_player_01",
                                 .levelFrom = 11,
                                 .levelTo = 12,
                                 .maxHeroLevel = 12,
                                 .rewards = {ThingOf(GameGemCurrency, 20), ThingOf(GameFoodCurrency, 30)}});
    };
    game.screens.Add<CreditMoveAuto>("Credit", {.prefab = "Game/screen_credit"});
    game.nodes.Add(ContextNodeType::Credit, {});

    game.screens.Add<GameDialogPowerRanking>("PowerRank",
                                             {.prefab = "Game/screen_powerrank", .indoors = true, .place = "temple"});
    game.nodes.Add(ContextNodeType::PowerRank, {});
    for (const char* name : {"RankingToc", "RankingSc", "PvpRankingRol", "AllianceWarRanking"})
        game.dialogs.Add<GameDialogRanking>(name, {.prefab = "Game/dialog_ranking", .ofScreen = true});
    game.dialogs.Add<GameDialogRankPowerReward>("PowerRankRreward", {.priority = 90}).sample = [] {
        Show(UIPowerRankRewards{{{.rank = 1, .rewards = {{.thing = GameGemCurrency, .count = 500}}}}});
    };
    game.dialogs.Add<GameDialogAllianceWarDetailInfo>("AllianceWarDetailInfo", {.priority = 80}).sample = [] {
        Show(UIAllianceWarRecords{{{.allianceName = "Mill Street", .score = 85}, {.allianceName = "Salt Road", .score = 40}}});
    };
    game.playerData.At(LoadStep::RankTime, [](Player& player, MsgPlayerDataRsp& data) {
        if (data.rankLastTime.Has()) PowerRankMgr::SetEnd(player.rankLastTime);
    });
    game.answers.On(MSG_PLAYER_RANK_RSP, &PowerRankMgr::HandleLeaderBorardRsp);

    game.dialogs
        .Add<GameDialogPlayerPeek>("PlayerPeek",
                                   {.priority = 70, .prefab = "Game/dialog_playerpeek", .indoors = true, .place = "castle"})
        .sample = [] { PeekMgr::Peek(Me().UserId(), Me().Name(), "Level 40"); };
};

} // namespace kelmor
