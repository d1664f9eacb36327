#pragma once

#include "config/TextMap.h"
#include "engine/Event.h"
#include "proto/event.pb.h"

#include <vector>

namespace kelmor
{

// Which nodes of the campaign the player has finished, and how well. City, shop, battle and HUD ask long before any map
// is open.
//     if (CampaignRecords::IsCampaignFinished("C2_E2_Normal")) …
class CampaignRecords
{
public:
    static bool IsCampaignFinished(std::string_view node);                // by the local player; false for an empty name
    static const proto::CampaignRecord* GetRecord(std::string_view node); // null if never played
    static int StarsAt(std::string_view node);                            // of his best fight there

    int Score(std::string_view node) const;
    const TextMap<proto::CampaignRecord>& All() const { return m_records; }
    proto::CampaignRecord* Find(std::string_view node); // with the plays of today

    void ReloadCampaignHistory(std::vector<proto::CampaignRecord> records);
    void UpdateCampaignHistory(proto::CampaignRecord record);
    void RefreshAllRecordsChance(); // a new day

    // How many records pass all filters: "star:2" for at least two stars, "id:Elite" for a part of the name.
    int GetRecordFitlerCount(const std::vector<std::string>& filters) const;

    struct Change
    {
        const proto::CampaignRecord& record;
        bool isFirstFinish, isImprovement;
    };
    // After a battle. Null: all of them are new.
    static Event<const Change*> OnCampaignRecordsChanged;

private:
    TextMap<proto::CampaignRecord> m_records;
};

} // namespace kelmor
