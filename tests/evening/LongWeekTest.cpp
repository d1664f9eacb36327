#include "Deeds.h"

#include "collection/awakening/HeroCouncil.h"
#include "collection/heroes/HeroMgr.h"
#include "collection/items/ItemDef.h"
#include "engine/Find.h"
#include "engine/ui/UIPictures.h"
#include "modes/campaign/CampaignRows.h"
#include "modes/city/BuildingCtrl.h"
#include "modes/events/GameDialogSeasonEvent.h"
#include "player/Price.h"
#include "social/mail/GameScreenMail.h"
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

// The player's currencies at the end of an evening. More than the earnings of two or three evenings means that there is no use
// for them; gems may be saved for the most expensive offer.
struct Money
{
    const char* name;
    GameThing thing;
    int piled, dry = -1;
};
constexpr std::array kMoney{Money{"gold", GameGoldCurrency, 80'000},      Money{"gems", GameGemCurrency, 1000},
                            Money{"mana", GameAbilityCurrency, 16'000},   Money{"food", GameFoodCurrency, 1000, 8},
                            Money{"arena", GamePvpCurrency, 600},         Money{"crusade", GameTocCurrency, 600},
                            Money{"alliance", GameAllianceCurrency, 600}, Money{"chess", GameAutoChessCurrency, 600}};

// The chapters played on each evening; 0: only a short visit.
constexpr std::array kChapters{2, 3, 0, 4, 0, 0, 0};

// The first week of a new player: three evenings with progress in the campaign, and short visits on the others. On each day the
// player follows all notification dots and takes part in the current activities.
//     tools/build play test_evening && build/play/test_evening --gtest_filter='LongWeek*' | grep '^[|]'     the report
class LongWeekTest : public DeedsTest, public testing::WithParamInterface<unsigned>
{
protected:
    LongWeekTest() : DeedsTest(GetParam()) {}

    // ---- notification dots: follows each one to its end and takes the rewards

    static std::string Where() { return GameUI::CurrentScreen() + "/" + GameUI::GetCurDialogName(); }
    void TakeWhatShines(int depth = 0)
    {
        const std::string here = Where();
        for (std::set<std::string> seen; depth < 4;) {
            if (depth > 0) TakeAll();
            const auto [name, place] = FirstPoint(seen);
            if (name.empty()) return depth > 0 ? Picture("taken " + here) : void();
            Touch(place, name);
            Listen();
            if (Where() != here) {
                TakeWhatShines(depth + 1);
                for (int i = 0; i < 4 && Where() != here; ++i) PressKey(Key::Back), Listen();
            }
            if (depth == 0 && !Wait("no red point", [&] { return !IsMarked(name); }, 2 * Notices::kInterval))
                m_shining.insert(name);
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
        TouchAll<UIMailListItem>("a letter", [](const UIMailListItem& letter) { return letter.notice->IsActive(); });
        TouchAll<UISeasonClaimButton>("what he has earned");
        for (const char* claim : {"Take all gifts", "Take it", "Collect", "Free", "Free this time"})
            for (int i = 0; i < 10 && Take(claim); ++i) {
                Note(claim);
                Listen();
            }
    }
    template <class Cell>
    void TouchAll(const char* what, bool (*isWanted)(const Cell&) = [](const Cell&) { return true; })
    {
        for (std::size_t i = 0; i < Seen<Cell>().size(); ++i) {
            const auto [cell, place] = Seen<Cell>()[i];
            if (cell->IsClickable() && isWanted(*cell)) Touch(place, what), Listen();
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

    // In even hours there is a world boss, in odd ones the day's enemy.
    static DateTime NextHour(DateTime from, bool isOdd)
    {
        std::int64_t hour = from.ToUnix() / 3600 + 1;
        hour += (hour % 2 == 1) != isOdd;
        return DateTime::FromUnix(hour * 3600 + 120);
    }

    // The player fights in the first war and only watches the following ones, until one is lost.
    void LoseWar()
    {
        m_shining.clear(); // days pass, and each brings something new
        for (int wars = 0; !m_hasLostWar; ++wars) {
            if (wars == 8) return Complain("no war is ever lost");
            std::int64_t day = WallClock::Utc().ToUnix() / 86400;
            if (day % 3 != 1) { // until Quill declares war; the day may have been missed
                while (day % 3 != 1) ++day;
                WallClock::Follow(DateTime::FromUnix(day * 86400 + 18 * 3600));
            }
            Start(NextWar());
            GoHome();
            if (WageWar(m_done.contains("war") ? 0 : 3)) m_done.emplace("war", m_evenings.size() + 1); // or they rest
        }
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

    // The next goals at the end of an evening: buildings that will open, and heroes that are nearly complete or on the way to a
    // star.
    std::vector<std::string> Hopes()
    {
        std::vector<std::string> hopes;
        GoHome();
        for (const BuildingCtrl* building : Object::FindAll<BuildingCtrl>())
            if (building->isLock) hopes.push_back(building->GetObject().Name());
        for (const UIHeroCouncilInfo& hero : PlayerCouncilSnapshot::GetLockedHeroes())
            if (hero.stoneCurrent > 0) hopes.push_back(fmt::format("{} {}/{}", hero.id, hero.stoneCurrent, hero.stoneRequired));
        for (const auto& hero : Me().Get<HeroMgr>().ReadyHeroes()) {
            const int stones = Me().ItemCount(ItemMgr::GetHeroStoneId(hero->Id()));
            const int needed = HeroMgr::GetStarNeed(hero->info.star + 1);
            if (3 * stones >= needed) hopes.push_back(fmt::format("{}'s star {}/{}", hero->Id(), stones, needed));
        }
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
        constexpr std::array<std::string_view, 3> kAgain{"AutoChess", "Tournament", "WorldBoss"}; // the next one may have begun
        for (const std::string& button : std::exchange(m_shining, {})) // what waits to be played has been by now
            if (IsMarked(button) && !Contains(kAgain, button)) Complain("nothing takes away the red point of " + button);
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
            lines += fmt::format(" {:3.0f} | {}; {}\n", evening.megabytes, Join(evening.diary.opened, ", "),
                                 Join(evening.hopes, ", "));
        }
        for (const auto& [deed, evening] : m_done) lines += fmt::format("| {} first done on evening {}\n", deed, evening);
        std::cout << lines << "| complaints: " << Complaints().size() << std::endl;
    }

    static const std::vector<Deed> kEarly, kLate;
    std::vector<Evening> m_evenings;
    std::set<std::string> m_shining; // in spite of all
    std::map<std::string, std::size_t> m_done;
};

const std::vector<LongWeekTest::Deed> LongWeekTest::kEarly{
    {"world's boss", [](LongWeekTest& he) { return he.Hunt("WorldBoss"); }},
    {"arena's revenge", [](LongWeekTest& he) { return he.AvengeHimself(); }},
    {"chair at a table", [](LongWeekTest& he) { return he.SitDown(); }},
    {"words", [](LongWeekTest& he) { return he.Talk(); }},
    {"guarded city", [](LongWeekTest& he) { return he.GuardCity(); }},
    {"raided city", [](LongWeekTest& he) { return he.RaidCity(); }},
    {"read of raids", [](LongWeekTest& he) { return he.ReadOfRaids(); }},
    {"chess", [](LongWeekTest& he) { return he.PlayChess(); }},
    {"TV", [](LongWeekTest& he) { return he.WatchTv(); }},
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
        for (const int chapter : kChapters) {
            const DateTime today = kBegun + TimeSpan::Seconds(static_cast<std::int64_t>(m_evenings.size()) * 86400 - 60);
            Start(m_evenings.empty() ? kBegun : NextHour(std::max(today, WallClock::Utc()), false)); // time may have passed
            if (m_evenings.empty()) FollowTheTutorial();
            GoHome();
            TakeWhatShines();
            for (const Deed& deed : kEarly) Do(deed);
            GoHome();
            PlayOn(chapter, 25);
            Start(NextHour(WallClock::Utc(), true));
            for (const Deed& deed : kLate) Do(deed);
            if (m_evenings.size() + 1 == kChapters.size()) LoseWar();
            EndEvening();
        }
    } catch (const Stuck&) { // already reported
    }
    Report();
    // The caches are full after the second evening.
    if (m_evenings.size() > 2) EXPECT_LE(m_evenings.back().megabytes, m_evenings[1].megabytes * 1.15);
    for (const std::string& complaint : Complaints()) ADD_FAILURE() << complaint;
}

INSTANTIATE_TEST_SUITE_P(, LongWeekTest, testing::Range(1u, 11u));

} // namespace
} // namespace kelmor
