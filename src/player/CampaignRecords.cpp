#include "player/CampaignRecords.h"

#include "config/Days.h"
#include "engine/Numbers.h"
#include "engine/Text.h"
#include "player/PlayerMgr.h"
#include "player/Stars.h"

#include <algorithm>

namespace kelmor
{

using namespace proto;

kelmor::Event<const CampaignRecords::Change*> CampaignRecords::OnCampaignRecordsChanged;

bool CampaignRecords::IsCampaignFinished(std::string_view node)
{
    return !node.empty() && Me().Get<CampaignRecords>().Score(node) > 0;
}

const CampaignRecord* CampaignRecords::GetRecord(std::string_view node) { return Me().Get<CampaignRecords>().Find(node); }

int CampaignRecords::StarsAt(std::string_view node)
{
    const CampaignRecord* record = GetRecord(node);
    return record ? StarsOf(record->score) : 0;
}

int CampaignRecords::Score(std::string_view node) const
{
    const auto found = m_records.find(node);
    return found == m_records.end() ? 0 : found->second.score;
}

CampaignRecord* CampaignRecords::Find(std::string_view node)
{
    const auto found = m_records.find(node);
    if (found == m_records.end()) return nullptr;
    CampaignRecord& record = found->second;
    if (record.time > 0 && !UserDays().IsToday(record.time / 1000)) record.playCount = 0;
    return &record;
}

void CampaignRecords::ReloadCampaignHistory(std::vector<CampaignRecord> records)
{
    m_records.clear();
    m_records.reserve(records.size());
    for (CampaignRecord& record : records) {
        std::string name = record.name;
        m_records.insert_or_assign(std::move(name), std::move(record));
    }
    OnCampaignRecordsChanged(nullptr);
}

void CampaignRecords::UpdateCampaignHistory(CampaignRecord record)
{
    const auto place = m_records.try_emplace(record.name).first;
    const int before = place->second.score;
    const bool isFirstFinish = before < 1 && record.score > 0; // a defeat doesn't count as finishing
    const bool isImprovement = before < record.score;
    place->second = std::move(record);
    const Change change{place->second, isFirstFinish, isImprovement};
    OnCampaignRecordsChanged(&change);
}

void CampaignRecords::RefreshAllRecordsChance()
{
    for (auto& [name, record] : m_records) record.playCount = 0;
}

int CampaignRecords::GetRecordFitlerCount(const std::vector<std::string>& filters) const
{
    const auto passes = [](const CampaignRecord& record, std::string_view filter) {
        const std::size_t colon = filter.find(':');
        if (colon == std::string_view::npos) return true;
        const std::string key = ToLower(filter.substr(0, colon));
        const std::string_view value = filter.substr(colon + 1, filter.find(':', colon + 1) - colon - 1);
        if (key == "star") return PlayerMgr::CalcScoreStar(record.score) >= Parse<int>(value).value_or(0);
        if (key == "id") return record.name.Get().find(value) != std::string_view::npos;
        return true;
    };
    return static_cast<int>(std::ranges::count_if(m_records, [&](const auto& entry) {
        return std::ranges::all_of(filters, [&](const std::string& filter) { return passes(entry.second, filter); });
    }));
}

} // namespace kelmor
