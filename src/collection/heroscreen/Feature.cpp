#include "collection/heroscreen/GameScreenHero.h"
#include "config/Configurations.h"
#include "core/Game.h"
#include "core/Nodes.h"
#include "player/PlayerMgr.h"
#include "ui/GameUI.h"

namespace kelmor
{

const Feature heroScreen = [](Game& game) {
    game.screens.Add<GameScreenHero>("Hero", {.prefab = "Game/screen_hero"}).sample = [] {
        Configuration().LoadGameConfig();
        PlayerMgr::Instance().UpdatePlayer("sample");
        Player& player = *PlayerMgr::GetLocalPlayer();
        player.SetLevel(20);
        player.SetItems({{.name = "Elixir_Small", .number = 30},
                         {.name = "Elixir_Medium", .number = 8},
                         {.name = "Stone_HC001", .number = 14},
                         {.name = "Stone_HC009", .number = 4},
                         {.name = "Shield_2", .number = 1}});
        std::vector<proto::MsgHeroInfo> heroes;
        for (const char* id : {"HC001", "HC002", "HC003", "HC004", "HC005", "HC010"})
            heroes.push_back({.heroInfo = NewHero(id, 1)});
        heroes.front().heroInfo.Make().colorRank = 4;
        heroes.front().heroInfo.Make().star = 3;
        heroes.front().heroInfo.Make().abilityLevels = {1, 8, 6, 1, -1};
        heroes.front().heroInfo.Make().ingredients = {{.slot = 1, .item = "Shield_2"}};
        player.Get<HeroMgr>().Load(std::move(heroes));
        player.Get<HeroMgr>().AddExp("HC001", 4000);
        GameUI::SwitchScreen("Hero", false, HeroSnapshot::Instance());
    };
    game.nodes.Add(ContextNodeType::HeroTempleSelect, {.passby = &HeroSnapshot::Instance});
};

} // namespace kelmor
