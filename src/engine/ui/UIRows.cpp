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
    const float width = Frame().FinalClip().Width();
    if (std::exchange(m_width, width) != width) { // another screen: other widths, other heights
        m_renew = true;
        m_heights.clear();
        m_extra.assign(m_count + 1, 0);
    }
    if (m_renew) PutAsideAllBut(0, 0);
    if (m_count > 0 && (m_renew || m_usual.x <= 0)) Measure();
    m_renew = false;
    if (std::exchange(m_reset, false)) ResetPosition();

    const Box seen = Frame().FinalClip();
    const auto isSeen = [&](int line) { return line < Lines() && -Top(line) > seen.bottom; };
    const int first = m_count ? LineAt(-seen.top) : 0;
    int end = first;
    while (isSeen(end)) ++end;
    PutAsideAllBut(first, end);
    for (int line = first; isSeen(line); ++line) PlaceLine(line); // heights become known on the way
    for (const Cell& cell : m_spare)
        if (cell.component) cell.component->GetObject().SetActive(false);
}

void UIRowsBase::PutAsideAllBut(int firstLine, int endLine)
{
    for (auto cell = m_shown.begin(); cell != m_shown.end();) {
        const int line = cell->first / m_columns;
        if (line >= firstLine && line < endLine) {
            ++cell;
            continue;
        }
        m_spare.push_back(std::move(cell->second));
        cell = m_shown.erase(cell);
    }
}

// The first cell tells how large they are: rows take the whole width, tiles stand side by side.
void UIRowsBase::Measure()
{
    Cell first = TakeCell(KeyOf(0));
    first.component->GetObject().SetActive(true);
    ShowCell(*first.component, 0);
    LayOut(*first.component, perLine > 1 ? (m_width + gap) / static_cast<float>(perLine) - gap : m_width);
    m_usual = CellSize(*first.component);
    m_columns = perLine > 0 ? perLine : std::max(1, static_cast<int>((m_width + gap) / std::max(m_usual.x + gap, 1.0f)));
    m_spare.push_back(std::move(first));
}

void UIRowsBase::LayOut(const Component& cell, float width)
{
    auto* arrangement = cell.GetObject().Get<UIArrangement>();
    if (!arrangement) return;
    arrangement->SetRoom({width, 0});
    arrangement->Layout();
}

const Component& UIRowsBase::NeedCell(int index)
{
    if (const Component* known = CellOf(index)) return *known;
    Cell cell = TakeCell(KeyOf(index));
    cell.key = KeyOf(index);
    Component& shown = *cell.component;
    shown.GetObject().SetActive(true);
    shown.GetObject().SetActive(ShowCell(shown, index));
    LayOut(shown, m_usual.x);
    m_shown.insert_or_assign(index, std::move(cell));
    return shown;
}

void UIRowsBase::PlaceLine(int line)
{
    const int first = line * m_columns, end = std::min(first + m_columns, static_cast<int>(m_count));
    float highest = -gap; // where all are left out: no room at all
    for (int index = first; index < end; ++index)
        if (const Component& cell = NeedCell(index); cell.GetObject().IsActiveSelf())
            highest = std::max(highest, CellSize(cell).y);
    const float differs = highest - m_usual.y;
    float& known = m_heights[line];
    if (const float change = differs - known; std::abs(change) > 0.5f) {
        known = differs;
        for (int i = line + 1; i < static_cast<int>(m_extra.size()); i += i & -i)
            m_extra[static_cast<std::size_t>(i)] += change;
    }
    const float left = ContentBounds().left + m_usual.x / 2, middle = -Top(line) - std::max(highest, 0.0f) / 2;
    for (int index = first; index < end; ++index)
        if (Component* cell = CellOf(index))
            cell->GetObject().SetLocalPosition({left + static_cast<float>(index - first) * (m_usual.x + gap), middle, 0});
}

void UIRowsBase::ScrollTo(int index)
{
    const Box seen = Frame().FinalClip();
    const int line = std::clamp(index, 0, std::max(static_cast<int>(m_count) - 1, 0)) / std::max(m_columns, 1);
    ScrollBy({0, seen.top + Top(line)});
    Restrict(true);
}

} // namespace kelmor
