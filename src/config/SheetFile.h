#pragma once

#include "proto/sheet.pb.h"

#include <filesystem>
#include <map>
#include <string>
#include <string_view>
#include <vector>

// The two file formats of a sheet. The cells are views into the file's bytes.
namespace kelmor
{

// Reads comma-separated text: a line of headings, then one line for each row. The first column is the category. There is no
// quoting, and lines end with CR LF. Missing cells at the end of a row are empty. `name` is for the log.
proto::DataSpreadsheet ReadTextSheet(std::string_view text, std::string_view name);

// Throws SheetError if the bytes are invalid.
proto::DataSpreadsheet ReadBinarySheet(std::string_view bytes, std::string_view name);

// Converts comma-separated text with any line breaks to the binary format. Used to pack or serve data.
std::string PackSheet(std::string_view text, std::string_view name);
// Joins several texts into one sheet. Columns are matched by heading; each text may leave some out.
std::string PackSheet(const std::vector<std::string>& texts, std::string_view name);

// Groups files by sheet: "GameConfig.csv" and "GameConfig.fight.csv" belong to the same one. The file with the plain name comes
// first.
std::map<std::string, std::vector<std::filesystem::path>> SheetFiles(const std::vector<std::filesystem::path>& files);

} // namespace kelmor
