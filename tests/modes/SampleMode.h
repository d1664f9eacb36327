#pragma once

#include "battle/Modes.h"
#include "modes/city/CityFeatures.h"
#include "server/Battles.h"

#include <memory>

namespace kelmor
{

// A mode of a test's own behind the dungeons' door, as long as this lives.
class ModeInPlace
{
public:
    ModeInPlace(const BattleModeFeature::Functions& feature, practice::BattleRules kind, void (*enter)(const BuildingVisit&))
        : m_feature(BattleModeFeature::Exchange(proto::BATTLE_MODE_DUNGEON, feature)),
          m_kind(practice::BattleKind::Exchange(kind)),
          m_enter(std::exchange(CityFeatures::Of(proto::BUILDING_DUNGEON).enter, enter))
    {}
    ModeInPlace(const ModeInPlace&) = delete;
    ModeInPlace& operator=(const ModeInPlace&) = delete;
    ~ModeInPlace()
    {
        CityFeatures::Of(proto::BUILDING_DUNGEON).enter = m_enter;
        practice::BattleKind::Exchange(m_kind);
        BattleModeFeature::Exchange(proto::BATTLE_MODE_DUNGEON, m_feature);
    }

private:
    const BattleModeFeature::Functions m_feature;
    const practice::BattleRules m_kind;
    void (*const m_enter)(const BuildingVisit&);
};

std::unique_ptr<ModeInPlace> TheHunt(); // SampleMode.cpp

} // namespace kelmor
