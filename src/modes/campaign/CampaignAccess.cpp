#include "config/Configurations.h"
#include "config/SheetTable.h"
#include "core/Ask.h"
#include "engine/Find.h"
#include "modes/campaign/CampaignMgr.h"
#include "modes/campaign/MapFeatures.h"
#include "modes/campaign/map/CampaignConfig.h"
#include "player/Player.h"

#include <algorithm>

// The player's progress in the campaign, and the nodes that it unlocks.
namespace kelmor
{

using namespace proto;

namespace
{
constexpr const char* kSheet = "CampaignInfo";
template <CampaignDifficulty difficulty>
SheetTable<ResCampaignInfo> s_rows{kSheet, &DescribeNode<difficulty>, {.variants = true}};
const SheetTable<ResChapterInfo> kChapters{"CampaignChapterInfo", &DescribeChapter, {.variants = true}};
struct Road
{
    std::map<std::string, CampaignNodes> nodes; // of each variant of the sheet
    std::vector<std::pair<std::string, std::vector<std::string>>> gates;
};
Session<Road> s_road;
const Setting<bool> kLevelLock{"CampaignRegionLock", true};
constexpr int kNeverReached = 100; // a level
} // namespace

const CampaignNodes& CampaignMgr::Nodes()
{
    const std::string variant = AbTestMgr::GetActiveVariant(kSheet);
    const auto known = s_road->nodes.find(variant);
    if (known != s_road->nodes.end()) return known->second;
    CampaignNodes nodes(s_rows<CampaignDifficultyNormal>.Rows(), s_rows<CampaignDifficultyElite>.Rows(),
                        s_rows<CampaignDifficultyHell>.Rows());
    for (const auto& [gate, before] : s_road->gates) nodes.Require(gate, before);
    return s_road->nodes.emplace(variant, std::move(nodes)).first->second;
}

void CampaignMgr::Require(std::string_view gate, std::vector<std::string> before)
{
    for (auto& [variant, nodes] : s_road->nodes) nodes.Require(gate, before);
    s_road->gates.emplace_back(gate, std::move(before));
}

const ResChapterInfo* CampaignMgr::GetChapterInfo(int chapter) { return kChapters.Find(chapter); }

bool CampaignMgr::CanDoCampaign(const std::string& node) const
{
    return Nodes().IsOpen(node, [](const std::string& before) { return CampaignRecords::IsCampaignFinished(before); });
}

bool CampaignMgr::CanChallengeCampaign(const std::string& node) const
{
    const ResCampaignInfo* row = Nodes().Find(node);
    return !row || row->rechallenge || CampaignRecords::StarsAt(node) < 3;
}

bool CampaignMgr::CanDoChapter(CampaignDifficulty difficulty, int chapter) const
{
    return std::ranges::any_of(Nodes().Of(chapter, difficulty),
                               [this](const ResCampaignInfo* node) { return CanDoCampaign(node->uniqueName); });
}

int CampaignMgr::IsChapterLvLocked(int chapter) const
{
    if (!kLevelLock) return -1;
    const ResChapterInfo* row = GetChapterInfo(chapter);
    const int needed = row ? row->minLv : kNeverReached;
    return row && Me().Level() >= needed ? -1 : needed;
}

bool CampaignMgr::MayEnterChapter(int chapter) const
{
    const int level = IsChapterLvLocked(chapter);
    if (level <= 0) return true;
    Notice("CAMPAIGN/NEED_PLAYER_LV_FOR_CHAPTER_TITLE", Text("CAMPAIGN/NEED_PLAYER_LV_FOR_CHAPTER", {std::to_string(level)}));
    return false;
}

bool CampaignMgr::CanChapterLockTip(int chapter, CampaignDifficulty difficulty) const
{
    const ResCampaignInfo* end = chapter > 1 ? Nodes().EndOf(chapter - 1, difficulty) : nullptr;
    return end && CampaignRecords::IsCampaignFinished(end->uniqueName) && chapter > m_chapterFlag;
}

bool CampaignMgr::GetChapterNotice(CampaignDifficulty difficulty, int chapter) const
{
    bool isAnyOpen = false;
    for (const ResCampaignInfo* node : Nodes().Of(chapter, difficulty)) {
        if (!CanDoCampaign(node->uniqueName)) continue;
        if (CampaignRecords::IsCampaignFinished(node->uniqueName)) return false;
        isAnyOpen = true;
    }
    return isAnyOpen;
}

const ResCampaignInfo* CampaignMgr::GetLastNode() const
{
    const auto waits = [this](const ResCampaignInfo& node) {
        return node.chapter != 0 && node.difficulty != CampaignDifficultyUnknown && CanDoCampaign(node.uniqueName) &&
               !CampaignRecords::IsCampaignFinished(node.uniqueName);
    };
    return FindIn(Nodes().All(), waits);
}

const ResCampaignInfo* CampaignMgr::NextNode() const
{
    const ResCampaignInfo* next = GetLastNode();
    if (next && (next->chapter <= 1 || IsChapterLvLocked(next->chapter) <= 0)) return next;
    int chapter = m_chapterFlag;
    while (chapter > 1 && IsChapterLvLocked(chapter) > 0) --chapter;
    // After the whole campaign, the last node of the selected difficulty.
    const auto last = Nodes().Of(chapter, next ? CampaignDifficultyNormal : m_difficulty);
    return last.empty() ? nullptr : last.back();
}

ICampaignMap::Chapter CampaignMgr::LastNode() const
{
    const ResCampaignInfo* node = GetLastNode();
    if (node && IsChapterLvLocked(node->chapter) > 0) node = NextNode();
    return node ? Chapter{node->chapter, node->difficulty} : Chapter{};
}

std::pair<int, int> CampaignMgr::ChapterStars(int chapter, CampaignDifficulty difficulty)
{
    constexpr int kOfNode = 3;
    std::pair stars{0, 0};
    for (const ResCampaignInfo* node : Nodes().Of(chapter, difficulty)) {
        stars.first += CampaignRecords::StarsAt(node->uniqueName);
        stars.second += kOfNode;
    }
    return stars;
}

UIChapterInfo CampaignMgr::GetCurChapterInfo() const
{
    UIChapterInfo info;
    const ResChapterInfo* row = GetChapterInfo(m_region);
    info.chapterNo = m_region;
    info.chapterName = row ? row->name : "ERROR/RES_LOSS";
    info.chapterNumStr = row ? row->numStr : "ERROR/RES_LOSS";
    info.curHardLevel = m_difficulty - 1;
    for (std::size_t i = 0; i < kPlayedDifficulties.size(); ++i) {
        info.status[i] = CanDoChapter(kPlayedDifficulties[i], m_region);
        const bool waits = MapFeatures::s_idle && kPlayedDifficulties[i] != m_difficulty &&
                           MapFeatures::s_idle->HasIdleInfo(m_region, kPlayedDifficulties[i]);
        info.isNew[i] = waits || (i > 0 && GetChapterNotice(kPlayedDifficulties[i], m_region));
    }
    std::tie(info.curStar, info.totalStar) = ChapterStars(m_region, m_difficulty);
    return info;
}

// ---- a battle later

void CampaignMgr::Created()
{
    On(CampaignRecords::OnCampaignRecordsChanged, &Self::RecordsChanged);
    UpdateCampaignAccess();
}

void CampaignMgr::RecordsChanged(const CampaignRecords::Change* const& change)
{
    if (!change) m_chapterFlag = 1; // all of them are new
    const ResCampaignInfo* node = change ? Nodes().Find(change->record.name) : nullptr;
    if (change && change->isFirstFinish && node && node->isFinal) m_inCompleteRegion = true;
    UpdateCampaignAccess();
    onChapterUpdated();
}

void CampaignMgr::UpdateCampaignAccess()
{
    const int before = m_chapterFlag;
    for (const ResCampaignInfo& node : Nodes().All())
        if (node.difficulty == CampaignDifficultyNormal && node.chapter > m_chapterFlag && CanDoCampaign(node.uniqueName))
            m_chapterFlag = node.chapter;
    if (m_chapterFlag != before) Log("campaign update normal chapter to {}", m_chapterFlag);
    UpdateZoomLevelAccess();
}

void CampaignMgr::UpdateZoomLevelAccess()
{
    CampaignConfig* config = CampaignConfig::Instance();
    if (!config || config->zoomLevels.empty()) return;
    const int levels = static_cast<int>(config->zoomLevels.size());
    m_zoomFlag = 1;
    for (int i = 0; i < levels; ++i)
        if (config->zoomLevels[static_cast<std::size_t>(i)].finalChapter < m_chapterFlag)
            m_zoomFlag = std::clamp(i + 2, 1, levels);
}

} // namespace kelmor
