#pragma once

#include "collection/units/UnitRecords.h"
#include "engine/ui/UIPictures.h"

// The effect of changing a hero's runes: changed stats, and sets that become complete or incomplete.
//     const MemHero then = WithRune(hero->info, rune);
//     changes.Show(RuneChanges(hero->info, then));
namespace kelmor
{

proto::MemHero WithRune(proto::MemHero hero, const proto::Rune& rune); // replaces the rune in that slot
proto::MemHero WithoutRune(proto::MemHero hero, int rune);
std::vector<UIHeroStatChangedEntry> RuneChanges(const proto::MemHero& before, const proto::MemHero& after);

// A changed stat, for example "Health +120", in green or red.
class UIRuneChangeItem : public UILabel
{
    PLAIN_COMPONENT(UIRuneChangeItem)
    UIRuneChangeItem();
    bool Show(const UIHeroStatChangedEntry& change);
};

} // namespace kelmor
