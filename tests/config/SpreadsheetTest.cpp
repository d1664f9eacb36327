#include "config/Configurations.h"
#include "config/SheetFile.h"
#include "config/SheetTable.h"
#include "proto/Record.h"
#include "tests/config/Sheets.h"
#include "tests/support/LogWatch.h"

#include <gmock/gmock.h>

namespace kelmor
{
namespace
{
using testing::ElementsAre;
using testing::HasSubstr;

// Every cell, in order: "tab: a,b | c,d".
std::string Show(const Spreadsheet& sheet)
{
    std::string text;
    for (const Spreadsheet::Tab& tab : sheet.Tabs()) {
        std::vector<std::string> rows;
        for (const Spreadsheet::Row& row : tab.rows) rows.push_back(Join(row, ","));
        text += fmt::format("{}: {}; ", tab.name, Join(rows, " | "));
    }
    return text;
}

} // namespace
} // namespace kelmor
