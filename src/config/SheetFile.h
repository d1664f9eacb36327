#pragma once

#include "proto/sheet.pb.h"

#include <filesystem>
#include <map>
#include <string>
#include <string_view>
#include <vector>

// The two forms of a sheet's file. The cells are views into the bytes.
namespace kelmor
{

// Comma-separated: a line of headings, then a line for each row; the first column is the category. There is no quoting,
// and lines end with CR LF. Rows that are too short are filled up with empty cells. The name is for the log.
proto::DataSpreadsheet ReadTextSheet(std::string_view text, std::string_view name);

// One record; throws SheetError for bytes that are none.
proto::DataSpreadsheet ReadBinarySheet(std::string_view bytes, std::string_view name);

// Makes the binary form of a comma-separated text, whatever its line breaks: for whoever packs or serves data.
std::string PackSheet(std::string_view text, std::string_view name);
// Of several texts that hold one sheet together. Their columns meet by heading, and a text may lack some.
std::string PackSheet(const std::vector<std::string>& texts, std::string_view name);

// "GameConfig.csv" and "GameConfig.fight.csv" hold one sheet together: the files of each, the plain name first.
std::map<std::string, std::vector<std::filesystem::path>> SheetFiles(const std::vector<std::filesystem::path>& files);

} // namespace kelmor
