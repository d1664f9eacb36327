#pragma once

#include <string_view>
#include <utility>

namespace kelmor
{

namespace detail
{

// Returns a member's name: "heroName" for &GameScreenHero::heroName, "size" for &UIWidget::m_size.
template <auto Member>
constexpr std::string_view MemberName()
{
    constexpr std::string_view text = __PRETTY_FUNCTION__; // ... [Member = &kelmor::GameScreenHero::heroName]
    constexpr std::size_t end = text.rfind(']');
    constexpr std::size_t name = text.rfind(':', end) + 1;
    constexpr std::size_t start = text.substr(name).starts_with("m_") ? name + 2 : name;
    return text.substr(start, end - start);
}

template <class Owner, class Value>
Value ValueOf(Value Owner::*);

} // namespace detail

// Lists the members of a record, for JSON and layout files:
//     struct ChatBodyInfo
//     {
//         std::string msg, sender, to;
//         using Members = MemberList<&ChatBodyInfo::msg, &ChatBodyInfo::sender, &ChatBodyInfo::to>;
//     };
template <auto... Members>
struct MemberList
{
    template <class Record, class Visit>
    static void Each(Record& record, Visit visit)
    {
        (visit(detail::MemberName<Members>(), record.*Members), ...);
    }
};

} // namespace kelmor
