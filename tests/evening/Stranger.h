#pragma once

#include "engine/Calendar.h"
#include "engine/ui/UIView.h"
#include "support/GameTest.h"

#include <random>
#include <set>

namespace kelmor
{

// A new player that only uses what is visible on the screen and taps with one finger. Reports faults: taps without a reaction,
// unreadable texts, dead ends, and warnings in the log.
//     Start(DateTime::Of(2026, 12, 24, 18));
//     Go("buttonBattle", "Campaign");
//     for (const auto& [chest, place] : Seen<UIChestSpot>()) Touch(place, "a chest");
// Throws Stuck if it is impossible to continue.
// KELMOR_PICTURES=folder: saves pictures of faults and fights.
class StrangerTest : public GameTest
{
protected:
    explicit StrangerTest(unsigned seed);
    ~StrangerTest() override;

    struct Stuck
    {};

    void Start(DateTime now); // the program; wherever it was before

    // All reachable widgets of a kind, in reading order.
    template <class C>
    static std::vector<std::pair<Ref<C>, Vec2>> Seen()
    {
        std::vector<std::pair<Ref<C>, Vec2>> seen;
        for (const UIView::Shown& shown : UIView::All()) {
            auto* item = shown.widget->GetObject().Get<C>();
            if (!item || !shown.widget->IsTouchable()) continue;
            if (const auto place = UITouch::PlaceOf(shown)) seen.emplace_back(*item, *place);
        }
        std::ranges::sort(seen, {}, [](const auto& one) { return std::pair(-one.second.y, one.second.x); });
        return seen;
    }
    static bool IsMarked(const std::string& button); // with a red dot

    void Touch(Vec2 place, const std::string& what, double seconds = 0);
    template <class C>
    bool TouchFirst(const std::string& what)
    {
        const auto seen = Seen<C>();
        if (!seen.empty()) Touch(seen.front().second, what);
        return !seen.empty();
    }
    static constexpr double kNotices = 30; // seconds until several notices in a row have been read
    bool Take(const std::string& button);  // if it offers itself
    void Go(const std::string& button, const std::string& screen);
    void Come(const std::string& screen);
    static bool IsInterrupted();                                    // by news, which take the next tap
    bool HearOut();                                                 // closes messages by tapping; false: there are none
    static const UIView::Shown* Plate(const std::string& building); // over the city, as far as it is seen
    const UIView::Shown* LookFor(const std::string& building);      // all over the city
    bool TouchBuilding(const std::string& name);                    // false: there is none
    void Visit(const std::string& building, const std::string& screen);

    void Look(); // is everything legible? Once for each screen and dialog
    void Complain(const std::string& about);
    [[noreturn]] void GiveUp(const std::string& why);
    const std::set<std::string>& Complaints();
    static void Picture(std::string name);

    bool Chance(int ofTen) { return Whole(1, 10) <= ofTen; }
    int Whole(int from, int to) { return std::uniform_int_distribution(from, to)(m_whims); } // both included

private:
    static std::string Face(); // a description of what is visible
    std::mt19937 m_whims;
    std::set<std::string> m_complaints, m_looked;
};

} // namespace kelmor
