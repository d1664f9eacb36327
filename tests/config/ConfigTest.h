#pragma once

#include "config/AbTest.h"
#include "config/Session.h"
#include "config/SheetFile.h"
#include "config/SheetSource.h"
#include "config/Spreadsheet.h"
#include "engine/Text.h"
#include "support/EngineTest.h"

#include <gmock/gmock.h>
#include <map>

namespace kelmor
{

// For tests that write their own sheets.
class ConfigTest : public EngineTest
{
protected:
    using Texts = std::map<std::string, std::string>;

    ~ConfigTest() override
    {
        SetSheetSource(nullptr);
        Spreadsheet::SetOverrideSuffix({});
    }

    struct WrittenSheets final : SheetSource
    {
        explicit WrittenSheets(Texts assets) : assets(std::move(assets)) {}
        std::shared_ptr<const std::string> Read(std::string_view asset) override
        {
            const auto found = assets.find(std::string(asset));
            return found == assets.end() ? nullptr : std::make_shared<const std::string>(found->second);
        }
        std::vector<std::string> Names() override
        {
            std::vector<std::string> names;
            for (const auto& [name, bytes] : assets) names.push_back(name);
            return names;
        }
        Texts assets;
    };

    // Comma-separated lines, by the names of the sheets: as assets of both forms, or of one.
    static void UseSheets(const Texts& sheets) { Use(sheets, {}); }
    static void UseTextSheets(const Texts& sheets) { Use({}, sheets); }
    static void Use(const Texts& binary, const Texts& text)
    {
        SessionBase::DropAll();
        Texts assets;
        for (const auto& [name, lines] : binary) assets[Spreadsheet::Txt2Bin(name)] = PackSheet(lines, name);
        for (const auto& [name, lines] : text) assets[name] = ReplaceAll(lines, "\n", "\r\n");
        SetSheetSource(std::make_shared<WrittenSheets>(std::move(assets)));
        AbTestMgr::Init();
    }

    std::vector<std::string> TakeLog()
    {
        std::vector<std::string> texts;
        for (const LogEntry& entry : log) texts.push_back(entry.text);
        log.clear();
        return texts;
    }
};

} // namespace kelmor
