#include "collection/items/ItemKinds.h"
#include "collection/spells/GameScreenSpell.h"
#include "core/Game.h"
#include "core/Nodes.h"
#include "net/Answers.h"
#include "player/Player.h"
#include "ui/GameUI.h"

namespace kelmor
{
using namespace proto;

const Feature spells = [](Game& game) {
    game.screens.Add<GameScreenSpell>("Spells", {.prefab = "Game/screen_spells", .indoors = true, .place = "dungeon"});
    game.nodes.Add(ContextNodeType::Spells, {.passby = &SpellsProvider::Instance});
    game.dialogs.Add<GameDialogBrewInventory>("Inventory").sample = [] {
        GameUI::OpenDialog("Inventory", SpellsProvider::Instance());
    };
    game.itemKinds.Add("Spell", {.tip = [](const Thing&, const ItemDef& book) {
                           return Tip(UISpellItemDetailInfo{book.id, Me().Level(), true});
                       }});
    Tips::Add<UISpellTipsPanel>();
};

} // namespace kelmor
