/*
 * Registers the hero display dialog with a sample that lists heroes under three professions.
 */
#include "collection/heroes/HeroTables.h"
#include "collection/units/CommanderWidgets.h"
#include "core/Game.h"
#include "ui/Screens.h"

namespace kelmor
{

const Feature units = [](Game& game) {
    game.dialogs.Add<DialogMiniEventHeroDisplay>("MiniEventHeroDisplay").sample = [] {
        UICommanderHeroList list;
        for (const char* profession : {"HERO/PROFESSION_DEFENDER", "HERO/PROFESSION_MELEEFIGHTER", "HERO/PROFESSION_SUPPORTER"})
            list.professions.push_back({.profession = profession});
        // A hero joins the row whose profession equals its own, so other professions are left out,
        // as are ids without the "HC" prefix and auto chess heroes.
        for (const HeroDef& hero : HeroTables::AllHeroDef())
            for (UICommanderHeroes& row : list.professions)
                if (hero.Profession == row.profession && hero.id.starts_with("HC") && !HeroTables::IsAutoChessHero(hero))
                    row.heroes.push_back(hero.id);
        Show(list);
    };
};

} // namespace kelmor
