#include "ui/TextInput.h"

#include "engine/Engine.h"

#include <algorithm>
#include <array>

namespace kelmor
{

// Characters beyond 16 bits arrive as two units. For pictographs, the first is 0xD83C or 0xD83D. The field itself drops the
// second unit. The signs that only choose a pictograph's form (from 0xFE00, and 0xDB40) can't be seen without one.
char16_t CharacterValidator::OnInputValidateCommon(const std::string&, std::size_t, char16_t added)
{
    struct Range
    {
        char16_t from, to;
    };
    static constexpr std::array<Range, 6> kRefused{
        {{0xD83C, 0xD83D}, {0x2122, 0x2FFF}, {0x3100, 0x312F}, {0x3190, 0x3299}, {0xDB40, 0xDB40}, {0xFE00, 0xFE0F}}};
    const bool isRefused =
        std::ranges::any_of(kRefused, [added](const Range& range) { return added >= range.from && added <= range.to; });
    return isRefused ? u'\0' : added;
}

void UILabelLengthTool::Describe(Type<Self>& type) { type.Fields<&Self::label, &Self::maxWidth>(); }

void UILabelLengthTool::LateUpdate()
{
    if (!label) label = GetObject().Get<UILabel>();
    if (label) FixLabel(*label);
}

void UILabelLengthTool::FixLabel(UILabel& grown) const
{
    if (grown.GetOverflow() != Overflow::Grow || grown.Width() <= static_cast<float>(maxWidth)) return;
    grown.SetAlign(Align::Start);
    grown.SetOverflow(Overflow::Shrink, 1);
    grown.SetPivot(Pivot::Left);
    grown.SetSize({static_cast<float>(maxWidth), grown.Height()});
}

UIDotDotDot::UIDotDotDot(float dotTime, int numDots, char baseDot, char moveDot)
    : m_dotTime(dotTime), m_dots(static_cast<std::size_t>(std::max(numDots, 0)) + 1, baseDot), m_baseDot(baseDot),
      m_moveDot(moveDot)
{
    Reset();
}

void UIDotDotDot::Reset()
{
    m_sequence = 0;
    m_lastDotTime = Clock::Real();
    std::ranges::fill(m_dots, m_baseDot);
}

const std::string& UIDotDotDot::GetDots()
{
    const double passed = Clock::Real() - m_lastDotTime;
    if (passed > m_dotTime * static_cast<double>(m_dots.size()))
        Reset();
    else if (passed >= m_dotTime) {
        m_lastDotTime = Clock::Real();
        m_sequence = (m_sequence + 1) % m_dots.size();
        for (std::size_t i = 0; i < m_dots.size(); ++i) m_dots[i] = i < m_sequence ? m_moveDot : m_baseDot;
    }
    return m_dots;
}

} // namespace kelmor
