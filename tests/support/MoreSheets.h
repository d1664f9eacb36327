#pragma once

#include "SourceFolder.h"
#include "config/Configurations.h"
#include "config/Session.h"
#include "config/SheetFile.h"
#include "config/SheetSource.h"
#include "config/Spreadsheet.h"

#include <map>

namespace kelmor
{

// The practice game's sheets, some of them replaced by what a test needs:
//     MoreSheets::Use({{"HeroEgg", ",EggId,Power\ne,Egg,5;7\n"}});
class MoreSheets final : public SheetSource
{
public:
    static void Use(const std::map<std::string, std::string>& sheets)
    {
        auto source = std::make_shared<MoreSheets>();
        for (const auto& [name, lines] : sheets)
            source->m_own[Spreadsheet::Txt2Bin(name)] = std::make_shared<const std::string>(PackSheet(lines, name));
        SetSheetSource(std::move(source));
        SessionBase::DropAll();
        Configuration().LoadGameConfig();
    }

    std::shared_ptr<const std::string> Read(std::string_view asset) override
    {
        const auto own = m_own.find(asset);
        return own == m_own.end() ? m_folder.Read(asset) : own->second;
    }
    std::vector<std::string> Names() override { return m_folder.Names(); }

private:
    FolderSheets m_folder{SourceFolder("data/sheets")};
    std::map<std::string, std::shared_ptr<const std::string>, std::less<>> m_own;
};

} // namespace kelmor
