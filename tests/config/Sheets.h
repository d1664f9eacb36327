#pragma once

#include "config/SheetSource.h"

#include <map>

// Sheets that a test writes itself.
namespace kelmor
{

class WrittenSheets final : public SheetSource
{
public:
    explicit WrittenSheets(std::map<std::string, std::string> assets) : m_assets(std::move(assets)) {}
    std::optional<std::string> Read(std::string_view asset) override
    {
        const auto found = m_assets.find(std::string(asset));
        if (found == m_assets.end()) return {};
        return found->second;
    }
    std::vector<std::string> Names() override
    {
        std::vector<std::string> names;
        for (const auto& [name, bytes] : m_assets) names.push_back(name);
        return names;
    }

private:
    std::map<std::string, std::string> m_assets;
};

} // namespace kelmor
