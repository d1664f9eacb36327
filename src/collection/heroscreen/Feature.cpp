#include "collection/awakening/AwakeningPanel.h"
#include "collection/heroscreen/GameScreenHero.h"
#include "core/Game.h"
#include "core/NodeTable.h"
#include "core/Nodes.h"
#include "player/Lock.h"
#include "proto/error_code.pb.h"
#include "ui/GameUI.h"
#include "ui/Notices.h"
#include "ui/ScreenStates.h"

namespace kelmor
{

// For the gallery only: restores the hero's star afterwards.
static const ScreenState s_star{"Hero", "Star", [] {
                                    HeroMgr& heroes = HeroSnapshot::Heroes();
                                    const auto own = heroes.Find(HeroSnapshot::Instance().Focused());
                                    if (!own) return; // the player has no heroes
                                    const Hero& before = *own;
                                    Hero now = before;
                                    now.info.star = before.info.star + 1;
                                    heroes.UpdateHero(now, HeroChange::ImproveRarity);
                                    heroes.UpdateHero(before, HeroChange::Other);
                                }};

const Feature heroScreen = [](Game& game) {
    game.screens.Add<GameScreenHero>("Hero", {.prefab = "Game/screen_hero", .indoors = true, .place = "temple"}).sample = [] {
        GameUI::SwitchWhenIdle("Hero", DataOfScreen("Hero"));
        if (const auto own = HeroSnapshot::Heroes().ReadyHeroes(); !own.empty())
            HeroSnapshot::Instance().SwitchToHero(own.front()->info.id); // heroes that the player doesn't own have fewer tabs
    };
    game.notices.Add("HeroAbility", [] { return HeroSnapshot::Instance().CanUpgradeAbility(); });
    game.notices.Add("HeroRunes", +[] { return CheckRequirement(RuneUnlock) == proto::NONE && RuneGetHelper::IsNewRuneIn(); });
    game.notices.Add("HeroEgg", [] { return HeroSnapshot::Instance().HasNewEggs(); });
    game.notices.Add("HeroAwakening", [] { return CanBeginAwakening(HeroSnapshot::Instance().Focused()); });
    game.nodes.Add(ContextNodeType::HeroTempleSelect, {.passby = &HeroSnapshot::Enter});
};

} // namespace kelmor
