#include "Deeds.h"

#include "collection/awakening/HeroCouncilScreen.h"
#include "engine/ui/UIPictures.h"
#include "modes/campaign/CampaignRows.h"
#include "modes/city/BuildingCtrl.h"
#include "player/Price.h"
#include "ui/GameUI.h"
#include "ui/Notices.h"

#include <fmt/format.h>
#include <fmt/ranges.h>

#include <array>
#include <iostream>

namespace kelmor
{
using namespace proto;

namespace
{

// What he has at an evening's end. More than he earns in two or three evenings is more than he knows a use for.
struct Money
{
    const char* name;
    GameThing thing;
    int piled, dry = -1;
};
constexpr std::array kMoney{Money{"gold", GameGoldCurrency, 80'000},      Money{"gems", GameGemCurrency, 800},
                            Money{"mana", GameAbilityCurrency, 16'000},   Money{"food", GameFoodCurrency, 1000, 8},
                            Money{"arena", GamePvpCurrency, 600},         Money{"crusade", GameTocCurrency, 600},
                            Money{"alliance", GameAllianceCurrency, 600}, Money{"chess", GameAutoChessCurrency, 600}};

// A stranger who stays. On three evenings he fights his way on, on the others he only looks in; but each day he takes what
// shines, and does with others whatever is on.
//     tools/build play test_evening && build/play/test_evening --gtest_filter='LongWeek*' | grep '^[|]'     his report
class LongWeekTest : public DeedsTest, public testing::WithParamInterface<unsigned>
{
protected:
    LongWeekTest() : DeedsTest(GetParam()) {}

    // ---- what shines is there to be taken: he follows each red point to its end, and takes what is his

    static std::string Where() { return GameUI::CurrentScreen() + "/" + GameUI::GetCurDialogName(); }
    void TakeWhatShines(int depth = 0)
    {
        const std::string here = Where();
        for (std::set<std::string> seen; depth < 4;) {
            if (depth > 0) TakeAll();
            const auto [name, place] = FirstPoint(seen);
            if (name.empty()) return;
            Touch(place, name);
            Listen();
            if (Where() != here) {
                TakeWhatShines(depth + 1);
                for (int i = 0; i < 4 && Where() != here; ++i) PressKey(Key::Back), Listen();
            }
            std::cout << std::string(static_cast<std::size_t>(2 * depth), ' ') << "shines: " << here << " " << name
                      << (IsMarked(name) ? " still" : "") << std::endl;
            if (Where() != here) return;
        }
    }
    static std::pair<std::string, Vec2> FirstPoint(std::set<std::string>& seen)
    {
        for (const UIView::Shown& shown : UIView::All()) {
            const auto* dot = dynamic_cast<UINotice*>(shown.widget);
            if (!dot || !dot->Shows()) continue;
            for (const UIView::Shown& marked : UIView::All()) {
                const Object& object = marked.widget->GetObject();
                if (&object != dot->GetObject().Parent() || !marked.widget->IsTouchable()) continue;
                const auto* tab = dynamic_cast<UIToggle*>(marked.widget);
                const auto place = UITouch::PlaceOf(marked);
                if (place && !(tab && tab->IsOn()) && seen.insert(object.Name()).second) return {object.Name(), *place};
            }
        }
        return {};
    }
    void TakeAll()
    {
        for (const char* claim : {"Take all gifts", "Take it", "Collect", "Free"})
            for (int i = 0; i < 10 && Take(claim); ++i) {
                Note(claim);
                Listen();
            }
    }

    // ---- an hour of the evening

    struct Deed
    {
        const char* name;
        bool (*Do)(LongWeekTest&);
    };
    void Do(const Deed& deed)
    {
        GoHome();
        if (!deed.Do(*this)) return;
        Note(deed.name);
        m_done.emplace(deed.name, m_evenings.size() + 1);
    }

    void PlayOn(int chapter, int fights)
    {
        for (int i = 0; i < fights && Next().chapter <= chapter; ++i) GoOn();
    }

    // ---- the report

    struct Evening
    {
        Diary diary;
        std::array<int, kMoney.size()> purse{};
        std::vector<std::string> hopes;
        double megabytes = 0;
    };

    // What he goes to bed with: something locked that says when it opens, somebody who is nearly his, a festival that comes.
    std::vector<std::string> Hopes()
    {
        std::vector<std::string> hopes;
        GoHome();
        for (const BuildingCtrl* building : Object::FindAll<BuildingCtrl>())
            if (building->isLock) hopes.push_back(building->GetObject().Name());
        return hopes;
    }

    void EndEvening()
    {
        Evening evening{.diary = std::exchange(m_today, {}), .hopes = Hopes(), .megabytes = Megabytes()};
        for (std::size_t i = 0; i < kMoney.size(); ++i) {
            const int held = evening.purse[i] = Price{.thing = kMoney[i].thing}.Held();
            if (held > kMoney[i].piled) Complain(fmt::format("{} of {}: what for?", held, kMoney[i].name));
            if (held < kMoney[i].dry) Complain(fmt::format("no {} for another fight", kMoney[i].name));
        }
        if (evening.diary.opened.empty() && evening.hopes.empty())
            Complain(fmt::format("nothing to look forward to after evening {}", m_evenings.size() + 1));
        m_evenings.push_back(std::move(evening));
        Tell(fmt::format("evening {} ends", m_evenings.size()));
    }

    void Report()
    {
        std::string lines = "| evening | won | lost |";
        for (const Money& money : kMoney) lines += fmt::format(" {:>8} |", money.name);
        lines += "  MB | opened; hopes\n";
        int number = 0;
        for (const Evening& evening : m_evenings) {
            lines += fmt::format("| {:7} | {:3} | {:4} |", ++number, evening.diary.won, evening.diary.lost);
            for (const int held : evening.purse) lines += fmt::format(" {:8} |", held);
            lines += fmt::format(" {:3.0f} | {}; {}\n", evening.megabytes, fmt::join(evening.diary.opened, ", "),
                                 fmt::join(evening.hopes, ", "));
        }
        for (const auto& [deed, evening] : m_done) lines += fmt::format("| {} first done on evening {}\n", deed, evening);
        std::cout << lines << "| complaints: " << Complaints().size() << std::endl;
    }

    static const std::vector<Deed> kEarly, kLate;
    std::vector<Evening> m_evenings;
    std::map<std::string, std::size_t> m_done;
};

// By the clock: the even hour has a world's boss, the odd one whoever the day brings.
const std::vector<LongWeekTest::Deed> LongWeekTest::kEarly{
    {"world's boss", [](LongWeekTest& he) { return he.Hunt("WorldBoss"); }},
    {"arena's revenge", [](LongWeekTest& he) { return he.AvengeHimself(); }},
    {"chair at a table", [](LongWeekTest& he) { return he.SitDown(); }},
    {"words", [](LongWeekTest& he) { return he.Talk(); }},
    {"guarded city", [](LongWeekTest& he) { return he.GuardCity(); }},
    {"raided city", [](LongWeekTest& he) { return he.RaidCity(); }},
    {"read of raids", [](LongWeekTest& he) { return he.ReadOfRaids(); }},
    {"chess", [](LongWeekTest& he) { return he.PlayChess(); }},
    {"hunt with friends", [](LongWeekTest& he) { return he.HuntWithFriends(); }},
};
const std::vector<LongWeekTest::Deed> LongWeekTest::kLate{
    {"alliance's boss", [](LongWeekTest& he) { return he.Hunt("AllianceMiniBoss"); }},
    {"boss of ten", [](LongWeekTest& he) { return he.Hunt("TenHeroBoss"); }},
    {"festival", [](LongWeekTest& he) { return he.VisitFestival(); }},
    {"tournament", [](LongWeekTest& he) { return he.PlayTournament(); }},
    {"shops", [](LongWeekTest& he) { return he.Shop() > 0; }},
};

TEST_P(LongWeekTest, AStrangerStays)
{
    try {
        for (int day = 0; day < 7; ++day) {
            const DateTime six = kBegun + TimeSpan::Seconds(day * 86400);
            if (WallClock::Utc() > six + TimeSpan::Seconds(6 * 3600)) continue; // he has been away for as long
            Start(day == 0 ? kBegun : std::max(six, WallClock::Utc()));
            if (day == 0) FollowTheTutorial();
            GoHome();
            TakeWhatShines();
            for (const Deed& deed : kEarly) Do(deed);
            GoHome();
            if (day < 2 || day == 3) PlayOn(2 + day, 25);
            Start(std::max(six + TimeSpan::Seconds(3600 + 120), WallClock::Utc()));
            for (const Deed& deed : kLate) Do(deed);
            EndEvening();
        }
    } catch (const Stuck&) { // he has said where
    }
    Report();
    for (const std::string& complaint : Complaints()) ADD_FAILURE() << complaint;
}

INSTANTIATE_TEST_SUITE_P(, LongWeekTest, testing::Range(1u, 2u));

} // namespace
} // namespace kelmor
