#pragma once

#include "collection/runes/RuneRows.h"
#include "proto/shared.pb.h"

#include <algorithm>
#include <span>

namespace kelmor
{

// The factor by which runes increase a hero's power. The client and the server look up the sheets in their own ways:
//     RuneFactor(runes, statOf, setOf, weightOf)
// statOf(rune, attribute) returns a stat's id, setOf(serial) a RuneSetDef, and weightOf(id) the stat's value for the hero.
template <class StatOf, class SetOf, class WeightOf>
float RuneFactor(std::span<const proto::Rune> runes, const StatOf& statOf, const SetOf& setOf, const WeightOf& weightOf)
{
    float factor = 1;
    for (const proto::Rune& rune : runes) {
        float sum = 0;
        for (std::size_t i = 0; i < rune.attrs.size() && static_cast<int>(i) <= rune.attach; ++i)
            sum += weightOf(statOf(rune, rune.attrs[i])) * static_cast<float>(rune.attrs[i].qty);
        factor += sum * 0.03125f * (static_cast<float>(rune.star + 1) / 48);
    }
    for (const proto::Rune& rune : runes) {
        const auto isOfSet = [&](const proto::Rune& one) { return one.setSerial == rune.setSerial; };
        if (&*std::ranges::find_if(runes, isOfSet) != &rune) continue; // only once for each set
        const RuneSetDef& set = setOf(rune.setSerial);
        const auto times = set.bonusRequire > 0 ? std::ranges::count_if(runes, isOfSet) / set.bonusRequire : 0;
        if (times < 1 || set.bonusRequire == 3) continue; // a set of three adds nothing
        factor += weightOf(set.setBonus) * ((set.bonusRequire < 3 ? 0.02f : 0.04f) * static_cast<float>(times));
    }
    return factor;
}

} // namespace kelmor
