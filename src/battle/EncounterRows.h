#pragma once

#include "config/SheetColumns.h"
#include "engine/Text.h"
#include "proto/collection.pb.h"
#include "proto/event.pb.h"

#include <map>

namespace kelmor
{

enum class PartnerType
{
    NonePartner,
    WorldBossPartner,
    TenHeroBossPartner,
    AllianceMiniBossPartner
};

// The sheet "Encounters": an enemy with position and strength.
struct EncounterInfo
{
    std::string CampaignId;  // the tab
    std::string EncounterId; // empty: as in the row before
    proto::CampaignDifficulty Difficulty = proto::CampaignDifficultyUnknown;
    std::string UnitId; // in "HeroDef"
    int UnitLevel = 0, ColorRank = 0, Stars = 0;
    int AbilityLevel1 = 0, AbilityLevel2 = 0, AbilityLevel3 = 0, AbilityLevel4 = 0;
    int Row = 0, Column = 0; // 0 to 4 and 0 to 2; column 0 is in front
    bool EnableProfession = false;
    bool IsBoss = false;
    PartnerType EncounterPartnerType = PartnerType::NonePartner; // kind of the boss's partner
    bool HasPreviewLayout = false;
    int PreviewRow = 0, PreviewColumn = 0;
};

inline void DescribeEncounter(Columns<EncounterInfo>& column)
{
    column.Category(&EncounterInfo::CampaignId);
    column("Encounter ID", &EncounterInfo::EncounterId);
    column("Difficulty", &EncounterInfo::Difficulty, Match::Contains);
    column("Unit ID", &EncounterInfo::UnitId);
    column("Level", &EncounterInfo::UnitLevel);
    column("Color Rank", &EncounterInfo::ColorRank);
    column("Star Rating", &EncounterInfo::Stars);
    column("Ability 1 level", &EncounterInfo::AbilityLevel1);
    column("Ability 2 level", &EncounterInfo::AbilityLevel2);
    column("Ability 3 level", &EncounterInfo::AbilityLevel3);
    column("Ability 4 level", &EncounterInfo::AbilityLevel4);
    column("Row", &EncounterInfo::Row);
    column("Column", &EncounterInfo::Column);
    column("Enable Profession", &EncounterInfo::EnableProfession);
    column("Boss", &EncounterInfo::IsBoss);
    if (!column->IsBoss) column("PartnerType", &EncounterInfo::EncounterPartnerType);
    column("Has Preview Layout", &EncounterInfo::HasPreviewLayout);
    column("Preview Row", &EncounterInfo::PreviewRow);
    column("Preview Column", &EncounterInfo::PreviewColumn);
}

// The enemies of each encounter, by "CAMPAIGN_ENCOUNTER" in capitals.
class EncounterTable
{
public:
    static std::string BuildName(std::string_view campaignId, std::string_view encounterId)
    {
        return ToUpper(std::string(campaignId) + "_" + std::string(encounterId));
    }

    // Further rows of a known encounter come behind those it has.
    void Add(const std::vector<EncounterInfo>& rows)
    {
        const EncounterInfo* named = nullptr;
        for (const EncounterInfo& row : rows) {
            if (!row.EncounterId.empty() || !named || named->CampaignId != row.CampaignId) named = &row;
            m_encounters[BuildName(row.CampaignId, named->EncounterId)].push_back(row);
        }
    }
    // Returns the rows of one difficulty. With `allowUnknown`, an unknown difficulty returns those of all difficulties.
    std::vector<EncounterInfo> Find(std::string_view name, proto::CampaignDifficulty difficulty,
                                    bool allowUnknown = false) const
    {
        const auto found = m_encounters.find(ToUpper(name));
        if (found == m_encounters.end()) return {};
        std::vector<EncounterInfo> rows = found->second;
        if (difficulty != proto::CampaignDifficultyUnknown || !allowUnknown)
            std::erase_if(rows, [&](const EncounterInfo& row) { return row.Difficulty != difficulty; });
        return rows;
    }

private:
    std::map<std::string, std::vector<EncounterInfo>> m_encounters;
};

// The enemy's hero record. The level of the basic attack equals the hero's level.
inline proto::MemHero HeroOf(const EncounterInfo& row)
{
    return {.id = row.UnitId,
            .level = row.UnitLevel,
            .colorRank = row.ColorRank,
            .star = row.Stars,
            .abilityLevels = {row.UnitLevel, row.AbilityLevel1, row.AbilityLevel2, row.AbilityLevel3, row.AbilityLevel4},
            .state = proto::HERO_STATE_READY};
}

} // namespace kelmor
