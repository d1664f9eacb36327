#include "engine/ui/UIRows.h"

#include <cmath>

namespace kelmor
{

void UIRowsBase::Describe(Type<Self>& type) { type.Fields<&Self::perLine, &Self::gap, &Self::centered>(); }

void UIRowsBase::Started()
{
    UIScrollView::Started();
    On(Frame().onClipMove, &Self::Changed);
    AskForPlacing();
}

void UIRowsBase::Disabled()
{
    UIScrollView::Disabled();
    m_asked = false;
}

void UIRowsBase::SetCount(std::size_t count, const RowsOptions& options)
{
    m_count = std::max(count, static_cast<std::size_t>(std::max(options.fillTo, 0)));
    if (options.fillLine && m_columns > 1)
        m_count = (m_count + static_cast<std::size_t>(m_columns) - 1) / static_cast<std::size_t>(m_columns) *
                  static_cast<std::size_t>(m_columns);
    m_renew = true;
    m_reset |= !options.keepPlace;
    m_heights.clear();
    m_extra.assign(m_count + 1, 0);
    AskForPlacing();
}

void UIRowsBase::AskForPlacing()
{
    if (!std::exchange(m_asked, true)) UIView::BeforeDrawing(*this, &Self::PlaceCells);
}

Component* UIRowsBase::CellOf(int index) const
{
    const auto found = m_shown.find(index);
    return found == m_shown.end() ? nullptr : found->second.component.Get();
}

void UIRowsBase::ShowAgain(int index)
{
    if (Component* cell = CellOf(index)) ShowCell(*cell, index);
}

// ---- heights

float UIRowsBase::Top(int line) const
{
    float extra = 0;
    for (int i = line; i > 0; i -= i & -i) extra += m_extra[static_cast<std::size_t>(i)];
    return static_cast<float>(line) * (m_usual.y + gap) + extra;
}

int UIRowsBase::LineAt(float depth) const
{
    int low = 0, high = std::max(Lines() - 1, 0);
    while (low < high) {
        const int middle = (low + high + 1) / 2;
        (Top(middle) <= depth ? low : high) = Top(middle) <= depth ? middle : middle - 1;
    }
    return low;
}

Box UIRowsBase::ContentBounds() const
{
    if (m_count == 0 || m_usual.y <= 0) return {};
    const float width = static_cast<float>(Across()) * (m_usual.x + gap) - gap;
    return {-width / 2, -Top(Lines()) + gap, width / 2, 0};
}

// ---- cells

Vec2 UIRowsBase::CellSize(const Component& cell) const
{
    const Object& object = cell.GetObject();
    if (const auto* arrangement = object.Get<UIArrangement>()) return arrangement->Size();
    return WidgetBounds(object, object, true).Size();
}

UIRowsBase::Cell UIRowsBase::TakeCell(const std::string& key)
{
    // Its own cell of before, else any.
    auto found = m_spare.end();
    if (!key.empty()) found = std::find_if(m_spare.begin(), m_spare.end(), [&](const Cell& cell) { return cell.key == key; });
    if (found == m_spare.end() && !m_spare.empty()) found = std::prev(m_spare.end());
    if (found != m_spare.end()) {
        Cell cell = std::move(*found);
        m_spare.erase(found);
        if (cell.component) return cell;
    }
    Object& made = *MakeUI("", CellType(), GetObject(), UIForm::Cell);
    return {*made.Get<Component>(), key};
}

void UIRowsBase::PlaceCells()
{
    m_asked = false;
    if (!Frame().IsClipping()) return; // it has no room yet
    const Box frame = Frame().FinalClip();
    if (std::exchange(m_width, frame.Width()) != frame.Width()) { // another screen: other widths, other heights
        m_renew = true;
        m_heights.clear();
        m_extra.assign(m_count + 1, 0);
    }
    if (m_renew) {
        for (auto& [index, cell] : m_shown) m_spare.push_back(std::move(cell));
        m_shown.clear();
    }

    // The first cell tells how large they are: rows take the whole width, tiles stand side by side.
    if (m_count > 0 && (m_renew || m_usual.x <= 0)) {
        Cell first = TakeCell(KeyOf(0));
        first.component->GetObject().SetActive(true);
        ShowCell(*first.component, 0);
        if (auto* arrangement = first.component->GetObject().Get<UIArrangement>()) {
            arrangement->SetRoom({perLine > 1 ? (frame.Width() + gap) / static_cast<float>(perLine) - gap : frame.Width(), 0});
            arrangement->Layout();
        }
        m_usual = CellSize(*first.component);
        m_columns =
            perLine > 0 ? perLine : std::max(1, static_cast<int>((frame.Width() + gap) / std::max(m_usual.x + gap, 1.0f)));
        m_spare.push_back(std::move(first));
    }
    if (std::exchange(m_reset, false)) ResetPosition();
    m_renew = false;

    const Box seen = Frame().FinalClip();
    const int first = m_count ? LineAt(-seen.top) : 0;
    const auto isSeen = [&](int line) { return line < Lines() && -Top(line) > seen.bottom; };
    int last = first;
    while (isSeen(last)) ++last;
    for (auto cell = m_shown.begin(); cell != m_shown.end();) {
        const int line = cell->first / m_columns;
        if (line >= first && line < last) {
            ++cell;
            continue;
        }
        m_spare.push_back(std::move(cell->second));
        cell = m_shown.erase(cell);
    }

    const Box content = ContentBounds();
    for (int line = first; isSeen(line); ++line) { // heights become known on the way
        float highest = 0;
        for (int column = 0; column < m_columns; ++column) {
            const int index = line * m_columns + column;
            if (index >= static_cast<int>(m_count)) break;
            auto found = m_shown.find(index);
            if (found == m_shown.end()) {
                Cell cell = TakeCell(KeyOf(index));
                cell.key = KeyOf(index);
                Object& object = cell.component->GetObject();
                object.SetActive(true);
                object.SetActive(ShowCell(*cell.component, index));
                if (auto* arrangement = object.Get<UIArrangement>()) {
                    arrangement->SetRoom({m_usual.x, 0});
                    arrangement->Layout();
                }
                found = m_shown.emplace(index, std::move(cell)).first;
            }
            const Component& cell = *found->second.component;
            const float height = cell.GetObject().IsActiveSelf() ? CellSize(cell).y : -gap; // left out: no room at all
            highest = column == 0 ? height : std::max(highest, height);
        }
        const float differs = highest - m_usual.y;
        float& known = m_heights[line];
        if (const float change = differs - known; std::abs(change) > 0.5f) {
            known = differs;
            for (int i = line + 1; i < static_cast<int>(m_extra.size()); i += i & -i)
                m_extra[static_cast<std::size_t>(i)] += change;
        }
        for (int column = 0; column < m_columns; ++column)
            if (Component* cell = CellOf(line * m_columns + column))
                cell->GetObject().SetLocalPosition(
                    {content.left + m_usual.x / 2 + static_cast<float>(column) * (m_usual.x + gap),
                     -Top(line) - std::max(highest, 0.0f) / 2, 0});
    }
    for (const Cell& cell : m_spare)
        if (cell.component) cell.component->GetObject().SetActive(false);
}

void UIRowsBase::ScrollTo(int index)
{
    const Box seen = Frame().FinalClip();
    const int line = std::clamp(index, 0, std::max(static_cast<int>(m_count) - 1, 0)) / std::max(m_columns, 1);
    ScrollBy({0, seen.top + Top(line)});
    Restrict(true);
}

} // namespace kelmor
