#pragma once

#include "config/TextMap.h"
#include "engine/Find.h"
#include "engine/Log.h"
#include "modes/campaign/CampaignRows.h"

#include <algorithm>
#include <map>
#include <set>

// All nodes in all difficulties, and what has to be finished before each. Both sides ask it:
//     if (nodes.IsOpen("C2_E1_Elite", [](const std::string& node) { return CampaignRecords::IsCampaignFinished(node); })) …
namespace kelmor
{

class CampaignNodes
{
public:
    using Rows = std::vector<ResCampaignInfo>;

    CampaignNodes() = default;
    // The sheet's rows, read once for each difficulty.
    CampaignNodes(const Rows& normal, const Rows& elite, const Rows& hell)
    {
        // Ordered by category, because searches return the first matching node.
        std::vector<std::string> categories;
        for (const ResCampaignInfo& row : normal)
            if (!Contains(categories, row.category)) categories.push_back(row.category);
        for (const std::string& category : categories)
            for (const Rows* rows : {&normal, &elite, &hell})
                for (const ResCampaignInfo& row : *rows)
                    if (row.category == category && IsWhole(row, normal)) m_nodes.push_back(row);
        for (std::size_t i = 0; i < m_nodes.size(); ++i) {
            m_places[m_nodes[i].uniqueName] = i;
            m_chapters[{m_nodes[i].chapter, m_nodes[i].difficulty}].push_back(i);
        }
        ExtendNodeLink();
    }

    const Rows& All() const { return m_nodes; }
    const ResCampaignInfo* Find(std::string_view uniqueName) const
    {
        const auto found = m_places.find(uniqueName);
        return found == m_places.end() ? nullptr : &m_nodes[found->second];
    }

    // In the order of the sheet.
    std::vector<const ResCampaignInfo*> Of(int chapter, proto::CampaignDifficulty difficulty) const
    {
        std::vector<const ResCampaignInfo*> nodes;
        if (const auto found = m_chapters.find({chapter, difficulty}); found != m_chapters.end())
            for (const std::size_t place : found->second) nodes.push_back(&m_nodes[place]);
        return nodes;
    }
    const ResCampaignInfo* EndOf(int chapter, proto::CampaignDifficulty difficulty) const // null: it has none
    {
        const auto nodes = Of(chapter, difficulty);
        const auto* end = FindIn(nodes, true, &ResCampaignInfo::isFinal);
        return end ? *end : nullptr;
    }

    // The ways through a chapter, by plain names: each ends where none of its own follows, and begins behind the last one.
    std::vector<std::vector<std::string>> LinesOf(int chapter) const
    {
        std::vector<std::vector<std::string>> lines;
        for (const ResCampaignInfo& end : m_nodes) {
            if (end.chapter != chapter || !end.InChapterEnd()) continue;
            std::vector<std::string>& line = lines.emplace_back();
            for (std::string name = end.name; line.size() < m_nodes.size();) {
                const ResCampaignInfo* node = Find(UniqueNodeName(name, proto::CampaignDifficultyNormal));
                if (!node) node = Find(UniqueNodeName(name, proto::CampaignDifficultyUnknown));
                if (!node || node->chapter != chapter) break;
                line.insert(line.begin(), name);
                if (node->preCampaigns.empty()) break;
                name = node->preCampaigns.front();
            }
        }
        return lines;
    }

    // Sets all nodes that must be won before this gate. Called by the gate's mode.
    void Require(std::string_view uniqueName, std::vector<std::string> before)
    {
        const auto found = m_places.find(uniqueName);
        if (found == m_places.end()) return LogError("There is no gate {} on the map", uniqueName);
        m_nodes[found->second].isUpperStart = true;
        m_nodes[found->second].preCampaignsId = std::move(before);
    }

