#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace kelmor
{

// What one file of a sheet holds. The texts are views into the file's bytes.
struct SheetFile
{
    struct Row
    {
        std::string_view category;
        std::vector<std::string_view> cells;
    };
    std::vector<std::string_view> headings;
    std::vector<Row> rows;
};

// Comma-separated: a line of headings, then a line for each row; the first column is the category. There is no quoting,
// and lines end with CR LF. Rows that are too short are filled up with empty cells; sheetName is for the log.
SheetFile ReadTextSheet(std::string_view text, std::string_view sheetName);

} // namespace kelmor
