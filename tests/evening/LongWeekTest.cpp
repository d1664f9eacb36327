#include "Evening.h"

#include "app/LessonFinger.h"
#include "engine/ui/UIPictures.h"
#include "modes/campaign/CampaignRows.h"
#include "player/PlayerMgr.h"
#include "ui/GameUI.h"
#include "ui/Notices.h"
#include "ui/UIThingCell.h"

#include <fmt/format.h>

#include <iostream>

namespace kelmor
{
namespace
{

// A way from the city to a fight, a purchase, a word: tapped as far as it offers itself.
struct Way
{
    const char* deed;
    const char* door; // the plate of a building, or a button beside the city
    std::vector<const char*> taps;
    bool leadsToFight = false;
};
const std::vector<Way> kWays{
    {"arena", "Fortress", {"PvpOpponent_0", "PvpFightOpponent"}, true},
    {"a chair at the Long Table", "Alliance Hall", {"AllianceJoin_The Long Table"}},
    {"dungeon", "Dungeon", {"Rol_goblins", "Choose your team"}, true},
    {"crusade", "Crusader Tower", {"TocFight", "BattleSetupConfirm"}, true},
    {"world boss", "WorldBoss", {"Choose your team"}, true},
    {"fortune teller", "Fortune Teller", {}},
    {"record", "Hall of Fame", {"Record_Rask", "BattleSetupConfirm"}, true},
    {"festival", "Festival Ground", {"SpecialEventGo"}},
    {"TV", "Tv", {"TvHeart", "TvClose", "Yes"}},
    {"power ranking", "PowerRank", {}},
};

// A stranger who stays: on some evenings he fights his way on, on the others he only looks in.
//     tools/build play test_evening && build/play/test_evening --gtest_filter='LongWeek*' | grep '^[0-9]*:\|^day'
class LongWeekTest : public EveningTest, public testing::WithParamInterface<unsigned>
{
protected:
    LongWeekTest() : EveningTest(GetParam()) {}

    static std::string Where() { return GameUI::CurrentScreen() + "/" + GameUI::GetCurDialogName(); }
    void Follow(const Way& way)
    {
        GoHome();
        if (!EnterDoor(way.door)) return;
        Note(std::string("at: ") + way.deed);
        for (const char* tap : way.taps) {
            if (!Wait(tap, [&] { return CanPress(tap) || (HearOut(), false); }, 4)) return GoHome();
            Take(tap);
        }
        if (way.leadsToFight && Wait("the team", [&] { return !HearOut() && CanPress("btnFight"); }, 10)) {
            FightOn();
            for (int i = 0; i < 5 && GameUI::CurrentScreen().find("Report") != std::string::npos; ++i) {
                const auto rewards = Seen<UIThingCell>(); // one of the last row may be his
                if (i > 0 && !rewards.empty()) Touch(rewards.back().second, "a reward");
                if (!Take("Continue")) Take("ReportConfirm");
                Run(1);
            }
            Note(way.deed);
        }
        GoHome();
    }

    // Whatever shines is there to be taken: he follows each red point to its end, and takes what is his.
    void TakeWhatShines(int depth = 0)
    {
        const std::string here = Where();
        for (std::set<std::string> seen; depth < 4;) {
            if (depth > 0) TakeAll();
            const auto [name, place] = FirstPoint(seen);
            if (name.empty()) return;
            std::cout << std::string(static_cast<std::size_t>(2 * depth), ' ') << "shines: " << here << " " << name
                      << std::endl;
            Touch(place, name);
            Listen();
            if (Where() == here) continue;
            TakeWhatShines(depth + 1);
            for (int i = 0; i < 4 && Where() != here; ++i) PressKey(Key::Back), Listen();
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
        for (const char* claim : {"Take all gifts", "Take it", "Collect"})
            for (int i = 0; i < 10 && Take(claim); ++i) {
                Note(claim);
                Listen();
            }
    }

    void PlayOn(int chapter, int fights)
    {
        for (int i = 0; i < fights && Next().chapter <= chapter; ++i) GoOn();
    }
};

TEST_P(LongWeekTest, AStrangerStays)
{
    try {
        DateTime evening = kBegun;
        for (int day = 0; day < 7; ++day) {
            while (evening < WallClock::Utc()) evening = evening + TimeSpan::Seconds(86400); // he may have stayed away
            Start(evening);
            if (day == 0) FollowTheTutorial();
            GoHome();
            TakeWhatShines();
            for (const Way& way : kWays) Follow(way);
            if (day < 2 || day == 3) PlayOn(2 + day, 25);
            Tell(fmt::format("day {} ends", day + 1));
        }
    } catch (const Stuck&) { // he has said where
    }
    for (const std::string& complaint : Complaints()) ADD_FAILURE() << complaint;
}

INSTANTIATE_TEST_SUITE_P(, LongWeekTest, testing::Range(1u, 2u));

} // namespace
} // namespace kelmor