    template <class IsFinished>
    bool IsOpen(std::string_view uniqueName, const IsFinished& isFinished) const
    {
        const ResCampaignInfo* node = Find(uniqueName);
        if (!node || !node->isEnable) return false;
        const auto& before = node->preCampaignsId;
        return before.empty() ||
               (node->isUpperStart ? std::ranges::all_of(before, isFinished) : std::ranges::any_of(before, isFinished));
    }

private:
    using Names = std::vector<std::string>;
    static constexpr int kFirstAct = 7; // chapters: each difficulty of them is played through before the next one opens

    static bool IsWhole(const ResCampaignInfo& row, const Rows& all)
    {
        if (row.difficulty == proto::CampaignDifficultyUnknown) return true;
        const auto isLost = [&](const std::string& before) {
            return !before.empty() && !Contains(all, before, &ResCampaignInfo::name);
        };
        if (row.chapter > 0 && std::ranges::none_of(row.preCampaigns, isLost)) return true;
        LogError("The campaign's node {} has no chapter, or comes after one that doesn't exist", row.uniqueName);
        return false;
    }

    ResCampaignInfo* At(std::string_view name, proto::CampaignDifficulty difficulty)
    {
        const auto found = m_places.find(UniqueNodeName(name, difficulty));
        return found == m_places.end() ? nullptr : &m_nodes[found->second];
    }

    // Links the chapters. The first nodes of a chapter have no predecessor in it, the last ones no successor. Within a chapter
    // the sheet's links are used; the predecessors of the first nodes in Elite and Hell are calculated here.
    void ExtendNodeLink()
    {
        using namespace proto;
        std::map<int, Names> starts, ends;
        std::set<std::string> followed;
        for (const ResCampaignInfo& node : m_nodes) {
            if (node.difficulty != CampaignDifficultyNormal) continue;
            bool isStart = true;
            for (const std::string& name : node.preCampaigns) {
                const ResCampaignInfo* before = At(name, CampaignDifficultyNormal);
                if (!before || before->chapter != node.chapter) continue;
                followed.insert(name);
                isStart = false;
            }
            if (isStart) starts[node.chapter].push_back(node.name);
        }
        for (ResCampaignInfo& node : m_nodes) {
            if (node.difficulty != CampaignDifficultyNormal || followed.contains(node.name)) continue;
            node.isNormalChapterEnd = true;
            ends[node.chapter].push_back(node.name);
        }

        const auto add = [](Names& ids, const Names& names, CampaignDifficulty difficulty) {
            for (const std::string& name : names) ids.push_back(UniqueNodeName(name, difficulty));
        };
        Names actInNormal, actInElite;
        for (const auto& [chapter, names] : ends) {
            if (chapter > kFirstAct) break;
            add(actInNormal, names, CampaignDifficultyNormal);
            add(actInElite, names, CampaignDifficultyElite);
        }
        for (const auto& [chapter, names] : starts) {
            const Names& own = ends[chapter];
            const Names before = chapter > 1 ? ends[chapter - 1] : Names{};
            for (const std::string& name : names) {
                ResCampaignInfo* normal = At(name, CampaignDifficultyNormal);
                ResCampaignInfo* elite = At(name, CampaignDifficultyElite);
                ResCampaignInfo* hell = At(name, CampaignDifficultyHell);
                if (!normal || !elite || !hell) continue;
                elite->isUpperStart = hell->isUpperStart = true;
                elite->preCampaignsId = actInNormal;
                hell->preCampaignsId = actInElite;
                if (chapter > kFirstAct) {
                    normal->isUpperStart = true;
                    add(normal->preCampaignsId, before, CampaignDifficultyHell);
                    add(elite->preCampaignsId, own, CampaignDifficultyNormal);
                    add(hell->preCampaignsId, own, CampaignDifficultyElite);
                }
                add(elite->preCampaignsId, before, CampaignDifficultyElite);
                add(hell->preCampaignsId, before, CampaignDifficultyHell);
            }
        }
    }

    Rows m_nodes;
    TextMap<std::size_t> m_places;
    std::map<std::pair<int, proto::CampaignDifficulty>, std::vector<std::size_t>> m_chapters;
};

} // namespace kelmor
