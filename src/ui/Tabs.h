#pragma once

#include "engine/ui/UIButton.h"

// Tabs: one is chosen at a time, its content is shown, and the screen is told.
//     type.Part<&Self::tabHeroes>(IsTab("hero"));
//     type.Part<&Self::tabTroops>(IsTab("troop"));
//     type.On(OnTabFilterChanged_, &Self::ShowTab);          void ShowTab(const std::string& filter);
//     GetObject().Get<TabManager>()->SwitchToTab("troop");
namespace kelmor
{

inline Message<std::string> OnTabFilterChanged_{"OnTabFilterChanged"};

// Stands on the screen. The first tab is chosen at the start, unless the screen has chosen another one before.
class TabManager : public Component
{
    COMPONENT(TabManager)
    int defaultTabIndex = 0;
    Ref<Object> guardiansNotic; // "something new here" on the tab "guardian", until it is tapped
    void SetNoticActive(bool active);

    void Add(UIToggle& tab, std::string filter, Object* target = nullptr); // the target is shown with its tab
    bool SwitchToTab(std::string_view filter, bool sendMessage = true);    // false if there is no such tab
    bool SwitchToTab(int index, bool sendMessage = true);
    const std::string& Current() const;      // its filter; empty before the start
    std::vector<std::string> Offered() const; // the filters of all that can be seen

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

// For descriptions. The content is another part of the screen, if it has one: IsTab("rune", &Self::runes).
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
