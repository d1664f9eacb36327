#pragma once

#include <map>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

namespace kelmor
{

// Selects variants of sheets for A/B tests: "CampaignInfo~map~new" is the variant "new" for the test group "map". The server
// sends a player's variants in the form "map~new".
struct AbTestMgr
{
    static constexpr char ABTESTID_DELIMITER = '~';

    static void Init(); // finds the variants among the names of all sheets; only once

    static bool HasVariants(const std::string& baseName);
    static std::vector<std::string> GetFileVariants(const std::string& baseName);
    // The variant for the current player; the base name if there is none.
    static std::string GetActiveVariant(const std::string& baseName);

    static std::string GetGroupFromString(std::string_view sheetName);
    static std::string GetGroupFromId(std::string_view testId);
    static std::string GetIdForGroup(std::string_view group);

    // Set whenever the server sends the local player's label and variants.
    static void SetLocalPlayer(std::string abId, std::vector<std::string> testIds);
    static const std::string& LocalAbId();
};

// The data that a feature makes from a sheet, for every variant. All variants are loaded at once; GetDataSet returns the
// current player's.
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

// All test groups and ids from the sheet "AbTestId", in lower case.
struct AbTestData
{
    static const std::map<std::string, std::vector<std::string>>& GetAbTestIds();
};

} // namespace kelmor
