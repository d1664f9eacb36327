#pragma once

#include "social/quests/Goals.h"

namespace kelmor
{

class HeroMgr;

// The local player's progress.
class OwnProgress final : public Reached
{
public:
    int Level() const override;
    int BuildingLevel(proto::BuildingType type) const override;
    int Heroes(int stars) const override;
    int HeroesOfKind(int stars) const override;
    int FirstStarsOf(std::string_view hero) const override;
    int AwakenedHeroes(int stars, std::string_view awakening) const override;
    int Nodes(int stars, std::string_view partOfName) const override;
    static const HeroMgr& Heroes();
};

} // namespace kelmor
