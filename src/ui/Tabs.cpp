#include "ui/Tabs.h"

#include <algorithm>

namespace kelmor
{

void TabManager::Describe(Type<Self>& type) { type.Fields<&Self::defaultTabIndex, &Self::guardiansNotic>(); }

void TabManager::Add(UIToggle& tab, std::string filter, Object* target)
{
    static int s_lastGroup = 1 << 20; // above those that screens give by hand
    const int group = m_tabs.empty() || !m_tabs.front().button ? ++s_lastGroup : m_tabs.front().button->Group();
    tab.SetGroup(group);
    On(tab.onChanged, &Self::Tapped);
    m_tabs.push_back({tab, std::move(filter), target});
}

void TabManager::Started()
{
    SwitchToTab(m_current < 0 ? defaultTabIndex : m_current); // for a tab selected before, the message hasn't been sent yet
}

void TabManager::SetNoticActive(bool active)
{
    if (guardiansNotic) guardiansNotic->SetActive(active);
}

// A tab marked as new can only be opened when the tutorial allows it.
bool TabManager::MayOpen(const Tab& tab)
{
    if (tab.filter != "guardian" || !guardiansNotic || !guardiansNotic->IsActiveSelf()) return true;
    SetNoticActive(false);
    return !UIButton::s_gate.mayPress || UIButton::s_gate.mayPress("BattleTab_Guardians_Off");
}

void TabManager::Tapped(bool on)
{
    const auto tapped = std::ranges::find(m_tabs, UIToggle::Current(), [](const Tab& tab) { return tab.button.Get(); });
    if (!on || tapped == m_tabs.end()) return;
    const bool mayOpen = MayOpen(*tapped);
    SwitchToTab(mayOpen ? static_cast<int>(tapped - m_tabs.begin()) : m_current, mayOpen);
}

bool TabManager::SwitchToTab(std::string_view filter, bool sendMessage)
{
    const auto found = filter.empty() ? m_tabs.end() : std::ranges::find(m_tabs, filter, &Tab::filter);
    return found != m_tabs.end() && SwitchToTab(static_cast<int>(found - m_tabs.begin()), sendMessage);
}

bool TabManager::SwitchToTab(int index, bool sendMessage)
{
    if (index < 0 || index >= static_cast<int>(m_tabs.size())) return false;
    m_current = index;
    for (const Tab& tab : m_tabs) {
        const bool isChosen = &tab == &m_tabs[static_cast<std::size_t>(index)];
        if (tab.button) tab.button->SetSilently(isChosen);
        if (tab.target) tab.target->SetActive(isChosen);
    }
    const std::string filter = Current();
    if (sendMessage && !filter.empty()) SendUp(OnTabFilterChanged_, filter);
    return true;
}

std::vector<std::string> TabManager::Offered() const
{
    std::vector<std::string> filters;
    for (const Tab& tab : m_tabs)
        if (tab.button && tab.button->GetObject().IsActive()) filters.push_back(tab.filter);
    return filters;
}

const std::string& TabManager::Current() const
{
    static const std::string kNone;
    return m_current < 0 ? kNone : m_tabs[static_cast<std::size_t>(m_current)].filter;
}

} // namespace kelmor
