#include "battle/team/CombatSetup.h"

#include "battle/Encounters.h"
#include "collection/awakening/AwakeningTables.h"
#include "collection/heroes/HeroStats.h"
#include "collection/heroes/HeroTables.h"
#include "collection/towers/TowerMgr.h"
#include "core/Nodes.h"
#include "engine/Log.h"

namespace kelmor
{

bool IBattleBaseSetupInfoProvider::Back()
{
    SwitchBack(BackName());
    return true;
}

UIBattlePveHeroInfo CreateArmyHero(const EncounterInfo& unit)
{
    UIBattlePveHeroInfo card;
    card.colorRank = unit.ColorRank;
    card.unitKey = TowerMgr::TypeOf(unit.UnitId);
    card.awakeningType = GetAwakeningByRank(unit.ColorRank);
    const HeroDef* def = HeroTables::GetDef(unit.UnitId);
    if (!def) {
        card.unitType = proto::INFANTRY;
        LogError("CampaignMgr.CreateArmyHero() hero's value is error!");
        return card;
    }
    card.isBoss = unit.IsBoss || unit.EncounterPartnerType != PartnerType::NonePartner;
    card.unitType = def->type;
    card.heroProfession = def->Profession;
    card.preamble = def->Preamble;
    card.name = def->DisplayName;
    card.description = def->Description;
    card.roleIcon = def->RoleIcon;
    card.heroIcon = HeroTables::GetPortrait(*def, 0);
    card.heroModel = HeroTables::GetModel(*def, unit.Stars, 0);
    card.torsoModel = HeroTables::GetTorsoModel(*def, 0);
    card.starRating = unit.Stars;
    card.level = unit.UnitLevel;
    card.row = unit.HasPreviewLayout ? unit.PreviewRow : unit.Row;
    card.column = unit.HasPreviewLayout ? unit.PreviewColumn : unit.Column;
    card.notShowPreview = (unit.PreviewRow < 0 || unit.PreviewColumn < 0) && def->type != proto::TOWER;
    card.power = EvaluateHeroPower(HeroOf(unit));
    return card;
}

std::vector<UIBattlePveHeroInfo> ArmyOf(const std::vector<EncounterInfo>& units)
{
    std::vector<UIBattlePveHeroInfo> cards;
    std::ranges::transform(units, std::back_inserter(cards), &CreateArmyHero);
    return cards;
}

int ArmyPower(const std::vector<UIBattlePveHeroInfo>& army)
{
    int power = 0;
    for (const UIBattlePveHeroInfo& one : army) power += one.power;
    return power;
}

std::vector<UIBattlePveHeroInfo> ArmyOf(std::string_view encounter,
                                        const std::vector<proto::DailyChallengeHeroDifference>& changed,
                                        proto::CampaignDifficulty difficulty, const EnemyStrength& strength, bool allowUnknown)
{
    std::vector<UIBattlePveHeroInfo> cards;
    for (EncounterInfo& unit : Encounters::GetEncounterData(encounter, difficulty, allowUnknown)) {
        if (const std::size_t i = cards.size(); i < changed.size())
            Strengthen(unit, changed[i], HeroTables::GetUnlockAbilityCount(changed[i].color), strength);
        cards.push_back(CreateArmyHero(unit));
    }
    return cards;
}

} // namespace kelmor
