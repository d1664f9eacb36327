#pragma once

#include "engine/ui/UIArrangement.h"
#include "engine/ui/UIScrollView.h"

#include <map>
#include <optional>

// A list of records. Each record is shown by a cell: a component with `bool Show(const Record&)`, which returns false to hide
// the record.
//     Rows<UIMailItem> mails;                                  // declared as a part: type.Parts<&Self::mails>()
//     mails.Show(infos, {.fillTo = 5, .keepPlace = true});
// Cells exist only for visible records. If records have a Key(), a record keeps its cell when the list changes.
//     mails->movement = UIScrollView::Movement::Horizontal;    // scrolls sideways; a cell is as wide as the list
//     mails->Choose(mail.id);                                  // calls SetChosen(true) for its cell, false for the others
// Different records can have different cells, which are derived from the first one:
//     static const TypeInfo& CellFor(const Line& line) { return line.isMine ? TypeOf<UIMyLine>() : TypeOf<UILine>(); }
namespace kelmor
{

struct RowsOptions
{
    int most = 0;           // largest number of rows; 0: no limit
    int fillTo = 0;         // adds empty cells up to this number
    bool fillLine = false;  // adds empty cells to the end of the last line
    bool keepPlace = false; // keeps the scroll position
    // With keepPlace: if the first row isn't visible, the visible ones stay where they are when others are added before them.
    bool keepRows = false;
};

class UIRowsBase : public UIScrollView
{
    COMPONENT(UIRowsBase)

    int perLine = 0; // cells in a line; 0: as many as fit
    float gap = 12;
    bool centered = false; // centres lines that aren't full
    bool snaps = false;    // always stops with a line in the centre
    Event<int> onCentered; // with the line's first index
    std::size_t Count() const { return m_count; }
    std::size_t Cells() const { return m_shown.size() + m_spare.size(); }
    void ScrollTo(int index, bool atOnce = true); // otherwise it scrolls smoothly; always at once right after Show
    void Choose(std::string key);
    const std::string& Chosen() const { return m_chosen; }
    void ShowAgain();     // updates the cells; the records are unchanged
    void AskForPlacing(); // a cell's size has changed
    Box ContentBounds() const override;
    float WantedHeight() const override { return ContentBounds().Height(); }

protected:
    void Started() override;
    void Disabled() override;

    void SetCount(std::size_t count, const RowsOptions& options);
    Component* CellOf(int index) const;
    void ShowAgain(int index);

    virtual const TypeInfo& CellType(int index) const = 0;
    virtual bool ShowCell(Component& cell, int index) = 0; // an index beyond the records means an empty cell
    virtual void ShowChosen(Component&, bool) {}
    virtual std::string KeyOf(int) const { return {}; }

private:
    struct Cell
    {
        Ref<Component> component;
        std::string key;
    };
    void PlaceCells();
    void HoldRows();
    bool ReturnToHeld();
    void PutAsideAllBut(int firstLine, int endLine);
    void Measure();
    void PlaceLine(int line);
    void Fill(Component& cell, int index);
    Cell TakeCell(int index);
    const Component& NeedCell(int index);
    static void LayOut(const Component& cell, float width);
    Vec2 CellSize(const Component& cell) const;
    void Snap();
    void Snapped();

    bool IsAcross() const { return movement == Movement::Horizontal; }
    float Length(Vec2 size) const { return IsAcross() ? size.x : size.y; }  // in the direction of scrolling
    float Breadth(Vec2 size) const { return IsAcross() ? size.y : size.x; } // in the other direction
    Vec2 Place(float along, float beside) const { return IsAcross() ? Vec2(along, -beside) : Vec2(beside, -along); }
    // Lines can have different lengths: the normal length plus a difference.
    float Start(int line) const;
    int LineAt(float depth) const;
    int Across() const { return centered ? std::min(m_columns, std::max(static_cast<int>(m_count), 1)) : m_columns; }
    int Lines() const { return (static_cast<int>(m_count) + m_columns - 1) / m_columns; }

    std::size_t m_count = 0, m_wanted = 0; // m_wanted: without the empty cells in the last line
    std::map<int, Cell> m_shown;
    std::vector<Cell> m_spare;
    std::vector<float> m_extra; // differences of all lines, as a binary indexed tree
    std::map<int, float> m_lengths;
    Vec2 m_usual{0, 0};
    Vec2 m_room{0, 0}; // size of the frame at the last layout
    std::string m_chosen;
    int m_columns = 1;
    bool m_asked = false, m_renew = false, m_reset = false, m_fillsLine = false;
    bool m_settles = false;    // the length has changed, so the view may be beyond the end
    std::optional<int> m_goal; // row to scroll to as soon as the cells are measured
    struct Held
    {
        std::string key;
        float place; // from the start of the frame
    };
    std::vector<Held> m_held; // visible rows that stay where they are in the new list
    bool m_holdsRows = false;
};

namespace detail
{
template <class Cell, class Record>
Record RecordOf(bool (Cell::*)(const Record&));
}

template <class CellType_>
class UIRows : public UIRowsBase
{
    PLAIN_COMPONENT(UIRows)
    using Record = decltype(detail::RecordOf(&CellType_::Show));

    void Show(std::vector<Record> records, const RowsOptions& options = {})
    {
        m_records = std::move(records);
        if (options.most > 0 && m_records.size() > static_cast<std::size_t>(options.most))
            m_records.resize(static_cast<std::size_t>(options.most));
        SetCount(m_records.size(), options);
    }
    const std::vector<Record>& Records() const { return m_records; }
    // Replaces one record without changing the others.
    void Replace(int index, Record record)
    {
        m_records.at(static_cast<std::size_t>(index)) = std::move(record);
        ShowAgain(index);
    }
    CellType_* Cell(int index) const { return static_cast<CellType_*>(CellOf(index)); }

private:
    const TypeInfo& CellType(int index) const override
    {
        if constexpr (requires(const Record& record) { CellType_::CellFor(record); })
            if (static_cast<std::size_t>(index) < m_records.size())
                return CellType_::CellFor(m_records[static_cast<std::size_t>(index)]);
        return TypeOf<CellType_>();
    }
    void ShowChosen(Component& cell, bool isChosen) override
    {
        if constexpr (requires(CellType_& typed) { typed.SetChosen(isChosen); })
            static_cast<CellType_&>(cell).SetChosen(isChosen);
    }
    bool ShowCell(Component& cell, int index) override
    {
        auto& typed = static_cast<CellType_&>(cell);
        if (static_cast<std::size_t>(index) < m_records.size()) return typed.Show(m_records[static_cast<std::size_t>(index)]);
        if constexpr (requires { typed.ShowEmpty(); }) typed.ShowEmpty();
        return true;
    }
    std::string KeyOf(int index) const override
    {
        if constexpr (requires(const Record& record) { std::string(record.Key()); })
            if (static_cast<std::size_t>(index) < m_records.size())
                return std::string(m_records[static_cast<std::size_t>(index)].Key());
        return {};
    }
    std::vector<Record> m_records;
};

template <class Cell>
class Rows : public Ref<UIRows<Cell>>
{
public:
    using Ref<UIRows<Cell>>::Ref;
    void Show(std::vector<typename UIRows<Cell>::Record> records, const RowsOptions& options = {}) const
    {
        (*this)->Show(std::move(records), options);
    }
};

} // namespace kelmor
