#pragma once

#include "config/GlobalConfig.h"
#include "config/Spreadsheet.h"
#include "engine/Text.h"

#include <cstdint>
#include <limits>
#include <set>

// Reads the columns of a sheet into the fields of a record: see SheetTable.h.
namespace kelmor
{

enum class Match
{
    Exact,
    Contains // ignores upper and lower case: the value with this name, otherwise the first one whose name contains the text
};

// Read numbered columns up to the last heading. Single values also end at an empty cell, unless empty cells are left out.
inline constexpr int ToGap = std::numeric_limits<int>::max();

enum class EmptyCells
{
    Kept,
    LeftOut
};

namespace sheets
{
// The key of a row: one or more values.
class KeyText
{
public:
    template <class... Keys>
    explicit KeyText(const Keys&... keys)
    {
        (Add(keys), ...);
    }
    template <class T>
        requires(std::is_integral_v<T> || std::is_enum_v<T>)
    void Add(T number)
    {
        AddNumber(static_cast<std::int64_t>(number));
    }
    void Add(std::string_view text);
    std::optional<std::int64_t> FirstNumber() const;

    std::string bytes;
    std::string kinds; // 'n' for each number, 't' for each text

private:
    void AddNumber(std::int64_t number);
};

// Reads the rows of a sheet one by one. Remembers where each heading is.
class RowReader
{
public:
    RowReader(const Spreadsheet& sheet) : m_sheet(sheet) {}
    void Begin(const Spreadsheet::Tab& tab, std::size_t row);
    std::string_view Category() const { return m_tab->name; }
    // The cell below a heading, in which "{}" stands for the number. Empty if there is no such heading, which is logged once.
    std::string_view Find(std::string_view heading, int number, bool mayLack = false);
    void Complain(std::string_view heading, std::string_view complaint) const;
    std::string Where() const;

    KeyText key;
    std::string group;
    std::size_t cellsFound = 0; // only below headings that exist

private:
    struct Place
    {
        std::string heading;
        int number;
        int column;
    };
    const Spreadsheet& m_sheet;
    const Spreadsheet::Tab* m_tab = nullptr;
    std::size_t m_row = 0;
    std::vector<Place> m_places; // in the order of the calls, which is the same for each row
    std::size_t m_next = 0;
    std::set<std::string> m_lacking;
};

} // namespace sheets

// Reads the current row into a record, column by column.
template <class Record>
class Columns
{
public:
    Columns(sheets::RowReader& row, Record& record, int number = 0, bool mayLack = false)
        : m_row(row), m_record(record), m_number(number), m_mayLack(mayLack)
    {}

    // The field just read. Its functions add a role to the column.
    template <class T>
    struct Field
    {
        Columns& columns;
        const T& value;
        // Makes this column a key. Rows with several key columns are found by all of them, in this order.
        const Field& Key() const
        {
            columns.m_row.key.Add(value);
            return *this;
        }
        const Field& TestGroup() const
        {
            columns.m_row.group = value;
            return *this;
        }
        // Skips the row, or the numbered part, if this field is empty.
        const Field& Needed() const
        {
            if (value == T{}) columns.LeaveOut();
            return *this;
        }
    };

    template <class T>
    Field<T> operator()(std::string_view heading, T Record::* member)
    {
        T& value = m_record.*member;
        Read(heading, Cell(heading), value);
        return {*this, value};
    }
    template <class E>
    Field<E> operator()(std::string_view heading, E Record::* member, Match match)
    {
        if (match == Match::Exact) return (*this)(heading, member);
        E& value = m_record.*member;
        if (const auto cell = Cell(heading); !cell.empty()) value = GlobalConfig::ParseContainEnum<E>(cell);
        return {*this, value};
    }
    // A flag. An empty cell means false. Only without the column does the flag keep its default.
    void Flag(std::string_view heading, bool Record::* member)
    {
        const std::size_t before = m_row.cellsFound;
        const std::string_view cell = Cell(heading);
        if (m_row.cellsFound != before) m_record.*member = EqualsIgnoringCase(cell, "true");
    }
    // Several values in one cell.
    template <class T>
    void operator()(std::string_view heading, std::vector<T> Record::* member, char separator)
    {
        const std::string_view cell = Cell(heading);
        if (cell.empty()) return;
        (m_record.*member).clear();
        for (std::size_t start = 0, end; start != cell.npos; start = end == cell.npos ? end : end + 1) {
            end = cell.find(separator, start);
            T value{};
            Read(heading, cell.substr(start, end - start), value);
            (m_record.*member).push_back(std::move(value));
        }
    }
    // Returns a value that isn't stored in a field.
    template <class T>
    T Get(std::string_view heading, T value = {})
    {
        Read(heading, Cell(heading), value);
        return value;
    }
    // Adds a key that is computed from several columns.
    template <class T>
    void Key(const T& value)
    {
        m_row.key.Add(value);
    }
    // The name of the row's tab.
    Field<std::string> Category(std::string Record::* member) { return {*this, m_record.*member = m_row.Category()}; }

    // Reads parts of a record from numbered columns. "{}" in a heading stands for the number.
    //     column.Numbered(1, 3, &Row::rewards, [](Columns<Reward>& part) {
    //         part("Reward{}", &Reward::thing).Needed();
    //         part("Reward Count{}", &Reward::count);
    //     });
    template <class Part>
    void Numbered(int from, int to, std::vector<Part> Record::* member, void (*describe)(std::type_identity_t<Columns<Part>>&))
    {
        for (int number = from; number <= to; ++number) {
            Part made{};
            Columns<Part> part(m_row, made, number, to == ToGap);
            const std::size_t before = m_row.cellsFound;
            describe(part);
            if (to == ToGap && m_row.cellsFound == before) break;
            if (part.IsKept()) (m_record.*member).push_back(std::move(made));
        }
    }
    // Reads single values from numbered columns.
    template <class T>
    void Numbered(int from, int to, std::string_view heading, std::vector<T> Record::* member,
                  EmptyCells empty = EmptyCells::Kept)
    {
        for (int number = from; number <= to; ++number) {
            const std::size_t before = m_row.cellsFound;
            const std::string_view cell = m_row.Find(heading, number, to == ToGap);
            if (to == ToGap && (m_row.cellsFound == before || (cell.empty() && empty == EmptyCells::Kept))) break;
            if (cell.empty() && empty == EmptyCells::LeftOut) continue;
            T value{};
            Read(heading, cell, value);
            (m_record.*member).push_back(std::move(value));
        }
    }

    // The record as read so far, for fields that no column contains directly.
    Record* operator->() { return &m_record; }
    Record& operator*() { return m_record; }
    void LeaveOut() { m_kept = false; }
    bool IsKept() const { return m_kept; }

private:
    std::string_view Cell(std::string_view heading) { return m_row.Find(heading, m_number, m_mayLack); }
    template <class T>
    void Read(std::string_view heading, std::string_view cell, T& value) const
    {
        const std::string complaint = ReadCell(cell, value);
        if (!complaint.empty()) m_row.Complain(heading, complaint);
    }

    sheets::RowReader& m_row;
    Record& m_record;
    int m_number;
    bool m_mayLack;
    bool m_kept = true;
};

} // namespace kelmor
