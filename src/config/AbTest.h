#pragma once

#include <map>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

namespace kelmor
{

// A sheet may exist in variants for A/B tests: "CampaignInfo~map~new" is the variant "new" for the test group "map". The
// server tells which ones a player belongs to, as "map~new".
struct AbTestMgr
{
    static constexpr char ABTESTID_DELIMITER = '~';

    static void Init(); // once: looks through the names of all sheets

    static bool HasVariants(const std::string& baseName);
    static std::vector<std::string> GetFileVariants(const std::string& baseName);
    // For the player of this moment; the base name before there is one.
    static std::string GetActiveVariant(const std::string& baseName);

    static std::string GetGroupFromString(std::string_view sheetName);
    static std::string GetGroupFromId(std::string_view testId);
    static std::string GetIdForGroup(std::string_view group);

    // The local player's own label and variants, set whenever they arrive or change.
    static void SetLocalPlayer(std::string abId, std::vector<std::string> testIds);
    static const std::string& LocalAbId();
};

// What a feature makes of a sheet and of each of its variants, loaded up front; the player's own is asked for at each use.
template <class T>
class AbTestDataContainer
{
public:
    template <class Loader>
    void Load(std::string baseName, const Loader& load, bool withVariants = true)
    {
        if (!m_store.empty()) throw std::logic_error("the variants of " + m_baseFilename + " are loaded already");
        m_baseFilename = std::move(baseName);
        m_store.emplace(m_baseFilename, load(m_baseFilename));
        if (!withVariants || !AbTestMgr::HasVariants(m_baseFilename)) return;
        for (const std::string& variant : AbTestMgr::GetFileVariants(m_baseFilename)) m_store.emplace(variant, load(variant));
    }

    const T& GetDataSet() const
    {
        static const T empty{};
        const auto found = m_store.size() > 1 ? m_store.find(AbTestMgr::GetActiveVariant(m_baseFilename)) : m_store.begin();
        return found == m_store.end() ? empty : found->second;
    }

private:
    std::map<std::string, T> m_store;
    std::string m_baseFilename;
};

// The catalogue of all test groups and ids, from the sheet "AbTestId", in lower case.
struct AbTestData
{
    static const std::map<std::string, std::vector<std::string>>& GetAbTestIds();
};

} // namespace kelmor
