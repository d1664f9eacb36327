#pragma once

#include "config/GlobalConfig.h"
#include "engine/Color.h"
#include "engine/Numbers.h"

#include <memory>
#include <stdexcept>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

namespace kelmor
{

namespace proto
{
struct DataSpreadsheet;
}
class SheetSource;

// The whole sheet is invalid, for example because of a repeated heading or broken bytes.
struct SheetError : std::runtime_error
{
    using std::runtime_error::runtime_error;
};

// Reads a cell into a value and returns an error text for the log, or an empty text. Empty and invalid cells leave the value
// unchanged. An unknown name of an enumeration sets it to zero.
std::string ReadCell(std::string_view cell, std::string& value);
std::string ReadCell(std::string_view cell, bool& value); // everything except "true" is false
std::string ReadCell(std::string_view cell, Color& value);
template <class T>
    requires std::is_arithmetic_v<T>
std::string ReadCell(std::string_view cell, T& value)
{
    const auto parsed = Parse<T>(cell);
    value = parsed.value_or(value);
    return parsed || cell.empty() ? "" : std::is_integral_v<T> ? "is not an Intger" : "is not a Float";
}
std::string UnknownName(std::string_view cell, std::string_view prettyFunction);
template <class E>
    requires std::is_enum_v<E>
std::string ReadCell(std::string_view cell, E& value)
{
    if (cell.empty()) return {};
    const auto parsed = Parse<E>(cell);
    value = parsed.value_or(E{});
    return parsed ? std::string() : UnknownName(cell, __PRETTY_FUNCTION__);
}

// A table of design data: rows in categories (tabs), with one text cell for each heading. Opening it reads the whole sheet,
// then applies the override file and the append file. To read more than a few cells, declare a SheetTable.
class Spreadsheet
{
public:
    using Row = std::vector<std::string_view>; // views into the sheet's bytes; may be shorter than the headings
    struct Tab
    {
        std::string_view name;
        std::vector<Row> rows;
    };

    // A missing sheet is logged and stays empty. An invalid one throws SheetError.
    explicit Spreadsheet(std::string name, std::string_view idHeading = {});
    // Reads from another source. Thread-safe if the source is.
    Spreadsheet(std::string name, SheetSource* source, const std::string& overrideSuffix, std::string_view idHeading = {});
    Spreadsheet(Spreadsheet&&) = default;
    Spreadsheet& operator=(Spreadsheet&&) = default;

    const std::string& Name() const { return m_name; }
    const std::vector<Tab>& Tabs() const { return m_tabs; } // in the order of first appearance
    std::vector<std::string> Categories() const;
    bool HasCategory(std::string_view category) const;
    int GetNumRows(std::string_view category) const;
    int GetHeadingIndex(std::string_view heading) const; // -1 if it doesn't exist
    bool ContainsHeading(std::string_view heading) const { return GetHeadingIndex(heading) >= 0; }

    // These return the default and log an error if the cell is missing or invalid.
    std::string_view GetValue(std::string_view category, std::string_view heading, int row, std::string_view fallback) const;
    std::string GetString(std::string_view category, std::string_view heading, int row, std::string_view fallback) const
    {
        return std::string(GetValue(category, heading, row, fallback));
    }
    int GetInt(std::string_view category, std::string_view heading, int row, int fallback) const
    {
        return Get(category, heading, row, fallback);
    }
    float GetFloat(std::string_view category, std::string_view heading, int row, float fallback) const
    {
        return Get(category, heading, row, fallback);
    }
    bool GetBool(std::string_view category, std::string_view heading, int row, bool fallback) const
    {
        return Get(category, heading, row, fallback);
    }
    template <class E>
    E GetEnum(std::string_view category, std::string_view heading, int row, E fallback) const
    {
        return Get(category, heading, row, fallback);
    }

    // Also accepts a part of the value's name: see GlobalConfig.
    template <class E>
    E GetContainEnum(std::string_view category, std::string_view heading, int row, E fallback) const
    {
        return ParseContainEnum(GetValue(category, heading, row, {}), fallback);
    }
    template <class E>
    static E ParseContainEnum(std::string_view text, E fallback)
    {
        return text.empty() ? fallback : GlobalConfig::ParseContainEnum<E>(text);
    }

    // Override files have the name of the sheet with this suffix. Applies to sheets opened from now on.
    static void SetOverrideSuffix(std::string suffix);
    static const std::string& OverrideSuffix();

    static std::string Txt2Bin(std::string_view name) { return std::string(name) + "b"; }
    static std::string Bin2Txt(std::string_view name) { return std::string(name.substr(0, name.size() - name.ends_with('b'))); }

    void Complain(std::string_view category, std::string_view heading, int row, std::string_view complaint) const;

private:
    using Places = std::unordered_map<std::string_view, std::size_t>;

    const std::string* Open(SheetSource* source, const std::string& asset);
    void TakeHeadings(const proto::DataSpreadsheet& file, std::string_view idHeading);
    void Append(proto::DataSpreadsheet file);
    void Override(proto::DataSpreadsheet file);
    void Lay(SheetSource* source, const std::string& asset, void (Spreadsheet::*over)(proto::DataSpreadsheet));
    Tab& MakeTab(std::string_view category);
    const Tab* FindTab(std::string_view category) const;

    template <class T>
    T Get(std::string_view category, std::string_view heading, int row, T value) const
    {
        const std::string complaint = ReadCell(GetValue(category, heading, row, {}), value);
        if (!complaint.empty()) Complain(category, heading, row, complaint);
        return value;
    }

    std::string m_name;
    std::vector<std::shared_ptr<const std::string>> m_files; // the bytes that the cells refer to
    Places m_headings;
    std::vector<Tab> m_tabs;
    Places m_tabPlaces;
    std::size_t m_idColumn = 0;
    mutable std::size_t m_lastTab = 0; // an optimisation: callers often read many cells of one category in a row
};

} // namespace kelmor
