#pragma once

#include "collection/towers/TowerMgr.h"
#include "collection/units/UnitList.h"
#include "net/Pending.h"

namespace kelmor
{

// The towers that a screen shows, one at a time, and what can be done with the one that is looked at.
//     UnitsProvider::Collection().SwitchToHero("Ballista");
//     UnitsProvider::Instance().Evolve();
class UnitsProvider : public UnitList<UnitsProvider, UIAuxiliaryItemDetailInfo>
{
    PLAIN_COMPONENT(UnitsProvider)
public:
    static UnitsProvider& Collection(); // also those of which there are only stones
    static UnitsProvider& Defence();    // also those that allies have lent
    bool IsDefence() const { return m_isDefence; }

    UnitLook Look() override;
    bool SummonHero() override; // for its stones; the answer brings it
    bool Evolve() { return Towers().EvolveUnit(Focused()); }
    std::vector<UIHeroStatEntry> GetAuxiliaryItemStats() { return Towers().GetAuxiliaryItemStats(Focused()); }
    static TowerMgr& Towers(); // the local player's

protected:
    void Created() override;

private:
    static UnitsProvider& Show(bool isDefence);
    std::vector<UIHeroSelectInfo> List() override;
    UIAuxiliaryItemDetailInfo Load(const std::string& uid) const override;
    void RosterChanged(const TowerMgr::Entry& before, const TowerMgr::Entry& after, TowerChange why);

    bool m_isDefence = false;
    Pending m_summon;
};

// Why there is none of this kind, or it can't be used yet; none: it can.
std::optional<Text> GetUnitExistlock(proto::SpellUnitType type);

} // namespace kelmor
