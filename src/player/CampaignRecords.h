#pragma once

#include "config/TextMap.h"
#include "engine/Event.h"
#include "proto/event.pb.h"

#include <vector>

namespace kelmor
{

// The player's results on the nodes of the campaign. City, shop, battle and HUD use them before any map is open.
//     if (CampaignRecords::IsCampaignFinished("C2_E2_Normal")) …
class CampaignRecords
{
public:
    static bool IsCampaignFinished(std::string_view node);                // by the local player; false for an empty name
    static const proto::CampaignRecord* GetRecord(std::string_view node); // null if never played
    static int StarsAt(std::string_view node);                            // of the player's best result there

    int Score(std::string_view node) const;
    const TextMap<proto::CampaignRecord>& All() const { return m_records; }
    proto::CampaignRecord* Find(std::string_view node); // its daily attempts are up to date

    void ReloadCampaignHistory(std::vector<proto::CampaignRecord> records);
    void UpdateCampaignHistory(proto::CampaignRecord record);
    void RefreshAllRecordsChance(); // call this when a new day begins

    // Counts the records that match all filters: "star:2" for at least two stars, "id:Elite" for a part of the name.
    int GetRecordFitlerCount(const std::vector<std::string>& filters) const;

    struct Change
    {
        const proto::CampaignRecord& record;
        bool isFirstFinish, isImprovement;
    };
    // Raised after a battle. Null: all records have been reloaded.
    static Event<const Change*> OnCampaignRecordsChanged;

private:
    TextMap<proto::CampaignRecord> m_records;
};

} // namespace kelmor
