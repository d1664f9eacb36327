#pragma once

#include "engine/ui/UIButton.h"

// Tabs. One is selected at a time; its content is shown and a message sent to the screen.
//     type.Part<&Self::tabHeroes>(IsTab("hero"));
//     type.Part<&Self::tabTroops>(IsTab("troop"));
//     type.On(OnTabFilterChanged_, &Self::ShowTab);          void ShowTab(const std::string& filter);
//     GetObject().Get<TabManager>()->SwitchToTab("troop");
namespace kelmor
{

inline Message<std::string> OnTabFilterChanged_{"OnTabFilterChanged"};

// Add it to the screen. The first tab is selected initially, unless the screen has already selected another.
class TabManager : public Component
{
    COMPONENT(TabManager)
    int defaultTabIndex = 0;
    Ref<Object> guardiansNotic; // red dot on the tab "guardian" until it is tapped
    void SetNoticActive(bool active);

    void Add(UIToggle& tab, std::string filter, Object* target = nullptr); // the target is shown with its tab
    bool SwitchToTab(std::string_view filter, bool sendMessage = true);    // false if there is no such tab
    bool SwitchToTab(int index, bool sendMessage = true);
    const std::string& Current() const; // the selected tab's filter; empty before Started
    int CurrentIndex() const { return m_current; }
    std::vector<std::string> Offered() const; // the filters of all visible tabs

protected:
    void Started() override;

private:
    struct Tab
    {
        Ref<UIToggle> button;
        std::string filter;
        Ref<Object> target;
    };
    void Tapped(bool on);
    bool MayOpen(const Tab& tab);
    std::vector<Tab> m_tabs;
    int m_current = -1;
};

// For Describe. The tab's content can be another part of the screen: IsTab("rune", &Self::runes).
template <class Content = std::nullptr_t>
auto IsTab(std::string filter, Content content = nullptr)
{
    return [filter = std::move(filter), content](auto& owner, UIToggle& tab) {
        Object* target = nullptr;
        if constexpr (!std::is_null_pointer_v<Content>)
            target = &(owner.*content)->GetObject();
        else
            static_cast<void>(content);
        owner.GetObject().template GetOrAdd<TabManager>().Add(tab, filter, target);
    };
}

} // namespace kelmor
