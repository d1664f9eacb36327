#include "engine/ui/UIRows.h"

#include "engine/Log.h"

#include <cmath>
#include <set>

namespace kelmor
{

// Logs once for each type of row that it is wider than the list. The player can't scroll to the rest.
static void TellOfWidth(std::string_view row, float width, float room)
{
    static std::set<std::string_view> told;
    if (room > 0 && width > room + 1 && told.insert(row).second)
        LogWarning("{}: {:.0f} wide, but its list only {:.0f}", row, width, room);
}

// The same for a list without a size, which shows nothing.
static void TellOfNoRoom(const Object& list, std::string_view row)
{
    static std::set<std::string> told;
    std::string name = list.Name();
    for (const Object* above = list.Parent(); above; above = above->Parent()) name = above->Name() + "/" + name;
    if (told.insert(name).second) LogError("{}: a list of {} without a size shows nothing", name, row);
}

void UIRowsBase::Describe(Type<Self>& type) { type.Fields<&Self::perLine, &Self::gap, &Self::centered, &Self::snaps>(); }

void UIRowsBase::Started()
{
    UIScrollView::Started();
    On(Frame().onClipMove, &Self::AskForPlacing);
    On(onDragEnd, &Self::Snap);
    On(Frame().onGlided, &Self::Snapped);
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
    m_settles |= std::exchange(m_wanted, m_count) != m_count;
    m_fillsLine = options.fillLine;
    m_holdsRows = options.keepRows;
    if (!m_renew) HoldRows();
    m_renew = true;
    if (!options.keepPlace) {
        m_reset = true;
        m_goal.reset();
    }
    m_lengths.clear();
    m_extra.assign(m_count + 1, 0);
    AskForPlacing();
}

void UIRowsBase::HoldRows()
{
    m_held.clear();
    const Box seen = Frame().FinalClip();
    const float from = IsAcross() ? seen.left : -seen.top;
    if (!m_holdsRows || from < Length(m_usual) / 2) return;
    for (const auto& [index, cell] : m_shown) m_held.push_back({cell.key, Start(index / m_columns) - from});
}

// The first of these rows that still exists determines the place. False: there is none.
bool UIRowsBase::ReturnToHeld()
{
    for (const Held& held : std::exchange(m_held, {}))
        for (int index = 0; index < static_cast<int>(m_count); ++index) {
            if (held.key.empty() || KeyOf(index) != held.key) continue;
            const Box seen = Frame().FinalClip();
            const float from = Start(index / m_columns) - held.place;
            ScrollBy(IsAcross() ? Vec2(seen.left - from, 0) : Vec2(0, seen.top + from));
            return true;
        }
    return false;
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

void UIRowsBase::Fill(Component& cell, int index)
{
    cell.GetObject().SetActive(ShowCell(cell, index));
    ShowChosen(cell, !m_chosen.empty() && KeyOf(index) == m_chosen);
}

void UIRowsBase::ShowAgain(int index)
{
    if (Component* cell = CellOf(index)) Fill(*cell, index);
    AskForPlacing();
}

void UIRowsBase::ShowAgain()
{
    for (const auto& [index, cell] : m_shown)
        if (cell.component) Fill(*cell.component, index);
    AskForPlacing();
}

void UIRowsBase::Choose(std::string key)
{
    m_chosen = std::move(key);
    for (const auto& [index, cell] : m_shown)
        if (cell.component) ShowChosen(*cell.component, !m_chosen.empty() && cell.key == m_chosen);
}

// ---- lengths of lines

float UIRowsBase::Start(int line) const
{
    float extra = 0;
    for (int i = line; i > 0; i -= i & -i) extra += m_extra[static_cast<std::size_t>(i)];
    return static_cast<float>(line) * (Length(m_usual) + gap) + extra;
}

int UIRowsBase::LineAt(float depth) const
{
    int low = 0, high = std::max(Lines() - 1, 0);
    while (low < high) {
        const int middle = (low + high + 1) / 2;
        (Start(middle) <= depth ? low : high) = Start(middle) <= depth ? middle : middle - 1;
    }
    return low;
}

Box UIRowsBase::ContentBounds() const
{
    if (m_count == 0 || Length(m_usual) <= 0) return {};
    const float length = Start(Lines()) - gap;
    const float breadth = static_cast<float>(Across()) * (Breadth(m_usual) + gap) - gap;
    return IsAcross() ? Box{0, -breadth / 2, length, breadth / 2} : Box{-breadth / 2, -length, breadth / 2, 0};
}

// ---- cells

Vec2 UIRowsBase::CellSize(const Component& cell) const
{
    const Object& object = cell.GetObject();
    if (const auto* arrangement = object.Get<UIArrangement>()) return arrangement->Size();
    return WidgetBounds(object, object, true).Size();
}

UIRowsBase::Cell UIRowsBase::TakeCell(int index)
{
    // Use the record's previous cell, or else any cell of the same type.
    const TypeInfo& type = CellType(index);
    const std::string key = KeyOf(index);
    std::erase_if(m_spare, [](const Cell& cell) { return !cell.component; });
    auto found = m_spare.end();
    for (auto cell = m_spare.begin(); cell != m_spare.end(); ++cell) {
        if (&cell->component->GetType() != &type) continue;
        found = cell;
        if (!key.empty() && cell->key == key) break;
    }
    if (found != m_spare.end()) {
        Cell cell = std::move(*found);
        m_spare.erase(found);
        cell.key = key;
        return cell;
    }
    return {*MakeUI("", type, GetObject(), UIForm::Cell)->Get<Component>(), key};
}

void UIRowsBase::PlaceCells()
{
    m_asked = false;
    if (!Frame().IsClipping()) { // lists that are hidden may get their size later
        if (m_count > 0 && GetObject().IsActive()) TellOfNoRoom(GetObject(), CellType(0).name);
        return;
    }
    const Vec2 room = Frame().FinalClip().Size() * Vec2(1, IsAcross());
    if (std::exchange(m_room, room) != room) { // the screen's size has changed, so measure again
        m_renew = m_settles = true;
        m_lengths.clear();
        m_extra.assign(m_count + 1, 0);
    }
    if (m_renew) PutAsideAllBut(0, 0);
    if (m_count > 0 && (m_renew || m_usual.x <= 0)) Measure();
    m_renew = false;
    if (std::exchange(m_reset, false)) ResetPosition();
    if (m_goal) ScrollTo(*std::exchange(m_goal, {}));
    const bool isHeld = ReturnToHeld();
    const bool isFree = keepWithin && !IsMoving();
    if (m_settles && isFree) Restrict(true);

    const Box seen = Frame().FinalClip();
    const float from = IsAcross() ? seen.left : -seen.top, to = IsAcross() ? seen.right : -seen.bottom;
    const auto isSeen = [&](int line) { return line < Lines() && Start(line) < to; };
    const int first = m_count ? LineAt(from) : 0;
    int end = first;
    while (isSeen(end)) ++end;
    PutAsideAllBut(first, end);
    int line = first;
    for (; isSeen(line); ++line) {
        const float next = Start(line + 1);
        PlaceLine(line); // determines its length
        if (const float change = Start(line + 1) - next; m_holdsRows && !isHeld && Start(line) < from && change != 0)
            ScrollBy(Place(-change, 0)); // the lines that were visible before stay where they are
    }
    PutAsideAllBut(first, line); // longer lines may have pushed others out of view
    for (const Cell& cell : m_spare)
        if (cell.component) cell.component->GetObject().SetActive(false);
    m_settles = m_settles && isFree && Restrict(true); // again, because the end was only estimated before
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

// Measures the first cell. Rows use the full width; smaller cells are placed side by side.
void UIRowsBase::Measure()
{
    Cell first = TakeCell(0);
    first.component->GetObject().SetActive(true);
    ShowCell(*first.component, 0);
    const float width = Frame().FinalClip().Width();
    LayOut(*first.component, perLine > 1 && !IsAcross() ? (width + gap) / static_cast<float>(perLine) - gap : width);
    m_usual = CellSize(*first.component);
    const float fitting = (Breadth(Frame().FinalClip().Size()) + gap) / std::max(Breadth(m_usual) + gap, 1.0f);
    m_columns = perLine > 0 ? perLine : std::max(1, static_cast<int>(fitting));
    TellOfWidth(first.component->GetType().name, Breadth(m_usual), Breadth(Frame().FinalClip().Size()));
    m_spare.push_back(std::move(first));
    if (!m_fillsLine) return;
    const auto columns = static_cast<std::size_t>(m_columns);
    m_count = (m_wanted + columns - 1) / columns * columns;
    m_extra.assign(m_count + 1, 0);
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
    Cell cell = TakeCell(index);
    Component& shown = *cell.component;
    shown.GetObject().SetActive(true);
    Fill(shown, index);
    LayOut(shown, m_usual.x);
    m_shown.insert_or_assign(index, std::move(cell));
    return shown;
}

void UIRowsBase::PlaceLine(int line)
{
    const int first = line * m_columns, end = std::min(first + m_columns, static_cast<int>(m_count));
    float longest = -gap; // no room is needed if all cells are hidden
    for (int index = first; index < end; ++index)
        if (const Component& cell = NeedCell(index); cell.GetObject().IsActiveSelf())
            longest = std::max(longest, Length(CellSize(cell)));
    const float differs = longest - Length(m_usual);
    float& known = m_lengths[line];
    if (const float change = differs - known; std::abs(change) > 0.5f) {
        known = differs;
        for (int i = line + 1; i < static_cast<int>(m_extra.size()); i += i & -i)
            m_extra[static_cast<std::size_t>(i)] += change;
    }
    const float step = Breadth(m_usual) + gap, side = (step - static_cast<float>(Across()) * step) / 2;
    const float middle = Start(line) + std::max(longest, 0.0f) / 2;
    for (int index = first; index < end; ++index)
        if (Component* cell = CellOf(index))
            cell->GetObject().SetLocalPosition(Vec3(Place(middle, side + static_cast<float>(index - first) * step), 0));
}

void UIRowsBase::ScrollTo(int index, bool atOnce)
{
    if (m_renew) {
        m_goal = index;
        return;
    }
    const Box seen = Frame().FinalClip();
    const int line = std::clamp(index, 0, std::max(static_cast<int>(m_count) - 1, 0)) / std::max(m_columns, 1);
    Move(IsAcross() ? Vec2(seen.left - Start(line), 0) : Vec2(0, seen.top + Start(line)), atOnce);
    if (atOnce) Restrict(true);
}

void UIRowsBase::Snap()
{
    if (!snaps || m_count == 0) return;
    const Box seen = Frame().FinalClip();
    const Component* cell = CellOf(LineAt(IsAcross() ? seen.Center().x : -seen.Center().y) * m_columns);
    if (cell) CenterOn(cell->GetObject());
}

void UIRowsBase::Snapped()
{
    if (!snaps || m_count == 0) return;
    const Box seen = Frame().FinalClip();
    onCentered(LineAt(IsAcross() ? seen.Center().x : -seen.Center().y) * m_columns);
}

} // namespace kelmor
