#include "battle/Battle.h"
#include "battle/Plan.h"
#include "battle/abilities/AbilityBots.h"
#include "collection/spells/SpellsProvider.h"
#include "core/Game.h"
#include "net/Answers.h"
#include "player/PlayerMgr.h"
#include "ui/RankColor.h"

// The brewed spell that the player has chosen is available in the fight, which uses it up unless it is a practice fight.
namespace kelmor
{

static bool MayUse(std::string_view id)
{
    const auto& plan = Battle::Current().plan;
    return !plan || !plan->Bars(UnitKind::Spell, id);
}

const Feature playersSpell = [](Game& game) {
    BroughtSpell::chosen = []() -> std::optional<BroughtSpell> {
        const UISpellInfo* spell = SpellsProvider::Stock().PreUseSpell(&MayUse);
        const ResSpellInfo* row = spell ? spell->Row() : nullptr;
        if (!row) return {};
        SpellsProvider::Stock().Keep(*spell); // another one may get ready during the battle
        return BroughtSpell{.id = spell->id,
                            .icon = row->icon,
                            .level = spell->level,
                            .cooldown = row->cd,
                            .color = RankColor(MgrResSpellInfo::GetRank(*row))};
    };
    BroughtSpell::fired = [] {
        const Battle& battle = Battle::Current();
        if (!battle.isTest && !battle.isTestOfAll) SpellsProvider::Stock().Use(&MayUse);
    };
    game.answers.On(proto::MSG_COMBAT_END_RSP, +[] { SpellsProvider::Instance().ConfirmUse(); });
};

} // namespace kelmor
