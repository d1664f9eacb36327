#pragma once

#include "collection/units/UnitRecords.h"

// What other runes would do to a hero, or have done: his stats, and the sets that begin or cease to count.
//     const MemHero then = WithRune(hero->info, rune);
//     changes->SetText(ChangesText(RuneChanges(hero->info, then)));
namespace kelmor
{

proto::MemHero WithRune(proto::MemHero hero, const proto::Rune& rune); // in the place of the one that he wears there
std::vector<UIHeroStatChangedEntry> RuneChanges(const proto::MemHero& before, const proto::MemHero& after);
std::string ChangesText(const std::vector<UIHeroStatChangedEntry>& changes); // a line for each, ready to be shown

} // namespace kelmor
