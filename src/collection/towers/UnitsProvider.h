#pragma once

#include "collection/towers/TowerMgr.h"
#include "collection/units/UnitList.h"
#include "net/Pending.h"

namespace kelmor
{

// The towers on a screen, and the upgrades of the selected one.
//     UnitsProvider::Collection().SwitchToHero("Ballista");
//     UnitsProvider::Instance().Evolve();
class UnitsProvider : public UnitList<UnitsProvider, UIAuxiliaryItemDetailInfo>
{
    PLAIN_COMPONENT(UnitsProvider)
public:
    static UnitsProvider& Collection(); // including those for which the player only has stones
    static UnitsProvider& Defence();    // including those borrowed from allies
    bool IsDefence() const { return m_isDefence; }

    UnitLook Look() override;
    bool SummonHero() override; // paid with stones; the server's answer adds the tower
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

// Why units of this kind can't be used yet; empty if they can.
std::optional<Text> GetUnitExistlock(proto::SpellUnitType type);

} // namespace kelmor
