#pragma once

#include "collection/units/UnitRecords.h"
#include "engine/ui/UIPictures.h"

// What other runes would do to a hero, or have done: his stats, and the sets that begin or cease to count.
//     const MemHero then = WithRune(hero->info, rune);
//     changes.Show(RuneChanges(hero->info, then));
namespace kelmor
{

proto::MemHero WithRune(proto::MemHero hero, const proto::Rune& rune); // in the place of the one that he wears there
proto::MemHero WithoutRune(proto::MemHero hero, int rune);
std::vector<UIHeroStatChangedEntry> RuneChanges(const proto::MemHero& before, const proto::MemHero& after);

// "Health +120": green, or red for what he loses.
class UIRuneChangeItem : public UILabel
{
    PLAIN_COMPONENT(UIRuneChangeItem)
    UIRuneChangeItem();
    bool Show(const UIHeroStatChangedEntry& change);
};

} // namespace kelmor
