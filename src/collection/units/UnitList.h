#pragma once

#include "collection/units/Ordered.h"
#include "collection/units/UnitScreen.h"
#include "core/ButtonMgr.h"
#include "engine/Find.h"
#include "engine/Singleton.h"

#include <optional>

namespace kelmor
{

// Base for the providers of heroes, troops and towers: the list as shown, the selected entry, and its details, which are cached
// until something changes.
//     class HeroSnapshot : public UnitList<HeroSnapshot, UIHeroInfo>
template <class Provider, class Info>
class UnitList : public Singleton<Provider>, public IUnitsProvider
{
public:
    std::vector<UIHeroSelectInfo> GetAllHeroInfo() override { return Remember(List()); }
    std::vector<UIHeroSelectInfo> GetInPlace() override
    {
        const std::vector<std::string> before = m_list.ids;
        return Remember(Ordered(List(), [&](const UIHeroSelectInfo& row) {
            return std::ranges::find(before, row.id) - before.begin(); // new ones come last
        }));
    }
    const std::string& Focused() override
    {
        if (!m_isListed) GetInPlace();
        if (!Contains(m_list.ids, m_focused)) LookAt(m_list.ids.empty() ? std::string() : m_list.ids.front());
        return m_focused;
    }
    const Info& Current() // empty if the list is empty
    {
        const std::string& id = Focused();
        if (!m_current) m_current = Load(id);
        return *m_current;
    }
    bool SwitchToHero(std::string_view id) override
    {
        Focused();
        if (!Contains(m_list.ids, id)) return false;
        if (m_focused == id) return true;
        LookAt(std::string(id));
        onHeroFocus();
        return true;
    }
    void Step(int places) override
    {
        std::string next = m_list.Next(Focused(), places);
        while (next != Focused() && ButtonMgr::IsForbidden("HeroListSelect_" + next)) next = m_list.Next(next, places);
        if (next != Focused() && ButtonMgr::NotifyButtonActivate("HeroListSelect_" + next)) SwitchToHero(next);
    }
    void Renew() // call after a change that raises no event
    {
        m_current.reset();
        onChanged();
        onListRefresh();
    }

protected:
    virtual std::vector<UIHeroSelectInfo> List() = 0; // sorted, the best first
    virtual Info Load(const std::string& id) const = 0;

    void LookAt(std::string id)
    {
        m_focused = std::move(id);
        m_current.reset();
    }
    void SomebodyCameOrWent() { m_isListed = false; } // the others keep their places
    void OthersThanBefore()
    {
        m_list.ids.clear();
        m_isListed = false;
    }

private:
    std::vector<UIHeroSelectInfo> Remember(std::vector<UIHeroSelectInfo> rows)
    {
        m_list.ids.clear();
        for (const UIHeroSelectInfo& row : rows) m_list.ids.push_back(row.id);
        m_isListed = true;
        return rows;
    }

    ListChoice<int, int> m_list;
    bool m_isListed = false;
    std::string m_focused;
    std::optional<Info> m_current;
};

} // namespace kelmor
